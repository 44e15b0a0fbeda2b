import type { CellArea, DataGroup } from '../../../contracts/sheet';
import { holdsCell, parseRange, rectOf } from '../../../kernel/cells/addresses';
import { type AnalysisGroup, inferImplicitListGroups } from '../../engine/analyze/groups';
import { colourOf } from '../../grid/groups/borders';
import { checkCellIsGroup, groupLabel } from '../../grid/groups/ranges';
import type { DataProxy } from '../../grid/model/DataProxy';
import { type Expansion, expansionOf, LIST_GROUP, roleOf } from '../engine/bindings';
import { areaNodes } from './ranges';

type Row = Parameters<typeof inferImplicitListGroups>[0][number];

/** The cells that list their rows together with this one, though no group says so. */
export function listAround(data: DataProxy, ri: number, ci: number): CellArea | undefined {
  const cells: Row['cells'] = [];
  data.rows.eachCells(ri, (col, cell) => {
    const [rows, columns] = cell.merge ?? [0, 0];
    const spans = { rowSpan: rows + 1, colSpan: columns + 1 };
    cells.push({ col, ...spans, binding: cell.binding, expansion: expansionOf(cell) } as Row['cells'][number]);
  });
  const claimed = data.dataGroupConfig.flatMap(({ group }) => group.manger.map(rectOf));
  const lists = inferImplicitListGroups([{ index: ri, cells }], claimed);
  const range = lists.flatMap(({ range: name }: AnalysisGroup) => parseRange(name ?? '') ?? []);
  const own = range.find(({ sc, ec }) => ci >= sc && ci <= ec);
  return own && { sri: own.sr, sci: own.sc, eri: own.er, eci: own.ec };
}

/** By the cells of a sheet: whoever goes from one to the next asks each time. */
const crossTables = new WeakMap<DataProxy['rows']['state'], boolean>();

/** A cross table adds up without a group: it has columns for the values of a field. */
function hasCrossTable({ rows }: DataProxy): boolean {
  const known = crossTables.get(rows.state);
  if (known !== undefined) return known;
  let isFound = false;
  rows.each((ri) =>
    rows.eachCells(ri, (_, cell) => {
      const { binding } = cell;
      isFound ||= Boolean(binding?.field) && roleOf(binding!) === 'dimension' && /right|both/.test(expansionOf(cell));
    }),
  );
  crossTables.set(rows.state, isFound);
  return isFound;
}

/** A list closes its groups where it has so many rows below its data. */
const CLOSING_ROWS = 2;

/** Whether a bound cell shows each record by itself, so that nothing comes of its aggregate. */
export function listsRecords(data: DataProxy, ri: number, ci: number, expansion: Expansion): boolean {
  if (expansion !== 'down') return false;
  const group = checkCellIsGroup(data.dataGroupConfig, ri, ci)?.group;
  if (!group) return !hasCrossTable(data);
  const area = areaNodes(group.manger).findLast((node) => holdsCell(rectOf(node.area), ri, ci))?.area;
  return group.type === LIST_GROUP && !area?.children?.length && area!.eri - ri < CLOSING_ROWS;
}

/** An area as a data group has it. */
export function areaOfGroup(area: CellArea): DataGroup['group']['manger'][number] {
  const label = groupLabel(area);
  return { ...colourOf(label), ...area, label };
}
