import type { CellArea, DataGroup, SheetCell } from '../../../contracts/sheet';
import type { Json } from '../../../contracts/widget';
import { cellName, holdsCell, rectOf } from '../../../kernel/cells/addresses';
import { isRecord, recordsIn } from '../../../kernel/records';
import {
  CELL_KEYS,
  DATA_KEYS,
  DESIGN_CELL_KEYS,
  DESIGN_DATA_KEYS,
  HEAD_KEYS,
  SHEET_KEYS,
} from '../../olderExpansion/keys';
import { loopGroupConfig, type OlderRange } from '../groups/ranges';

/** One sheet of a template in the internal form. */
export interface SheetEntry {
  name: string;
  SheetData: Json;
}

/** A cell as the older pipeline reads it. */
export interface OlderCell extends Json {
  Row?: number;
  Column?: number;
  DataConfig?: Json;
  icon?: SheetCell['icon'];
}

/** What the older pipeline expands: settings under their own names, and cells, heads and groups under its. */
export interface SheetOption extends Json {
  name: string;
  CellConfig?: OlderCell[];
  GroupConfig?: OlderRange[];
  RowHead?: Json[];
  ColumnHead?: Json[];
}

const renamed = (record: Json, names: Readonly<Record<string, string>>): Json =>
  Object.fromEntries(Object.entries(record).flatMap(([key, value]) => (key in names ? [[names[key]!, value]] : [])));

/** Heads keep all that they say, as their sizes. */
const renamedHead = (head: Json): Json =>
  Object.fromEntries(
    Object.entries(head).map(([key, value]) => [HEAD_KEYS[key as keyof typeof HEAD_KEYS] ?? key, value]),
  );

/** The cells of a sheet, with the names of the older pipeline. */
export function createCellConfig(option: SheetOption, cells: readonly Json[], isDesign = false): void {
  option.CellConfig = cells.map((cell) => {
    const older: OlderCell = renamed(cell, isDesign ? DESIGN_CELL_KEYS : CELL_KEYS);
    if (isRecord(cell.dataConfig)) older.DataConfig = renamed(cell.dataConfig, isDesign ? DESIGN_DATA_KEYS : DATA_KEYS);
    return older;
  });
}

/** The first range of each data group carries the group's settings. */
const flattened = (groups: readonly DataGroup[]): Json[] =>
  groups.flatMap(({ group, filter, headerFilter, repeat, order, header, joinConfig }) => {
    const [first, ...others] = group?.manger ?? [];
    const settings = Object.fromEntries(
      Object.entries({ filter, headerFilter, repeat, order, header, joinConfig }).filter(([, value]) => value),
    );
    return first ? [{ ...first, ...settings }, ...others].map((range) => ({ ...range })) : [];
  });

/** A sheet of a template as the older pipeline takes it. The template itself stays as it is. */
export function converters({ name, SheetData }: SheetEntry, isDesign = false): SheetOption {
  const dataGroups = isDesign ? [] : (recordsIn(SheetData.dataGroupConfig) as unknown as DataGroup[]);
  const sheet = dataGroups.length > 0 ? { ...SheetData, groupConfig: flattened(dataGroups) } : SheetData;
  const option: SheetOption = { name };
  for (const [key, value] of Object.entries(sheet)) if (!(key in SHEET_KEYS) && key !== 'name') option[key] = value;
  if (sheet.rowHead) option.RowHead = recordsIn(sheet.rowHead).map(renamedHead);
  if (sheet.columnHead) option.ColumnHead = recordsIn(sheet.columnHead).map(renamedHead);
  if (sheet.groupConfig) {
    option.GroupConfig = loopGroupConfig(recordsIn(sheet.groupConfig), {
      rowHead: option.RowHead,
      columnHead: option.ColumnHead,
    });
  }
  createCellConfig(option, recordsIn(sheet.cellConfig), isDesign);
  if (!isDesign) for (const cell of option.CellConfig ?? []) addHeaderIcons(cell, option.GroupConfig ?? []);
  return option;
}

const ICONS = { 1: 'filter', 2: 'sort' } as const;

/** Cells that the header of their group names get an icon for each of its functions. */
function addHeaderIcons(cell: OlderCell, groups: readonly OlderRange[]): void {
  const { Row = 0, Column = 0 } = cell;
  const header = groups.find((range: CellArea) => holdsCell(rectOf(range), Row, Column))?.header as
    | DataGroup['header']
    | undefined;
  if (!header?.open) return;
  const column = header.columns.find((entry) => entry.column === cellName(Row, Column));
  const icons = (column?.type ?? []).flatMap((type) => ICONS[type as 1 | 2] ?? []);
  if (icons.length > 0) cell.icon = icons.map((icon) => ({ icon, event: icon }));
}
