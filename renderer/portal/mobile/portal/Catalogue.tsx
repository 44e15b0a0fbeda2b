/*
 * Draws the tree as nested lists of buttons. The set of unfolded keys is the only state, and
 * `rows` calls itself for the children of an unfolded folder, so a folded branch isn't rendered at
 * all. The caller learns of a touched entry through `onOpen` and marks the current one through
 * `activeKey`.
 */
import { RightOutlined } from '@ant-design/icons';
import { useState } from 'react';
import { isFolder, type NodeKey, type ResourceNode } from '../../../shell/ui/resource/resourceNode';
import { nodeIcon } from '../../catalogue/icons';
import { collectExpandedKeys } from '../../catalogue/tree';

interface CatalogueProps {
  nodes: readonly ResourceNode[];
  activeKey?: string;
  onOpen(key: string): void;
}

/** The portal's folders and entries: a touch unfolds the one, and opens the other. */
export function Catalogue({ nodes, activeKey, onOpen }: CatalogueProps) {
  // The function runs for the first render only: nodes that come later don't change what is
  // unfolded.
  const [expanded, setExpanded] = useState<ReadonlySet<NodeKey>>(() => new Set(collectExpandedKeys(nodes)));
  const toggle = (key: NodeKey) =>
    setExpanded((before) => {
      // React skips a state that is the same object, so the set is copied before it is changed.
      const next = new Set(before);
      // `delete` returns false when the key wasn't there, which means the folder was folded and is
      // now added.
      if (!next.delete(key)) next.add(key);
      return next;
    });

  // The level sets the indentation: 16 pixels at level 0, 16 + 20 * 2 = 56 at level 2.
  const rows = (children: readonly ResourceNode[], level: number) => (
    <ul>
      {children.map((node) => {
        // True or false for a folder, undefined for an entry; the click, the arrow and
        // `aria-expanded` all go by this.
        const isOpen = isFolder(node) ? expanded.has(node.key) : undefined;
        return (
          <li key={node.key}>
            <button
              type="button"
              style={{ paddingInlineStart: 16 + 20 * level }}
              aria-expanded={isOpen}
              aria-current={node.key === activeKey ? 'page' : undefined}
              onClick={() => (isOpen === undefined ? onOpen(String(node.key)) : toggle(node.key))}
            >
              <span className="yqt-phone-arrow">{isOpen !== undefined && <RightOutlined aria-hidden />}</span>
              {nodeIcon(node)}
              <span>{node.title}</span>
            </button>
            {isOpen && node.children && rows(node.children, level + 1)}
          </li>
        );
      })}
    </ul>
  );
  return <div className="yqt-phone-catalogue">{rows(nodes, 0)}</div>;
}
