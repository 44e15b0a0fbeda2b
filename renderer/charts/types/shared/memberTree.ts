/** A node of a tree map, a sunburst or a tree. Those with others below them get their value from the library. */
export interface TreeItem {
  name: string;
  value?: number;
  children?: TreeItem[];
  /** The row of a leaf; null for all others. */
  sourceIndex: number | null;
  [key: string]: unknown;
}

/** The values of an item and of all below it, each as large as what it holds. */
export function valuesIn({ value = 0, children }: TreeItem): number[] {
  const below = children?.map(valuesIn) ?? [];
  return [below.reduce((sum, [own = 0]) => sum + own, value), ...below.flat()];
}

/** How many levels a tree has. */
export const depthOf = (items: readonly TreeItem[] = []): number =>
  items.reduce((most, { children }) => Math.max(most, 1 + depthOf(children)), 0);

type Rows = readonly (readonly unknown[])[];

const textOf = (value: unknown) => String(value ?? '');
const numberOf = (value: unknown) => Number(value) || 0;

/**
 * The tree that rows stand for: their dimensions, then the measure. The third dimension may name the parent of each row
 * by the second one; otherwise each dimension is a level. `names` are the rows as they are shown.
 */
export function createTree(rows: Rows, names: Rows = rows): TreeItem[] {
  const dimensions = (rows[0]?.length ?? 0) - 1;
  const tree = dimensions >= 3 && namesParents(rows) ? buildTreeByParentId(rows) : [];
  // Where each row is below another one, nothing is on top: they are no parents.
  return tree.length > 0 ? tree : buildTreeByGroup(names, dimensions);
}

/**
 * Whether at least half of what stands in the third place are ids of the second. Each row has an id of its own: two columns with
 * "yes" and "no", or with the cities at both ends of a route, are levels.
 */
function namesParents(rows: Rows): boolean {
  const ids = new Set(rows.map(([, id]) => id));
  if (ids.size < rows.length) return false;
  const parents = rows
    .map((row) => row[2])
    .filter((parent) => parent !== null && parent !== undefined && parent !== '');
  return parents.length > 0 && parents.filter((parent) => ids.has(parent)).length * 2 >= parents.length;
}

/** Rows of a name, an id, the id of the parent, and the value last. Those in a ring hang on nothing, and are left out. */
export function buildTreeByParentId(rows: Rows): TreeItem[] {
  interface Node {
    name: string;
    parent: unknown;
    value: number;
    sourceIndex: number;
    children: Node[];
  }
  const nodes = new Map<unknown, Node>();
  rows.forEach((row, sourceIndex) => {
    const [name, id, parent] = row;
    nodes.set(id, { name: textOf(name), parent, value: numberOf(row.at(-1)), sourceIndex, children: [] });
  });
  const top: Node[] = [];
  for (const node of nodes.values()) (nodes.get(node.parent)?.children ?? top).push(node);
  const itemOf = ({ name, value, sourceIndex, children }: Node): TreeItem =>
    children.length > 0 ? { name, sourceIndex: null, children: children.map(itemOf) } : { name, value, sourceIndex };
  return top.map(itemOf);
}

/** A level for each of the first dimensions; the last one has a leaf for every row. */
export function buildTreeByGroup(rows: Rows, dimensions: number): TreeItem[] {
  const levelOf = (places: readonly number[], level: number): TreeItem[] => {
    if (level >= dimensions - 1) {
      return places.map((place) => {
        const row = rows[place]!;
        return { name: textOf(row[level]), value: numberOf(row[Math.max(dimensions, 0)]), sourceIndex: place };
      });
    }
    const groups = new Map<string, number[]>();
    for (const place of places) {
      const name = textOf(rows[place]![level]);
      const group = groups.get(name);
      if (group) group.push(place);
      else groups.set(name, [place]);
    }
    return Array.from(groups, ([name, group]) => ({ name, sourceIndex: null, children: levelOf(group, level + 1) }));
  };
  return levelOf([...rows.keys()], 0);
}
