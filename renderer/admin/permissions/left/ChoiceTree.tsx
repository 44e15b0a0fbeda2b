/*
 * Draws a searchable tree in which one entry is chosen, with a spinner while there are no nodes
 * and a retry after a failure. The caller's entries become tree nodes that carry the original
 * along, so onSelect and iconOf get the entry itself back. Which nodes are open is settled by the
 * search first, then by what the user opened, then by the way to the chosen entry.
 */
import { Spin } from 'antd';
import { type ReactNode, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { LoadFailed } from '../../../shell/ui/feedback/LoadFailed';
import { SearchFilter } from '../../../shell/ui/list/SearchFilter';
import { CommonTree } from '../../../shell/ui/resource/CommonTree';
import type { NodeKey, ResourceNode } from '../../../shell/ui/resource/resourceNode';
import { useTreeSearch } from '../../../shell/ui/resource/useTreeSearch';

interface Choice {
  key: string;
  name: string;
  children?: readonly Choice[];
}

interface ChoiceTreeProps<Node extends Choice> {
  nodes: readonly Node[] | undefined;
  /** Only after they could not be read. */
  onRetry: (() => unknown) | undefined;
  selectedKey: string | undefined;
  onSelect(node: Node): void;
  iconOf?(node: Node): ReactNode;
  placeholder: string;
  /** Stands above the search field. */
  children?: ReactNode;
}

/** The left side of a view: a tree in which one entry is chosen. */
export function ChoiceTree<Node extends Choice>(props: ChoiceTreeProps<Node>) {
  const { nodes, onRetry, selectedKey, onSelect, iconOf, placeholder, children } = props;
  const { t } = useTranslation('common');
  const tree = useMemo(() => (nodes ?? []).map(toNode), [nodes]);
  const found = useTreeSearch(tree, selectedKey);
  // Kept together with the list it was made for, so that it lapses by itself when another list
  // comes.
  const [opened, setOpened] = useState<{ of: unknown; keys: NodeKey[] }>();
  /** The first root and the way to what is chosen. */
  const first = useMemo(
    () => [...tree.slice(0, 1).map(({ key }) => key), ...above(tree, selectedKey)],
    [tree, selectedKey],
  );
  // Compared by identity: callers must pass the same array between renders, or the user's opened
  // nodes are forgotten.
  const own = opened?.of === nodes ? opened?.keys : undefined;
  return (
    <div className="yqt-permission-choice">
      {children}
      <SearchFilter placeholder={placeholder} onSearch={found.setSearch} />
      {nodes && (
        <CommonTree
          treeData={found.nodes}
          selectedKeys={selectedKey === undefined ? [] : [selectedKey]}
          onSelect={({ choice }) => onSelect(choice as Node)}
          expandedKeys={found.openKeys ?? own ?? first}
          onExpand={(keys) => setOpened({ of: nodes, keys })}
          iconOf={iconOf && ((node) => iconOf(node.choice as Node))}
        />
      )}
      {onRetry && <LoadFailed title={t('table.loadFailed')} onRetry={onRetry} />}
      {!nodes && !onRetry && <Spin />}
    </div>
  );
}

/**
 * An empty children array still makes a folder, only without child nodes; an entry without the
 * field is a plain one.
 */
const toNode = (choice: Choice): ResourceNode => ({
  key: choice.key,
  title: choice.name,
  type: choice.children ? 'folder' : 'entry',
  choice,
  children: choice.children?.length ? choice.children.map(toNode) : undefined,
});

/** The nodes that have to be open for one to be seen. */
function above(nodes: readonly ResourceNode[], key: string | undefined): NodeKey[] {
  for (const node of nodes) {
    if (node.key === key) return [];
    const below = above(node.children ?? [], key);
    // An empty `below` can mean "found right here" or "not there at all", so the direct parent is
    // recognised by its children. With a holding b and b holding c, looking for c gives b at the
    // inner step and then a, b.
    if (below.length > 0 || node.children?.some((child) => child.key === key)) return [node.key, ...below];
  }
  return [];
}
