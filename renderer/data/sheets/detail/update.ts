/** How a data sheet stays current: its settings as the panel shows them, and as the server takes them. */

import { type DataAssetTable, type DatasheetColumn, type PreviewAnswer, SHEET } from '../../../contracts/data';
import { readSchedule, type ScheduleDraft, timesIn } from '../../../kernel/schedule';
import { mergeColumns } from '../../../kernel/sheetFields';
import type { Say } from '../../../locales/texts';
import { listText } from '../../../shell/core/translations';

export interface UpdateSettings {
  mode: 'direct' | 'extract' | 'excel';
  schedule: ScheduleDraft;
  /** How the rows of a new workbook meet those that are there. */
  strategy: number;
  /** The `o_name`s of the columns by which rows are told apart. */
  key: string[];
}

/** By strategy: the codes of the server, and the text for the user. */
export const STRATEGIES = [
  { update_type: 0, pk_update_type: 0, text: 'tihuan' },
  { update_type: 2, pk_update_type: 0, text: 'anzhujianzhuijiayugengxin' },
  { update_type: 2, pk_update_type: 1, text: 'anzhujianzhujinzhuijia' },
  { update_type: 2, pk_update_type: 2, text: 'anzhujianjingengxin' },
  { update_type: 3, pk_update_type: 0, text: 'zhuijia' },
] as const;

export const needsKey = (strategy: number) => STRATEGIES[strategy]?.update_type === 2;
/** Whether the rows of a workbook that comes twice stand there twice. */
export const addsAll = (strategy: number) => STRATEGIES[strategy]?.update_type === 3;

/** A sheet's columns once a new workbook has come: where rows stay, all that they have stay too. */
export const columnsAfter = (
  known: readonly DatasheetColumn[],
  found: PreviewAnswer['columns'] = [],
  strategy: number,
): DatasheetColumn[] => {
  if (strategy === 0) return mergeColumns(known, found);
  const stored = known.filter(({ formula }) => !formula);
  const names = new Set(stored.map(({ o_name }) => o_name));
  const added = mergeColumns([], found).filter(({ o_name }) => !names.has(o_name));
  return mergeColumns(known, [...stored, ...added]);
};

/**
 * Columns that a workbook names as the sheet shows them, while rows find them by their names in the source. A second column
 * that shows under the same name holds the rows of such workbooks that came unnoticed.
 */
export function shownNamesIn(
  { columns, processing_columns = [] }: Pick<DataAssetTable, 'columns' | 'processing_columns'>,
  found: readonly Pick<DatasheetColumn, 'o_name'>[],
): Pick<DatasheetColumn, 'o_name' | 'name'>[] {
  const has = new Set(found.map(({ o_name }) => o_name));
  const shownAs = new Map(columns.map(({ o_name, name }) => [o_name, name]));
  return [...columns, ...processing_columns].filter(
    ({ o_name, name, formula }) =>
      !formula && shownAs.has(o_name) && !has.has(o_name) && has.has(name) && (shownAs.get(name) ?? name) === name,
  );
}

type SheetUpdate = Pick<
  DataAssetTable,
  | 'type'
  | 'connect_mode'
  | 'refresh_type'
  | 'refresh_interval'
  | 'refresh_time'
  | 'update_type'
  | 'pk_update_type'
  | 'primary_key'
>;

const USUAL_MINUTES = 60;

/** Another pair of codes means that the rows are replaced. */
const strategyOf = ({ update_type = 0, pk_update_type = 0 }: Partial<SheetUpdate>): number =>
  Math.max(
    0,
    STRATEGIES.findIndex((one) => one.update_type === update_type && one.pk_update_type === pk_update_type),
  );

export function updateSettings(sheet: SheetUpdate): UpdateSettings {
  const { type, connect_mode, refresh_type, primary_key = '' } = sheet;
  const schedule = readSchedule(sheet, USUAL_MINUTES);
  return {
    mode: type === SHEET.workbook ? 'excel' : connect_mode === 2 ? 'extract' : 'direct',
    schedule: { ...schedule, kind: refresh_type === 1 ? 1 : 0 },
    strategy: strategyOf(sheet),
    key: primary_key
      .split(',')
      .map((name) => name.trim())
      .filter(Boolean),
  };
}

/** What a save sends. */
export function updateRequest(type: number, { mode, schedule, strategy, key }: UpdateSettings): Partial<SheetUpdate> {
  const common = { type } as Partial<SheetUpdate>;
  if (mode === 'excel') {
    const { update_type, pk_update_type } = STRATEGIES[strategy] ?? STRATEGIES[0];
    return { ...common, update_type, pk_update_type, primary_key: key.join() };
  }
  const times = timesIn(schedule.times);
  return {
    ...common,
    connect_mode: mode === 'extract' ? 2 : 1,
    refresh_type: schedule.kind === 1 ? 1 : 0,
    refresh_interval: schedule.minutes,
    ...(times.length && { refresh_time: times.join() }),
  };
}

type Translate = Say<'pages/dataAsset'>;

/** When the rows are read anew, in words. */
export function formatExtractRefreshDetail(sheet: Partial<SheetUpdate> | undefined, t: Translate): string {
  if (!sheet) return '';
  const { refresh_type, refresh_interval = 30, refresh_time } = sheet;
  if (refresh_type === 1) return t('refresh.interval', { minutes: refresh_interval });
  return t('refresh.daily', { times: listText(timesIn(refresh_time)) });
}

/** How a sheet of the list stays current; empty for kinds that have no choice. */
export function updateModeText(sheet: Partial<SheetUpdate>, t: Translate): string {
  if (sheet.type === SHEET.workbook) return t(STRATEGIES[strategyOf(sheet)]?.text ?? 'tihuan');
  if (sheet.type !== SHEET.sql) return '';
  if (sheet.connect_mode === 1) return t('zhilianmoshi');
  return sheet.connect_mode === 2 ? formatExtractRefreshDetail(sheet, t) : '';
}
