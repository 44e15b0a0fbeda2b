import type { DataBinding } from '../../contracts';

/** A member of a dimension with the members of the next one below it; the last one holds the values of the measure. */
export interface TreeNode {
  value?: unknown;
  columnName?: string;
  children: TreeNode[];
}

/** Groups rows by their first columns, one level each, in the order in which the members come. */
export function createTreeNode(
  rows: readonly (readonly unknown[])[],
  columnNames: readonly string[],
  measureColumns: readonly string[],
): TreeNode {
  const root: TreeNode = { children: [] };
  const known = new Map<TreeNode, Map<unknown, TreeNode>>();
  for (const row of rows) {
    let node = root;
    for (const [place, columnName] of columnNames.entries()) {
      const members = known.get(node) ?? new Map<unknown, TreeNode>();
      known.set(node, members);
      const value = row[place];
      let member = members.get(value);
      if (!member) {
        member = { value, columnName, children: [] };
        members.set(value, member);
        node.children.push(member);
      }
      node = member;
      if (measureColumns.includes(columnName)) node.children.push({ value: row.at(-1), children: [] });
    }
  }
  return root;
}

interface BoundsCheck {
  option: { dataConfig?: DataBinding };
  /** The fewest fields that the caller can do with. */
  limit: { indexs: number; columns: number };
}

/** Goes on only when enough fields are bound. @public */
export function checkData({ option, limit }: BoundsCheck, callback: () => void): void {
  const { indexs = [], columns = [] } = option.dataConfig ?? {};
  if (indexs.length >= limit.indexs && columns.length >= limit.columns) callback();
}
