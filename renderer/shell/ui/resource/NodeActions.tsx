import type { KeyboardEvent, SyntheticEvent } from 'react';
import { MoreMenu } from '../menu/MoreMenu';
import type { NodeAction, ResourceNode } from './resourceNode';

interface NodeActionsProps {
  node: ResourceNode;
  actions: NodeAction[];
  /** Tells which action's menu is open. */
  onActiveChange?(index: number | undefined): void;
}

const stop = (event: SyntheticEvent) => event.stopPropagation();
/** An open menu listens to these at the window. */
const stopKey = (event: KeyboardEvent) => event.key !== 'Escape' && event.key !== 'Tab' && stop(event);

/** The buttons at the end of a node's row. The tree around them hears neither their clicks nor their keys. */
export function NodeActions({ node, actions, onActiveChange }: NodeActionsProps) {
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it does nothing itself
    <span className="yqt-node-actions" onClick={stop} onKeyDown={stopKey}>
      {actions.map((action, index) =>
        action.type === 'dropdown' ? (
          <MoreMenu
            key={action.label ?? index}
            label={action.label ?? ''}
            icon={action.icon}
            items={() =>
              action.items.map(({ onClick, shortcut: _key, ...item }) => ({ ...item, onClick: () => onClick(node) }))
            }
            onOpenChange={(open) => onActiveChange?.(open ? index : undefined)}
          />
        ) : (
          <button
            key={action.label ?? index}
            type="button"
            aria-label={action.label}
            title={action.label}
            onClick={() => action.onClick(node)}
          >
            {action.icon}
          </button>
        ),
      )}
    </span>
  );
}
