import type { CellArea, DataGroup, GroupRange, Rect, RepeatRows } from '../../../contracts/sheet';
import type { Json } from '../../../contracts/widget';
import { cellName, parseCell } from '../../../kernel/cells/addresses';
import { changesRows, type StructureChange, shift, shiftName, shiftRun } from '../../../kernel/cells/shift';
import { isRecord } from '../../../kernel/records';
import type { DataProxy } from './DataProxy';
import { moveOfChange } from './follow';
import { relocateMerges } from './merges';
import { canRestructure } from './permissions';

/** Rows or columns come or go, and everything that names cells follows. */
export function restructure(data: DataProxy, change: StructureChange): void {
  if (change.n < 1 || !canRestructure(data)) return;
  data.changeData(() => {
    const { rows, cols } = data;
    const before = rows.state;
    if (changesRows(change)) {
      rows.restructure(change);
    } else {
      cols.restructure(change);
      rows.restructureColumns(change);
    }
    data.changes.move(moveOfChange(change));
    relocateMerges(
      data,
      (range) => shift(range, change),
      (ri, ci) => before.lines[ri]?.cells[ci],
    );
    followSettings(data, change);
    data._lastGroupChangeObj = change;
  });
}

/** Groups with their names and indexes; a group of which nothing is left goes. */
export const shiftGroups = (groups: readonly GroupRange[], change: StructureChange): GroupRange[] =>
  groups.flatMap((group) => {
    const area = groupArea(group);
    const range = area && shift({ sr: area.sri, sc: area.sci, er: area.eri, ec: area.eci }, change);
    if (!range) return area ? [] : [group];
    const { sr, sc, er, ec } = range;
    const [first, last] = [cellName(sr, sc), cellName(er, ec)];
    return {
      ...group,
      label: `${first}-${last}`,
      ...(group.position === undefined ? {} : { position: `${first}:${last}` }),
      ...(group.sri === undefined ? {} : { sri: sr, sci: sc, eri: er, eci: ec }),
      ...(group.children ? { children: shiftGroups(group.children, change) } : {}),
    };
  });

/** The indexes of a group, which older records only have as its name. */
function groupArea({ sri, sci, eri, eci, label, position }: GroupRange): CellArea | undefined {
  if (sri !== undefined) return { sri, sci, eri, eci };
  const [first, last] = (position ?? label ?? '').split(/[:-]/).map(parseCell);
  return first && last && { sri: first.row, sci: first.col, eri: last.row, eci: last.col };
}

export const shiftDataGroup = (group: DataGroup, change: StructureChange): DataGroup => ({
  ...group,
  group: { ...group.group, manger: shiftGroups(group.group?.manger ?? [], change) },
  header: group.header && {
    ...group.header,
    range: group.header.range && (shiftName(group.header.range, change) ?? ''),
    columns: (group.header.columns ?? []).flatMap((entry) => {
      const column = shiftName(entry.column, change);
      return column === undefined ? [] : { ...entry, column };
    }),
  },
});

/** Rows that every page repeats count from 1. */
function shiftRepeat<Repeat extends Partial<RepeatRows>>(
  repeat: Repeat | undefined,
  change: StructureChange,
): Repeat | undefined {
  if (!repeat?.start || !repeat.end || !changesRows(change)) return repeat;
  const run = shiftRun(repeat.start - 1, repeat.end - 1, change);
  return run ? { ...repeat, start: run[0] + 1, end: run[1] + 1 } : { ...repeat, start: 0, end: 0, enable: false };
}

const shiftRepeats = <
  Repeat extends Partial<RepeatRows>,
  Settings extends { repeatRowHead?: Repeat; repeatRowFoot?: Repeat },
>(
  settings: Settings,
  change: StructureChange,
): Settings => ({
  ...settings,
  ...(settings.repeatRowHead && { repeatRowHead: shiftRepeat(settings.repeatRowHead, change) }),
  ...(settings.repeatRowFoot && { repeatRowFoot: shiftRepeat(settings.repeatRowFoot, change) }),
});

/** Settings of ranges, which are written as names or as indexes. */
const shiftRanges = (entries: readonly Json[] | undefined, change: StructureChange): Json[] | undefined =>
  entries?.flatMap<Json>((entry) => {
    const { range } = entry;
    const isNamed = typeof range === 'string';
    if (!isNamed && !isRecord(range)) return entry;
    const moved = isNamed ? shiftName(range, change) : shift(range as unknown as Rect, change);
    return moved ? { ...entry, range: moved } : [];
  });

function followSettings(data: DataProxy, change: StructureChange): void {
  const isRows = changesRows(change);
  const frozen = data.freeze[isRows ? 0 : 1];
  if (frozen > 0) {
    const left = (shiftRun(0, frozen - 1, change)?.[1] ?? -1) + 1;
    data.freeze = isRows ? [left, data.freeze[1]] : [data.freeze[0], left];
  }
  data.validations = shiftRanges(data.validations, change);
  data.conditionalFormats = shiftRanges(data.conditionalFormats, change);
  data.groupConfig = shiftGroups(data.groupConfig, change);
  data.dataGroupConfig = data.dataGroupConfig.map((group) => shiftDataGroup(group, change));
  const name = (text: string | undefined) => text && (shiftName(text, change) ?? '');
  // A chart shows the data group of this name.
  data.charts &&= Object.fromEntries(
    Object.entries(data.charts).map(([id, chart]) => [id, { ...chart, group: name(chart.group) }]),
  );
  const { _sheetPaging: paging, columnsPaging, printOptions, treeReportConfig, columnsReportConfig } = data;
  if (paging) {
    data._sheetPaging = shiftRepeats(
      { ...paging, targetGroup: name(paging.targetGroup), groupRange: name(paging.groupRange) },
      change,
    );
  }
  if (columnsPaging) data.columnsPaging = shiftRepeats(columnsPaging, change);
  if (printOptions?.repeat) data.printOptions = { ...printOptions, repeat: shiftRepeats(printOptions.repeat, change) };
  if (treeReportConfig) data.treeReportConfig = { ...treeReportConfig, group: name(treeReportConfig.group) ?? '' };
  if (columnsReportConfig?.range) {
    data.columnsReportConfig = { ...columnsReportConfig, range: name(columnsReportConfig.range) || null };
  }
  data.waterMaskImageConfig = Object.fromEntries(
    Object.entries(data.waterMaskImageConfig ?? {}).flatMap(([place, picture]) => {
      const [row = 0, col = 0] = place.split(':').map(Number);
      const moved = shift({ sr: row, sc: col, er: row, ec: col }, change);
      if (!moved) return [];
      return [[`${moved.sr}:${moved.sc}`, picture.cell ? { ...picture, cell: cellName(moved.sr, moved.sc) } : picture]];
    }),
  );
}
