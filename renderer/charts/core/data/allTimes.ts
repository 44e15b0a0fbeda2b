import type { ColumnName, DataFrame } from '../../../kernel/frame/DataFrame';
import type { BoundField } from '../../contracts';
import type { AllTimes } from './advanced';
import { oneDayFor } from './advanced/periods';
import { aggregateFrame } from './aggregate';
import { sourceColumn } from './columns';
import { type Binding, selectRows, withPeriods } from './DataPipeline';
import { type DrillStep, filter_by_drill } from './drill';
import { filter_by_selector } from './selectors';

/**
 * What a comparison with earlier periods looks up: the groups of a widget without the conditions on the date. Its filters,
 * those of the page, the selector bar and the drilled periods would leave half of a month, or nothing of last year.
 */
export function allTimesOf(reply: DataFrame, binding: Binding, path: readonly DrillStep[]): AllTimes {
  const { option, aggMap, filterContext } = binding;
  const known = new Map<string, DataFrame>();
  return (date, dimensions, periods) => {
    const column = sourceColumn(date, reply.$columns);
    const days = column === undefined ? [] : reply.getColumnData(column);
    // A renamed column stands there by both names.
    const isOtherColumn = (name: ColumnName | undefined) =>
      periods?.isShown ||
      name === undefined ||
      !reply.$columns.includes(name) ||
      (name !== column && reply.getColumnData(name).some((cell, row) => cell !== days[row]));
    const isOther = (field: BoundField | undefined) => !field || isOtherColumn(sourceColumn(field, reply.$columns));
    const selectorOf = (id = '') => option.selectors.find(({ uuid }) => uuid === id);
    const { filterParams, selectorConditions } = filterContext;
    const params = filterParams?.filter(({ name }) => isOtherColumn(name)) ?? null;
    const filters = option.filters.filter(isOther);
    const selector = selectorConditions.filter(({ uuid }) => isOther(selectorOf(uuid)));
    const steps = path.filter(({ level }) => isOther(level));
    const all = [filterParams, option.filters, selectorConditions, path];
    const isWhole = [params, filters, selector, steps].every((left, place) => left?.length === all[place]?.length);
    if (isWhole && !periods) return undefined;
    // The selector bar changes without new rows.
    const key = JSON.stringify([column, dimensions, selector, isWhole, periods?.cycle]);
    let groups = known.get(key);
    if (!groups) {
      const rows = steps.reduce(filter_by_drill, filterContext.resolvePreAgg(reply, filters, params));
      const chosen = filter_by_selector({ df: withPeriods(selectRows(rows, binding), binding), selector });
      const joined = periods
        ? chosen.mapColumns((name) => (name === date.uuid ? oneDayFor(periods.cycle) : undefined))
        : chosen;
      groups = filterContext.resolvePostAgg(aggregateFrame(joined, [...dimensions], aggMap), option.filters);
      known.set(key, groups);
    }
    return groups;
  };
}
