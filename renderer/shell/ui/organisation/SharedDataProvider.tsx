import { createContext, type ReactNode, useCallback, useContext, useEffect, useMemo, useState } from 'react';
import { normalizeListResponse } from '../../../kernel/records';
import { type Department, getDepartmentFullTree } from '../../../services/organisation';
import { onBackOnline } from '../../core/networkStatus';
import { getShareUID } from '../../core/shareIdentity';
import { flattenDeptTree } from './departments';
import { type People, readPeople, usePeople } from './people';

export type Names = Readonly<Record<string, string>>;

export interface SharedData {
  deptTree: Department[];
  deptTreeLoading: boolean;
  /** Names of people by their id, with the login name where others have the same. */
  userMap: Names;
  /** Everybody, to choose from; empty until they are known. */
  people: People;
  deptNameMap: Names;
  complete(): Promise<Pick<SharedData, 'userMap' | 'deptNameMap'>>;
}

const NOBODY: People = [];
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
    // A stranger who may not know them has done nothing wrong.
    const options = { skipErrorMessage: share !== '' };
    return {
      departments: readOnce(async () => normalizeListResponse<Department>(await getDepartmentFullTree(query, options))),
    };
  });
  const load = useCallback(async () => {
    const departments = lists.departments().then((tree) => {
      setDeptTree(tree);
      return flattenDeptTree(tree);
    });
    const people = readPeople();
    await Promise.allSettled([departments, people]);
    return { people: await people, deptNameMap: await departments };
  }, [lists]);
  const complete = useCallback(async () => {
    const { people, deptNameMap } = await load();
    return { userMap: namesOf(people), deptNameMap };
  }, [load]);
  useEffect(() => {
    const read = () => void load().catch(() => setAnswered(true));
    read();
    return onBackOnline(read);
  }, [load]);
  const { people } = usePeople();
  const value = useMemo<SharedData>(() => {
    const tree = deptTree ?? [];
    const deptTreeLoading = !deptTree && !hasAnswered;
    return {
      deptTree: tree,
      deptTreeLoading,
      people: people ?? NOBODY,
      /** Many pages show no names of people. */
      get userMap() {
        return people ? namesOf(people) : NO_NAMES;
      },
      deptNameMap: flattenDeptTree(tree),
      complete,
    };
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

const known = new WeakMap<People, Names>();

/** Computed once for each list, which may be long and has many readers. */
function namesOf(people: People): Names {
  const names: Record<string, string> = known.get(people) ?? Object.create(null);
  if (!known.has(people)) for (const { id, shownAs } of people) names[String(id)] = shownAs;
  known.set(people, names);
  return names;
}
