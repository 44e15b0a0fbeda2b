/**
 * The one list of the widgets that forms are made of. The renderer, the phone form, the records table, the print and the
 * designer all read it:
 *
 *   registerWidget({ widget: 'rate', component: RateWidget, display: (value) => plainDisplay(`${value}分`) });
 */
import type { ComponentType, CSSProperties, ReactNode, Ref } from 'react';
import type { FormField } from '../../contracts/form';
import type { Json } from '../../contracts/widget';
import type { FormInstance } from './formInstance';
import type { FieldOption } from './schema/options';
import type { DataPath, FieldPathInfo } from './schema/paths';

/** The operations of the form, and where in it the widget stands. */
export interface FieldAddons extends FormInstance, FieldPathInfo {
  /** What the page has given to all widgets: the user, the share, the check for duplicates. */
  globalProps: Json;
  /** The values that the field's `dependencies` name. */
  dependValues: unknown[];
  fieldRef: Ref<unknown>;
}

/**
 * What a widget gets. The field's own `props` lie beside these under their own names. A widget keeps no copy of its
 * value: it shows `value`, and says in `onChange` what the user made of it.
 */
export interface WidgetProps<Value = unknown> {
  value?: Value;
  onChange?(value: Value | undefined | null): void;
  onBlur?(): void;
  /** Of the control, so that its label and its errors belong to it. */
  id?: string;
  disabled?: boolean;
  readOnly?: boolean;
  placeholder?: string;
  format?: string;
  /** Of fields with choices; hidden ones are left out. */
  options?: FieldOption[];
  /** Of fields with several choices: how many may be chosen. */
  maxCount?: number;
  style?: CSSProperties;
  /** The field as it is drawn now: rules and templates are applied. */
  schema: FormField;
  addons: FieldAddons;
}

/** A group: its fields come as `children`. */
export interface ContainerProps extends WidgetProps {
  title?: ReactNode;
  description?: string;
  children?: ReactNode;
}

export interface ListRow {
  /** Stays with the row while rows move. */
  key: number;
  /** The row's position. */
  name: number;
}

export interface RenderCoreProps {
  schema: FormField;
  /** Where the fields stand inside the list around them: it begins with the row's position. */
  parentPath?: DataPath;
  /** Where the row stands in the form: it ends with the row's position. */
  rootPath?: DataPath;
}

/** A list of rows. One row is `renderCore({ schema, parentPath: [name], rootPath: [...rootPath, name] })`. */
export interface ListWidgetProps extends Omit<WidgetProps, 'value' | 'onChange'> {
  fields: ListRow[];
  rootPath: DataPath;
  renderCore(props: RenderCoreProps): ReactNode;
  /** With no row given it starts with the defaults of its fields. Does nothing beyond the most rows. */
  addItem(row?: Json): void;
  removeItem(position: number): void;
  /** Whether the user may add one, or take one away. */
  canAdd: boolean;
  canRemove: boolean;
  hideAdd?: boolean;
  hideDelete?: boolean;
}

export interface DisplayValue {
  text: string;
  /** The same as safe markup, for the print and for cells. */
  html: string;
}

/** Names that records don't hold: of people and departments by their id, as text. */
export interface DisplayNames {
  userMap?: Readonly<Record<string, string>>;
  deptNameMap?: Readonly<Record<string, string>>;
  locale?: FormLocale;
}

export type FormLocale = 'zh-CN' | 'en-US';

/** A check of a field's settings before its form is saved. */
export interface FieldValidator {
  key: string;
  message: string;
  /** The setting that cures it. */
  settingName: string;
  /** Whether the field passes. */
  validate(field: FormField, key: string): boolean;
}

export interface PaletteEntry {
  title: string;
  type: string;
  group?: string;
  groupTitle?: string;
  icon?: ReactNode;
  defaultSchema?: Partial<FormField>;
}

/** One setting of the designer's panel: the member of the field that it edits, as a dotted path, and its control. */
export interface WidgetSetting {
  name: string;
  label?: string;
  widget?: string;
  default?: unknown;
  [setting: string]: unknown;
}

export interface WidgetDefinition<Props = never> {
  widget: string;
  component?: ComponentType<Props>;
  /** For phones; without it they show the desktop's. */
  mobileComponent?: ComponentType<Props>;
  /** Shows a value that can't be changed; without it the widget itself gets `readOnly`. */
  readOnlyComponent?: ComponentType<Props>;
  /** The readable form of a stored value, without which it shows as its option or as text. Empty values never come here. */
  display?(value: unknown, field: FormField, names: DisplayNames): DisplayValue;
  validators?: FieldValidator[];
  /** Offers the widget to authors. Those of the system stand in the designer's `palette/builtInWidgets.tsx`. */
  palette?: PaletteEntry;
  settings?: WidgetSetting[];
  /** Further texts of the designer, by language. */
  locale?: Partial<Record<FormLocale, Json>>;
}

/** Authors read the name of a widget, and those of its settings, in their language. */
type Named = { palette?: undefined } | { locale: Record<FormLocale, { widget: Record<string, string> }> };

/** By name; what they take is settled where they are registered. */
export type AnyWidget = ComponentType<Record<string, unknown>>;
export type WidgetMap = Readonly<Record<string, AnyWidget>>;

const definitions = new Map<string, WidgetDefinition>();
/** Older forms write "DateRange" for "dateRange". */
const names = new Map<string, string>();

/** A later definition of the same name adds to the earlier one, and wins: the phone's form brings its own components. */
export function registerWidget<Props>(definition: WidgetDefinition<Props> & Named): void {
  const earlier = definitions.get(definition.widget);
  definitions.set(definition.widget, { ...earlier, ...definition } as WidgetDefinition);
  names.set(definition.widget.toLowerCase(), definition.widget);
}

export const widgetDefinition = (name: string | undefined): WidgetDefinition | undefined =>
  name === undefined ? undefined : definitions.get(name);

/** The name as it is registered, in whichever letter case a form has it; one that isn't known stays as it is. */
export const registeredName = (name: string): string =>
  definitions.has(name) ? name : (names.get(name.toLowerCase()) ?? name);

/** In the order of their registration. */
export const widgetDefinitions = (): WidgetDefinition[] => [...definitions.values()];

export type { FieldPathInfo, FormField };
