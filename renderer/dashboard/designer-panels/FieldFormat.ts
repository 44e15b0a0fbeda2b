/*
 * Asks the author how a field's values are shown and turns the answers into a stored format. The
 * field's resolved type decides which settings are offered; they are filled from the normalized
 * stored format, edited in a dialog, and merged with the stored settings that the dialog did not
 * return. The items are built anew for each call, because filling them writes into their
 * `default`.
 */
import { type BoundField, FieldType, type FieldFormat as Format } from '../../contracts/widget';
import { isGiven, isRecord, type PlainRecord, recordOf } from '../../kernel/records';
import { normalizeEditorFormat, resolveFieldType, type SourceField } from '../records/fields';
import { upgradeFieldFormat } from '../records/upgradeFields';
import type { PanelContext, SchemaItem } from './contracts';
import { editItems } from './editItems';
import { type TextKey, t } from './toolkit';

/**
 * `over` is spread last, so it can replace the text widget and the empty default. `select` and the
 * switches below are made that way.
 */
const input = (title: TextKey, key: string, over: SchemaItem = {}): SchemaItem => ({
  title: t(title),
  key,
  widget: 'input',
  default: '',
  ...over,
});

/**
 * `own` is the value in force until the format has another. Pairs of name and value keep the lists
 * below short, and become records here.
 */
const select = (title: TextKey, key: string, own: unknown, option: readonly (readonly [string, unknown])[]) =>
  input(title, key, { widget: 'select', default: own, option: option.map(([name, value]) => ({ name, value })) });

/** Patterns are the same in every language. */
const DATES = [
  ...['yyyy-MM-dd', 'yyyy-MM', 'yyyy', 'yyyy/MM/dd', 'yyyy年MM月dd日', 'yyyy年MM月', 'MM-dd'],
  ...['yyyy-MM-dd HH:mm', 'yyyy-MM-dd HH:mm:ss', 'HH:mm'],
];

/** The codes under which formats keep their decimals. */
const DECIMALS: readonly (readonly [places: number, code: number])[] = [
  ...([0, 1, 2, 3, 4] as const).map((places) => [places, places || 5] as const),
  [5, 15],
  [6, 16],
];

/**
 * An empty pattern stands for the default format. Each other pattern is both its own label and the
 * stored value.
 */
const ofDates = (): SchemaItem[] => [
  select('riqigeshi', 'date', '', [[t('moren'), ''], ...DATES.map((pattern) => [pattern, pattern] as const)]),
];

/**
 * The value 0 means that nothing is changed, and `withoutDefaults` drops it. So no decimals at all
 * needs a code other than 0: `places || 5` makes 5 of 0 and leaves 1 to 4 as they are. Five
 * decimals are therefore stored as 15, not as 5.
 */
const ofNumbers = (): SchemaItem[] => [
  select('danwei', 'multiplying', 0, [
    [t('wu'), 0],
    [t('qian'), 1],
    [t('wan'), 2],
    [t('baiwan'), 3],
    [t('yi2'), 4],
    [t('baifenbi'), 5],
  ]),
  select('xiaoshuweishu', 'decimal', '', [
    [t('moren'), ''],
    ...DECIMALS.map(([places, code]) => [String(places), code] as const),
  ]),
  select('fenge', 'quantile', 0, [
    [t('wu'), 0],
    ['1,234,567', 1],
    ['123,4567', 2],
  ]),
];

/**
 * `replaceNull` has no widget and so is a group: its children are kept in a record of their own
 * under that key. The child of the switch is kept beside the switch, in the same record.
 */
const ofAll = (): SchemaItem[] => [
  input('quchuqianzhui', 'removePrefix'),
  input('quchuhouzhui', 'removeSuffix'),
  input('tianjiaqianzhui', 'addPrefix'),
  input('tianjiahouzhui', 'addSuffix'),
  {
    key: 'replaceNull',
    children: [
      input('tihuankongzhi', 'type', {
        widget: 'switch',
        default: false,
        children: [input('tihuanwei', 'value', { show: true })],
      }),
    ],
  },
];

const ofSelectors = (): SchemaItem => ({
  key: 'selectorFormat',
  children: [
    input('tigongquanbu', 'allShow', {
      widget: 'switch',
      default: false,
      children: [input('mingcheng', 'allName', { default: t('quanbu'), show: true })],
    }),
  ],
});

/** Fills the items with a format. Its switches are numbers. */
function fill(items: readonly SchemaItem[], format: PlainRecord): void {
  // Goes down the items and the format together. With { replaceNull: { type: 1, value: '-' } } the
  // group passes on its inner record, the switch becomes true, and its child takes '-' from that
  // same record.
  for (const item of items) {
    const value = format[item.key ?? ''];
    if (item.widget === undefined) fill(item.children ?? [], recordOf(value));
    else {
      // `Number` comes first because the text '0' would be true for `Boolean` alone. A value that
      // is not given leaves the item's own default.
      if (isGiven(value)) item.default = item.widget === 'switch' ? Boolean(Number(value)) : value;
      fill(item.children ?? [], format);
    }
  }
}

/** Names of the same settings in records of other ages: one that stayed would come back when its setting is emptied. */
const ALIASES = [
  'dateFormat',
  'prefix',
  'suffix',
  'decimalValue',
  'scale',
  'rateValue',
  'percentage',
  'thousandSeparator',
];

/**
 * Switches give booleans, while stored formats have 1 and 0 for them.
 */
const withNumbers = (record: PlainRecord): PlainRecord =>
  Object.fromEntries(
    Object.entries(record).map(([key, value]) => [key, typeof value === 'boolean' ? Number(value) : value]),
  );

/** Without what changes nothing. */
function withoutDefaults(format: PlainRecord): PlainRecord {
  const entries = Object.entries(format).map(([key, value]) => [key, isRecord(value) ? withNumbers(value) : value]);
  // A group stays only while its switch is on, so a text typed under a switch that is off goes
  // with it. Thus { multiplying: 2, quantile: 0, replaceNull: { type: false, value: '-' } } is
  // reduced to { multiplying: 2 }.
  return Object.fromEntries(
    entries.filter(([, value]) => (isRecord(value) ? value.type || value.allShow : isGiven(value) && value !== 0)),
  );
}

interface Formatted {
  field: Pick<BoundField, 'name'> & Partial<BoundField>;
  /** Selectors may also offer all values at once. */
  isSelector?: boolean;
  /** The fields of the dataset, where they are known: they tell the type of this one. */
  fields?: readonly SourceField[];
}

/** Asks how the values of a field are shown. Null means cancelled. */
export async function editFieldFormat(
  { field, isSelector = false, fields = [] }: Formatted,
  context: PanelContext,
): Promise<Format | null> {
  // A field that is neither a date nor a number gets only the settings common to all.
  const type = resolveFieldType(fields, field);
  const items = [
    input('xianshimingcheng', 'newName', { placeholder: field.name }),
    ...(type === FieldType.date ? ofDates() : type === FieldType.number ? ofNumbers() : []),
    ...ofAll(),
    ...(isSelector ? [ofSelectors()] : []),
  ];
  // This must come before the dialog, which is given the items with their defaults already filled
  // in.
  fill(items, normalizeEditorFormat(undefined, field.format) as PlainRecord);
  const edited = await editItems({ title: t('shezhigeshi'), width: 420 }, items, context);
  if (!edited) return null;
  // A returned key is left out of the old settings even if its new value is empty; otherwise the
  // old value would survive the merge below. Settings that were not offered, such as `date` for a
  // number, are carried over.
  const keys = [...Object.keys(edited), ...ALIASES];
  const others = Object.entries(recordOf(field.format)).filter(([key]) => !keys.includes(key));
  // A format with nothing left in it becomes an empty record, since null would tell the caller
  // that the author cancelled.
  return upgradeFieldFormat({ ...Object.fromEntries(others), ...withoutDefaults(edited) }) ?? {};
}
