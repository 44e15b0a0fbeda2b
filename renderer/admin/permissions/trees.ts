import { type Key, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { TargetKey } from '../../contracts/grants';
import { loadOnce } from '../../shell/core/loadOnce';
import { useLoaded } from '../../shell/ui/hooks/useLoaded';
import { foldersToOpen } from '../../shell/ui/resource/resourceNode';
import { indexTargets, loadPermissionResourceTree, type TargetNode, type TargetPlace } from './resourceTree';

export interface ModuleTree {
  roots: TargetNode[];
  places: ReadonlyMap<TargetKey, TargetPlace>;
}

/**
 * The tree of a module, which is read once for all whose rights are shown on it. Its rows stay in view while the rights of
 * somebody else are read.
 */
export function useModuleTree(module: string) {
  const { t } = useTranslation('pages/permissions');
  const loadTree = useMemo(
    () =>
      loadOnce(async () => {
        const roots = await loadPermissionResourceTree(module, t as never);
        return { roots, places: indexTargets(roots) };
      }),
    [module, t],
  );
  const { value: tree, hasFailed, reload } = useLoaded(module, () => loadTree());
  return { loadTree, tree, onRetry: hasFailed ? reload : undefined };
}

interface Branch {
  key: string;
  children?: readonly Branch[];
}

const ENOUGH_ROWS = 30;

/** The open rows of a table. They stay open while its rights change, and begin anew with other rows. */
export function useOpenRows(subject: unknown, roots: readonly Branch[] | undefined) {
  const [opened, setOpened] = useState<{ of: unknown; keys: ReadonlySet<Key> }>();
  const first = useMemo(() => new Set<Key>(foldersToOpen(roots ?? [], ENOUGH_ROWS)), [roots]);
  return {
    expandedKeys: opened?.of === subject ? opened?.keys : first,
    onExpand: (keys: ReadonlySet<Key>) => setOpened({ of: subject, keys }),
  };
}
