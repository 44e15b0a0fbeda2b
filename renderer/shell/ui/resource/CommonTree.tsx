import { Empty, Tree, type TreeProps } from 'antd';
import { type ComponentRef, type ReactNode, useCallback, useEffect, useMemo, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { ownValue } from '../../../kernel/records';
import { useElementSize } from '../hooks/useElementSize';
import { NodeActions } from './NodeActions';
import { RenameInput } from './RenameInput';
import {
  findResource,
  indexResources,
  type NodeAction,
  type NodeKey,
  type Renaming,
  type ResourceNode,
} from './resourceNode';
import { type TreeDrag, useRowDrag } from './useRowDrag';
import '../tree/tree.css';
import './resource.css';

interface CommonTreeProps {
  treeData: ResourceNode[];
  /** The first one is brought into view. */
  selectedKeys?: NodeKey[];
  onSelect?(node: ResourceNode): void;
  /** Without it, the tree itself keeps what the user opens. */
  expandedKeys?: NodeKey[];
  onExpand?(keys: NodeKey[]): void;
  iconOf?(node: ResourceNode): ReactNode;
  /** The node whose name is being edited. */
  renamingKey?: NodeKey;
  /** Gets the name before as `value` when it was left blank or as it was. */
  onRename?(renaming: Renaming): void;
  /** What shows at the end of a node's row while the pointer is there. */
  actionsOf?(node: ResourceNode): NodeAction[];
  emptyText?: ReactNode;
  /** Lets rows be dragged to others. */
  drag?: TreeDrag;
  /** For what else a page wants of the tree. Its nodes are copies: the page finds its own by their key. */
  treeProps?: Partial<TreeProps<ResourceNode>>;
}

const ROW_HEIGHT = 32;
const NO_KEYS: NodeKey[] = [];

/** The folder tree of a resource page. It fills the height that it is given and draws only the rows in view. */
export function CommonTree(props: CommonTreeProps) {
  const { treeData, selectedKeys = NO_KEYS, onSelect, onExpand, iconOf, renamingKey, onRename, actionsOf } = props;
  const { t } = useTranslation('components/resource');
  const [boxRef, { height }] = useElementSize<HTMLDivElement>();
  const [activeActions, setActiveActions] = useState<Record<string, number | undefined>>({});
  const [ownExpandedKeys, setOwnExpandedKeys] = useState(NO_KEYS);
  const expandedKeys = props.expandedKeys ?? ownExpandedKeys;
  const tree = useRef<ComponentRef<typeof Tree>>(null);
  const box = useRef<HTMLDivElement>(null);
  const setBox = useCallback(
    (element: HTMLDivElement | null) => {
      box.current = element;
      return boxRef(element);
    },
    [boxRef],
  );
  /** The node at which the keyboard is. */
  const [reached, setReached] = useState<NodeKey | null>(null);
  const nodes = useMemo(() => indexResources(treeData), [treeData]);
  const shown = useMemo(() => openNodes(treeData, new Set(expandedKeys)), [treeData, expandedKeys]);

  const [selectedKey] = selectedKeys;
  const isReady = height > 0 && findResource(shown, selectedKey) !== undefined;
  useEffect(() => {
    if (isReady && selectedKey !== undefined) tree.current?.scrollTo({ key: selectedKey, align: 'auto' });
  }, [isReady, selectedKey]);

  // Whoever renames by keyboard goes on where he was.
  const renamed = useRef(renamingKey);
  useEffect(() => {
    const last = renamed.current;
    renamed.current = renamingKey;
    if (last === undefined || renamingKey !== undefined || document.activeElement !== document.body) return;
    box.current?.querySelector<HTMLElement>('.ant-tree-list')?.focus();
    setReached(last);
  }, [renamingKey]);

  const original = (copy: ResourceNode) => nodes.get(copy.key) ?? copy;

  const drag = useRowDrag({
    drag: props.drag,
    nodes: treeData,
    expandedKeys,
    onExpand: (key) => (onExpand ?? setOwnExpandedKeys)([...expandedKeys, key]),
  });

  const titleOf = (node: ResourceNode) => {
    if (node.key === renamingKey) {
      let value = node.title;
      return (
        <RenameInput
          name={node.title}
          label={t('chongmingming')}
          onRename={(name) => {
            value = name;
          }}
          onEnd={() => onRename?.({ node, value, prevValue: node.title })}
        />
      );
    }
    const actions = actionsOf?.(node) ?? [];
    const isActive = ownValue(activeActions, node.key) !== undefined;
    return (
      <span
        className="yqt-node"
        data-node-key={node.key}
        draggable={props.drag?.mayDrag(node) || undefined}
        data-active={isActive || undefined}
      >
        {iconOf?.(node)}
        {ellipsisLabel(node.title)}
        {actions.length > 0 && (
          <NodeActions
            node={node}
            actions={actions}
            onActiveChange={(index) => setActiveActions((active) => ({ ...active, [node.key]: index }))}
          />
        )}
      </span>
    );
  };

  // The tree draws its rows several times for each step of the wheel, and as often when a folder opens.
  const titles = new Map<NodeKey, ReactNode>();
  const knownTitleOf = (copy: ResourceNode) => {
    if (!titles.has(copy.key)) titles.set(copy.key, titleOf(original(copy)));
    return titles.get(copy.key);
  };

  function runShortcut(key: string): void {
    const node = reached === null ? undefined : nodes.get(reached);
    if (!node) return;
    const items = actionsOf?.(node).flatMap((action) => (action.type === 'dropdown' ? action.items : []));
    items?.find(({ shortcut }) => shortcut === key)?.onClick(node);
  }

  return (
    <div className="yqt-common-tree" ref={setBox} {...drag}>
      {treeData.length === 0 && <Empty image={Empty.PRESENTED_IMAGE_SIMPLE} description={props.emptyText} />}
      {treeData.length > 0 && height > 0 && (
        <Tree<ResourceNode>
          ref={tree as never}
          className="yqt-tree"
          aria-label={t('mulu')}
          blockNode
          motion={false} // rows on the move could not be scrolled to
          treeData={shown}
          height={height}
          itemHeight={ROW_HEIGHT}
          selectedKeys={selectedKeys}
          onSelect={(_keys, { node }) => {
            setReached(node.key); // the keyboard goes on from a click
            onSelect?.(original(node));
          }}
          expandedKeys={expandedKeys}
          onExpand={(keys) => (onExpand ?? setOwnExpandedKeys)(keys as NodeKey[])}
          activeKey={reached}
          onActiveChange={(key) => setReached(key as NodeKey | null)}
          onKeyDown={({ key }) => runShortcut(key)}
          titleRender={knownTitleOf}
          {...props.treeProps}
        />
      )}
    </div>
  );
}
CommonTree.displayName = 'CommonTree';

/** Without what lies in closed folders: the work of the tree grows with all that it is given. */
function openNodes(nodes: ResourceNode[], open: ReadonlySet<NodeKey>): ResourceNode[] {
  return nodes.map((node) => {
    const { key, title, children } = node;
    const shown = { ...node, 'aria-label': title, isLeaf: !children?.length };
    return { ...shown, children: children?.length && open.has(key) ? openNodes(children, open) : undefined };
  });
}

/** A name on one line, in full as its tooltip. */
export const ellipsisLabel = (text: string) => (
  <span className="yqt-node-label" title={text}>
    {text}
  </span>
);
