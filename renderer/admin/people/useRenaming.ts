import { useState } from 'react';
import type { Id } from '../../contracts/widget';
import type { NodeKey, Renaming, ResourceNode } from '../../shell/ui/resource/resourceNode';
import { saveName } from '../../shell/ui/saving/saveName';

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

/** Gives the one of `read` a new name. */
export async function renameIn(
  { node, value, prevValue }: Renaming,
  read: () => Promise<readonly { id: Id; name: string }[]>,
  rename: (id: string, name: string) => Promise<unknown>,
): Promise<void> {
  const id = String(node.key);
  await saveName({
    ...{ before: prevValue, name: value },
    read: async () => (await read()).find((one) => String(one.id) === id)?.name,
    write: (name) => rename(id, name),
  }).catch(() => {}); // the HTTP client has told the user why
}
