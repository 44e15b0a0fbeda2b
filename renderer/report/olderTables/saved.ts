import { warnPicture } from '../../charts/types/shared/warnText';
import type { CellStyle, RowRecord, SheetCell, SheetRecord } from '../../contracts/sheet';
import { isGiven, isRecord, ownValue, type PlainRecord, recordOf, recordsIn } from '../../kernel/records';
import type { DataProxy } from '../grid/model/DataProxy';
import { upgradeRows } from '../grid/model/upgradeCells';
import { addWarn } from '../grid/warnings';

/** Sheets as older tables saved them. Their cells name a style in `style`, their blocks stand in `fold`, and bars keep the range of their column. */

/** A block of rows that a heading opens and closes. */
interface Fold {
  isOpen?: boolean;
  /** So many rows below the heading. */
  row?: number;
  /** What a click opens or closes the block with. */
  openIcon?: string;
  openColor?: string;
  closeIcon?: string;
  closeColor?: string;
}

const isFold = (value: unknown): value is Fold => isRecord(value) && Number(value.row) > 0;

const share = (value: number) => Math.min(Math.max(value, 0), 1);
/** The column has values on both sides of 0. */
const BOTH_SIDES = 3;

/** The bar of a number in a column with this range. */
function barOf(range: PlainRecord, value: unknown): SheetCell['bar'] {
  const [min, max, number] = [Number(range.min), Number(range.max), Number(value)];
  if (!number || !(max > min)) return undefined;
  const isNegative = number < 0;
  const end = share((number - min) / (max - min));
  const zero = Number(range.type) === BOTH_SIDES ? share(-min / (max - min)) : undefined;
  const base = zero ?? (isNegative ? 1 : 0);
  return {
    start: Math.min(base, end),
    length: Math.abs(end - base),
    color: String(isNegative ? range.negativeColor : range.positiveColor),
    onlyBar: Boolean(range.onlyBar),
    ...(zero !== undefined && { zero }),
    ...(Boolean(range.isGradient) && { fades: isNegative ? ('left' as const) : ('right' as const) }),
  };
}

const ADDRESS = 2;
/** Here 1 stands for a fixed value and 2 for a field of the row; sheets have it the other way round. */
const [FIXED, FIXED_IN_SHEETS] = [1, 2] as const;

/** The links of a cell with values in place of the fields that they name. A field without one is left out. */
function linksOf({ links = [], PenetrateDict = {} }: SheetCell): SheetCell['links'] {
  const paramsOf = (params: unknown) =>
    recordsIn(params).flatMap((param) => {
      const value = Number(param.type) === FIXED ? param.value : PenetrateDict[String(param.value)];
      return isGiven(value) ? [{ ...param, type: FIXED_IN_SHEETS, value }] : [];
    });
  return links.map((link) =>
    Number(link.type) === ADDRESS && 'params' in link ? { ...link, params: paramsOf(link.params) } : link,
  ) as SheetCell['links'];
}

/** The steps of formats, by their names there and in sheets. */
const STEPS = [
  ['removePrefix', 'removePreText'],
  ['removeSuffix', 'removeNextText'],
  ['addPrefix', 'addPreText'],
  ['addSuffix', 'addNextText'],
  ['replaceNull', 'replaceNullText'],
] as const;
const READ: Readonly<Record<string, string>> = Object.fromEntries(STEPS);
const WRITTEN: Readonly<Record<string, string>> = Object.fromEntries(STEPS.map(([saved, own]) => [own, saved]));

/** The styles of a sheet with other names for the steps of their formats. */
const withSteps = (styles: unknown, names: Readonly<Record<string, string>>): CellStyle[] =>
  (Array.isArray(styles) ? styles : []).map((style) => {
    if (!isRecord(style?.format)) return style;
    const steps = Object.entries(style.format).map(([name, setting]) => [ownValue(names, name) ?? name, setting]);
    return { ...style, format: Object.fromEntries(steps) };
  });

type Rows = Record<string, RowRecord>;

/** The rows with other cells; those that stay as they are keep their records. */
function withCells(rows: Rows, replace: (cell: SheetCell, row: number) => SheetCell): Rows {
  return Object.fromEntries(
    Object.entries(rows).map(([index, row]) => {
      const cells = Object.entries(row?.cells ?? {});
      const replaced = cells.map(([column, cell]) => [column, cell && replace(cell, Number(index))] as const);
      const isSame = replaced.every(([, cell], place) => cell === cells[place]![1]);
      return [index, isSame ? row : { ...row, cells: Object.fromEntries(replaced) }];
    }),
  );
}

const countOf = (lines: object) =>
  Object.keys(lines).reduce((count, index) => Math.max(count, Number.parseInt(index, 10) + 1 || 0), 0);

/** Scripts put together sheets in part: where these don't say how large they are, their cells do. */
function withSize(record: SheetRecord): SheetRecord {
  const [rows, cols] = [recordOf(record.rows), recordOf(record.cols)];
  if (typeof rows.len === 'number' && typeof cols.len === 'number') return record;
  const columns = Object.values(rows).map((row) => countOf(recordOf(recordOf(row).cells)));
  return {
    ...record,
    rows: { ...rows, len: Number(rows.len ?? countOf(rows)) },
    cols: { ...cols, len: Number(cols.len ?? columns.reduce((most, count) => Math.max(most, count), countOf(cols))) },
  };
}

/** A saved table as the sheet shows it. The heading of a closed block stays, or nobody could open it again. */
export function readSaved(given: SheetRecord): SheetRecord {
  const record = withSize(given);
  const { len, ...stored } = record.rows as { len: number } & Rows;
  const hidden = new Set<number>();
  const headings = new Set<number>();
  const rows = withCells(stored, (cell, row) => {
    const range: unknown = cell.processBarWarn;
    const bar = isRecord(range) && 'max' in range ? barOf(range, cell.text) : undefined;
    const linked = cell.links?.length ? { ...cell, links: linksOf(cell), savedLinks: cell.links } : cell;
    const barred = bar ? { ...linked, bar, processBarWarn: undefined, savedRange: range } : linked;
    if (!isFold(cell.fold) || cell.tree) return barred;
    const { isOpen = true, row: count, openIcon = '', openColor, closeIcon = '', closeColor } = cell.fold;
    const expand = Number(count);
    headings.add(row);
    for (let below = 1; below <= expand && !isOpen; below++) hidden.add(row + below);
    const icons = { foldIcon: closeIcon, foldColor: closeColor, unfoldIcon: openIcon, unfoldColor: openColor };
    const tree = { type: 1 as const, expand, isUnfold: isOpen, icon: true, ...icons };
    return { ...barred, tree };
  });
  for (const row of hidden) rows[row] = { ...(rows[row] ?? { cells: {} }), hide: true };
  for (const row of headings) if (rows[row]?.hide && !hidden.has(row)) rows[row] = { ...rows[row], hide: false };
  return { ...record, styles: withSteps(record.styles, READ), rows: { ...rows, len } as SheetRecord['rows'] };
}

/** All rows of a sheet, also those that come about when they are seen. */
export function allRows({ rows }: DataProxy): SheetRecord['rows'] {
  const { len, provider } = rows;
  if (!provider) return rows.getData();
  const made = Array.from({ length: len }, (_, row) => [row, rows.get(row)] as const);
  return { len, ...Object.fromEntries(made) } as SheetRecord['rows'];
}

/** The other way round. */
export function writeSaved(data: DataProxy): SheetRecord {
  const record = data.getData();
  const { len, ...stored } = allRows(data) as { len: number } & Rows;
  const rows = withCells(stored, (cell) => {
    const { styleRef, tree, bar, ...rest } = cell;
    const { savedRange, savedLinks, ...own } = rest as typeof rest & {
      savedRange?: SheetCell['processBarWarn'];
      savedLinks?: SheetCell['links'];
    };
    return {
      ...own,
      ...(savedLinks && { links: savedLinks }),
      ...(styleRef !== undefined && { style: styleRef }),
      ...(savedRange ? { processBarWarn: savedRange } : bar && { bar }),
      ...(isFold(cell.fold) && tree ? { fold: { ...cell.fold, isOpen: tree.isUnfold } } : tree && { tree }),
    };
  });
  return { ...record, styles: withSteps(record.styles, WRITTEN), rows: { ...rows, len } as SheetRecord['rows'] };
}

/** The look that a rule gives a cell, in the words of sheets. */
function lookOfWarning({ borderStyle, borderColor = '#000000', image: _, ...look }: PlainRecord): PlainRecord {
  if (!borderStyle) return look;
  const side = [borderStyle, borderColor];
  return { ...look, border: { top: side, right: side, bottom: side, left: side } };
}

/** A saved table with the look of the warnings that its cells are marked with. */
export function withWarnings(given: SheetRecord): SheetRecord {
  const record = withSize(given);
  const { len, ...stored } = upgradeRows(record.rows, record.cols.len) as { len: number } & Rows;
  const rows = withCells(stored, (cell) => {
    const marks = recordsIn(cell.warnStyle);
    if (marks.length === 0) return cell;
    const badge = marks.map(({ stylesConfig }) => warnPicture(recordOf(stylesConfig).image)).findLast(Boolean);
    const warnStyle = marks.map((mark) => ({ ...mark, stylesConfig: lookOfWarning(recordOf(mark.stylesConfig)) }));
    return { ...cell, warnStyle, ...(badge && { badge }) };
  });
  const warned = { ...record, rows: { ...rows, len } as SheetRecord['rows'] };
  addWarn([warned]);
  return warned;
}
