import { useState } from 'react';
import type { NodeKey, Renaming, ResourceNode } from '../../shell/ui/resource/resourceNode';

/** The node of a tree whose name is being edited. `save` hears only of names that are new. */
export function useRenaming(save: (renaming: Renaming) => Promise<void>) {
  const [renamingKey, setKey] = useState<NodeKey>();
  return {
    renamingKey,
    startRenaming: ({ key }: ResourceNode) => setKey(key),
    endRenaming(renaming: Renaming) {
      setKey(undefined);
      if (renaming.value !== renaming.prevValue) void save(renaming);
    },
  };
}
