import { memo, type ReactNode, useMemo } from 'react';
import { useStore } from 'zustand';
import type { FormField } from '../../../contracts/form';
import { useRenderContext } from '../context';
import type { AnyWidget, FieldAddons, RenderCoreProps } from '../registry';
import { orderedFields } from '../schema/order';
import {
  absolutePath,
  type DataPath,
  type FieldPathInfo,
  isRowList,
  resolveFieldPaths,
  rowPathText,
} from '../schema/paths';
import { type FieldRule, fieldRules } from '../schema/required';
import { resolveWidgetName } from '../schema/widgetName';
import { mergeField } from '../store';
import { buildWidgetProps } from './widgetProps';

/** One field as it is drawn now; desktop and phone put their frame around its `control`. */
export interface FieldItemProps {
  schema: FormField;
  widgetName: string;
  /** Its name for the library's form, inside the list around it. */
  name: DataPath;
  addons: FieldAddons;
  rules: FieldRule[];
  Widget: AnyWidget;
  widgetProps: Record<string, unknown>;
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
  const context = useRenderContext();
  const { widgets, mapping, FieldItem, ListItem, t } = context;
  const paths = useMemo(() => resolveFieldPaths({ rootPath, path }), [rootPath, path]);
  const drawn = useDrawnField(schema, paths, absolutePath(rootPath, path));
  const addons = useAddons(paths);
  if (drawn.hidden) return null;
  const isList = isRowList(schema);
  const widgetName = resolveWidgetName(drawn, mapping) ?? (isList ? 'list1' : '');
  const Widget = Object.hasOwn(widgets, widgetName) ? widgets[widgetName]! : undefined;
  if (!Widget) return null;
  if (isList) {
    return (
      <ListItem {...{ schema: drawn, widgetName, name: path, path: absolutePath(rootPath, path), addons, Widget }} />
    );
  }
  const isGroup = schema.properties !== undefined && schema.widgetType !== 'field';
  return (
    <FieldItem
      {...{ schema: drawn, widgetName, name: path, addons, Widget }}
      rules={fieldRules(drawn, (key, title) => t(key, { title }))}
      widgetProps={buildWidgetProps(drawn, widgetName, addons, context)}
    >
      {isGroup && renderCore({ schema, parentPath: path, rootPath })}
    </FieldItem>
  );
}, isSameNode);

function useDrawnField(schema: FormField, { schemaPath }: FieldPathInfo, path: DataPath): FormField {
  const { engine } = useRenderContext();
  const rowPath = rowPathText(path);
  const inAll = useStore(engine.store, ({ states }) => states[schemaPath]);
  const inRow = useStore(engine.store, ({ states }) => (rowPath === schemaPath ? undefined : states[rowPath]));
  return useMemo(() => mergeField(schema, inAll, inRow), [schema, inAll, inRow]);
}

function useAddons(paths: FieldPathInfo): FieldAddons {
  const { form, globalProps } = useRenderContext();
  return useMemo(
    () => ({ ...form, ...paths, globalProps, dependValues: [], fieldRef: null }),
    [form, paths, globalProps],
  );
}
