/*
 * Puts the parts of a list page in their places: the title and actions go to the page container,
 * while tabs, toolbar and batch bar form one block that the container gets as `afterHeader`. Parts
 * that aren't given leave no element behind. Because the component is memoized, a caller saves
 * drawing only if the elements and callbacks it passes stay the same objects.
 */
import { isValidElement, memo, type ReactNode } from 'react';
import { PageContainer, type PageContainerProps } from '../page/PageContainer';
import { type PageTab, PageTabs } from '../page/PageTabs';
import './list.css';

interface ModernListLayoutProps
  extends Pick<PageContainerProps, 'variant' | 'flat' | 'density' | 'className' | 'style'> {
  title?: ReactNode;
  /** Marks a page that works with the assistant. */
  ai?: boolean;
  actions?: ReactNode;
  tabs?: PageTab[];
  activeTab?: string;
  onTabChange?(key: string): void;
  filterBar?: ReactNode;
  toolbarExtra?: ReactNode;
  batchToolbar?: ReactNode;
  children?: ReactNode;
}

/** The layout of a list page: title, tabs, filters and tools, selected rows, and the list itself. */
export const ModernListLayout = memo(function ModernListLayout(props: ModernListLayoutProps) {
  const { title, ai, actions, tabs = [], activeTab, onTabChange, filterBar, toolbarExtra, batchToolbar } = props;
  const { variant = 'page', flat = false, density = 'standard', className, style, children } = props;
  // A toolbar with tools alone still holds the filters element, empty. A title that is no plain
  // string can't name the tabs for a screen reader, so they get no label then.
  const head = (
    <>
      {tabs.length > 0 && (
        <PageTabs
          items={tabs}
          activeKey={activeTab}
          onChange={onTabChange}
          ariaLabel={typeof title === 'string' ? title : undefined}
        />
      )}
      {(filterBar || toolbarExtra) && (
        <div className="yqt-list-toolbar">
          <div className="yqt-list-filters">{filterBar}</div>
          {toolbarExtra && <div className="yqt-list-tools">{toolbarExtra}</div>}
        </div>
      )}
      {batchToolbar &&
        (placesItself(batchToolbar) ? batchToolbar : <div className="yqt-list-batch">{batchToolbar}</div>)}
    </>
  );
  return (
    <PageContainer
      title={title}
      titleExtra={ai ? <span className="yqt-ai-tag">AI</span> : undefined}
      actions={actions}
      afterHeader={head}
      contentClassName="yqt-list-body"
      {...{ variant, flat, density, className, style }}
    >
      {children}
    </PageContainer>
  );
});

/**
 * Looks for the mark on the component of the element itself. `BatchBar` and `FloatingBatchBar`
 * carry it; either of them inside a fragment or another element isn't recognized and gets the
 * wrapper.
 */
function placesItself(node: ReactNode): boolean {
  return isValidElement(node) && !!(node.type as { isFloatingBatchBar?: boolean }).isFloatingBatchBar;
}
