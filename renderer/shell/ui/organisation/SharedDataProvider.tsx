import { createContext, type ReactNode, useContext, useEffect, useMemo, useState } from 'react';
import { type Department, getDepartmentFullTree, getUserSimpleList } from '../../../services/organisation';
import type { User } from '../../core/auth';
import { getShareUID } from '../../core/shareIdentity';
import { getUserDisplayName } from '../userName';
import { flattenDeptTree, normalizeListResponse } from './departments';

export type Names = Readonly<Record<string, string>>;

export interface SharedData {
  deptTree: Department[];
  deptTreeLoading: boolean;
  /** Names of people by their id. */
  userMap: Names;
  deptNameMap: Names;
}

const NO_NAMES: Names = Object.freeze(Object.create(null));

/** Null outside a provider. */
export const SharedDataContext = createContext<SharedData | null>(null);

export const useSharedUserMap = (): Names => useContext(SharedDataContext)?.userMap ?? NO_NAMES;
export const useSharedDeptNameMap = (): Names => useContext(SharedDataContext)?.deptNameMap ?? NO_NAMES;

/**
 * Reads departments and people once for all that stands below it. What can't be read stays empty, and readers show ids
 * instead of names.
 */
export function SharedDataProvider({ children }: { children: ReactNode }) {
  const [deptTree, setDeptTree] = useState<Department[]>();
  const [userMap, setUserMap] = useState(NO_NAMES);
  useEffect(() => {
    let isShown = true;
    const share = getShareUID();
    const query = share ? { share_uid: share } : undefined;
    const read = async <Entry,>(request: Promise<unknown>): Promise<Entry[]> =>
      normalizeListResponse<Entry>(await request.catch(() => []));
    read<Department>(getDepartmentFullTree(query)).then((tree) => isShown && setDeptTree(tree));
    read<User>(getUserSimpleList(query)).then((users) => isShown && users.length && setUserMap(namesOf(users)));
    return () => {
      isShown = false;
    };
  }, []);
  const value = useMemo<SharedData>(() => {
    const tree = deptTree ?? [];
    return { deptTree: tree, deptTreeLoading: !deptTree, userMap, deptNameMap: flattenDeptTree(tree) };
  }, [deptTree, userMap]);
  return <SharedDataContext value={value}>{children}</SharedDataContext>;
}

export function namesOf(users: readonly User[]): Names {
  const names: Record<string, string> = Object.create(null);
  for (const user of users) names[String(user.id)] = getUserDisplayName(user) ?? String(user.id);
  return names;
}
