/** Sheets made of several worksheets at once. */
import type { DataAssetTable, DatasheetColumn, PreviewAnswer } from '../../../contracts/data';
import { FieldType, type Id } from '../../../contracts/widget';
import { mergeColumns } from '../../../kernel/sheetFields';
import type { WorksheetPreview } from '../../../services/datasheet';
import { needsKey, STRATEGIES } from '../detail/update';
import type { Workbook } from '../workbooks';
import type { Translate } from './sources/kind';

export interface Worksheet {
  key: string;
  file: Id;
  filename: string;
  sheetName: string;
  /** Empty while somebody types it. */
  header: number | null;
  /** The name of the data sheet. */
  name: string;
  columns: DatasheetColumn[];
  rows: NonNullable<PreviewAnswer['data']>;
  strategy: number;
  /** Source names of the columns by which rows are told apart. */
  updateKeys: string[];
  isLoading: boolean;
  /** The columns are those of the present header rows. */
  isPreviewed: boolean;
  /** The number of its newest preview: an older answer comes too late. */
  request: number;
}

export interface Batch {
  workbooks: Workbook[];
  sheets: Readonly<Record<string, Worksheet>>;
  /** In the order in which they were chosen. */
  selected: string[];
  active?: string;
}

export const emptyBatch: Batch = { workbooks: [], sheets: {}, selected: [] };

export const sheetKey = (file: Id, sheetName: string): string => JSON.stringify([String(file), sheetName]);
export const keysOf = ({ file, sheetNames }: Workbook): string[] => sheetNames.map((name) => sheetKey(file, name));

/** With several files a worksheet's name alone says too little, and that of a text table is the server's own. */
function tableName({ filename }: Workbook, sheetName: string, isOnly: boolean): string {
  const file = filename.replace(/\.[^.]+$/, '');
  if (/\.csv$/i.test(filename)) return file;
  return isOnly ? sheetName : `${file}-${sheetName}`;
}

export function addWorkbooks(batch: Batch, added: readonly Workbook[]): Batch {
  const workbooks = [...batch.workbooks, ...added];
  const isOnly = workbooks.length === 1;
  const sheets = { ...batch.sheets };
  for (const workbook of workbooks) {
    for (const sheetName of workbook.sheetNames) {
      const key = sheetKey(workbook.file, sheetName);
      const { file, filename } = workbook;
      const known = sheets[key];
      const name = tableName(workbook, sheetName, isOnly);
      // The first file's tables get its name too, unless somebody has named them.
      if (known) sheets[key] = known.name === sheetName ? { ...known, name } : known;
      else {
        sheets[key] = {
          ...{ key, file, filename, sheetName, name, header: 1, columns: [], rows: [], strategy: 0, updateKeys: [] },
          ...{ isLoading: false, isPreviewed: false, request: 0 },
        };
      }
    }
  }
  return { ...batch, workbooks, sheets };
}

export function removeWorkbook(batch: Batch, file: Id): Batch {
  const gone = new Set(batch.workbooks.filter((one) => one.file === file).flatMap(keysOf));
  const stays = (key: string) => !gone.has(key);
  return {
    workbooks: batch.workbooks.filter((one) => one.file !== file),
    sheets: Object.fromEntries(Object.entries(batch.sheets).filter(([key]) => stays(key))),
    selected: batch.selected.filter(stays),
    active: batch.active && stays(batch.active) ? batch.active : undefined,
  };
}

export function selectKeys(batch: Batch, keys: readonly string[], isSelected: boolean): Batch {
  if (!isSelected) return { ...batch, selected: batch.selected.filter((key) => !keys.includes(key)) };
  return { ...batch, selected: [...new Set([...batch.selected, ...keys])], active: batch.active ?? keys[0] };
}

export function changeSheet(batch: Batch, key: string, change: Partial<Worksheet>): Batch {
  const sheet = batch.sheets[key];
  return sheet ? { ...batch, sheets: { ...batch.sheets, [key]: { ...sheet, ...change } } } : batch;
}

export const changeColumn = (batch: Batch, key: string, o_name: string, change: Partial<DatasheetColumn>): Batch =>
  changeSheet(batch, key, {
    columns: (batch.sheets[key]?.columns ?? []).map((column) =>
      column.o_name === o_name ? { ...column, ...change } : column,
    ),
  });

let lastRequest = 0;
export const nextRequest = (): number => ++lastRequest;

/** The worksheets are being read; whatever was on its way for them before is too late. */
export const beginPreviews = (batch: Batch, keys: readonly string[], request: number): Batch =>
  keys.reduce((all, key) => changeSheet(all, key, { isLoading: true, isPreviewed: false, request }), batch);

/** Names and types that the user gave to columns stay with those that are still there. */
export function takePreview(batch: Batch, key: string, request: number, answer: PreviewAnswer): Batch {
  const sheet = batch.sheets[key];
  if (sheet?.request !== request) return batch;
  const columns = mergeColumns(sheet.columns, answer.columns ?? []);
  const updateKeys = sheet.updateKeys.filter((name) => columns.some(({ o_name }) => o_name === name));
  return changeSheet(batch, key, {
    ...{ columns, updateKeys, rows: answer.data ?? [], isLoading: false, isPreviewed: true },
  });
}

export const failPreview = (batch: Batch, key: string, request: number): Batch =>
  batch.sheets[key]?.request === request ? changeSheet(batch, key, { isLoading: false }) : batch;

/** The answer for each of several worksheets, and a line for each that could not be read. */
export function takeResults(
  batch: Batch,
  keys: readonly string[],
  request: number,
  results: readonly WorksheetPreview[],
) {
  const failures: string[] = [];
  const next = keys.reduce((all, key) => {
    const { file, filename, sheetName } = batch.sheets[key]!;
    const result = results.find((one) => String(one.file) === String(file) && one.sheet_name === sheetName);
    if (result?.success) return takePreview(all, key, request, result);
    failures.push(`${filename} / ${sheetName}：${result?.error || '解析失败'}`);
    return failPreview(all, key, request);
  }, batch);
  return { batch: next, failures };
}

/** What the submission sends; throws the first thing that is missing. */
export function batchRecords({ selected, sheets }: Batch, t: Translate): Partial<DataAssetTable>[] {
  const chosen = selected.flatMap((key) => sheets[key] ?? []);
  if (!chosen.length) throw new Error(t('batch.none'));
  const names = new Set<string>();
  for (const { name, filename, sheetName, header, columns, strategy, updateKeys, ...state } of chosen) {
    const isShared = chosen.some((other) => other.sheetName === sheetName && other.filename !== filename);
    const values = { name: isShared ? `${filename} / ${sheetName}` : sheetName };
    if (!name.trim()) throw new Error(t('batch.nameRequired', values));
    if (names.has(name.trim())) throw new Error(t('batch.nameTwice', { name: name.trim() }));
    names.add(name.trim());
    if (!header || header < 1) throw new Error(t('batch.headerRequired', values));
    if (state.isLoading) throw new Error(t('batch.loading', values));
    if (!state.isPreviewed || !columns.length) throw new Error(t('batch.unreadable', values));
    if (needsKey(strategy) && !updateKeys.length) throw new Error(t('batch.keyRequired', values));
  }
  return chosen.map(({ file, filename, sheetName, name, header, columns, strategy, updateKeys }) => {
    const { update_type, pk_update_type } = STRATEGIES[strategy] ?? STRATEGIES[0];
    return {
      ...{ file, filename, name: name.trim(), sheet_name: sheetName, header: Number(header), columns },
      ...{ update_type, pk_update_type, primary_key: needsKey(strategy) ? updateKeys.join() : '', note: '' },
    };
  });
}

export const FIELD_TYPES: readonly FieldType[] = Object.values(FieldType);
