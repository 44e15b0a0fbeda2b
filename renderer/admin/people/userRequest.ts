/** Between the records of users, the forms in which they are edited, and what the server is sent. */

import type { Id } from '../../contracts/widget';
import type { Say } from '../../locales/texts';
import type { User } from '../../shell/core/auth';
import { namesOf } from './members';

export const ANALYSIS_USER = 2;
const SYNCHRONISED = 2;

interface Named {
  id: Id;
  name: string;
}

export interface UserRecord extends User {
  id: Id;
  username: string;
  realname?: string;
  mobile?: string;
  email?: string;
  departments?: Named[];
  roles?: Named[];
  profile?: { source?: number | string };
  yqt_permissions?: Id[];
  is_active?: boolean;
}

export interface UserRow extends UserRecord {
  groupsStr: string;
  deptStr: string;
  sourceStr: string;
  authTypeStr: string;
}

/** The rows of a page with the texts that its columns show. */
export const dealTableData = (users: readonly UserRecord[], t: Say<'pages/userManagement'>): UserRow[] =>
  users.map((user) => ({
    ...user,
    groupsStr: namesOf(user.roles),
    deptStr: namesOf(user.departments),
    sourceStr: t(Number(user.profile?.source) === SYNCHRONISED ? 'yonghutongbu' : 'shoudongchuangjian'),
    authTypeStr: t(user.yqt_type === ANALYSIS_USER ? 'auth.analysis' : 'auth.none'),
  }));

export interface UserValues {
  username?: string;
  realname?: string;
  mobile?: string;
  email?: string;
  /** The department picker works on labelled values. */
  departments?: unknown[];
  roles?: unknown[];
  /** 2 analysis user, 0 none. */
  authType?: number;
  yqt_permissions?: Id[];
  password?: string;
}

function idsOf(list: unknown): number[] {
  if (!Array.isArray(list)) return [];
  const values = list.map((entry) => (entry && typeof entry === 'object' ? entry.value : entry));
  return values
    .filter((value) => value !== null && value !== undefined && value !== '')
    .map(Number)
    .filter(Number.isFinite);
}

/** What a user may do. The server takes the type and its parts together. */
const accessOf = ({ authType, yqt_permissions = [] }: UserValues) => ({
  yqt_type: Number(authType),
  ...(Number(authType) === ANALYSIS_USER && { yqt_permissions }),
});

type OfAccess = 'authType' | 'yqt_permissions';

/** The body that creates a user. */
export function buildUserPayload(values: UserValues) {
  const own = {
    username: values.username,
    departments: idsOf(values.departments),
    roles: idsOf(values.roles),
    realname: values.realname || undefined,
    mobile: values.mobile || undefined,
    email: values.email || undefined,
    password: values.password || undefined,
  } satisfies Record<Exclude<keyof UserValues, OfAccess>, unknown>;
  return { ...own, is_active: true, ...accessOf(values) };
}

/** What the edit dialog can change of a user, in the parts that two administrators may change at once. */
export const editedParts = (values: UserValues) =>
  ({
    realname: values.realname ?? '',
    mobile: values.mobile ?? '',
    email: values.email ?? '',
    departments: idsOf(values.departments),
    roles: idsOf(values.roles),
    access: accessOf(values),
  }) satisfies Record<'access' | Exclude<keyof UserValues, OfAccess | 'username' | 'password'>, unknown>;
export type EditedParts = ReturnType<typeof editedParts>;

type Entry = Record<string, unknown> | Id;
const idOf = (entry: Entry) => (typeof entry === 'object' ? (entry.id ?? entry.value) : entry);

/** What the edit dialog starts with. `scope` are all parts that an analysis user may have. */
export function prefillFromRecord(record: UserRecord, scope: readonly Id[]): UserValues {
  const { username, realname, mobile, email, yqt_type } = record;
  return {
    ...{ username, realname, mobile, email },
    departments: (record.departments as Entry[] | undefined)?.map((entry) => {
      const value = String(idOf(entry));
      return { value, label: typeof entry === 'object' ? (entry.name ?? entry.label ?? value) : value };
    }),
    roles: (record.roles as Entry[] | undefined)?.map(idOf),
    authType: yqt_type === undefined || yqt_type === null ? undefined : yqt_type === 0 ? 0 : ANALYSIS_USER,
    yqt_permissions: record.yqt_permissions ?? [...scope],
  };
}

export const changePasswordFromRecord = ({ username }: Pick<UserRecord, 'username'>): UserValues => ({ username });
