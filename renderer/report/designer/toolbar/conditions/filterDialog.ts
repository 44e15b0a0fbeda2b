import type { ConditionGroup } from '../../../../contracts/condition';
import type { CellArea, DataGroup } from '../../../../contracts/sheet';
import { cellName, parseRange, rectOf } from '../../../../kernel/cells/addresses';
import { displayText } from '../../../../widgets/base/texts';
import { type AnalysisGroup, inferImplicitListGroups } from '../../../engine/analyze/groups';
import { colourOf } from '../../../grid/groups/borders';
import { createDefaultDataGroup } from '../../../grid/groups/dataGroup';
import { checkCellIsGroup, groupLabel } from '../../../grid/groups/ranges';
import type { DataProxy } from '../../../grid/model/DataProxy';
import { freeName } from '../../../grid/workbook/sheetNames';
import type { DesignHost } from '../../contracts';
import { expansionOf } from '../../engine/bindings';
import { datasetFields, filterOf, groupsOf, openConditions } from './conditions';

type Row = Parameters<typeof inferImplicitListGroups>[0][number];

/** The cells that list their rows together with this one, though no group says so. */
function listAround(data: DataProxy, ri: number, ci: number): CellArea | undefined {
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

/** The data group whose rows the selected cell shows, or the area of which one can be made. */
function targetOf({ spreadSheet }: DesignHost): DataGroup | CellArea | undefined {
  const { data } = spreadSheet.sheet;
  const { sri, sci } = data.selector.range;
  return checkCellIsGroup(data.dataGroupConfig, sri, sci) ?? listAround(data, sri, sci);
}

/** Elsewhere there are no rows to filter. */
export const canFilter = (host: DesignHost): boolean => targetOf(host) !== undefined;

/** Asks which rows the data group of the selected cell takes. */
export function openFilter(host: DesignHost): void {
  const target = targetOf(host);
  if (!target) return;
  const group = 'group' in target ? target : undefined;
  const area = group ? group.group.manger[0]! : (target as CellArea);
  const store = (groups: ConditionGroup[]) => {
    const filter = filterOf(groups) ?? { logic: 1, params: [] };
    host.edit((data) => {
      const known = data.dataGroupConfig;
      if (group) {
        data.dataGroupConfig = known.map((entry) => (entry.id === group.id ? { ...entry, filter } : entry));
        return;
      }
      const label = groupLabel(area);
      const own = createDefaultDataGroup(
        freeName(
          displayText('分组') + (known.length + 1),
          known.map(({ name }) => name),
        ),
      );
      const manger = [{ ...colourOf(label), ...area, label }];
      data.dataGroupConfig = [...known, { ...own, group: { ...own.group, manger }, filter }];
    });
  };
  const place = 'label' in area ? area.label : cellName(area.sri, area.sci);
  const conditions = { groups: groupsOf(group?.filter), fields: datasetFields(host.report.datasets, host) };
  openConditions(`数据过滤【${place}】`, conditions, store);
}
