/*
 * Lists the reference lines of a chart and edits each in a dialog. `formFor` prepares that dialog
 * from the schema, the bound measures and the axes of the preview; its values come back through
 * `lineOf`, which ties the line to its measure by `uuid`. Lines store names as text, so before one
 * is shown or edited `asWritten` brings its measure's name up to date. `ListControl` takes care of
 * the list itself.
 */
import { chartshow } from '../../../charts/core/base/chartshow';
import { getColumnName, isTextOfKey } from '../../../charts/core/base/texts';
import type { LMChart } from '../../../charts/core/LMChart';
import { measureOfLine } from '../../../charts/core/options/markLines';
import { findMeasure, parseFieldText } from '../../../charts/core/options/templates';
import { resolveColor } from '../../../charts/core/theme/resolveColor';
import type { BoundField, ReferenceLine } from '../../../contracts/widget';
import { listOf, type PlainRecord } from '../../../kernel/records';
import type { AxisOption } from '../../../platform/drawing';
import { formOf } from '../../records/schema/kinds';
import type { Form, PanelContext, SchemaItem } from '../contracts';
import { editItems, fillItems } from '../editItems';
import { ListControl } from '../lists/ListControl';
import { show_aggregate } from '../texts/fields';
import { t } from '../toolkit';

/**
 * Stands in where the colour of a line resolves to nothing.
 */
const UNKNOWN_COLOUR = '#999';

/**
 * The measures as lines name them: of several with one name each says its aggregation. The one that a line has `chosen`
 * keeps the name there, which may be that of another language.
 */
export function measureChoices(measures: readonly BoundField[], chosen = ''): { name: string; value: string }[] {
  const own = chosen && findMeasure(measures, parseFieldText(chosen));
  return measures.map((measure) => {
    // Compares the bound names, not the displayed ones, because `value` is built from the bound
    // name.
    const isRepeated = measures.filter(({ name }) => name === measure.name).length > 1;
    const end = isRepeated ? show_aggregate(measure) : '';
    // `name` is what the user reads, `value` is what the line stores. A renamed measure therefore
    // shows its new name but is still stored under the bound one.
    return { name: getColumnName(measure) + end, value: measure === own ? chosen : measure.name + end };
  });
}

/** A line as it is written now: its measure may show another field than when it was made. */
function asWritten(line: ReferenceLine, measures: readonly BoundField[]): ReferenceLine {
  // The line stays as it is if it has no measure, or if its text already leads to the right one.
  // Otherwise a copy gets the new text. `indexOf` fits because `measureChoices` keeps the order of
  // the measures.
  const own = measureOfLine(measures, line);
  if (!own || findMeasure(measures, parseFieldText(line.columns ?? '')) === own) return line;
  return { ...line, columns: measureChoices(measures)[measures.indexOf(own)]!.value };
}

/** What is drawn beside the two usual axes, and the categories of those that have some. */
function axesOf({ chartOptions: { xAxis, yAxis } }: Pick<LMChart, 'chartOptions'>) {
  const [across] = listOf<AxisOption>(xAxis);
  const [up, right] = listOf<AxisOption>(yAxis);
  // Undefined tells the control of the value to ask for a number.
  const categoriesOf = (axis?: AxisOption) => (axis?.type === 'category' ? axis.data?.map(String) : undefined);
  // The keys of `categories` have to equal the values of the setting `Axis`, as `AxisValue` looks
  // them up by these.
  return {
    hasRightAxis: Boolean(right?.isUse),
    categories: { xAxis: categoriesOf(across), yAxis: categoriesOf(up), ryAxis: categoriesOf(right) },
  };
}

/** The form of one line, with what this chart offers for it. */
function formFor(item: SchemaItem, line: ReferenceLine, { fields, preview }: PanelContext): SchemaItem[] {
  // The text in the line is passed along, so that it is found among the choices even if written in
  // another language.
  const measures = measureChoices(fields().columns, line.columns);
  const { hasRightAxis, categories } = axesOf(preview() ?? { chartOptions: {} });
  const right = { name: t('youzongzhou'), value: 'ryAxis' };
  // Goes through all levels and copies each item, which leaves the schema as it was.
  const complete = (items: readonly SchemaItem[]): SchemaItem[] =>
    items.map((one) => {
      const children = one.children && complete(one.children);
      if (one.key === 'columns') return { ...one, option: measures, default: measures[0]?.value ?? '' };
      if (one.key === 'fixedValue') return { ...one, widget: 'axisValue', categories };
      // A line that already stands on the right axis keeps that choice even when the chart no
      // longer uses the axis.
      const isOffered = one.key === 'Axis' && (hasRightAxis || line.Axis === 'ryAxis');
      return { ...one, ...(isOffered && { option: [...one.option!, right] }), ...(children && { children }) };
    });
  return fillItems(complete(formOf(item) as SchemaItem[]), line);
}

/** Lines at a fixed value, or at one that is computed from a measure. */
export class ChartLine extends ListControl<ReferenceLine> {
  constructor(item: SchemaItem, context: PanelContext, form?: Form) {
    // A function, so that each use asks for the measures bound at that moment.
    const measures = () => context.fields().columns;
    // Serves both new and existing lines; a new one starts from an empty object. Without an answer
    // from the dialog it passes the null on.
    const edit = async (title: string, stored: ReferenceLine, tryOut: (line: ReferenceLine) => void) => {
      const line = asWritten(stored, measures());
      // The order matters: what the dialog does not hold stays as in the line, its values come
      // next, and the `uuid` of the chosen measure wins. If the text leads to no measure, the
      // former `uuid` stays.
      const lineOf = (values: ReferenceLine): ReferenceLine => {
        const uuid = values.columns && findMeasure(measures(), parseFieldText(values.columns))?.uuid;
        return { ...line, ...values, ...(uuid && { uuid }) };
      };
      // Setting the same value again makes `AxisValue` look at the axis once more, which may just
      // have been changed. `set` does not report this, so it causes no further round.
      const changed = (values: PlainRecord, dialog: Form) => {
        dialog.set('fixedValue', values.fixedValue);
        tryOut(lineOf(values));
      };
      const values = await editItems({ title, width: 420, changed }, formFor(item, line, context), context);
      return values && lineOf(values);
    };
    // Runs before `super`, as do the functions above, so none of them may use `this`.
    const calculations = calculationsIn(formOf(item) as SchemaItem[]);
    super(
      item,
      () => ({
        nameOf: ({ title }) => title || t('cankaoxian'),
        detailOf: (line) => {
          // A fixed line reads like "Fixed value 5"; any other shows the name of its calculation
          // and then its measure.
          const { valueType, fixedValue, calculation, columns } = asWritten(line, measures());
          if (isTextOfKey(valueType, 'gudingzhi')) return `${chartshow.t('gudingzhi')} ${fixedValue ?? ''}`;
          return `${calculations.find(({ value }) => value === calculation)?.name ?? ''} ${columns ?? ''}`;
        },
        colourOf: ({ color }) => resolveColor(color) || UNKNOWN_COLOUR,
        addLabel: t('tianjiacankaoxian'),
        create: (_kind, tryOut) => edit(t('tianjiacankaoxian'), {}, tryOut),
        edit: (line, tryOut) => edit(t('bianjicankaoxian'), line, tryOut),
      }),
      form,
    );
  }
}

/**
 * Searches all levels, since the setting may stand below another one. Without it the list is empty
 * and the details show no calculation name.
 */
const calculationsIn = (items: readonly SchemaItem[]): NonNullable<SchemaItem['option']> =>
  items.flatMap(({ key, option, children }) =>
    key === 'calculation' ? (option ?? []) : calculationsIn(children ?? []),
  );
