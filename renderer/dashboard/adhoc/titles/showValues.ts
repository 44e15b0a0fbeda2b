import type { LMChart } from '../../../charts/core/LMChart';
import type { ControlCondition, Dashboard, DashboardEvents, LinkageSelection } from '../../../contracts/dashboard';
import { CompareType } from '../../../kernel/conditions';
import { longPeriodBounds } from '../../../kernel/dates';
import { isGiven, listOf } from '../../../kernel/records';
import { displayText } from '../../../widgets/base/texts';
import { isFilterWidget } from '../filters/targets';
import { readTitleField, type TitleField } from './tokens';

const BOUNDS: Readonly<Record<number, string>> = {
  [CompareType.GreaterThan]: '> ',
  [CompareType.GreaterEqual]: '≥ ',
  [CompareType.LessThan]: '< ',
  [CompareType.LessEqual]: '≤ ',
};

/** What readers have chosen in a filter control; empty for nothing. Both ends of a range belong to it. */
export function chosenText(conditions: readonly ControlCondition[]): string {
  const chosen = conditions.map(({ value, ...condition }) => ({ ...condition, values: listOf(value).filter(isGiven) }));
  const given = chosen.filter(({ values }) => values.length > 0);
  const texts = given.map(({ values }) => values.map(shownPeriod).join(displayText('、')));
  const [sign = ''] = given.length === 1 ? [BOUNDS[given[0]!.search_type]] : [];
  return sign + texts.join(' ~ ');
}

/** A quarter goes from its first month to its last. */
const shownPeriod = (value: unknown): unknown =>
  longPeriodBounds(value) ? String(value).replace(/,.*,|,/, ' ~ ') : value;

/** The value of the field among those of a click. */
export function clickedText(indexs: LinkageSelection['indexs'], { field, fieldId }: Partial<TitleField>): string {
  const wanted = [field, fieldId].filter(isGiven);
  const isMeant = (own: LinkageSelection['indexs'][number]) => {
    const { uuid, name, realname, id, field: column } = own as typeof own & { id?: unknown; field?: unknown };
    return (
      wanted.length === 0 ||
      [uuid, id, name, column, realname].some((one) => isGiven(one) && wanted.includes(String(one)))
    );
  };
  const found = indexs.find(isMeant) as { value?: unknown; text?: unknown } | undefined;
  return String(shownPeriod([found?.value, found?.text].find(isGiven)) ?? '');
}

/** The titles of a running dashboard name what its readers choose, in place of the fields in them. */
export function showTitleValues(dashboard: Dashboard): { refresh(): void } {
  const clicked = new Map<string, LinkageSelection['indexs']>();
  const read = (piece: Element): string | undefined => {
    const own = readTitleField(piece);
    const source = dashboard.charts[own.sourceChartId];
    if (!own.field || !source) return undefined;
    const isControl = isFilterWidget(source) && source.getFilterchart?.() !== undefined;
    if (isControl) return chosenText(source.getCurrentValue?.() ?? []);
    return clickedText(clicked.get(own.sourceChartId) ?? [], own);
  };
  const refresh = () => {
    for (const widget of Object.values(dashboard.charts)) {
      (widget as unknown as LMChart).titleContainer.titleEl.showFields(read);
    }
  };
  const follow = ({ id, isClear, indexs }: DashboardEvents['linkageChange'][0]) => {
    if (isClear) clicked.delete(String(id));
    else clicked.set(String(id), indexs);
    refresh();
  };
  dashboard.on('filterChange', refresh);
  dashboard.on('linkageChange', follow);
  // The values with which controls begin are known by then.
  dashboard.on('onRender', refresh);
  return { refresh };
}
