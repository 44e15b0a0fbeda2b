/** What the console of an organisation begins with: figures, things to do, and what was done last. */

import { agentApi } from '../../services/agent';
import { type AuditEntry, getAuditLog } from '../../services/auditLog';
import { publishRequest } from '../../services/frame';
import { getRoleList, getUserList } from '../../services/organisation';

export interface OverviewAccess {
  users: boolean;
  roles: boolean;
  knowledge: boolean;
  models: boolean;
  publish: boolean;
  audit: boolean;
  /**
   * Decides alone whether anything is asked; the page sets it when at least one of the flags above
   * is true.
   */
  canViewOverview: boolean;
}

/** A figure with the page that it leads to. */
export interface OverviewEntry<Key> {
  key: Key;
  /** Nothing where it could not be read. */
  value?: number;
  path: string;
}

export interface Overview {
  cards: OverviewEntry<'people' | 'roles' | 'knowledge' | 'models'>[];
  todos: OverviewEntry<'pendingUsers' | 'publications'>[];
  /** Nothing where they could not be read. */
  audits?: AuditEntry[];
}

/**
 * The ways in which an answer may tell its size; countOf tries them in this order.
 */
interface Counted {
  total?: number;
  count?: number;
  results?: unknown[];
}

/**
 * One row is enough where the answer itself tells the total.
 */
const ONE = { p: 1, count: 1 };
const ALL = { p: 1, count: 1000 };
/**
 * A total of 0 is a valid answer, since ?? passes over null and undefined only: { total: 0, count:
 * 5 } gives 0. With none of the three the result is undefined, which the page shows as not read.
 */
const countOf = ({ total, count, results }: Counted) => total ?? count ?? results?.length;

export async function loadOverview(access: OverviewAccess): Promise<Overview> {
  // The audits are an empty list here, because undefined would tell the page that reading them had
  // failed.
  if (!access.canViewOverview) return { cards: [], todos: [], audits: [] };
  /** Without one answer the rest shows all the same. */
  async function ask<Answer>(isAllowed: boolean, request: () => Promise<Answer>): Promise<Answer | undefined> {
    // A refused part and a failed one both end as undefined; entry tells them apart by the flag.
    if (!isAllowed) return undefined;
    try {
      return await request();
    } catch (error) {
      console.error('[overview] a part is missing:', error);
      return undefined;
    }
  }
  // The requests run side by side. Promise.all does not reject here, because ask turns a failure
  // into undefined, but the slowest answer decides when the page gets its value.
  const [users, pending, roles, knowledge, models, publications, audits] = await Promise.all([
    ask(access.users, () => getUserList(ONE)),
    ask(access.users, () => getUserList({ ...ONE, yqt_type: 0 })),
    ask(access.roles, () => getRoleList(ALL)),
    ask(access.knowledge, () => agentApi.getKnowledgeBases()),
    ask(access.models, () => agentApi.getLLMProviderList(ALL)),
    ask(access.publish, () => publishRequest(ONE)),
    ask(access.audit, () => getAuditLog({ p: 1, count: 5 })),
  ]);
  // Gives a list of one or none to be spread: without the right there is no entry, while a failed
  // reading keeps its entry with an undefined value.
  const entry = <Key extends string>(isAllowed: boolean, key: Key, value: number | undefined, path: string) =>
    isAllowed ? [{ key, value, path }] : [];
  // The filter drops a thing to do at 0 but keeps undefined, so that the page can offer a retry.
  // Cards are not filtered and may show 0.
  return {
    cards: [
      ...entry(access.users, 'people', users && countOf(users), '/settings/users'),
      ...entry(access.roles, 'roles', roles && countOf(roles), '/settings/roles'),
      ...entry(access.knowledge, 'knowledge', knowledge?.length, '/ai/knowledge'),
      ...entry(access.models, 'models', models && countOf(models), '/ai/models'),
    ],
    todos: [
      ...entry(access.users, 'pendingUsers', pending && countOf(pending), '/settings/users?yqt_type=0'),
      ...entry(access.publish, 'publications', publications && countOf(publications), '/dataspace/publish/pending'),
    ].filter(({ value }) => value !== 0),
    audits: audits?.results,
  };
}
