import { Tabs } from 'antd';
import type { ReactNode } from 'react';
import './page.css';

export interface PageTab {
  key: string;
  label: ReactNode;
}

interface PageTabsProps {
  items: PageTab[];
  activeKey?: string;
  onChange?(key: string): void;
  /** Content at the end of the bar. */
  extra?: ReactNode;
  ariaLabel?: string;
}

/** The tabs under a page's title; the page draws what they stand for. */
export function PageTabs({ items, activeKey, onChange, extra, ariaLabel }: PageTabsProps) {
  return (
    <nav className="yqt-page-tabs" aria-label={ariaLabel}>
      <Tabs activeKey={activeKey} items={items} onChange={onChange} tabBarExtraContent={extra} />
    </nav>
  );
}
