/*
 * Shows the catalogue of the portal beside the contents that a reader has opened as tabs. The
 * selected key of the tree decides what is in front: clicks in the tree, tabs, favourites and
 * links from reports go through open, and once the tree is read an effect turns the key into a tab
 * in portalTabs. Contents stay mounted while their id is in the cached list. Those that can be
 * refreshed leave a handle in a shared map, where the refresh button finds the one in front.
 */
import { ReloadOutlined, StarFilled, StarOutlined } from '@ant-design/icons';
import { Button, Empty } from 'antd';
import { lazy, memo, type RefObject, Suspense, useCallback, useEffect, useEffectEvent, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { Id } from '../../contracts/widget';
import { getPortalFolderTree, getPortalHomepages } from '../../services/portal';
import { LoadingPage } from '../../shell/core/pages/LoadingPage';
import { PageBoundary } from '../../shell/core/pages/PageBoundary';
import { ResultPage } from '../../shell/core/pages/ResultPage';
import { getRoutes, routeLoaders } from '../../shell/core/routes';
import { useDataPortalVisibility } from '../../shell/core/visibleRoutes';
import { CommonTree } from '../../shell/ui/resource/CommonTree';
import { ResourceLayout } from '../../shell/ui/resource/ResourceLayout';
import { findResource, isFolder, type ResourceNode, ROOT_KEY } from '../../shell/ui/resource/resourceNode';
import { TreeSearch } from '../../shell/ui/resource/TreeSearch';
import { entityKey } from '../../shell/ui/resource/toResourceTree';
import { useResourceTreeState } from '../../shell/ui/resource/useResourceTreeState';
import type { ViewerHandle } from '../../shell/ui/viewers';
import { nodeIcon } from '../catalogue/icons';
import { catalogueTree, collectExpandedKeys, isEntry } from '../catalogue/tree';
import { useReadyDashboards } from '../viewers/useReadyDashboards';
import { AddressView } from './AddressView';
import { EntryView } from './EntryView';
import { FavouriteList } from './favourites/FavouriteList';
import { type FavouriteField, filterFavoritesDataBySearch } from './favourites/favourites';
import { useFavourites } from './favourites/useFavourites';
import { TabStrip } from './TabStrip';
import { portalTabs, usePortalTabs } from './tabState';
import { closeTab, type HistoryLabel, openTab } from './tabs';
import './reader.css';

const MESSAGES = 'messages';
/**
 * Also a boundary: types below it are entries of the portal, which go to EntryView and can be
 * favourites. The message centre and addresses are neither.
 */
const MESSAGES_TYPE = 5;
const ADDRESS_TYPE = 6;
/** What a report has opened is known by its address. */
const ADDRESS = /^https?:/;

const FIELDS = ['1', '2', '3'] as const;
const ANYWHERE: { field: FavouriteField } = { field: '1' };

/** The portal as its readers see it: the catalogue, and what they have opened. */
export default function DataPortal() {
  // Until the check is done neither outcome is drawn, so that a reader with access doesn't see the
  // refusal flash by.
  const { visible, checked } = useDataPortalVisibility();
  if (!checked) return <LoadingPage />;
  return visible ? <Portal /> : <ResultPage status={403} />;
}

function Portal() {
  const { t } = useTranslation('pages/dataPortal');
  useReadyDashboards();
  const [filter, setFilter] = useState(ANYWHERE);
  const resources = useResourceTreeState({
    load: async () => {
      // The two requests run side by side, and the failure of either fails the whole load.
      const [homepages, root] = await Promise.all([getPortalHomepages(), getPortalFolderTree()]);
      // Only an explicit false hides an entry; one without pc_show is shown.
      const shown = catalogueTree({ homepages, root, isShown: ({ pc_show }) => pc_show !== false });
      // The message centre joins the tree as an entry with its own type, so that it is selected
      // and gets a tab like the others.
      const messages = { key: MESSAGES, title: t('xiaoxizhongxin'), type: 'entry', entryType: MESSAGES_TYPE };
      const children = [...shown.homepages, ...(shown.catalogue.children ?? []), messages];
      return { ...shown.catalogue, children };
    },
    openAtFirst: (root) => collectExpandedKeys([root]),
    rootTitle: t('shujumenhu'),
    isWanted: useCallback(
      ({ title, note }: ResourceNode, search: string) =>
        filterFavoritesDataBySearch([{ name: title, description: note as string }], filter.field, search).length > 0,
      [filter],
    ),
  });
  const { tree, loading, selectedKeys, setSelectedKeys, setExpandedKeys } = resources;
  // The children tell that the tree has been read. Acting earlier would find no node for a key in
  // the address and send the reader back to the root.
  const isRead = !loading && tree[0]?.children !== undefined;
  // No selection stands for the root. Keys become text, because the ids of the tabs are compared
  // with them strictly.
  const [activeId = ROOT_KEY] = selectedKeys.map(String);
  const tabs = usePortalTabs();
  const favourites = useFavourites();
  const [showsFavourites, setShowsFavourites] = useState(false);

  // Tells an arrival from a reader who has closed everything: only on arrival does a home page
  // open by itself.
  const hasOpened = useRef(false);

  /** Where the reader is going: an address that comes on the way there opens nothing. */
  const ahead = useRef<string>(undefined);
  // Opening what is in front already leaves nothing ahead: the key wouldn't change, no effect
  // would run, and the mark would stay and block later changes.
  function open(key: Id, options?: { replace: boolean }): void {
    ahead.current = String(key) === activeId ? undefined : String(key);
    setSelectedKeys([key], options);
  }
  // Turns the active key into a tab, or the bare root into something to show. As an effect event
  // it reads the latest tabs and tree, though changes in these don't run the effect again.
  const show = useEffectEvent(() => {
    // With B ahead, a key C that turns up in between ends here; the mark is cleared when B itself
    // has become active.
    if (ahead.current !== undefined && ahead.current !== activeId) return;
    ahead.current = undefined;
    if (activeId === ROOT_KEY) {
      // What was open last, or the first home page; whoever has closed all sees the empty page.
      const first = tabs.activeId ?? (hasOpened.current ? undefined : tree[0]?.children?.find(isHomepage)?.key);
      hasOpened.current = true;
      // Replaces the root instead of adding to the history, since going back to the root would
      // only lead here again.
      if (first !== undefined) open(first, { replace: true });
      return;
    }
    hasOpened.current = true;
    const label = ADDRESS.test(activeId) ? addressLabel(activeId) : labelOf(findResource(tree, activeId));
    // A folder or a key that is no longer in the tree has no label and leads back to the root.
    if (label) portalTabs.set((last) => ({ ...openTab(last, label), activeId }));
    else open(ROOT_KEY, { replace: true });
  });
  useEffect(() => {
    if (isRead) show();
  }, [isRead, activeId]);

  // Nothing lives on without the page: whoever comes back waits for the tab in front alone.
  useEffect(() => () => portalTabs.set({ cached: [] }), []);

  // A known address keeps its label. A new one goes by its host name, by which nameAddress later
  // sees that it still lacks a name.
  const addressLabel = (id: string): HistoryLabel =>
    tabs.allHistoryLabels.find((label) => label.id === id) ?? {
      ...{ id, label: new URL(id).hostname, type: ADDRESS_TYPE, isHomepage: false },
    };
  // Links of reports open beside them, not in a window.
  const hear = useEffectEvent(({ origin, data }: MessageEvent) => {
    // Any window may post messages here. Only those of the same origin with an http or https
    // address pass, because the address becomes a tab and is loaded.
    if (origin !== location.origin || data?.type !== 'open-url' || !ADDRESS.test(String(data.url))) return;
    const id = String(data.url);
    // A name that comes with the message wins over the label so far.
    const label = { ...addressLabel(id), ...(data.name && { label: String(data.name) }) };
    // The tab is entered before the key changes, so that show finds its label with the name and
    // doesn't make one from the host.
    portalTabs.set((last) => openTab(last, label));
    open(id);
  });
  // The listener is registered once and calls through the effect event, so it still sees the state
  // of the latest render.
  useEffect(() => {
    const listen = (event: MessageEvent) => hear(event);
    window.addEventListener('message', listen);
    return () => window.removeEventListener('message', listen);
  }, []);

  function close(id: string): void {
    // The store gets the next id along with the remaining tabs. If it kept the closed one, show
    // would open that again at the root. With no tab left, the root stays empty, as hasOpened is
    // set by then.
    const { tabs: left, next } = closeTab(portalTabs.get(), id);
    portalTabs.set({ ...left, activeId: next });
    open(next ?? ROOT_KEY, { replace: true });
  }

  // Kept in a ref, since a handle that comes or goes changes nothing that is drawn.
  const views = useRef(new Map<string, ViewerHandle>());
  const active = tabs.allHistoryLabels.find(({ id }) => id === activeId);
  const isOwnEntry = active !== undefined && active.type < MESSAGES_TYPE;
  // One search box serves both lists: the tree filters through isWanted, the favourites with this
  // field and text.
  const search = { field: filter.field, text: resources.search.trim() };
  return (
    <ResourceLayout
      onRetry={resources.onRetry}
      // Beside the home page alone, readers choose from the list. It doesn't come and go with each change of tabs.
      showsReport={tabs.allHistoryLabels.some(({ type, isHomepage }) => type < MESSAGES_TYPE && !isHomepage)}
      isWide
      leftHeader={
        <div className="yqt-portal-search">
          <TreeSearch
            placeholder={t('sousuo')}
            onSearch={resources.setSearch}
            filter={{
              label: t('sousuofanwei'),
              groups: [
                {
                  name: 'field',
                  title: t('sousuofanwei'),
                  options: FIELDS.map((value) => ({ value, label: t(`fields.${value}`) })),
                },
              ],
              value: filter,
              usual: ANYWHERE,
              onChange: setFilter,
            }}
          />
          <Button
            type="text"
            icon={showsFavourites ? <StarFilled /> : <StarOutlined />}
            aria-label={t('shoucang')}
            aria-pressed={showsFavourites}
            onClick={() => setShowsFavourites(!showsFavourites)}
          />
        </div>
      }
      leftActions={
        showsFavourites && (
          <FavouriteList
            entries={filterFavoritesDataBySearch(favourites.list, search.field, search.text)}
            activeId={activeId}
            onOpen={(id) => open(entityKey(id))}
            onRemove={(id) => void favourites.toggle(id)}
          />
        )
      }
      tree={
        <CommonTree
          {...resources.treeProps}
          iconOf={nodeIcon}
          emptyText={t('meiyouzhaodao')}
          onSelect={(node) => {
            // An entry opens, whereas a click on a folder only folds or unfolds it and leaves the
            // content in front as it is.
            if (isEntry(node)) return open(node.key);
            setExpandedKeys((keys) =>
              keys.includes(node.key) ? keys.filter((key) => key !== node.key) : [...keys, node.key],
            );
          }}
        />
      }
    >
      <div className="yqt-portal">
        {tabs.allHistoryLabels.length > 0 && (
          <header>
            <TabStrip labels={tabs.allHistoryLabels} activeId={activeId} onSelect={(id) => open(id)} onClose={close} />
            {isOwnEntry && (
              <Button
                type="text"
                icon={favourites.isFavourite(activeId) ? <StarFilled /> : <StarOutlined />}
                aria-label={t(favourites.isFavourite(activeId) ? 'yishoucang' : 'jiarushoucang')}
                aria-pressed={favourites.isFavourite(activeId)}
                onClick={() => void favourites.toggle(activeId)}
              />
            )}
            <Button
              type="text"
              icon={<ReloadOutlined />}
              aria-label={t('shuaxin')}
              disabled={active?.type === MESSAGES_TYPE}
              onClick={() => views.current.get(activeId)?.refresh()}
            />
          </header>
        )}
        <div className="dataPortalRightContent yqt-portal-contents">
          {tabs.cached.map((id) => {
            // A cached id without a label has no type to choose a view by, so nothing is drawn for
            // it.
            const label = tabs.allHistoryLabels.find((one) => one.id === id);
            if (!label) return null;
            return (
              <Content
                key={id}
                label={label}
                watermark={findResource(tree, id)?.watermark as Id | undefined}
                isActive={id === activeId}
                views={views}
              />
            );
          })}
          {!active && loading && <LoadingPage />}
          {!active && isRead && <Empty className="yqt-portal-empty" description={t('xuanzeneirong')} />}
        </div>
      </div>
    </ResourceLayout>
  );
}

const isHomepage = ({ is_homepage }: ResourceNode) => is_homepage === true;

/**
 * Gives undefined for folders and missing nodes, on which show relies. An entryType that is
 * missing, 0 or not a number becomes type 1.
 */
function labelOf(node: ResourceNode | undefined): HistoryLabel | undefined {
  if (!node || isFolder(node)) return undefined;
  return {
    id: String(node.key),
    label: node.title,
    type: Number(node.entryType) || 1,
    isHomepage: isHomepage(node),
  };
}

/** The page behind the bell of the sidebar. */
const MessageCentre = lazy(async () => {
  // The loader comes from the table of routes and runs when the tab is first drawn. The table has
  // to hold /messages, or the call below throws.
  const load = routeLoaders(getRoutes())['/messages'];
  return (await load!()) as { default: () => React.ReactNode };
});

/** An address that was opened without a name, as after a reload, takes that of its report. */
const nameAddress = (id: string, name: string) =>
  portalTabs.set(({ allHistoryLabels }) => ({
    allHistoryLabels: allHistoryLabels.map((one) =>
      one.id === id && one.label === new URL(id).hostname ? { ...one, label: name } : one,
    ),
  }));

interface ContentProps {
  label: HistoryLabel;
  watermark?: Id;
  isActive: boolean;
  /**
   * Filled by the contents themselves and read by the refresh button of the page.
   */
  views: RefObject<Map<string, ViewerHandle>>;
}

/** What a tab shows. Behind the others it keeps its size, so that coming back draws nothing anew. */
const Content = memo(function Content({ label, watermark, isActive, views }: ContentProps) {
  const { id, type } = label;
  // React calls a changed ref callback with null and the new one with the handle, so this one
  // stays the same while the id does. The null at unmounting takes the handle out of the map.
  const ref = useCallback(
    (view: ViewerHandle | null) => {
      if (view) views.current.set(id, view);
      else views.current.delete(id);
    },
    [id, views],
  );
  // React would write false into a data attribute as text. Undefined leaves the attribute out, so
  // that its mere presence marks the tab in front.
  return (
    <section className="yqt-portal-content" aria-label={label.label} data-active={isActive || undefined}>
      <PageBoundary>
        {/* What a tab waits for concerns no other part of the page. */}
        <Suspense fallback={<LoadingPage />}>
          {type === MESSAGES_TYPE && <MessageCentre />}
          {type === ADDRESS_TYPE && (
            <AddressView ref={ref} address={id} title={label.label} onName={(name) => nameAddress(id, name)} />
          )}
          {type < MESSAGES_TYPE && <EntryView ref={ref} id={id} title={label.label} watermark={watermark} />}
        </Suspense>
      </PageBoundary>
    </section>
  );
});
