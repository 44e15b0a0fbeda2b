/*
 * Draws the bar of page tabs in the designer, with the menu of all pages and the buttons that add
 * one. The workspace belongs to the caller: edits go up as functions from the present workspace to
 * the next, and a plain choice of a tab goes up as an id. Kept here are only which tab is being
 * renamed, with its former name, and whether tabs lie beyond the ends of the row. Every typed
 * letter already changes the workspace, so ending a renaming tidies the name, while Escape writes
 * the former one back.
 */
import {
  AppstoreOutlined,
  BarChartOutlined,
  DashboardOutlined,
  EyeOutlined,
  FileTextOutlined,
  LeftOutlined,
  MoreOutlined,
  PlusOutlined,
  RightOutlined,
} from '@ant-design/icons';
import { closestCenter, DndContext, KeyboardSensor, PointerSensor, useSensor, useSensors } from '@dnd-kit/core';
import {
  horizontalListSortingStrategy,
  SortableContext,
  sortableKeyboardCoordinates,
  useSortable,
} from '@dnd-kit/sortable';
import { Button } from 'antd';
import type { TFunction } from 'i18next';
import { type ComponentType, useCallback, useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { AdHocPage, PageKind } from '../../../../contracts/workspace';
import { feedback } from '../../../../shell/core/feedback';
import { classes } from '../../../../shell/ui/classes';
import { ChoiceMenu } from '../../../../shell/ui/menu/ChoiceMenu';
import { ToolButton } from '../../../../shell/ui/richText/tools';
import { pageKindOf } from '../../workspace/pageKinds';
import {
  copyAdHocPage,
  createAdHocPage,
  getNextVisiblePageId,
  getUniquePageName,
  isKnownPage,
  isShownPage,
  movePage,
} from '../../workspace/pages';
import { OFFERED_KINDS } from '../pages';
import type { Workspace } from '../useWorkspace';
import { askToDelete, withoutPage } from './deletePage';
import './tabs.css';

/**
 * The Record type demands an entry for each kind, so a new kind without an icon fails the type
 * check.
 */
const ICONS: Readonly<Record<PageKind, ComponentType>> = {
  component: BarChartOutlined,
  dashboard: DashboardOutlined,
  analysis_document: FileTextOutlined,
};

/**
 * Decoration only: it is hidden from screen readers, as the name beside it or the label of its
 * button says the rest.
 */
function KindIcon({ kind }: { kind: PageKind }) {
  const Icon = ICONS[kind];
  return (
    <span className="yqt-adhoc-kind" style={{ color: pageKindOf(kind)?.tone }} aria-hidden>
      <Icon />
    </span>
  );
}

/** What can be done with a page. Only components can be hidden: dashboards and documents are what readers come for. */
export const createPageMenuItems = ({ pageKind }: Pick<AdHocPage, 'pageKind'>, t: TFunction) => [
  { key: 'rename', label: t('rename') },
  { key: 'copy', label: t('copy') },
  ...(pageKind === 'component' ? [{ key: 'hide', label: t('hide') }] : []),
  { type: 'divider' as const },
  { key: 'delete', label: t('common:shanchu'), danger: true },
];

/**
 * A change may return the workspace it was given to say that nothing happened. The key marks
 * changes that belong together, such as the letters of one name.
 */
interface PageTabBarProps {
  workspace: Workspace;
  onChange(change: (workspace: Workspace) => Workspace, key?: string): void;
  onSelect(pageId: string): void;
}

/**
 * Tabs are made only for shown pages, while the menu beside them also lists hidden ones so that
 * they can be brought back.
 */
export function PageTabBar({ workspace, onChange, onSelect }: PageTabBarProps) {
  const { t } = useTranslation(['pages/adHocDesigner', 'common']);
  const { pages, activePageId } = workspace;
  const shown = pages.filter(isShownPage);
  // The former name has to be kept here, because the page itself already bears what has been typed
  // so far.
  const [renamed, setRenamed] = useState<{ id: string; before: string }>();
  // The pointer must move 4 pixels before a drag begins; without that, a click or double click on
  // a tab could be taken for one.
  const sensors = useSensors(
    useSensor(PointerSensor, { activationConstraint: { distance: 4 } }),
    useSensor(KeyboardSensor, { coordinateGetter: sortableKeyboardCoordinates }),
  );
  const row = useRef<HTMLDivElement>(null);
  // The text changes with the number of tabs and with the active one, for example from '3:a' to
  // '4:d', and each change makes the hook measure the row again.
  const scroll = useTabScroll(row, `${shown.length}:${activePageId}`);

  // Every other page keeps its identity, and an id that is not found changes no page. The cast is
  // needed because spreading a partial page loses which kind it is.
  const changePage = (id: string, change: Partial<AdHocPage>, key?: string) =>
    onChange(
      (state) => ({
        ...state,
        pages: state.pages.map((page) => (page.id === id ? ({ ...page, ...change } as AdHocPage) : page)),
      }),
      key,
    );
  // A hidden page is shown and made active in one change, so the two can't come apart. For a page
  // already shown, choosing it is no edit and goes through onSelect.
  const open = (page: AdHocPage) => {
    if (page.hidden) {
      onChange((state) => ({
        ...state,
        activePageId: page.id,
        pages: state.pages.map((own) => (own.id === page.id ? { ...own, hidden: false } : own)),
      }));
    } else onSelect(page.id);
  };
  const hide = ({ id }: AdHocPage) => {
    // The page to go to is sought before anything changes. If there is none, this is the last
    // shown page and it stays, with a warning.
    const next = getNextVisiblePageId(pages, id, [id]);
    if (!next) return void feedback?.message.warning(t('lastShownPage'));
    // The active page moves only if it is the one being hidden; hiding another leaves the author
    // where he is.
    onChange((state) => ({
      ...state,
      activePageId: state.activePageId === id ? next : state.activePageId,
      pages: state.pages.map((page) => (page.id === id ? { ...page, hidden: true } : page)),
    }));
  };
  const actions: Record<string, (page: AdHocPage) => void> = {
    rename: ({ id, name }) => setRenamed({ id, before: name }),
    copy: ({ id }) =>
      onChange((state) => {
        // Without a copy the same state goes back, so nothing changes; otherwise the copy becomes
        // the active page.
        const { pages: next, copy } = copyAdHocPage(state.pages, id);
        return copy ? { ...state, pages: next, activePageId: copy.id } : state;
      }),
    hide,
    // The removal runs only once the question is answered, and then on the workspace of that
    // moment rather than on the pages drawn when it was asked.
    delete: (page) => askToDelete(page, pages, t, () => onChange((state) => withoutPage(state, page.id))),
  };
  /** A name of its own, once it is typed. */
  const endRenaming = ({ id, name }: AdHocPage) => {
    setRenamed(undefined);
    const others = pages.filter((page) => page.id !== id);
    // Spaces at the ends go, and an empty name falls back to the former one: ' Sales ' becomes
    // 'Sales', and '  ' becomes what the page was called before. The page itself is left out of
    // the comparison, or its own name would count as taken.
    const free = getUniquePageName(name.trim() || renamed?.before, others);
    // Uses the key of the typed letters, so that this correction belongs with them. A name that is
    // already fine causes no change.
    if (free !== name) changePage(id, { name: free }, `name:${id}`);
  };
  const add = (kind: PageKind) =>
    onChange((state) => {
      // Page and name are made from the state given to the change, not from the drawn pages, so
      // that two quick additions see each other.
      const page = createAdHocPage(kind, state.pages);
      const named = { ...page, name: getUniquePageName(page.name, state.pages) };
      return { ...state, pages: [...state.pages, named], activePageId: page.id };
    });

  return (
    <nav className="yqt-adhoc-tabs" aria-label={t('pages')}>
      <PageTabScrollButtons {...scroll} />
      <DndContext
        sensors={sensors}
        collisionDetection={closestCenter}
        onDragEnd={({ active, over }) =>
          over &&
          onChange((state) => {
            // The same array back means that no page has moved; the state is then returned as it
            // is, and no new workspace is made.
            const next = movePage(state.pages, String(active.id), String(over.id));
            return next === state.pages ? state : { ...state, pages: next };
          })
        }
      >
        <SortableContext items={shown.map(({ id }) => id)} strategy={horizontalListSortingStrategy}>
          <div ref={row} className="yqt-adhoc-tab-row" role="tablist" aria-label={t('pages')}>
            {shown.map((page) => (
              <PageTab
                key={page.id}
                page={page}
                isActive={page.id === activePageId}
                isRenamed={renamed?.id === page.id}
                onSelect={() => onSelect(page.id)}
                onAction={(key) => actions[key]?.(page)}
                onName={(name) => changePage(page.id, { name }, `name:${page.id}`)}
                onNamed={() => endRenaming(page)}
                onKeepName={() => {
                  // Only the tab whose id is in renamed shows the field that calls this, so the
                  // former name is there. It has to be read before the state is cleared.
                  changePage(page.id, { name: renamed!.before }, `name:${page.id}`);
                  setRenamed(undefined);
                }}
              />
            ))}
          </div>
        </SortableContext>
      </DndContext>
      <ChoiceMenu
        menu={{
          selectedKeys: [activePageId],
          items: pages.filter(isKnownPage).map((page) => ({
            key: page.id,
            icon: <KindIcon kind={page.pageKind} />,
            label: page.name,
            extra: page.hidden && <EyeOutlined title={t('showAgain')} aria-label={t('showAgain')} />,
          })),
          // The keys of the menu are the ids of the pages listed above, so the page is found.
          onClick: ({ key }) => open(pages.find(({ id }) => id === key)!),
        }}
      >
        <Button type="text" size="small" icon={<AppstoreOutlined />} title={t('allPages')} aria-label={t('allPages')} />
      </ChoiceMenu>
      {OFFERED_KINDS.map((kind) => (
        <AddPageIcon key={kind} kind={kind} title={t('addPage', { kind: pageKindOf(kind)!.label })} onClick={add} />
      ))}
    </nav>
  );
}

interface AddPageIconProps {
  kind: PageKind;
  title: string;
  onClick(kind: PageKind): void;
}

const AddPageIcon = ({ kind, title, onClick }: AddPageIconProps) => (
  <Button
    type="text"
    size="small"
    className="yqt-adhoc-add"
    title={title}
    aria-label={title}
    onClick={() => onClick(kind)}
  >
    <KindIcon kind={kind} />
    <PlusOutlined />
  </Button>
);

/**
 * The tab keeps no name of its own: it reports typing, its end and its withdrawal, and the bar
 * decides what becomes of them.
 */
interface PageTabProps {
  page: AdHocPage;
  isActive: boolean;
  isRenamed: boolean;
  onSelect(): void;
  onAction(key: string): void;
  /** Hears of every letter, so that a window that is closed meanwhile asks. */
  onName(name: string): void;
  /**
   * Called for Enter and when the field loses the focus.
   */
  onNamed(): void;
  /**
   * Called for Escape.
   */
  onKeepName(): void;
}

/**
 * While it is renamed, the button gives way to an input. The drag listeners sit on the button, so
 * keys and pointer in the field don't start a drag.
 */
function PageTab(props: PageTabProps) {
  const { page, isActive, isRenamed, onSelect, onAction, onName, onNamed, onKeepName } = props;
  const { t } = useTranslation(['pages/adHocDesigner', 'common']);
  // The attributes bring a role of their own, which is why role="tab" stands after them in the
  // button. Of the transform only x is used, so a dragged tab stays in its row.
  const { setNodeRef, attributes, listeners, transform, transition, isDragging } = useSortable({ id: page.id });
  const own = useRef<HTMLDivElement>(null);
  useEffect(() => {
    // Brings a tab into view when it becomes active, for instance one just added at the end;
    // 'nearest' leaves a tab that is already visible where it is.
    if (isActive) own.current?.scrollIntoView({ block: 'nearest', inline: 'nearest' });
  }, [isActive]);
  // One menu for both the right click on the tab and the button with the dots.
  const menu = { items: createPageMenuItems(page, t), onClick: ({ key }: { key: string }) => onAction(key) };
  return (
    <div
      ref={(element) => {
        // The element is needed twice: by the sorting, which measures it, and by the effect that
        // scrolls to it.
        setNodeRef(element);
        own.current = element;
      }}
      className={classes('yqt-adhoc-tab', isActive && 'is-active', isDragging && 'is-dragged')}
      style={{ transform: transform ? `translateX(${transform.x}px)` : undefined, transition }}
    >
      {isRenamed ? (
        <input
          // biome-ignore lint/a11y/noAutofocus: the user has just asked to type here
          autoFocus
          aria-label={t('rename')}
          value={page.name}
          onFocus={({ target }) => target.select()}
          onChange={({ target }) => onName(target.value)}
          onBlur={onNamed}
          onKeyDown={({ key, nativeEvent }) => {
            // An Enter that only confirms the characters of an input method, as when typing
            // Chinese, must not end the renaming.
            if (key === 'Enter' && !nativeEvent.isComposing) onNamed();
            if (key === 'Escape') onKeepName();
          }}
        />
      ) : (
        <ChoiceMenu trigger={['contextMenu']} menu={menu}>
          <button
            type="button"
            {...attributes}
            {...listeners}
            role="tab"
            aria-selected={isActive}
            title={page.name}
            onClick={onSelect}
            onDoubleClick={() => onAction('rename')}
          >
            <KindIcon kind={page.pageKind} />
            <span>{page.name}</span>
          </button>
        </ChoiceMenu>
      )}
      <ChoiceMenu menu={menu}>
        <Button
          type="text"
          size="small"
          className="yqt-adhoc-tab-more"
          icon={<MoreOutlined />}
          aria-label={t('moreOf', { name: page.name })}
        />
      </ChoiceMenu>
    </div>
  );
}

interface TabScroll {
  canGoBack: boolean;
  canGoOn: boolean;
  goBack(): void;
  goOn(): void;
}

/**
 * Takes no room while all tabs fit; otherwise both buttons are there, and the one with nothing on
 * its side is disabled.
 */
function PageTabScrollButtons({ canGoBack, canGoOn, goBack, goOn }: TabScroll) {
  const { t } = useTranslation('pages/adHocDesigner');
  const button = (label: string, icon: React.ReactNode, isPossible: boolean, onClick: () => void) => (
    <ToolButton label={label} icon={icon} disabled={!isPossible} onClick={onClick} />
  );
  if (!canGoBack && !canGoOn) return null;
  return (
    // biome-ignore lint/a11y/useSemanticElements: these are no fields of a form
    <div role="group" aria-label={t('browsePages')}>
      {button(t('earlierPages'), <LeftOutlined />, canGoBack, goBack)}
      {button(t('laterPages'), <RightOutlined />, canGoOn, goOn)}
    </div>
  );
}

/** Whether tabs lie beyond the ends of their row. */
function useTabScroll(row: React.RefObject<HTMLDivElement | null>, tabs: string): TabScroll {
  const [ends, setEnds] = useState({ canGoBack: false, canGoOn: false });
  const look = useCallback(() => {
    // Before the row is mounted all three count as 0, which gives no way in either direction.
    const { scrollLeft = 0, clientWidth = 0, scrollWidth = 0 } = row.current ?? {};
    // One pixel of tolerance, since scrollLeft can be a fraction. With a width of 500 in 1000, 300
    // leaves more to the right (800 < 999), while 499.5 counts as the end (999.5 is not below
    // 999).
    const next = { canGoBack: scrollLeft > 1, canGoOn: scrollLeft + clientWidth < scrollWidth - 1 };
    // Giving back the last object lets React skip the render; otherwise every scroll event would
    // draw the bar again.
    setEnds((last) => (last.canGoBack === next.canGoBack && last.canGoOn === next.canGoOn ? last : next));
  }, [row]);
  // The observer below hears of the size of the row, not of its content, so added or removed tabs
  // need this look of their own.
  useEffect(look, [look, tabs]);
  useEffect(() => {
    const element = row.current;
    if (!element) return undefined;
    const observer = new ResizeObserver(look);
    observer.observe(element);
    element.addEventListener('scroll', look, { passive: true });
    // Both have to go with the row, or they would go on measuring after the bar is gone.
    return () => {
      observer.disconnect();
      element.removeEventListener('scroll', look);
    };
  }, [row, look]);
  const go = (direction: 1 | -1) => {
    const element = row.current;
    // Moves by four fifths of the visible width, 400 pixels in a row of 500, so that some tabs
    // stay in view as a guide. The scroll events this causes update the buttons.
    element?.scrollBy({ left: direction * element.clientWidth * 0.8, behavior: 'smooth' });
  };
  return { ...ends, goBack: () => go(-1), goOn: () => go(1) };
}
