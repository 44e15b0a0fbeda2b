/*
 * Opens one entry of the portal, reading its details and the reader's rights together. A refusal
 * comes back as a value and gets its own page, while other failures are thrown and lead to a page
 * with a retry button. Entries of the address type go to Outside, which tells the application's
 * own reports and forms from foreign pages; the rest go to PublishedView. Refreshing reads the
 * entry again and passes the call on to the view that is shown.
 */
import { Button } from 'antd';
import { type Ref, useEffect, useEffectEvent, useImperativeHandle, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { Id } from '../../contracts/widget';
import { isRecord } from '../../kernel/records';
import { getPermissionByItemId } from '../../services/permission';
import { getPortalDetail, type PortalEntry } from '../../services/portal';
import { selectUserProfile } from '../../shell/core/auth';
import { failureStatus } from '../../shell/core/failures';
import { LoadingPage } from '../../shell/core/pages/LoadingPage';
import { ResultPage } from '../../shell/core/pages/ResultPage';
import { useAppStore } from '../../shell/core/store';
import { useLoaded } from '../../shell/ui/hooks/useLoaded';
import type { ViewerHandle } from '../../shell/ui/viewers';
import { NWatermark } from '../../shell/ui/watermark/NWatermark';
import { getAdHocDashboardPageId, linkAddress } from '../catalogue/linkParameters';
import { previewOf } from '../viewers/LinkTarget';
import { PublishedView } from '../viewers/PublishedView';
import { useWatermark } from '../viewers/useWatermark';
import { AddressView } from './AddressView';
import { OutsidePage } from './outside/OutsidePage';

interface EntryViewProps {
  id: Id;
  title: string;
  /** That of the folder around the entry. */
  watermark?: Id;
  isPhone?: boolean;
  onOpened?(entry: PortalEntry): void;
  ref?: Ref<ViewerHandle>;
}

/** What the reader may do with an entry. */
type EntryRights = Partial<Record<'read' | 'export' | 'print' | 'add' | 'edit' | 'delete' | 'import', boolean>>;

/**
 * Holds either an entry with its rights or a refusal alone; the view goes by whether there is an
 * entry.
 */
interface OpenedEntry {
  entry?: PortalEntry;
  rights?: EntryRights;
  /** The status of a refusal that another try doesn't change. */
  refusal?: number;
}

/**
 * Statuses that become a refusal without a retry button.
 */
const FINAL = [403, 404];
const ADDRESS = 4;

/** Some servers know of no rights to an entry that everybody may read. */
async function readRights(id: Id): Promise<EntryRights> {
  // A 404 means no known rights, not a missing entry, so it becomes an empty record and the entry
  // still opens. Other failures go on to openEntry.
  const answer = await getPermissionByItemId<unknown>(id).catch((failure) => {
    if (failureStatus(failure) !== 404) throw failure;
    return {};
  });
  // The rights may come bare or inside data: { data: { read: false } } and { read: false } give
  // the same.
  return (isRecord(answer) && isRecord(answer.data) ? answer.data : answer) as EntryRights;
}

async function openEntry(id: Id): Promise<OpenedEntry> {
  try {
    const [entry, rights] = await Promise.all([getPortalDetail({ id }), readRights(id)]);
    // Only an explicit false forbids reading; where read is missing the entry opens.
    return rights.read === false ? { refusal: 403 } : { entry, rights };
  } catch (failure) {
    // A failure without a status counts as 0, which is not final, and is thrown so that the reader
    // can try again.
    const status = failureStatus(failure) ?? 0;
    if (FINAL.includes(status)) return { refusal: status };
    throw failure;
  }
}

/** An entry of the portal with its reader's rights: on a phone from the source that it has for those. */
export function EntryView({ id, title, watermark, isPhone = false, onOpened, ref }: EntryViewProps) {
  const { t } = useTranslation(['pages/dataPortal', 'common']);
  const { value, hasFailed, reload } = useLoaded(id, openEntry);
  const opened = value?.entry;
  // Through the effect event a new callback from the parent doesn't report the same entry twice; a
  // newly read entry is reported again.
  const tell = useEffectEvent((entry: PortalEntry) => onOpened?.(entry));
  useEffect(() => {
    if (opened) tell(opened);
  }, [opened]);
  const view = useRef<ViewerHandle>(null);
  const [revision, setRevision] = useState(0);
  useImperativeHandle(ref, () => ({
    /** What was published anew or forbidden meanwhile counts too. */
    async refresh() {
      // Only an explicit false from the view stops the refresh. With no view, or one that doesn't
      // ask, the result is undefined and it goes on.
      if ((await view.current?.mayBeginAnew?.()) === false) return;
      void reload();
      setRevision((last) => last + 1);
      view.current?.refresh();
    },
  }));
  if (hasFailed) {
    const retry = (
      <Button type="primary" onClick={() => void reload()}>
        {t('common:chongshi')}
      </Button>
    );
    return <ResultPage status={500} title={t('neirongweijiazai')} subTitle="" extra={retry} />;
  }
  if (!value) return <LoadingPage />;
  const { entry, rights = {}, refusal } = value;
  if (!entry) {
    return (
      <ResultPage status={refusal} title={t(refusal === 403 ? 'wuquanchakan' : 'neirongbucunzai')} showHome={false} />
    );
  }
  // A phone takes mobile_src where it is filled, otherwise pc_src like everyone else.
  const source = (isPhone && entry.mobile_src) || entry.pc_src;
  if (!source) return <ResultPage status="info" title={t('meiyouneirong')} subTitle="" showHome={false} />;
  if (entry.type === ADDRESS) return <Outside {...{ entry, source, title, watermark }} ref={view} />;
  // An entry without a type counts as 1. Export and print need an explicit true, so unknown rights
  // allow reading but neither of these.
  return (
    <PublishedView
      ref={view}
      type={entry.type ?? 1}
      id={source}
      entry={id}
      pageId={getAdHocDashboardPageId(entry.link_parameters)}
      permissions={{ export: rights.export === true, print: rights.print === true }}
      watermark={watermark}
      revision={revision}
      isPhone={isPhone}
    />
  );
}

interface OutsideProps extends Pick<EntryViewProps, 'title' | 'watermark' | 'ref'> {
  entry: PortalEntry;
  source: Id;
}

function Outside({ entry, source, title, watermark, ref }: OutsideProps) {
  const { t } = useTranslation('pages/dataPortal');
  const reader = useAppStore(selectUserProfile);
  // Stands before the returns, since hooks must run in the same order at each render, though only
  // the foreign page below uses the mark.
  const mark = useWatermark(watermark);
  const { parameter_passing_enabled: passes, link_parameters: parameters = [] } = entry;
  // While passing is not enabled the list is empty, even if the entry has parameters stored.
  const address = linkAddress(source, passes ? parameters : [], reader);
  if (!address) return <ResultPage status="warning" title={t('dizhibukeyong')} subTitle="" showHome={false} />;
  // AddressView is handed the watermark itself, so the one below is laid over foreign pages alone.
  if (previewOf(address)) return <AddressView {...{ address, title, watermark, ref }} />;
  return (
    <>
      <OutsidePage ref={ref} address={address} title={title} />
      <NWatermark config={mark} />
    </>
  );
}
