/*
 * Lets the author filter the rows shown at the selected cell. `targetOf` finds either an existing
 * data group or a loose area; `openFilter` shows the conditions dialog for it, and on OK `store`
 * writes the filter within one `host.edit`, creating the group if there was none.
 */
import type { ConditionGroup } from '../../../../contracts/condition';
import type { CellArea, DataGroup } from '../../../../contracts/sheet';
import { cellName } from '../../../../kernel/cells/addresses';
import { displayText } from '../../../../widgets/base/texts';
import { createDefaultDataGroup } from '../../../grid/groups/dataGroup';
import { checkCellIsGroup } from '../../../grid/groups/ranges';
import { freeName } from '../../../grid/workbook/sheetNames';
import type { DesignHost } from '../../contracts';
import { areaOfGroup, listAround } from '../../groups/listArea';
import { datasetFields, filterOf, groupsOf, openConditions } from './conditions';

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
  // Only a data group has the member `group`; a bare area doesn't.
  const group = 'group' in target ? target : undefined;
  const area = group ? group.group.manger[0]! : (target as CellArea);
  const store = (groups: ConditionGroup[]) => {
    // With no conditions left, an empty filter replaces the old one, so the group takes all rows
    // again.
    const filter = filterOf(groups) ?? { logic: 1, params: [] };
    host.edit((data) => {
      const known = data.dataGroupConfig;
      if (group) {
        // Found by id in the list as it is at the time of storing, and replaced by a copy instead
        // of changed in place.
        data.dataGroupConfig = known.map((entry) => (entry.id === group.id ? { ...entry, filter } : entry));
        return;
      }
      // With two groups present the name tried first is "分组3".
      const own = createDefaultDataGroup(
        freeName(
          displayText('分组') + (known.length + 1),
          known.map(({ name }) => name),
        ),
      );
      const manger = [areaOfGroup(area)];
      data.dataGroupConfig = [...known, { ...own, group: { ...own.group, manger }, filter }];
    });
  };
  const place = 'label' in area ? area.label : cellName(area.sri, area.sci);
  const conditions = { groups: groupsOf(group?.filter), fields: datasetFields(host.report.datasets, host) };
  openConditions(`数据过滤【${place}】`, conditions, store);
}
