/*
 * Turns a table's columns and the author's stored header groups into the column order and the
 * header cells to draw. Without stored groups, groupColumns keeps the given order and makes no
 * header rows. Otherwise hidden nodes are dropped first, since the depth of what is left sets
 * every row span. Number columns then lead, and a walk over the tree appends the bound columns and
 * fills the rows from left to right.
 */
import type { PlainRecord } from '../../../kernel/records';
import { isRecord } from '../../../kernel/records';
import { createTreeData, GROUP, type HeaderNode } from '../../records/headerTree';
import type { HeaderCell, TableColumn } from './contracts';

interface Layout {
  columns: TableColumn[];
  headerRows: HeaderCell[][];
}

const cellOf = ({ key, label }: TableColumn, rowSpan: number): HeaderCell => ({
  key,
  columnKey: key,
  text: label,
  rowSpan,
  colSpan: 1,
});

/** The header of a table whose columns stand in no groups. */
export const plainHeader = (columns: readonly TableColumn[]): HeaderCell[][] => [columns.map((one) => cellOf(one, 1))];

/**
 * A group with no shown child is hidden too, so no header cell is left with a colSpan of 0.
 */
const isShown = (node: HeaderNode): boolean =>
  node.show && (node.type !== GROUP || node.children.some((child) => isShown(child)));

const depthOf = (nodes: readonly HeaderNode[]): number =>
  nodes.length === 0 ? 0 : 1 + Math.max(...nodes.map(({ children }) => depthOf(children)));

const shownIn = (nodes: readonly HeaderNode[]): HeaderNode[] =>
  nodes.filter(isShown).map((node) => ({ ...node, children: shownIn(node.children) }));

/** The columns as the author has put them into groups, under names and in an order of their own. */
export function groupColumns(columns: readonly TableColumn[], chartConfig: PlainRecord): Layout {
  const stored = isRecord(chartConfig.head) ? chartConfig.head.mergeHead : undefined;
  if (!Array.isArray(stored) || stored.length === 0) return { columns: [...columns], headerRows: [] };
  const byKey = new Map(columns.map((column) => [column.key, column]));
  const fields = columns
    .filter(({ isNumber }) => !isNumber)
    .map(({ key, label, field }) => ({ uuid: key, name: label, field: field?.field ?? field?.name }));
  const tree = shownIn(createTreeData(stored, fields));
  const depth = depthOf(tree);
  const headerRows: HeaderCell[][] = Array.from({ length: depth }, () => []);
  const arranged = columns.filter(({ isNumber }) => isNumber);
  // If the author has hidden every node, the depth is 0 and there is no first row; the number
  // columns still stay in the table.
  for (const column of arranged) headerRows[0]?.push(cellOf(column, depth));
  // Returns how many columns the node covers, which its parent adds to its colSpan. At depth 3, a
  // column at level 1 gets a rowSpan of 2 and so reaches the bottom row.
  const place = (node: HeaderNode, level: number): number => {
    if (node.type !== GROUP) {
      const bound = byKey.get(node.id)!;
      const column = { ...bound, label: node.name };
      arranged.push(column);
      headerRows[level]!.push(cellOf(column, depth - level));
      return 1;
    }
    const cell: HeaderCell = { key: node.id, text: node.name, rowSpan: 1, colSpan: 0 };
    headerRows[level]!.push(cell);
    for (const child of node.children) cell.colSpan += place(child, level + 1);
    return cell.colSpan;
  };
  for (const node of tree) place(node, 0);
  return { columns: arranged, headerRows };
}
