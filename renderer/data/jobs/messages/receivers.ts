/** The people of the organisation as a tree, and who of them is chosen. */

import type { Key } from 'react';
import type { Receiver } from '../../../contracts/jobs';
import { normalizeListResponse } from '../../../kernel/records';
import { type Department, readDepartmentUsers } from '../../../services/organisation';
import type { User } from '../../../shell/core/auth';
import { type TransferNode, walk } from '../../../shell/ui/transfer/choice';
import { getUserDisplayLabel } from '../../../shell/ui/userName';

export interface PersonNode extends TransferNode {
  isUser?: boolean;
  isLeaf?: boolean;
  children?: PersonNode[];
}

/** Where nobody has said what a node is, one that holds no others is a person. */
export const isPerson = ({ isUser, isLeaf, children }: PersonNode): boolean => isUser ?? (isLeaf || !children?.length);

const keyOf = ({ key, id }: PersonNode): string => String(key ?? id);

/** Each person once, however many departments have them. */
export function chosenPeople(
  tree: readonly PersonNode[],
  ticked: readonly Key[],
): (Receiver & { nodeKeys: string[] })[] {
  const wanted = new Set(ticked.map(String));
  const people = new Map<string, Receiver & { nodeKeys: string[] }>();
  walk(tree as PersonNode[], (node) => {
    if (!wanted.has(keyOf(node)) || !isPerson(node)) return;
    const id = node.id ?? keyOf(node);
    const known = people.get(String(id));
    if (known) known.nodeKeys.push(keyOf(node));
    else
      people.set(String(id), {
        id: id as Receiver['id'],
        name: String(node.title ?? node.name ?? node.label),
        nodeKeys: [keyOf(node)],
      });
  });
  return [...people.values()];
}

/** Departments with the people in them. */
export async function readPeople(departments: readonly Department[]): Promise<PersonNode[]> {
  const answers = await Promise.all(
    departments.map(async (root) => {
      const users = normalizeListResponse<User>(await readDepartmentUsers(root.id, { recursive: true }));
      return users.map((user) => ({ user, root: root.id }));
    }),
  );
  // Whoever belongs to several branches is in the answer of each.
  const members = new Map<string, Map<string, User>>();
  for (const { user, root } of answers.flat()) {
    const own = Array.isArray(user.departments) && user.departments.length ? user.departments : [{ id: root }];
    for (const { id } of own as { id: Key }[]) {
      const known = members.get(String(id)) ?? new Map<string, User>();
      members.set(String(id), known.set(String(user.id), user));
    }
  }
  const nodeOf = ({ id, name, subs = [] }: Department): PersonNode => ({
    key: `department ${id}`,
    id,
    title: name,
    isUser: false,
    disableCheckbox: true,
    children: [
      ...[...(members.get(String(id))?.values() ?? [])].map((user) => ({
        key: `${id} ${user.id}`,
        id: user.id,
        title: getUserDisplayLabel(user) || String(user.id),
        isUser: true,
        isLeaf: true,
      })),
      ...subs.map(nodeOf),
    ],
  });
  return departments.map(nodeOf);
}
