/*
 * Gathers the props a widget is drawn with from the schema of its field. Later layers replace
 * earlier ones: first `props` and keys named like it, then some settings of the field itself, the
 * options, and the page's functions by name. Lists and records in `props` pass through a filter
 * that drops forbidden keys at every depth. Its results are remembered by object, so that settings
 * keep their identity from one drawing to the next.
 */
import { createElement } from 'react';
import type { FormField } from '../../../contracts/form';
import { isRecord, recordOf } from '../../../kernel/records';
import type { RenderContext } from '../context';
import type { FieldAddons } from '../registry';
import { filterHiddenOptions, optionsOf } from '../schema/options';
import { Markup } from './Markup';

type Props = Record<string, unknown>;
export type BuiltProps = Props & { schema: FormField; addons: FieldAddons };

/** Of a group or a divider these say what it is, and all other keys how it looks. */
const NO_SETTINGS = [
  ...['type', 'widget', 'ui:widget', 'widgetType', 'properties', 'items', 'props', 'methods', 'reactions'],
  ...['hidden', 'order', 'width', 'span', 'cellSpan', 'className', 'x-meta-build', '$id', 'key', 'ref'],
];

/**
 * Any key not listed above becomes a prop: { type: 'void', title: 'A', hidden: false } gives {
 * title: 'A' }.
 */
const ownSettings = (schema: FormField): Props =>
  safeSettings(Object.fromEntries(Object.entries(schema).filter(([key]) => !NO_SETTINGS.includes(key))));

/**
 * Functions come from the page, by name. Markup, and elements of another kind than the library's, would reach the page of
 * everybody who opens the form.
 */
const isForbidden = (key: string): boolean =>
  /^(dangerouslySetInnerHTML|srcDoc|formAction|components?|on[A-Z].*)$/.test(key);

/**
 * Results by the object they were made from, held weakly so that a discarded schema can be freed.
 * Settings have to be replaced, not changed in place: a known object gets its earlier result
 * again.
 */
const safe = new WeakMap<object, unknown>();

/** An author's settings without what would run or load something. Lists and records that are clean stay the same. */
export function safeSettings<Value>(value: Value): Value {
  if (!Array.isArray(value) && !isRecord(value)) return value;
  if (!safe.has(value)) {
    const entries = Object.entries(value).filter(([key]) => !isForbidden(key));
    const cleaned = entries.map(([key, entry]) => [key, safeSettings(entry)] as const);
    // Entries are cleaned first, so an untouched one comes back as the same object and `===` is
    // enough. One key dropped deep inside makes new objects all the way up, while its untouched
    // neighbours stay.
    const isSame =
      cleaned.length === Object.keys(value).length && cleaned.every(([key, entry]) => entry === (value as Props)[key]);
    safe.set(
      value,
      isSame ? value : Array.isArray(value) ? cleaned.map(([, entry]) => entry) : Object.fromEntries(cleaned),
    );
  }
  return safe.get(value) as Value;
}

const WHOLE_WIDTH = ['treeSelect', 'inputNumber', 'number', 'multiSelect', 'select'];

/** What a widget gets of its field, beside the value. */
export function buildWidgetProps(
  schema: FormField,
  widgetName: string,
  addons: FieldAddons,
  { methods, widgets, layout }: Pick<RenderContext, 'methods' | 'widgets' | 'layout'>,
): BuiltProps {
  const hasNoValue = schema.type === 'void' || (schema.type === 'object' && schema.widgetType !== 'field');
  // React keeps `key` and `ref` for itself, so they aren't passed on as settings.
  const {
    key: _key,
    ref: _ref,
    ...props
  }: Props = {
    ...(hasNoValue && ownSettings(schema)),
    ...safeSettings(recordOf(schema.props)),
  };
  for (const [key, value] of Object.entries(schema)) {
    // The length leaves out `props` itself, which is already spread in above; a key such as
    // `itemProps` goes on whole under its own name.
    if (key.length > 5 && key.toLowerCase().includes('props')) props[key] = safeSettings(value);
  }
  // Here `max` limits how many entries can be chosen. Without a number above 0 nothing is set,
  // since `Number(undefined)` is NaN and NaN > 0 is false.
  if ((widgetName === 'multiSelect' || widgetName === 'checkboxes') && Number(schema.max) > 0) {
    props.maxCount = Number(schema.max);
  }
  for (const key of ['placeholder', 'disabled', 'readOnly', 'format']) {
    // Only truthy settings are copied, so `disabled: false` on the field leaves a `disabled` from
    // `props` as it is.
    if (schema[key]) props[key] = schema[key];
  }
  if (schema.enum || Array.isArray(props.options)) {
    props.options = filterHiddenOptions(optionsOf(schema)).map((option) => {
      const safe = safeSettings(option);
      return typeof safe.label === 'string' && safe.label.startsWith('<')
        ? { ...safe, label: createElement(Markup, { html: safe.label }) }
        : safe;
    });
  }
  // The schema gives only a name, and the function comes from `methods`: { onChange: 'reload' }
  // sets `onChange` to `methods.reload`. This has to follow the filter, which drops keys such as
  // `onChange`.
  for (const [setting, name] of Object.entries(recordOf(schema.methods))) {
    if (
      typeof name === 'string' &&
      Object.hasOwn(methods, name) &&
      !/^(dangerouslySetInnerHTML|srcDoc)$/.test(setting)
    ) {
      props[setting] = methods[name];
    }
  }
  // React can't draw a plain record, so it gives way to the widget it names, or to undefined if
  // there is none.
  if (isRecord(props.addonAfter)) {
    const { widget } = props.addonAfter;
    const After = typeof widget === 'string' && Object.hasOwn(widgets, widget) ? widgets[widget] : undefined;
    props.addonAfter = After && createElement(After, { ...schema, schema, addons });
  }
  const maxWidth = schema.maxWidth ?? (hasNoValue ? undefined : layout.maxWidth);
  const style = {
    ...(WHOLE_WIDTH.includes(widgetName) && { width: '100%' }),
    ...recordOf(schema.style),
    ...(maxWidth ? { maxWidth } : {}),
  };
  // React throws on a `style` that isn't an object, such as a text.
  if (props.style !== undefined && !isRecord(props.style)) delete props.style;
  const { dependValues } = addons;
  // `schema` and `addons` come last, so that no setting of the same name takes their place. A
  // `style` built here replaces the one from `props` as a whole.
  return {
    ...props,
    ...(Object.keys(style).length > 0 && { style }),
    ...(dependValues.length > 0 && { dependValues }),
    schema,
    addons,
  };
}
