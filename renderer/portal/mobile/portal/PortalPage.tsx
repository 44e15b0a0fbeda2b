/*
 * Shows the portal entry that the address names under `entry`, or the catalogue in its place while
 * none is named. The loaded catalogue gives the entry its title and watermark and also fills the
 * drawer. Where the address names no entry, an effect picks the last report or a homepage and puts
 * it into the address, from which the page then renders. EntryView reports what it has opened, and
 * that is remembered for the next visit.
 */
import { MenuOutlined } from '@ant-design/icons';
import { Button, Drawer, Empty } from 'antd';
import { useEffect, useEffectEvent, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { Id } from '../../../contracts/widget';
import { getPortalFolderTree, getPortalHomepages, type PortalEntry } from '../../../services/portal';
import { LoadingPage } from '../../../shell/core/pages/LoadingPage';
import { LoadFailed } from '../../../shell/ui/feedback/LoadFailed';
import { useLoaded } from '../../../shell/ui/hooks/useLoaded';
import { useOverlay } from '../../../shell/ui/hooks/useOverlay';
import { findResource, type ResourceNode } from '../../../shell/ui/resource/resourceNode';
import { entityKey } from '../../../shell/ui/resource/toResourceTree';
import { catalogueTree } from '../../catalogue/tree';
import { EntryView } from '../../reader/EntryView';
import { useReadyDashboards } from '../../viewers/useReadyDashboards';
import type { Place } from '../MobileApp';
import { PhoneHeader } from '../PhoneHeader';
import { Catalogue } from './Catalogue';
import { getLastReport, setLastReport } from './lastReport';

const CATALOGUE = 'catalogue';

async function readCatalogue(): Promise<ResourceNode[]> {
  // Both requests run side by side, and if one fails the whole read fails.
  const [homepages, root] = await Promise.all([getPortalHomepages(), getPortalFolderTree()]);
  // Only an explicit false hides a node on the phone; one without the flag is shown.
  const shown = catalogueTree({ homepages, root, isShown: ({ mobile_show }) => mobile_show !== false });
  // The homepages come first, then the children of the root folder, without a row for the root
  // itself.
  return [...shown.homepages, ...(shown.catalogue.children ?? [])];
}

/** One entry of the portal, and the catalogue from which others are opened. */
export function PortalPage({ place }: { place: Place }) {
  const { t } = useTranslation('pages/mobile');
  useReadyDashboards();
  const { value: nodes, hasFailed, reload } = useLoaded(CATALOGUE, readCatalogue);
  const [overlay, show] = useOverlay();
  const [last, setLast] = useState(getLastReport);
  const entry = place.query.get('entry') ?? undefined;
  // Undefined while the catalogue is loading and where it doesn't hold the entry; the title then
  // falls back and no watermark is passed on.
  const node = nodes && entry ? findResource(nodes, entry) : undefined;
  // The remembered name can stand in for the title before the catalogue has arrived, but only if
  // it belongs to the entry in the address.
  const lastName = last && entityKey(last.id) === entry ? last.name : undefined;
  const title = node?.title ?? lastName ?? t('pages.portal');

  // An effect event reads the current `last` and `place` without making them dependencies, so
  // remembering a report doesn't start the choice again.
  const begin = useEffectEvent(() => {
    if (entry || !nodes) return;
    // The remembered report may have gone from the catalogue, so it is looked up first. Failing
    // that the first homepage is taken, and without one the address stays as it is and the
    // catalogue shows.
    const isThere = last && findResource(nodes, entityKey(last.id));
    const first = isThere ? entityKey(last.id) : nodes.find(({ is_homepage }) => is_homepage)?.key;
    if (first !== undefined) place.go({ entry: String(first) });
  });
  // Runs when the catalogue arrives and again whenever the entry changes, so an address that has
  // lost its entry gets one anew.
  useEffect(() => begin(), [entry, nodes]);

  function keep(opened: PortalEntry) {
    // The state serves this page at once, the storage the next time it is mounted.
    setLast(opened);
    setLastReport(opened);
  }

  const catalogue = nodes?.length ? (
    <Catalogue nodes={nodes} activeKey={entry} onOpen={(key) => place.go({ entry: key })} />
  ) : (
    <Empty className="yqt-phone-empty" description={t('muluweikong')} />
  );
  // Body and drawer share these contents, so a failure or a pending read shows in both. A failure
  // is looked at first, then whether the nodes are there.
  const contents = hasFailed ? <LoadFailed onRetry={reload} /> : nodes ? catalogue : <LoadingPage />;
  return (
    <>
      <PhoneHeader
        title={title}
        before={<Button type="text" icon={<MenuOutlined />} aria-label={t('mulu')} onClick={() => show(CATALOGUE)} />}
      />
      <div className="yqt-phone-body">
        {/* The folder knows the watermark. */}
        {entry && nodes ? (
          <EntryView
            key={entry}
            id={entry}
            title={title}
            watermark={node?.watermark as Id | undefined}
            isPhone
            onOpened={keep}
          />
        ) : (
          contents
        )}
      </div>
      <Drawer
        open={overlay === CATALOGUE}
        placement="left"
        size="min(86vw, 360px)"
        title={t('mulu')}
        rootClassName="yqt-phone-drawer"
        onClose={() => show(undefined)}
      >
        {contents}
      </Drawer>
    </>
  );
}
