import type { CellArea, DataGroup } from '../../../contracts/sheet';
import { parseRange, rectOf } from '../../../kernel/cells/addresses';
import { type AnalysisGroup, inferImplicitListGroups } from '../../engine/analyze/groups';
import { colourOf } from '../../grid/groups/borders';
import { groupLabel } from '../../grid/groups/ranges';
import type { DataProxy } from '../../grid/model/DataProxy';
import { expansionOf } from '../engine/bindings';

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

/** An area as a data group has it. */
export function areaOfGroup(area: CellArea): DataGroup['group']['manger'][number] {
  const label = groupLabel(area);
  return { ...colourOf(label), ...area, label };
}
