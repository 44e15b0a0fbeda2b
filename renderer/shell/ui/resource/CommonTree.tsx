import { Empty, Tree, type TreeProps } from 'antd';
import { type ReactNode, useState } from 'react';
import { useElementSize } from '../hooks/useElementSize';
import { NodeActions } from './NodeActions';
import { RenameNodeInput } from './RenameNodeInput';
import type { NodeAction, NodeKey, Renaming, ResourceNode } from './resourceNode';
import '../tree/tree.css';
import './resource.css';

interface CommonTreeProps {
  treeData: ResourceNode[];
  selectedKeys?: NodeKey[];
  onSelect?(node: ResourceNode): void;
  expandedKeys?: NodeKey[];
  onExpand?(keys: NodeKey[]): void;
  iconOf?(node: ResourceNode): ReactNode;
  /** The node whose name is being edited. */
  renamingKey?: NodeKey;
  onRename?(renaming: Renaming): void;
  /** What shows at the end of a node's row while the pointer is there. */
  actionsOf?(node: ResourceNode): NodeAction[];
  emptyText?: ReactNode;
  /** For what else a page wants of the tree, such as dragging. */
  treeProps?: Partial<TreeProps<ResourceNode>>;
}

const ROW_HEIGHT = 32;

/** The folder tree of a resource page. It fills the height that it is given and draws only the rows in view. */
export function CommonTree(props: CommonTreeProps) {
  const { treeData, selectedKeys, onSelect, expandedKeys, onExpand, iconOf, renamingKey, onRename, actionsOf } = props;
  const [boxRef, { height }] = useElementSize<HTMLDivElement>();
  const [activeActions, setActiveActions] = useState<Record<string, number | undefined>>({});

  const titleOf = (node: ResourceNode) => {
    if (node.key === renamingKey) {
      const finish = (value: string) => onRename?.({ node, value, prevValue: node.title });
      return <RenameNodeInput defaultValue={node.title} onFinish={finish} />;
    }
    const actions = actionsOf?.(node) ?? [];
    const isActive = activeActions[node.key] !== undefined;
    return (
      <span className="yqt-node" data-active={isActive || undefined}>
        {iconOf?.(node)}
        {ellipsisLabel(node.title)}
        {actions.length > 0 && (
          <span className="yqt-node-actions">
            <NodeActions
              node={node}
              actions={actions}
              onActiveChange={(index) => setActiveActions((active) => ({ ...active, [node.key]: index }))}
            />
          </span>
        )}
      </span>
    );
  };

  return (
    <div className="yqt-common-tree" ref={boxRef}>
      {treeData.length === 0 && <Empty image={Empty.PRESENTED_IMAGE_SIMPLE} description={props.emptyText} />}
      {treeData.length > 0 && height > 0 && (
        <Tree<ResourceNode>
          className="yqt-tree"
          blockNode
          treeData={treeData}
          height={height}
          itemHeight={ROW_HEIGHT}
          selectedKeys={selectedKeys}
          onSelect={(_keys, { node }) => onSelect?.(node)}
          expandedKeys={expandedKeys}
          onExpand={(keys) => onExpand?.(keys as NodeKey[])}
          titleRender={titleOf}
          {...props.treeProps}
        />
      )}
    </div>
  );
}
CommonTree.displayName = 'CommonTree';

/** A name on one line, in full as its tooltip. */
export const ellipsisLabel = (text: string) => (
  <span className="yqt-node-label" title={text}>
    {text}
  </span>
);
