import { isEqual } from 'lodash';
import type { CellArea, DataGroup, GroupRange, PictureWatermark, Rect } from '../../../contracts/sheet';
import type { Json } from '../../../contracts/widget';
import { cellName, holdsRange, parseCell, rectOf } from '../../../kernel/cells/addresses';
import { type Relocation, relocateName } from '../../../kernel/cells/references';
import { isRecord } from '../../../kernel/records';
import { createDefaultDataGroup } from '../groups/dataGroup';
import { freeName } from '../workbook/sheetNames';
import type { DataProxy } from './DataProxy';

/** Groups with their names and indexes; a group of which nothing is left goes. */
const relocateGroups = (groups: readonly GroupRange[], relocate: Relocation): GroupRange[] =>
  groups.flatMap((group) => {
    const area = groupArea(group);
    const range = area && relocate(rectOf(area));
    if (!range) return area ? [] : [group];
    const { sr, sc, er, ec } = range;
    const [first, last] = [cellName(sr, sc), cellName(er, ec)];
    const children = group.children && { children: relocateGroups(group.children, relocate) };
    // Some authors have given their groups names of their own.
    if (isEqual(range, rectOf(area))) return { ...group, ...children };
    return {
      ...group,
      ...children,
      label: `${first}-${last}`,
      ...(group.position === undefined ? {} : { position: `${first}:${last}` }),
      ...(group.sri === undefined ? {} : { sri: sr, sci: sc, eri: er, eci: ec }),
    };
  });

/** The indexes of a group, which older records only have as its name. */
function groupArea({ sri, sci, eri, eci, label, position }: GroupRange): CellArea | undefined {
  if (sri !== undefined) return { sri, sci, eri, eci };
  const [first, last] = (position ?? label ?? '').split(/[:-]/).map(parseCell);
  return first && last && { sri: first.row, sci: first.col, eri: last.row, eci: last.col };
}

const relocateDataGroup = (group: DataGroup, relocate: Relocation): DataGroup => ({
  ...group,
  group: { ...group.group, manger: relocateGroups(group.group?.manger ?? [], relocate) },
  header: group.header && {
    ...group.header,
    range: group.header.range && (relocateName(group.header.range, relocate) ?? ''),
    columns: (group.header.columns ?? []).flatMap((entry) => {
      const column = relocateName(entry.column, relocate);
      return column === undefined ? [] : { ...entry, column };
    }),
  },
});

/** Settings of ranges, which are written as names or as indexes. */
const relocateRanges = (entries: readonly Json[] | undefined, relocate: Relocation): Json[] | undefined =>
  entries?.flatMap<Json>((entry) => {
    const { range } = entry;
    const isNamed = typeof range === 'string';
    if (!isNamed && !isRecord(range)) return entry;
    const moved = isNamed ? relocateName(range, relocate) : relocate(range as unknown as Rect);
    return moved ? { ...entry, range: moved } : [];
  });

/** Cells went elsewhere: what the sheet's settings say of them goes along. */
export function followSettings(data: DataProxy, relocate: Relocation): void {
  const name = (text: string | undefined) => text && (relocateName(text, relocate) ?? '');
  data.validations = relocateRanges(data.validations, relocate);
  data.conditionalFormats = relocateRanges(data.conditionalFormats, relocate);
  data.groupConfig = relocateGroups(data.groupConfig, relocate);
  data.dataGroupConfig = data.dataGroupConfig.map((group) => relocateDataGroup(group, relocate));
  // A chart shows the data group of this name.
  data.charts &&= Object.fromEntries(
    Object.entries(data.charts).map(([id, chart]) => [id, { ...chart, group: name(chart.group) }]),
  );
  const { _sheetPaging: paging, treeReportConfig, columnsReportConfig } = data;
  if (paging) {
    data._sheetPaging = {
      ...paging,
      targetGroup: name(paging.targetGroup),
      groupRange: name(paging.groupRange),
      groupBy: name(paging.groupBy),
    };
  }
  if (treeReportConfig) data.treeReportConfig = { ...treeReportConfig, group: name(treeReportConfig.group) ?? '' };
  if (columnsReportConfig?.range) {
    data.columnsReportConfig = { ...columnsReportConfig, range: name(columnsReportConfig.range) || null };
  }
  data.waterMaskImageConfig = relocatePictures(data.waterMaskImageConfig, relocate);
}

const relocatePictures = (pictures: Readonly<Record<string, PictureWatermark>> = {}, relocate: Relocation) =>
  Object.fromEntries(
    Object.entries(pictures).flatMap(([place, picture]) => {
      const [row = 0, col = 0] = place.split(':').map(Number);
      const moved = relocate({ sr: row, sc: col, er: row, ec: col });
      if (!moved) return [];
      return [[`${moved.sr}:${moved.sc}`, picture.cell ? { ...picture, cell: cellName(moved.sr, moved.sc) } : picture]];
    }),
  );

/** Cells came from another sheet, with what its settings say of them. The relocation tells nothing for all others. */
export function takeSettings(
  data: DataProxy,
  source: Pick<DataProxy, 'validations' | 'conditionalFormats' | 'dataGroupConfig' | 'waterMaskImageConfig'>,
  relocate: Relocation,
): void {
  for (const key of ['validations', 'conditionalFormats'] as const) {
    const taken = relocateRanges(
      source[key]?.filter(({ range }) => range),
      relocate,
    );
    if (taken?.length) data[key] = [...(data[key] ?? []), ...taken];
  }
  addGroups(data, copiesOfGroups(source.dataGroupConfig, relocate));
  data.waterMaskImageConfig = {
    ...data.waterMaskImageConfig,
    ...relocatePictures(source.waterMaskImageConfig, relocate),
  };
}

/** The data groups of cells that were copied. What is set in a group holds for the first of its areas. */
export const copiesOfGroups = (groups: readonly DataGroup[], relocate: Relocation): DataGroup[] =>
  groups.flatMap((group) => {
    const { manger, type } = group.group;
    const copy = relocateDataGroup(group, relocate);
    if (copy.group.manger.length === 0) return [];
    const own = createDefaultDataGroup(group.name, type);
    const hasFirst = relocateGroups(manger.slice(0, 1), relocate).length > 0;
    return { ...own, ...(hasFirst ? copy : { group: copy.group }), id: own.id };
  });

/** Adds data groups to those that have an area: the others hold nothing. */
export function addGroups(data: DataProxy, groups: readonly DataGroup[]): void {
  if (groups.length === 0) return;
  const all = data.dataGroupConfig.filter(({ group }) => group.manger.length > 0);
  for (const group of groups) {
    const taken = all.map(({ name }) => name);
    all.push({ ...group, name: freeName(group.name, taken) });
  }
  data.dataGroupConfig = all;
}

/** What covers these cells brings data groups of its own. */
export function dropGroups(data: DataProxy, area: Rect): void {
  const stays: Relocation = (range) => (holdsRange(area, range) ? undefined : range);
  data.dataGroupConfig = data.dataGroupConfig.flatMap((group) => {
    const left = { ...group, group: { ...group.group, manger: relocateGroups(group.group.manger, stays) } };
    return left.group.manger.length > 0 ? left : [];
  });
}
