import { resolveColor } from '../../../charts/core/theme/resolveColor';
import type { BoundField } from '../../../contracts/widget';
import type { PlainRecord } from '../../../kernel/records';
import { formOf } from '../../records/schema/kinds';
import type { Form, PanelContext, SchemaItem } from '../contracts';
import { editItems, fillItems } from '../editItems';
import { ListControl } from '../lists/ListControl';
import { t } from '../toolkit';

const DOWN = 1;
const ACROSS = 2;

/** All rows, or all columns: the same text in records of every language. */
const GRAND_TOTALS = { [DOWN]: '总合计行', [ACROSS]: '总合计列' } as const;

const TEXTS = {
  [DOWN]: { all: 'zonghejihang', add: 'tianjiahejihang', title: 'tianjiazuneihejihang' },
  [ACROSS]: { all: 'zonghejilie', add: 'tianjiahejilie', title: 'tianjiazuneihejilie' },
} as const;

/** What a total can sum up: all there is, or each group of a dimension but the innermost. */
export function totalRanges(dimensions: readonly BoundField[], axis?: unknown): { name: string; value: string }[] {
  const direction = Number(axis) === ACROSS ? ACROSS : DOWN;
  const own = axis ? dimensions.filter((field) => (field.axis ?? DOWN) === Number(axis)) : dimensions;
  return [
    { name: t(TEXTS[direction].all), value: GRAND_TOTALS[direction] },
    ...own.slice(0, -1).map(({ name }) => ({ name, value: name })),
  ];
}

/** The form of a total. One of all rows stands behind them, so that only the others ask for their place. */
function totalItems(item: SchemaItem, ranges: ReturnType<typeof totalRanges>): SchemaItem[] {
  const items = formOf(item) as SchemaItem[];
  const place = items.find(({ key }) => key === 'TotalPosition');
  const show = ranges.map(({ value }) => value).filter((value) => value !== GRAND_TOTALS[DOWN]);
  const range = { option: ranges, default: ranges[0]!.value, ...(place && { children: [{ ...place, show }] }) };
  return items.filter((one) => one !== place).map((one) => (one.key === 'TotalSelection' ? { ...one, ...range } : one));
}

/** The totals of a table, along one of its sides. */
export class totalEvent extends ListControl<PlainRecord> {
  constructor(item: SchemaItem, context: PanelContext, form?: Form) {
    const texts = TEXTS[Number(item.axis) === ACROSS ? ACROSS : DOWN];
    const edit = (title: string, total: PlainRecord, tryOut: (total: PlainRecord) => void) => {
      const items = totalItems(item, totalRanges(context.fields().indexs, item.axis));
      const changed = (values: PlainRecord) => tryOut({ ...total, ...values });
      return editItems({ title, width: 420, changed }, fillItems(items, total), context).then(
        (values) => values && { ...total, ...values },
      );
    };
    super(
      item,
      () => ({
        nameOf: ({ TotalName }) => String(TotalName || t('heji')),
        detailOf: ({ TotalSelection: range }) => {
          const shown = totalRanges([], item.axis).find(({ value }) => value === range)?.name ?? String(range ?? '');
          return t('hejifanweiwei', { range: shown });
        },
        colourOf: ({ backgroundColor }) => resolveColor(backgroundColor) || undefined,
        addLabel: t(texts.add),
        create: (_kind, tryOut) => edit(t(texts.title), {}, tryOut),
        edit: (total, tryOut) => edit(item.title ?? t(texts.title), total, tryOut),
      }),
      form,
    );
  }
}
