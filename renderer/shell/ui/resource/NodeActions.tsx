import type { SyntheticEvent } from 'react';
import { ChoiceMenu } from '../menu/ChoiceMenu';
import type { NodeAction, ResourceNode } from './resourceNode';

interface NodeActionsProps {
  node: ResourceNode;
  actions: NodeAction[];
  /** Tells which action's menu is open. */
  onActiveChange?(index: number | undefined): void;
}

const stop = (event: SyntheticEvent) => event.stopPropagation();

export function NodeActions({ node, actions, onActiveChange }: NodeActionsProps) {
  return actions.map((action, index) => {
    const key = action.label ?? index;
    if (action.type !== 'dropdown') {
      return (
        <button
          key={key}
          type="button"
          aria-label={action.label}
          title={action.label}
          onClick={(event) => {
            stop(event);
            action.onClick(node);
          }}
        >
          {action.icon}
        </button>
      );
    }
    const items = action.items.map(({ onClick, ...item }) => ({ ...item, onClick: () => onClick(node) }));
    return (
      <ChoiceMenu
        key={key}
        menu={{ items, onClick: ({ domEvent }) => stop(domEvent) }}
        onOpenChange={(open) => onActiveChange?.(open ? index : undefined)}
      >
        <button type="button" aria-label={action.label} title={action.label} onClick={stop}>
          {action.icon}
        </button>
      </ChoiceMenu>
    );
  });
}
