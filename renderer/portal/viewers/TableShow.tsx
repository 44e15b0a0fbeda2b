/*
 * Runs a spreadsheet report inside a React component. One effect loads the report engine, builds a
 * sheet in the box element from the stored record and wires the sheet's events to state, links and
 * logging; its cleanup takes that sheet down again. The live sheet sits in a ref that the handle
 * for the parent, the retry button and the reconnect effect read, so each of them copes with there
 * being no sheet. Data sets that failed to load are kept in state and drive both the notice and
 * the reload on reconnecting.
 */
import { Alert } from 'antd';
import { type RefObject, useEffect, useImperativeHandle, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { DataSource } from '../../contracts/dashboard';
import type { ReportDataset } from '../../contracts/sheet';
import { isRecord, recordOf, recordsIn } from '../../kernel/records';
import { mentionsIn } from '../../kernel/sheetFields';
import { openAddress } from '../../platform/openAddress';
import { onBackOnline } from '../../shell/core/networkStatus';
import { listText } from '../../shell/core/translations';
import { loadReportEngine } from '../../shell/ui/reports/loadReportEngine';
import type { ViewerProps } from '../../shell/ui/viewers';
import { LinkedView, type LinkHandle } from './LinkedView';
import { LostData } from './LostData';
import { addressOfJump } from './openByType';
import { keepQueryPlan, logUse, readQueryPlans } from './reportEvents';
import { runTasks } from './runTasks';
import { onUpdateData } from './sheetData';
import { takeInstance } from './takeInstance';

type TableShowProps = Required<Pick<ViewerProps, 'id' | 'record'>> &
  Pick<ViewerProps, 'query' | 'permissions' | 'ref'> & {
    /** Where the organisation's watermark lies over the report. */
    watermark?: RefObject<HTMLElement | null>;
  };

type Workbook = ReturnType<Awaited<ReturnType<typeof loadReportEngine>>>;

/** A running spreadsheet report. */
export function TableShow({ id, record, query, permissions, watermark, ref }: TableShowProps) {
  const box = useRef<HTMLDivElement>(null);
  const links = useRef<LinkHandle>(null);
  const instance = useRef<Workbook>(undefined);
  const [failure, setFailure] = useState<{ error: unknown }>();
  const [lost, setLost] = useState<readonly ReportDataset[]>([]);
  const [shared, setShared] = useState('');
  // Kept as text so that a parent passing new but equal objects doesn't rebuild the sheet. An
  // undefined query vanishes from the text, and the default of an empty object applies when it is
  // parsed back.
  const given = JSON.stringify({ query, permissions });
  const isFilledIn = () => instance.current?.data.settings.mode === 'edit';
  const { t, i18n } = useTranslation('chartshow');
  const { language } = i18n; // what runs keeps its texts
  const [spoken, speak] = useState(language);
  // A new `spoken` rebuilds the sheet, so a change of language is held back while the sheet is in
  // edit mode and would lose its state.
  useEffect(() => {
    if (!isFilledIn()) speak(language);
  }, [language]);
  // With no sheet there is nothing to lose, so the answer is true.
  const mayBeginAnew = async () => (await instance.current?.mayBeginAnew()) ?? true;
  useImperativeHandle(ref, () => ({ refresh: () => instance.current?.refresh(), isFilledIn, mayBeginAnew }));

  useEffect(() => {
    const gone = new AbortController();
    const { signal } = gone;
    let release: (() => void) | undefined;
    async function create(place: HTMLElement): Promise<void> {
      const createSheet = await loadReportEngine();
      // The component may have gone, or its inputs changed, while the engine loaded. A sheet built
      // after that would have no cleanup to destroy it.
      if (signal.aborted) return;
      setLost([]);
      setShared('');
      const { query: defaultParams = {}, permissions: rights } = JSON.parse(given);
      // A setting that comes as an object is cloned, so changes to it while the sheet runs don't
      // reach the caller's record.
      const setting = typeof record.setting === 'string' ? JSON.parse(record.setting) : structuredClone(record.setting);
      const { config, data } = isRecord(setting) ? setting : {};
      const sources = recordsIn(recordOf(data).dataConfig) as unknown as DataSource[];
      const identity = { id, name: record.name };
      const mentions = mentionsIn(config);
      const options: Parameters<typeof createSheet>[1] = {
        permissions: rights,
        openAddress,
        downloadFileName: record.name,
        watermark: () => watermark?.current?.querySelector('svg'),
        onUpdateData: (datasets, values, scene) => onUpdateData(datasets, values, scene, { gone: signal, mentions }),
        queryPlans: () => readQueryPlans(identity),
      };
      const sheet = createSheet(place, options, config, sources, defaultParams);
      sheet.on('penetrate', async (content, clicked) => {
        const values = Object.entries(clicked ?? {}).map(([name, value]) => ({ name, value }));
        const address = await addressOfJump({ content, values }, sheet, { leavesOutMissing: true });
        // Working out the address takes time, and a sheet that has been replaced meanwhile must
        // not open a link.
        if (!signal.aborted) links.current?.open(content, address);
      });
      // Each answer replaces the list, so one without failures empties it and ends the wait for
      // the connection.
      sheet.on('answered', (datasets) => {
        if (!signal.aborted) setLost(datasets.filter(({ isFailed }) => isFailed));
      });
      sheet.on('names-shared', (columns) => setShared(listText(columns)));
      sheet.on('toolbar-event', runTasks);
      sheet.on('query-plan', (...change) => void keepQueryPlan(identity, ...change));
      sheet.on('query-request', (values) => logUse(identity, values));
      sheet.on('toolbar_print', () => logUse(identity, 'print'));
      sheet.on('toolbar_download', () => logUse(identity, 'download'));
      instance.current = sheet;
      const leave = takeInstance(place, sheet);
      // The ref is cleared before the sheet is destroyed, so no handle reaches a dead one. The box
      // is emptied because the next sheet is built in the same element.
      release = () => {
        leave();
        instance.current = undefined;
        sheet.destroy();
        place.replaceChildren();
      };
    }
    // Error boundaries don't catch rejected promises, so the error goes into state and is thrown
    // during the next render. Errors of an abandoned run are dropped.
    if (box.current) create(box.current).catch((error) => !signal.aborted && setFailure({ error }));
    return () => {
      gone.abort();
      release?.();
    };
  }, [id, record, given, watermark, spoken]);

  // As a boolean it keeps the subscription below in place when the list goes from one failed data
  // set to two.
  const isLost = lost.length > 0;
  useEffect(() => {
    if (!isLost) return undefined;
    return onBackOnline(() => {
      // Reloading by itself must not disturb a sheet in edit mode; the retry button asks through
      // `mayBeginAnew` instead.
      if (!isFilledIn()) void instance.current?.refresh();
    });
  }, [isLost]);

  if (failure) throw failure.error;
  return (
    <LinkedView ref={links} subject={record} name={record.name}>
      <div className="yqt-viewer-place">
        <LostData
          datasets={lost}
          onRetry={async () => {
            if (await mayBeginAnew()) await instance.current?.refresh();
          }}
        />
        {shared && <Alert banner type="info" title={t('tongmingshuoming', { name: shared })} />}
        <div ref={box} className="yqt-viewer-sheet" />
      </div>
    </LinkedView>
  );
}
