/** What an author can set about a field, by its widget, in the order in which the panel shows it. */
import type { FormField } from '../../../contracts/form';
import { isGiven, type PlainRecord } from '../../../kernel/records';
import type zh from '../../../locales/zh/pages/formDesigner.json';
import { type WidgetSetting, widgetDefinition } from '../../render/registry';
import { isRowList, parsePath, readPath, removePath, writePath } from '../../render/schema/paths';
import { isContainer } from '../lookups';

/**
 * One rule with its switch. Without hooks, its state lies at `schemaPath`; without a path either,
 * switching it gives an empty patch.
 */
export interface RuleSettingItem {
  key: string;
  /** The key of its text. */
  label: string;
  /** "none" is only switched on and off; what isn't named here is a text. */
  control: 'none' | 'number' | 'select' | 'input';
  controlProps?: PlainRecord;
  placeholder?: string;
  options?: { label: string; value: string }[];
  /** Where in the field its value lies. */
  schemaPath?: string;
  /** Written when the rule is switched on and has no value. */
  defaultValue?: unknown;
  /**
   * Switching the rule off the usual way leaves the message in the field, so it is there again
   * when the rule comes back.
   */
  messagePath?: string;
  messagePlaceholder?: string | ((field: FormField) => string);
  /** Each may give another patch of the field than the usual one. */
  onValueChange?(field: FormField, value: unknown): PlainRecord;
  onEnable?(field: FormField): PlainRecord;
  onDisable?(field: FormField): PlainRecord;
}

export const readSetting = (field: FormField, path: string): unknown => readPath(field, parsePath(path));

/** The patch that sets one value of a field, wherever it lies. Without a value its key goes. */
export function settingPatch(field: FormField, path: string, value: unknown): PlainRecord {
  const steps = parsePath(path);
  // The patch holds one top-level key with its whole content, so the neighbours of a nested value
  // must be in it: setting `props.a` to 3 in a field with a 1 and b 2 gives `props` with a 3 and b
  // 2.
  const first = String(steps[0]);
  const changed: FormField = value === undefined ? removePath(field, steps) : writePath(field, steps, value);
  const member = changed[first];
  // `Object()` turns a missing member into an empty record, so removing `message.required` from a
  // field without any message doesn't throw. A path of one step is left out, as its member is the
  // value itself.
  const isEmptied = steps.length > 1 && value === undefined && Object.keys(Object(member)).length === 0;
  return { [first]: isEmptied ? undefined : member };
}

/** The patch that switches a rule on. A value that it had before it keeps. */
export function ruleOn(
  { control, schemaPath, defaultValue, onEnable }: RuleSettingItem,
  field: FormField,
): PlainRecord {
  if (onEnable) return onEnable(field);
  if (!schemaPath) return {};
  if (control === 'none') return settingPatch(field, schemaPath, defaultValue ?? true);
  const present = readSetting(field, schemaPath);
  // `??` lets a default of 0 or '' stand. The start value must not be undefined, or the patch
  // would remove the key and the rule would stay off.
  const first = defaultValue ?? (control === 'number' ? 0 : '');
  return settingPatch(field, schemaPath, isGiven(present) && present !== false ? present : first);
}

/**
 * A flag is stored as false, while any other rule loses its key and with it its value: a number of
 * 5 switched off and on again starts from its default, or from 0.
 */
export function ruleOff({ control, schemaPath, onDisable }: RuleSettingItem, field: FormField): PlainRecord {
  if (onDisable) return onDisable(field);
  return schemaPath ? settingPatch(field, schemaPath, control === 'none' ? false : undefined) : {};
}

/** Settings have a text each. One whose text has another key names it as `label`. */
type TextKey = keyof typeof zh.setting;
/**
 * Built from the keys of the Chinese texts, so a label without a text there fails the type check.
 */
type Label = `setting.${TextKey}`;
type SettingName = TextKey | `props.${TextKey}`;
interface SettingProps extends Partial<WidgetSetting> {
  label?: Label;
}

/**
 * The label comes from the last part of the name: `props.maxSize` reads `setting.maxSize`. `more`
 * is spread last and may replace it, as the row limits do.
 */
const setting = (name: SettingName, widget: string, more: SettingProps = {}): WidgetSetting => ({
  name,
  widget,
  label: `setting.${name.split('.').at(-1)}`,
  ...more,
});
/**
 * For names that are not text keys themselves, such as `__optionSourceConfig`, or whose label
 * should differ from them.
 */
const labelled = (name: string, widget: string, label: Label, more?: SettingProps): WidgetSetting => ({
  name,
  widget,
  label,
  ...more,
});
/**
 * The name can be changed because a widget may bring a group of its own beside the general one:
 * imageUpload calls its group 'watermark'.
 */
export const ruleSettings = (items: RuleSettingItem[], name = 'rules'): WidgetSetting => ({
  name,
  widget: 'rules',
  items,
});
/**
 * The lower bound is 0 unless `more` says otherwise. An explicit `min: undefined` also replaces
 * it, since spreading copies the key; that is how `bounds` and `ownBounds` allow negative numbers.
 */
const number = (name: SettingName, more?: SettingProps) => setting(name, 'number', { min: 0, ...more });
const toggle = (name: SettingName, more?: SettingProps) => setting(name, 'switch', more);
/** What has no text of its own reads as it is stored. */
type Choice = keyof typeof zh.choice | `${number}%` | `HH:${string}`;
const choice = (name: SettingName, values: readonly Choice[], more?: SettingProps) =>
  setting(name, 'select', { options: values, ...more });

const options = labelled('__optionSourceConfig', 'options', 'setting.options');
const optionTree = setting('props.options', 'optionTree');
const mostChoices = number('max', { label: 'setting.mostChoices', min: 1 });
const direction = choice('props.direction', ['row', 'column'], { default: 'row' });
const dateFormat = choice('format', ['date', 'dateTime', 'week', 'month', 'quarter', 'year'], { default: 'date' });
const several = setting('props.multiple', 'several');
const scope = setting('props.deptScope', 'deptScope');
const rows = [number('min', { label: 'setting.leastRows' }), number('max', { label: 'setting.mostRows', min: 1 })];
const bounds = [number('min', { min: undefined }), number('max', { min: undefined }), number('step')];
/**
 * `as const` keeps the two names as literals; as plain strings they would not fit `SettingName`.
 */
const ownBounds = (['props.min', 'props.max'] as const).map((name) => number(name, { min: undefined }));

interface OwnRule extends RuleSettingItem {
  label: Label;
  messagePlaceholder?: Label;
}

/** Without lines there would be none on the photos. */
const watermark: OwnRule = {
  key: 'watermark',
  label: 'setting.watermark',
  control: 'none',
  schemaPath: 'props.watermark',
  // The order of the spread matters: lines chosen earlier in `props` replace the two default ones,
  // and `watermark: true` comes last to override a stored false. Switching off only writes that
  // false, so the chosen lines survive it.
  onEnable: ({ props }) => ({ props: { watermarkItems: ['time', 'submitter'], ...props, watermark: true } }),
};

/**
 * Settings by widget name, for widgets whose definition brings none. A name with `props.` is
 * stored in the field's `props`, any other directly on the field. Some arrays are shared between
 * widgets, so they must not be changed in place.
 */
const OWN_SETTINGS: Record<string, WidgetSetting[]> = {
  urlInput: [setting('props.prefix', 'input'), setting('props.suffix', 'input')],
  inputNumber: [...ownBounds, number('props.precision', { max: 10 })],
  select: [options],
  multiSelect: [options, mostChoices],
  radio: [options, direction],
  checkboxes: [options, direction, mostChoices],
  transfer: [options],
  cascader: [optionTree],
  treeSelect: [optionTree],
  date: [dateFormat],
  dateRange: [dateFormat],
  time: [choice('format', ['time', 'HH:mm'], { default: 'time' })],
  timeRange: [choice('props.format', ['HH:mm:ss', 'HH:mm'], { default: 'HH:mm:ss' })],
  rate: [number('props.count', { min: 1, max: 10 }), toggle('props.showText')],
  slider: [...bounds, toggle('props.showInput')],
  percentSlider: [number('min', { max: 100 }), number('step')],
  color: [toggle('showText')],
  upload: [
    setting('props.accept', 'input', { placeholder: '.pdf,image/*' }),
    number('props.maxSize'),
    number('props.maxCount'),
  ],
  imageUpload: [
    number('props.maxSize'),
    number('props.maxCount'),
    ruleSettings([watermark], 'watermark'),
    choice('props.watermarkItems', ['time', 'latlng', 'location', 'submitter'], {
      mode: 'multiple',
      // Without a watermark there is nothing to choose lines for; the stored ones stay in the
      // field meanwhile.
      isShown: (field: FormField) => Boolean(field.props?.watermark),
    }),
    toggle('props.compress'),
    number('props.quality', { min: 1, max: 100, isShown: (field: FormField) => Boolean(field.props?.compress) }),
  ],
  departmentPicker: [several, scope],
  employeePicker: [several, scope],
  linkedFormPicker: [setting('props.linkedForm', 'linkedFormSetting'), setting('props.placeholder', 'input')],
  collapse: [labelled('collapsed', 'switch', 'setting.startsOpen', { default: true })],
  subInline: [toggle('hasBackground', { default: true })],
  divider: [choice('props.titlePosition', ['left', 'center', 'right'], { default: 'center' })],
  tableList: rows,
  drawerList: rows,
  cardList: rows,
  tabList: [...rows, setting('props.tabName', 'input')],
};

/**
 * Looked up only for fields that hold a value; void fields and containers get no placeholder
 * anyway.
 */
const WITHOUT_PLACEHOLDER = new Set([
  ...[
    'radio',
    'checkboxes',
    'switch',
    'checkbox',
    'dateRange',
    'timeRange',
    'rate',
    'slider',
    'percentSlider',
    'color',
  ],
  ...['upload', 'imageUpload', 'imageInput', 'transfer', 'html'],
]);

/**
 * The key serves as text key and as path at once: `flag('hidden')` reads `setting.hidden` and
 * stores at `hidden` on the field itself.
 */
const flag = (key: TextKey): OwnRule => ({
  key,
  label: `setting.${key}`,
  control: 'none',
  schemaPath: key,
  defaultValue: true,
});
const RULES: OwnRule[] = [
  { ...flag('required'), messagePath: 'message.required', messagePlaceholder: 'setting.requiredMessage' },
  flag('readOnly'),
  flag('disabled'),
  flag('hidden'),
];

/**
 * Both kinds write the same key, a number in a table and a percentage on the form. Clearing the
 * percentage removes the key.
 */
const width = (isColumn: boolean): WidgetSetting =>
  isColumn
    ? number('width', { label: 'setting.columnWidth', min: 80 })
    : choice('width', ['25%', '33.3%', '50%', '75%', '100%'], { allowClear: true });

/** `isColumn`: the field stands in a table. */
export function settingsOf(field: FormField, isColumn: boolean): WidgetSetting[] {
  const widget = String(field.widget || field.type || 'input');
  // Settings in the widget's definition win, even an empty list. `hasOwn` keeps a widget name such
  // as 'constructor' from finding what each object inherits.
  const own = widgetDefinition(widget)?.settings ?? (Object.hasOwn(OWN_SETTINGS, widget) ? OWN_SETTINGS[widget]! : []);
  const isGroup = isContainer(field);
  const hasValue = field.type !== 'void' && !isGroup;
  const hasPlaceholder = hasValue && !WITHOUT_PLACEHOLDER.has(widget);
  // linkedFormPicker has `props.placeholder` among its own settings, so the general placeholder is
  // left out and the text isn't asked for twice.
  const named = new Set(own.map(({ name }) => name));
  // A rule that the widget defines itself replaces the general one with the same key. A void field
  // has only 'hidden' left of the general ones, as it holds no value to require or lock.
  const ownRules = own.flatMap(({ items }) => (Array.isArray(items) ? items.map(({ key }) => key) : []));
  const rules = RULES.filter(({ key }) => !ownRules.includes(key) && (field.type !== 'void' || key === 'hidden'));
  // The order here is the order in the panel. 'required' goes for a container unless it is an
  // array.
  return [
    setting('title', 'input'),
    ...(field.type === 'void' ? [] : [setting('description', 'input')]),
    ...(hasPlaceholder && !named.has('props.placeholder') ? [setting('placeholder', 'input')] : []),
    ...own,
    ...(hasValue ? [setting('defaultValue', 'defaultValue')] : []),
    ruleSettings(rules.filter(({ key }) => !isGroup || field.type === 'array' || key !== 'required')),
    // A list takes a whole row of the form.
    ...(isRowList(field) && !isColumn ? [] : [width(isColumn)]),
  ];
}
