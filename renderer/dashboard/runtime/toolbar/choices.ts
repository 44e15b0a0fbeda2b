/*
 * Puts into words what narrows the data of a widget, and lists it in a workbook. For each widget
 * four sources are joined in a fixed order: the query panel, the filter controls, the linkage
 * router, and the widget's own drilling and selectors. The lists of all sheets are then folded
 * into one table, where equal choices share a row that names their sheets, and this table becomes
 * a sheet of its own.
 */
import { isEqual, uniqBy } from 'lodash';
import { chartshow } from '../../../charts/core/base/chartshow';
import { getColumnName } from '../../../charts/core/base/texts';
import { SELECTALLVALUE } from '../../../charts/core/data/selectors';
import type { Dashboard, DashboardWidget } from '../../../contracts/dashboard';
import type { BoundField, FieldType } from '../../../contracts/widget';
import { recordOf } from '../../../kernel/records';
import { sheetName } from '../../../kernel/workbookLimits';
import type { StreamedWorkbook } from '../../../platform/workbook';
import { conditionsOf, DATASET_PARAMETER } from '../../../query';
import type { Named } from '../../../widgets/conditions/operators';
import { conditionWords } from '../../../widgets/conditions/words';
import type { LMDashboard } from '../LMDashboard';
import { isEmptyValue } from '../routing/filters';
import type { RuntimeWidget } from '../widget';

/** What was chosen in a dashboard and narrows its figures, in words: whoever gets a file doesn't see the page. */

/** Controls name the first and the last moment of a day. */
const wholeDay = (value: unknown) => (typeof value === 'string' ? value.replace(/ (00:00:00|23:59:59)$/, '') : value);

/** By the filter controls. */
const ofControls = (dashboard: LMDashboard, widget: RuntimeWidget): Named<string>[] =>
  uniqBy(dashboard.askedFilters(widget), 'control').flatMap(({ control: id = '', conditions, ...field }) => {
    // Only the first filter of each control arrives here, so a control that filters several fields
    // is named once.
    const control = dashboard.charts[id];
    // Blank values narrow nothing; a control with no others is left out.
    const given = conditions.filter(({ value }) => !isEmptyValue(value));
    if (!control || given.length === 0) return [];
    const data_type = (control.conditionType ?? field.data_type) as FieldType;
    // The two ends of a day lose their time: "2024-03-01 23:59:59" becomes "2024-03-01", while
    // "2024-03-01 12:30:00" stays whole.
    const params = given.map(({ value, search_type: type }) => ({ value: wholeDay(value), type, data_type }));
    const { titleContent } = recordOf(control.chartConfig.chartTitle);
    const name = String(titleContent || control.container.title?.text || field.filed);
    // The control's own text describes what it holds now, but the filters asked for may differ
    // from that. Only when both are equal is the text used; otherwise the words are made from the
    // conditions themselves.
    const isStillChosen = isEqual(control.getCurrentValue?.(), conditions);
    return { name, value: (isStillChosen && control.chosenText) || conditionWords([{ params }], chartshow.t) };
  });

/** By the query panel. Its parameters may mean any dataset, its filters only those that have the column. */
const ofPanel = ({ askedValues = [] }: LMDashboard, widget: RuntimeWidget): Named<string>[] =>
  askedValues.flatMap((given) => {
    const isMeant = Number(given.type) === DATASET_PARAMETER || widget.getData().columns.includes(given.name);
    const conditions = conditionsOf(given);
    // A parameter without any condition says nothing and would only make an empty row.
    if (!isMeant || conditions.params.length === 0) return [];
    return { name: given.realname || given.name, value: conditionWords([conditions], chartshow.t) };
  });

/** By the level to which somebody has drilled, and by the selector bar of the widget. */
function ofWidget({ dataHandler }: RuntimeWidget): Named<string>[] {
  const { drillDepths, filterContext, option } = dataHandler;
  // The value is formatted only where no text is passed, so a drilled level that brings its own
  // text keeps it.
  const named = (field: BoundField, value: unknown, text = dataHandler.formatValue(field, value)) => ({
    name: getColumnName(field),
    value: String(text ?? ''),
  });
  const chosen = filterContext.selectorConditions.flatMap(({ uuid, value }) => {
    const field = option.selectors.find((own) => own.uuid === uuid);
    // Left out are selectors that the widget's options no longer hold, and those set to
    // everything, which narrow nothing.
    return field && value !== SELECTALLVALUE ? [named(field, value)] : [];
  });
  return [...drillDepths.map(({ level, config }) => named(level, config.value, config.text)), ...chosen];
}

export function choicesFor(...given: [Dashboard, DashboardWidget]): Named<string>[] {
  // Both are taken for the runtime's own classes without a check, because the steps below read
  // members such as the linkage router and the data handler.
  const [dashboard, widget] = given as [LMDashboard, RuntimeWidget];
  return [
    ...ofPanel(dashboard, widget),
    ...ofControls(dashboard, widget),
    ...dashboard.linkageRouter.choicesFor(widget),
    ...ofWidget(widget),
  ];
}

/** A table of choices with the sheets that each narrows; nothing without any. */
export function choiceRows(choices: ReadonlyMap<string, readonly Named<string>[]>): string[][] {
  const rows = new Map<string, { choice: Named<string>; sheets: string[] }>();
  for (const [sheet, own] of choices) {
    for (const choice of own) {
      // Serialised as a pair, so that the parts can't run together: "a" with "bc" and "ab" with
      // "c" stay two choices.
      const key = JSON.stringify([choice.name, choice.value]);
      const row = rows.get(key) ?? { choice, sheets: [] };
      row.sheets.push(sheet);
      rows.set(key, row);
    }
  }
  if (rows.size === 0) return [];
  // The size counts all sheets, also those without choices. Of three sheets, a choice in two lists
  // both names, and one in all three gets the single word for all.
  const namesOf = (sheets: readonly string[]) =>
    sheets.length < choices.size ? sheets.join(chartshow.t('dunhao')) : chartshow.t('quanbu');
  return [
    [chartshow.t('shaixuan'), chartshow.t('quzhi'), chartshow.t('gongzuobiao')],
    ...Array.from(rows.values(), ({ choice: { name, value }, sheets }) => [name, value, namesOf(sheets)]),
  ];
}

/** Names the choices in a last sheet of a workbook, where there are any. */
export async function addChoices(
  workbook: StreamedWorkbook,
  choices: ReadonlyMap<string, readonly Named<string>[]>,
): Promise<void> {
  const rows = choiceRows(choices);
  // Leaves before a sheet is added, so a workbook without choices gets no empty one.
  if (rows.length === 0) return;
  // The names in use go along, since a workbook can't hold two sheets of the same name.
  const name = sheetName(chartshow.t('shaixuan'), [...choices.keys()]);
  const sheet = workbook.addWorksheet(name, { views: [{ state: 'frozen', ySplit: 1 }] });
  sheet.columns = [24, 40, 40].map((width) => ({ width }));
  for (const [place, texts] of rows.entries()) {
    const row = sheet.addRow(texts);
    // The first row holds the headings. Its font is set before the commit, which finishes a row in
    // a streamed workbook.
    row.font = { bold: place === 0 };
    row.commit();
  }
  await sheet.commit();
}
