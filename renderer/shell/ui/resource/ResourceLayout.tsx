import { HolderOutlined, MenuFoldOutlined, MenuUnfoldOutlined } from '@ant-design/icons';
import { Breadcrumb } from 'antd';
import type { MouseEventHandler, ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { LoadFailed } from '../feedback/LoadFailed';
import { useRoomForPage } from '../hooks/useRoomForPage';
import { useLeftPanelState } from './useLeftPanelState';
import '../plainButtons.css';
import './resource.css';

export interface ResourceHeader {
  /** One item, or the whole way from the root. */
  breadcrumb?: ReactNode | ReactNode[];
  icon?: ReactNode;
  title?: ReactNode;
  typeTag?: ReactNode;
  /** A line below the title. */
  meta?: ReactNode;
  actions?: ReactNode;
}

interface ResourceLayoutProps {
  /** Above the tree: the name of the directory, a search field. */
  leftHeader?: ReactNode;
  /** The buttons of `useResourceLeftActions`. */
  leftActions?: ReactNode;
  tree: ReactNode;
  header?: ResourceHeader;
  /** Reads the tree again. While given, the page says that it could not be read, and not that there is nothing. */
  onRetry?(): unknown;
  /** The children are a report, which gets the room of the lists beside it in smaller windows. */
  showsReport?: boolean;
  /** Beside a list that stays, the page gets at least the room of the navigation in narrow windows. */
  isWide?: boolean;
  children?: ReactNode;
}

/** A folder tree at the left, and what is selected there at the right. */
export function ResourceLayout(props: ResourceLayoutProps) {
  const { leftHeader, leftActions, tree, header, onRetry, showsReport = false, isWide = showsReport, children } = props;
  const { t } = useTranslation(['components/resource', 'common']);
  const panel = useLeftPanelState({ isBesideReport: showsReport });
  useRoomForPage(isWide);
  return (
    <div className="yqt-resource yqt-plain-buttons">
      {panel.collapsed ? (
        <ExpandTab icon={<MenuUnfoldOutlined />} onClick={panel.handleExpand} />
      ) : (
        <aside
          ref={panel.leftPanelRef}
          className="yqt-resource-left"
          aria-label={t('mulu')}
          style={{ width: panel.width }}
        >
          <header>
            <div>{leftHeader}</div>
            <CollapseButton icon={<MenuFoldOutlined />} onClick={panel.handleCollapse} />
          </header>
          {leftActions && !onRetry && <div className="yqt-resource-buttons">{leftActions}</div>}
          {!onRetry && tree}
          <ResizeHandle active={panel.isResizing} onMouseDown={panel.handleMouseDown} />
        </aside>
      )}
      <main className="yqt-resource-right">
        {onRetry ? (
          <LoadFailed title={t('mulujiazaishibai')} onRetry={onRetry} />
        ) : (
          <>
            {header && <RightHeader header={header} />}
            <div className="yqt-resource-body">{children}</div>
          </>
        )}
      </main>
    </div>
  );
}

interface ControlProps {
  icon: ReactNode;
  onClick(): void;
}

export function CollapseButton({ icon, onClick }: ControlProps) {
  const { t } = useTranslation('components/resource');
  return (
    <button
      type="button"
      className="yqt-resource-fold"
      title={t('shouqimulu')}
      aria-label={t('shouqimulu')}
      {...{ onClick }}
    >
      {icon}
    </button>
  );
}

export function ExpandTab({ icon, onClick }: ControlProps) {
  const { t } = useTranslation('components/resource');
  return (
    <button
      type="button"
      className="yqt-resource-unfold"
      title={t('zhankaimulu')}
      aria-label={t('zhankaimulu')}
      {...{ onClick }}
    >
      {icon}
    </button>
  );
}

interface ResizeHandleProps {
  active?: boolean;
  onMouseDown: MouseEventHandler;
}

export function ResizeHandle({ active, onMouseDown }: ResizeHandleProps) {
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: sizing is for the pointer alone
    <div className="yqt-resource-handle" data-active={active || undefined} onMouseDown={onMouseDown}>
      <HolderOutlined />
    </div>
  );
}

const isText = (node: ReactNode) => typeof node === 'string' || typeof node === 'number';

export function RightHeader({ header = {} }: { header?: ResourceHeader }) {
  const { breadcrumb, icon, title, typeTag, meta, actions } = header;
  const crumbs = (Array.isArray(breadcrumb) ? breadcrumb : [breadcrumb]) as ReactNode[];
  return (
    <header className="yqt-resource-header">
      <div>
        {breadcrumb && <Breadcrumb style={{ fontSize: 12 }} items={crumbs.map((crumb) => ({ title: crumb }))} />}
        <div className="yqt-resource-title">
          {icon}
          {isText(title) ? <h1>{title}</h1> : title}
          {isText(typeTag) ? <span className="yqt-resource-tag">{typeTag}</span> : typeTag}
        </div>
        {meta && <div className="yqt-resource-meta">{meta}</div>}
      </div>
      <div className="yqt-resource-actions">{actions}</div>
    </header>
  );
}
