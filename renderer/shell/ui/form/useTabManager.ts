import { useEffect, useState } from 'react';

/** The active tab of a dialog. When it leaves the list, the first one takes its place. */
export function useTabManager(tabs: readonly { key: string }[] = [], initialActiveKey?: string) {
  const has = (key: string | undefined) => tabs.some((tab) => tab.key === key);
  const [activeTab, setActiveTab] = useState(
    () => (has(initialActiveKey) ? initialActiveKey : undefined) ?? tabs[0]?.key ?? '',
  );
  const isLost = tabs.length > 0 && !has(activeTab);
  const first = tabs[0]?.key ?? '';
  useEffect(() => {
    if (!isLost) return;
    const frame = requestAnimationFrame(() => setActiveTab(first));
    return () => cancelAnimationFrame(frame);
  }, [isLost, first]);
  return { activeTab, handleTabChange: setActiveTab };
}
