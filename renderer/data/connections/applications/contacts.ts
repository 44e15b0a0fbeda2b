/*
 * Turns the nested answer of an application into tree nodes and into totals. Both functions walk
 * the departments recursively and accept a missing answer or null lists.
 */
import type { Id } from '../../../contracts/widget';
import { listOf } from '../../../kernel/records';

/** A part of the application's address book, as the application tells it. */
export interface ContactsAnswer {
  id?: Id;
  name?: string;
  title?: string;
  departments?: ContactsAnswer[] | null;
  users?: { id?: Id; name?: string; title?: string }[] | null;
}

export interface ContactNode {
  key: string;
  title: string;
  contactType: 'root' | 'department' | 'user';
  isLeaf?: boolean;
  children?: ContactNode[];
}

/**
 * Key of the topmost call. Nested calls get longer keys such as `root-department-0`, so comparing
 * with it tells the root from a department.
 */
const ROOT = 'root';

/** Departments first, then people. What has no name gives its content directly. */
export function contactsTree(node: ContactsAnswer | undefined, key = ROOT): ContactNode[] {
  const { departments, users, name, title } = node ?? {};
  // The place stands in for a missing id, and the parent's key in front keeps equal ids in
  // different departments apart.
  const below = listOf(departments).flatMap((department, place) =>
    contactsTree(department, `${key}-department-${department.id ?? place}`),
  );
  const people = listOf(users).map(
    (user, place): ContactNode => ({
      key: `${key}-user-${user.id ?? place}`,
      title: user.name || user.title || String(user.id ?? '-'),
      contactType: 'user',
      isLeaf: true,
    }),
  );
  const children = [...below, ...people];
  const shown = name || title;
  // Without a name the children move up one level, but their keys still contain this node's key.
  return shown ? [{ key, title: shown, contactType: key === ROOT ? 'root' : 'department', children }] : children;
}

export function countContacts(node: ContactsAnswer | undefined): { departments: number; users: number } {
  const { departments, users } = node ?? {};
  const below = listOf(departments).map(countContacts);
  // One department holding one user, beside one user at the top, gives 0 + 1 + 0 = 1 department
  // and 1 + 1 = 2 users.
  return {
    departments: below.reduce((sum, count) => sum + 1 + count.departments, 0),
    users: below.reduce((sum, count) => sum + count.users, listOf(users).length),
  };
}
