import { createContext, type ReactNode, useCallback, useContext, useEffect, useMemo, useState } from 'react';
import { type Department, getDepartmentFullTree } from '../../../services/organisation';
import type { User } from '../../core/auth';
import { onBackOnline } from '../../core/networkStatus';
import { getShareUID } from '../../core/shareIdentity';
import { getUserDisplayLabel, getUserDisplayName } from '../userName';
import { flattenDeptTree, normalizeListResponse } from './departments';
import { type People, readPeople, usePeople } from './people';

export type Names = Readonly<Record<string, string>>;

export interface SharedData {
  deptTree: Department[];
  deptTreeLoading: boolean;
  /** Names of people by their id, with the login name where others have the same. */
  userMap: Names;
  /** The same with all login names, to choose from. */
  userLabels: Names;
  deptNameMap: Names;
  complete(): Promise<Pick<SharedData, 'userMap' | 'deptNameMap'>>;
}

const NO_NAMES: Names = Object.freeze(Object.create(null));

/** Null outside a provider. */
export const SharedDataContext = createContext<SharedData | null>(null);

export const useSharedUserMap = (): Names => useContext(SharedDataContext)?.userMap ?? NO_NAMES;
export const useSharedDeptNameMap = (): Names => useContext(SharedDataContext)?.deptNameMap ?? NO_NAMES;

/** Gives both lists of names, and reads again what could not be read. Fails when a list still can't be read. */
export const useCompleteNames = (): SharedData['complete'] => useContext(SharedDataContext)?.complete ?? noNames;
const noNames = async () => ({ userMap: NO_NAMES, deptNameMap: NO_NAMES });

/**
 * Reads departments and people once for all that stands below it. Where a list could not be read, readers show ids instead
 * of names; whoever writes names into a file or looks them up awaits `useCompleteNames()` first.
 */
export function SharedDataProvider({ children }: { children: ReactNode }) {
  const [deptTree, setDeptTree] = useState<Department[]>();
  const [hasAnswered, setAnswered] = useState(false);
  const [lists] = useState(() => {
    const share = getShareUID();
    const query = share ? { share_uid: share } : undefined;
    return {
      departments: readOnce(async () => normalizeListResponse<Department>(await getDepartmentFullTree(query))),
    };
  });
  const complete = useCallback(async () => {
    const departments = lists.departments().then((tree) => {
      setDeptTree(tree);
      return flattenDeptTree(tree);
    });
    const people = readPeople().then(namesOf);
    await Promise.allSettled([departments, people]);
    return { userMap: await people, deptNameMap: await departments };
  }, [lists]);
  useEffect(() => {
    const read = () => void complete().catch(() => setAnswered(true));
    read();
    return onBackOnline(read);
  }, [complete]);
  const { people } = usePeople();
  const value = useMemo<SharedData>(() => {
    const userMap = people ? namesOf(people) : NO_NAMES;
    const userLabels = people ? labelsOf(people) : NO_NAMES;
    const tree = deptTree ?? [];
    const deptTreeLoading = !deptTree && !hasAnswered;
    return { deptTree: tree, deptTreeLoading, userMap, userLabels, deptNameMap: flattenDeptTree(tree), complete };
  }, [deptTree, hasAnswered, people, complete]);
  return <SharedDataContext value={value}>{children}</SharedDataContext>;
}

/** The same answer for all that ask; after a failure the next one asks again. */
function readOnce<Value>(read: () => Promise<Value>): () => Promise<Value> {
  let answer: Promise<Value> | undefined;
  return () => {
    answer ??= read().catch((failure) => {
      answer = undefined;
      throw failure;
    });
    return answer;
  };
}

/** Computed once for each list, which may be long and has many readers. */
function once<Result>(compute: (people: People) => Result): (people: People) => Result {
  const known = new WeakMap<People, Result>();
  return (people) => {
    const result = known.get(people) ?? compute(people);
    known.set(people, result);
    return result;
  };
}

const namesOf = once((people) => {
  const names: Record<string, string> = Object.create(null);
  const first = new Map<string, User>();
  for (const user of people) {
    const name = getUserDisplayName(user) ?? String(user.id);
    const other = first.get(name);
    if (other) names[String(other.id)] = getUserDisplayLabel(other) || name;
    else first.set(name, user);
    names[String(user.id)] = other ? getUserDisplayLabel(user) || name : name;
  }
  return names;
});

export const labelsOf = once((people) => {
  const labels: Record<string, string> = Object.create(null);
  for (const user of people) labels[String(user.id)] = getUserDisplayLabel(user) || String(user.id);
  return labels;
});
