/** The department tree, with ids compared as texts: servers send numbers, forms store texts. */

import type { Department } from '../../../services/organisation';

/** The departments' names by id. */
export function flattenDeptTree(nodes: readonly Department[]): Readonly<Record<string, string>> {
  const names: Record<string, string> = Object.create(null);
  const walk = (level: readonly Department[]) => {
    for (const { id, name, subs } of level) {
      names[id] = name;
      walk(subs ?? []);
    }
  };
  walk(nodes);
  return names;
}

export const keywordsOf = (text: string) => text.toLowerCase().split(/\s+/).filter(Boolean);

const hasKeywords = (name: string, keywords: readonly string[]) => {
  const found = name.toLowerCase();
  return keywords.every((word) => found.includes(word));
};

/** Whoever stays keeps those below it that stay too, or all of them when none does. */
function keepNodes(nodes: readonly Department[], isWanted: (node: Department) => boolean): Department[] {
  return nodes.flatMap((node) => {
    const subs = keepNodes(node.subs ?? [], isWanted);
    if (subs.length) return { ...node, subs };
    return isWanted(node) ? node : [];
  });
}

/** The departments whose name has all keywords. */
export const filterTree = (nodes: Department[], keywords: readonly string[]): Department[] =>
  keywords.length ? keepNodes(nodes, ({ name }) => hasKeywords(name, keywords)) : nodes;

/** The tree cut down to what may be chosen; an allowed department brings all below it. */
export const filterTreeByScope = (nodes: Department[], allowed: ReadonlySet<string>): Department[] =>
  keepNodes(nodes, ({ id }) => allowed.has(String(id)));

/** Departments of which a part is chosen. */
export function computeIndeterminate(nodes: readonly Department[], selected: ReadonlySet<string>): Set<string> {
  const half = new Set<string>();
  const isActive = ({ id, subs = [] }: Department): boolean => {
    const active = subs.filter(isActive).length;
    const isSelected = selected.has(String(id));
    if (active < subs.length && (active > 0 || isSelected)) half.add(String(id));
    return isSelected || active > 0;
  };
  nodes.forEach(isActive);
  return half;
}
