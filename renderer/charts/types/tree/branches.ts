import { createTreeNode, type TreeNode } from '../../core/data/nodeTree';

export interface Branch {
  name: string;
  value?: unknown;
  children?: Branch[];
  [key: string]: unknown;
}

/** The members of each dimension below those of the one before, with the measure at the last. */
export function branchesOf(rows: readonly (readonly unknown[])[]): Branch {
  const dimensions = Array.from({ length: (rows[0]?.length ?? 1) - 1 }, (_, place) => String(place));
  const last = dimensions.at(-1) ?? '';
  return rebuildForTree(createTreeNode(rows, dimensions, [last]), last);
}

/** Several members at the top hang on a root of ours. */
export function rebuildForTree({ children }: TreeNode, last: string): Branch {
  const branchOf = ({ value, columnName, children: below }: TreeNode): Branch => {
    const name = String(value ?? '');
    if (columnName === last) return { name, value: below[0]?.value };
    return below.length > 0 ? { name, children: below.map(branchOf) } : { name };
  };
  const top = children.map(branchOf);
  return top.length === 1 ? top[0]! : { name: 'root', children: top };
}

/** The same tree, in which each leaf names the row that it shows. */
export function withRows(root: Branch, rows: readonly (readonly unknown[])[]): Branch {
  const paths = rows.map((row) => row.slice(0, -1).map((name) => String(name ?? '')));
  const places = new Map(paths.map((path, place) => [JSON.stringify(path), place]));
  const mark = (branch: Branch, above: readonly string[]): Branch => {
    const path = [...above, branch.name];
    if (!branch.children) return { ...branch, sourceIndex: places.get(JSON.stringify(path)) };
    return { ...branch, children: branch.children.map((child) => mark(child, path)) };
  };
  const hasOneTop = new Set(paths.map(([top]) => top)).size === 1;
  return hasOneTop ? mark(root, []) : { ...root, children: root.children?.map((child) => mark(child, [])) };
}

/** The branches with the leaves of these rows alone; none where nothing is left. */
export function prune(branch: Branch, rows: ReadonlySet<unknown>): Branch[] {
  if (!branch.children) return rows.has(branch.sourceIndex) ? [branch] : [];
  const children = branch.children.flatMap((child) => prune(child, rows));
  return children.length > 0 ? [{ ...branch, children }] : [];
}
