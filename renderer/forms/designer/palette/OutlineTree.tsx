/*
 * Turns the schema into a tree and keeps its selection in step with the builder store. `nodesOf`
 * walks the fields recursively, and each node's key is its whole path as JSON, which a click
 * parses back into the path to select.
 */
import { FormOutlined, WarningFilled } from '@ant-design/icons';
import { Tree, type TreeDataNode } from 'antd';
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { FormField } from '../../../contracts/form';
import { resolveWidgetName } from '../../render/schema/widgetName';
import { fieldErrors } from '../check';
import { childEntries, type FieldPath, titleOf } from '../lookups';
import { useBuilderActions, useBuilderStore } from '../store';
import { widgetIcon } from './builtInWidgets';

/**
 * Nested fields may share a name, so the path is the key: `["a","b"]` and `["c","b"]` stay apart.
 * Being JSON, it can be read back whatever characters a name has.
 */
const keyOf = (path: FieldPath) => JSON.stringify(path);

/**
 * `path` leads to the container itself, and each child adds its own key to it. A field without
 * children ends the recursion with an empty list.
 */
function nodesOf(container: FormField, path: FieldPath): TreeDataNode[] {
  return childEntries(container).map(([key, field]) => {
    const own = [...path, key];
    return {
      key: keyOf(own),
      icon: widgetIcon(resolveWidgetName(field) ?? '') ?? <FormOutlined />,
      title: (
        <>
          {titleOf(field, key)}
          {fieldErrors(field, key).length > 0 && <WarningFilled className="sb-outline-error" />}
        </>
      ),
      children: nodesOf(field, own),
    };
  });
}

/** The form's fields in their order: a click leads to a field. */
export function OutlineTree() {
  const { t } = useTranslation('pages/formDesigner');
  const schema = useBuilderStore((state) => state.schema);
  const selected = useBuilderStore((state) => state.selectedPath);
  const { setSelectedPath } = useBuilderActions();
  // Checks every field for errors, so it runs again for a changed schema but not for a mere
  // selection.
  const nodes = useMemo(() => nodesOf(schema, []), [schema]);
  if (!nodes.length) return <p className="sb-canvas-empty">{t('canvas.noFields')}</p>;
  // The clicked node is used and not the list of keys, because clicking a selected node again
  // would empty that list.
  return (
    <Tree
      className="sb-outline"
      aria-label={t('element.outline')}
      blockNode
      showIcon
      defaultExpandAll
      treeData={nodes}
      selectedKeys={selected ? [keyOf(selected)] : []}
      onSelect={(_keys, { node }) => setSelectedPath(JSON.parse(String(node.key)))}
    />
  );
}
