import { useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { LocalSpace, LocalSpaceTreeNode } from '../../../../../bridge/records';
import type { TextKey } from '../../../../locales/texts';
import { desktopBridge } from '../../../core/bridge';
import { findNode, forgetChildren, rootOf, updateTreeNodeChildren } from './localTree';

/** A place in a tree. One registered folder may lie inside another, so the path alone doesn't tell it. */
export const nodeKey = (spaceId: string, path: string) => `${spaceId}|${path}`;

const REASONS: Record<string, TextKey<'components/layout'> | undefined> = {
  ENOENT: 'wenjianjiabucunzai',
  EACCES: 'meiyouduququanxian',
  EPERM: 'meiyouduququanxian',
};

/** The listed part of each local space, by its id, kept in step with the disk. */
export function useLocalTrees(spaces: LocalSpace[]) {
  const { t } = useTranslation('components/layout');
  const [trees, setTrees] = useState<Record<string, LocalSpaceTreeNode>>({});
  const [errors, setErrors] = useState<Record<string, string | undefined>>({});
  const latest = useRef(new Map<string, number>());
  const setError = (key: string, text?: string) => setErrors((all) => ({ ...all, [key]: text }));

  /** Gives false when the directory couldn't be read. */
  async function list(space: LocalSpace, path: string): Promise<boolean> {
    const key = nodeKey(space.id, path);
    const turn = (latest.current.get(key) ?? 0) + 1;
    const isLatest = () => latest.current.get(key) === turn;
    latest.current.set(key, turn);
    setError(key);
    try {
      const answer = await desktopBridge()?.localSpace.listTree(path, 0);
      if (!isLatest()) return true; // a later listing has the newer entries
      changeTree(space, (root) => updateTreeNodeChildren(root, path, answer?.children));
      return true;
    } catch (error) {
      if (!isLatest()) return false;
      setError(key, reasonOf(error));
      changeTree(space, (root) => forgetChildren(root, path));
      return false;
    }
  }

  /** The system's own words, such as "ENOENT: no such file or directory, scandir …", say little to the user. */
  function reasonOf(error: unknown): string {
    const message = error instanceof Error ? error.message : '';
    const code = /^E[A-Z]+(?=:)/.exec(message)?.[0] ?? '';
    return REASONS[code] ? t(REASONS[code]) : message || t('muluduqushibai');
  }

  function changeTree(space: LocalSpace, change: (root: LocalSpaceTreeNode[]) => LocalSpaceTreeNode[]): void {
    setTrees((all) => {
      const root = all[space.id] ?? rootOf(space);
      const [changed = root] = change([root]);
      return { ...all, [space.id]: changed };
    });
  }

  const follow = useRef<(spacePath: string, directoryPath: string) => void>(() => {});
  useEffect(() => {
    follow.current = (spacePath, directoryPath) => {
      for (const space of spaces.filter((one) => one.path === spacePath)) {
        const root = trees[space.id];
        const isListed = findNode(root && [root], directoryPath)?.children !== undefined;
        if (isListed || errors[nodeKey(space.id, directoryPath)]) void list(space, directoryPath);
      }
    };
  });
  useEffect(
    () => desktopBridge()?.localSpace.onTreeChanged((change) => follow.current(change.spacePath, change.directoryPath)),
    [],
  );

  return { trees, errors, list };
}
