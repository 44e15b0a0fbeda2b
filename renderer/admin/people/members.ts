/** The people of an organisation, searched, sorted and paged in memory. */
import type { Id } from '../../contracts/widget';
import { isGiven } from '../../kernel/records';
import type { User } from '../../shell/core/auth';

/**
 * The type is widened to unknown because normalizeOrganizationMember keeps values that are no
 * number.
 */
export interface OrganizationMember extends Omit<User, 'yqt_type'> {
  id?: Id;
  key: string;
  username: string;
  realname: string;
  deptStr: string;
  groupsStr: string;
  is_active: boolean;
  yqt_type: unknown;
}

interface Named {
  name?: string;
}

/**
 * A nameless entry leaves its place empty, so [{ name: 'A' }, {}] gives 'A,'. Anything but an
 * array gives an empty text.
 */
export const namesOf = (list: unknown): string =>
  Array.isArray(list) ? list.map(({ name }: Named) => name ?? '').join(',') : '';

export function normalizeOrganizationMember(user: Record<string, unknown>): OrganizationMember {
  const id = (user.id ?? user.key) as Id | undefined;
  // The first of the three fields that is neither null nor undefined counts; without one the type
  // is 0.
  const type = user.yqt_type ?? user.auth_type ?? user.shouquan ?? 0;
  // The record is spread first so that the normalised fields win over the raw ones. A type of '2'
  // becomes the number 2, while a text that is no number stays as it is.
  return {
    ...user,
    id,
    key: id === undefined ? '' : String(id),
    username: String(user.username ?? user.name ?? ''),
    realname: String(user.realname ?? ''),
    deptStr: namesOf(user.departments),
    groupsStr: namesOf(user.roles),
    is_active: Boolean(user.is_active),
    yqt_type: Number.isNaN(Number(type)) ? type : Number(type),
  };
}

export interface MemberQuery {
  page?: unknown;
  pageSize?: unknown;
  params?: {
    username?: unknown;
    realname?: unknown;
    /** A part of either name. */
    keyword?: unknown;
    is_active?: unknown;
    yqt_type?: unknown;
    /** Field names joined by ","; "-" before one sorts it descending. */
    ordering?: unknown;
  };
}

/**
 * Both sides of a search pass through this, so ' Li ' finds 'li'. A missing value becomes an empty
 * text, which each name contains, and so filters nobody out.
 */
const normal = (value: unknown) =>
  String(value ?? '')
    .trim()
    .toLowerCase();

/** The names of a list as searches compare them: made once, however often somebody types. */
const searchTexts = new WeakMap<readonly OrganizationMember[], { username: string; realname: string }[]>();
/**
 * The texts belong to the array itself, so a list must not be changed in place once it has been
 * searched. They stand at the same places as their members, and the weak map lets them go with the
 * list.
 */
function textsOf(members: readonly OrganizationMember[]) {
  const texts =
    searchTexts.get(members) ??
    members.map(({ username, realname }) => ({ username: normal(username), realname: normal(realname) }));
  searchTexts.set(members, texts);
  return texts;
}

/**
 * Digits compare as numbers, so user2 comes before user10, and differences of case or accent do
 * not count.
 */
const collator = new Intl.Collator('zh-CN', { numeric: true, sensitivity: 'base' });

/**
 * Two numbers compare by value and everything else as text, with null and undefined as empty text;
 * of the booleans, false therefore comes before true.
 */
function compare(one: unknown, other: unknown): number {
  if (one === other) return 0;
  if (typeof one === 'number' && typeof other === 'number') return one - other;
  return collator.compare(String(one ?? ''), String(other ?? ''));
}

/**
 * Whatever gives 0 or no number takes the usual value, and negatives become 1: with a usual 20,
 * 'abc' and 0 give 20, -3 gives 1 and 2.7 gives 2.
 */
const atLeastOne = (value: unknown, usual: number) => Math.max(1, Math.trunc(Number(value)) || usual);

export function queryOrganizationMembers(
  members: readonly OrganizationMember[],
  { page, pageSize, params = {} }: MemberQuery = {},
): { list: OrganizationMember[]; total: number } {
  const [keyword, username, realname] = [params.keyword, params.username, params.realname].map(normal) as [
    string,
    string,
    string,
  ];
  // Without a search text the names need not be prepared, and the filter skips their comparison.
  const texts = keyword || username || realname ? textsOf(members) : undefined;
  const isActive = params.is_active === true || params.is_active === 'true';
  // The keyword may be in either name, while username and realname must each match their own
  // field; all given conditions apply together. Filtering also makes a new array, which
  // sortMembers may reorder.
  const found = members.filter((member, place) => {
    const text = texts?.[place];
    return (
      (!text ||
        ((text.username.includes(keyword) || text.realname.includes(keyword)) &&
          text.username.includes(username) &&
          text.realname.includes(realname))) &&
      (!isGiven(params.is_active) || member.is_active === isActive) &&
      (!isGiven(params.yqt_type) || String(member.yqt_type) === String(params.yqt_type))
    );
  });
  const size = atLeastOne(pageSize, 20);
  // Pages count from 1: page 3 of 20 begins at place 40. A page past the end gives an empty list,
  // yet the total still counts everyone found.
  const from = (atLeastOne(page, 1) - 1) * size;
  return { list: sortMembers(found, params.ordering).slice(from, from + size), total: found.length };
}

function sortMembers(members: OrganizationMember[], ordering: unknown): OrganizationMember[] {
  const fields = String(ordering ?? '')
    .split(',')
    .map((field) => field.trim())
    .filter(Boolean);
  if (!fields.length) return members;
  // 'username,-realname' becomes username with sign 1 and realname with sign -1.
  const orders = fields.map((field) => ({ name: field.replace(/^-/, ''), sign: field.startsWith('-') ? -1 : 1 }));
  // Sorts the given array in place. Members equal in every field keep their order, since the sort
  // is stable.
  return members.sort((one, other) => {
    for (const { name, sign } of orders) {
      const order = compare(one[name], other[name]);
      // The first field that differs decides; a 0 passes on to the next.
      if (order) return sign * order;
    }
    return 0;
  });
}
