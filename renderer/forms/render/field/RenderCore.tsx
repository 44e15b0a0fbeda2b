import { createContext, memo, type ReactNode, use, useMemo, useRef } from 'react';
import { useStore } from 'zustand';
import type { FormField } from '../../../contracts/form';
import { DrawBoundary } from '../../../shell/ui/page/DrawBoundary';
import { type FormLayout, useRenderContext } from '../context';
import type { AnyWidget, FieldAddons, RenderCoreProps } from '../registry';
import { type Lock, lockIn, withLock } from '../schema/locked';
import { orderedFields } from '../schema/order';
import { absolutePath, type DataPath, type FieldPathInfo, isRowList, resolveFieldPaths } from '../schema/paths';
import { withSafePatterns } from '../schema/patterns';
import { type FieldRule, fieldRules } from '../schema/required';
import { namedWidget, resolveWidgetName } from '../schema/widgetName';
import { mergeField, stateKey } from '../store';
import { optionsKey, useRemoteOptions } from '../values/remoteOptions';
import { createFieldReader } from './fieldReader';
import { type BuiltProps, buildWidgetProps } from './widgetProps';

/** One field as it is drawn now; desktop and phone put their frame around its `control`. */
export interface FieldItemProps {
  schema: FormField;
  widgetName: string;
  /** Its name for the library's form, inside the list around it. */
  name: DataPath;
  addons: FieldAddons;
  rules: FieldRule[];
  Widget: AnyWidget;
  widgetProps: BuiltProps;
  /** Of a group: its fields. */
  children?: ReactNode;
}

/** A list of rows, with the parts that its widget gets. */
export interface ListItemProps {
  schema: FormField;
  widgetName: string;
  name: DataPath;
  /** The list's whole path. */
  path: DataPath;
  addons: FieldAddons;
  rules: FieldRule[];
  Widget: AnyWidget;
}

export interface NodeProps {
  schema: FormField;
  path: DataPath;
  rootPath: DataPath;
}

const isSamePath = (one: DataPath, other: DataPath) =>
  one === other || (one.length === other.length && one.every((step, place) => step === other[place]));

const isSameNode = (one: NodeProps, other: NodeProps) =>
  one.schema === other.schema && isSamePath(one.path, other.path) && isSamePath(one.rootPath, other.rootPath);

/** Draws the fields of a group, or one row of a list. */
export function renderCore({ schema, parentPath = [], rootPath = [] }: RenderCoreProps): ReactNode {
  if (!schema) return null;
  const properties = schema.items ? schema.items.properties : schema.properties;
  return orderedFields(properties).map(([key, field]) => (
    <FieldNode key={key} schema={field} path={[...parentPath, key]} rootPath={rootPath} />
  ));
}

/** Draws again when something has changed about this field, and only then. */
const FieldNode = memo(({ schema, path, rootPath }: NodeProps) => {
  const { engine, globalProps } = useRenderContext();
  const paths = useMemo(() => resolveFieldPaths({ rootPath, path }), [rootPath, path]);
  const absolute = useMemo(() => absolutePath(rootPath, path), [rootPath, path]);
  const read = useMemo(
    () => createFieldReader(schema, stateKey(paths.schemaPath), absolute),
    [schema, paths, absolute],
  );
  const { field, dependValues } = useStore(engine.store, read);
  if (field.hidden) return null;
  const source = optionsKey(field, globalProps);
  const props = { own: schema, field, dependValues, paths, absolute, path, rootPath };
  return (
    <DrawBoundary subject={field} fallback={<BrokenField schema={field} />}>
      {source ? <WithRemoteOptions {...props} source={source} /> : <DrawnField {...props} />}
    </DrawBoundary>
  );
}, isSameNode);

/** In place of a field whose settings no widget can draw; all others go on. */
function BrokenField({ schema }: { schema: FormField }) {
  const { widgets } = useRenderContext();
  const Fallback = widgets[FALLBACK];
  return Fallback ? <Fallback schema={schema} /> : null;
}

interface DrawnFieldProps {
  /** As the form's author wrote it. */
  own: FormField;
  field: FormField;
  dependValues: unknown[];
  paths: FieldPathInfo;
  absolute: DataPath;
  path: DataPath;
  rootPath: DataPath;
}

function WithRemoteOptions({ source, field, ...props }: DrawnFieldProps & { source: string }) {
  const { engine } = useRenderContext();
  const { options, loading } = useRemoteOptions(source, engine.options);
  const filled = useMemo(
    () => mergeField(field, { props: { options, loading: loading || field.props?.loading } }),
    [field, options, loading],
  );
  return <DrawnField {...props} field={filled} />;
}

function DrawnField({ own, field, dependValues, paths, absolute, path, rootPath }: DrawnFieldProps) {
  const context = useRenderContext();
  const { widgets, readOnlyWidgets, mapping, layout, FieldItem, ListItem, t, form, globalProps } = context;
  const fieldRef = useRef<unknown>(null);
  const addons = useMemo<FieldAddons>(
    () => ({ ...form, ...paths, globalProps, dependValues, fieldRef }),
    [form, paths, globalProps, dependValues],
  );
  const around = use(LockAround);
  const schema = useMemo(() => withLock(withFormFlags(field, layout), around), [field, layout, around]);
  const lock = useMemo(() => lockIn(field, around), [field, around]);
  const isList = isRowList(own);
  const widgetName = (isList ? namedWidget(schema) : resolveWidgetName(schema, mapping)) ?? (isList ? 'list1' : '');
  const Widget =
    (schema.readOnly === true && Object.hasOwn(readOnlyWidgets, widgetName) && readOnlyWidgets[widgetName]) ||
    (Object.hasOwn(widgets, widgetName) ? widgets[widgetName] : widgets[FALLBACK]);
  if (!Widget) return null;
  const rules = fieldRules(schema, (key, title, limits) => t(key, { title, ...limits })).flatMap((rule) =>
    withSafePatterns(rule, t('wrong_form')),
  );
  if (isList) {
    return (
      <LockAround value={lock}>
        <ListItem {...{ schema, widgetName, name: path, path: absolute, addons, rules, Widget }} />
      </LockAround>
    );
  }
  const isGroup = own.properties !== undefined && own.widgetType !== 'field';
  return (
    <FieldItem
      {...{ schema, widgetName, name: path, addons, rules, Widget }}
      widgetProps={buildWidgetProps(schema, widgetName, addons, context)}
    >
      {isGroup && <LockAround value={lock}>{renderCore({ schema: own, parentPath: path, rootPath })}</LockAround>}
    </FieldItem>
  );
}

/** The lock of the form, groups and lists around a field. */
export const LockAround = createContext<Lock>({});

/** Shows a field for which there is no widget. */
const FALLBACK = 'unmatched';

/** The whole form may be read-only or disabled; a field's own flag wins. */
function withFormFlags(field: FormField, { readOnly, disabled }: FormLayout): FormField {
  if (!readOnly && !disabled) return field;
  return { ...field, readOnly: field.readOnly ?? readOnly, disabled: field.disabled ?? disabled };
}
