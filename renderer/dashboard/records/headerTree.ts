import { recordsIn } from '../../kernel/records';

export const GROUP = 1;
export const FIELD = 2;
export type HeaderType = typeof GROUP | typeof FIELD;

/** A header as it is stored: the tree as a list, each group before all that lies in it. */
export interface HeaderEntry {
  name: string;
  id: string;
  /** The group that it lies in. */
  pid?: string;
  type: HeaderType;
  show: boolean;
  /** How the field was called by then. A header of the same name is none of the author's own. */
  fieldName?: string;
}

/** A field of the table. */
export interface HeaderField {
  uuid: string;
  /** As readers see it. */
  name: string;
  /** As the dataset has it. */
  field?: string;
  /** 1 date, 2 number, all else text. */
  type?: unknown;
  show?: unknown;
}

export interface HeaderNode extends HeaderEntry {
  data_type?: unknown;
  aggregate?: unknown;
  children: HeaderNode[];
}

type StoredEntry = Partial<Record<keyof HeaderEntry | 'uuid' | 'aggregate', unknown>>;

export const normalizeNodeType = (type: unknown): HeaderType => (Number(type) === GROUP ? GROUP : FIELD);

export function normalizeShow(show: unknown, fallback: unknown = true): boolean {
  const value = show ?? fallback ?? true;
  return value !== 'false' && value !== '0' && Boolean(value);
}

/** The name that an author has typed for a field, else that of the field, which may be another one by now. */
const nameOf = ({ name, fieldName }: StoredEntry, field: HeaderField): string =>
  name && name !== fieldName && name !== field.field ? String(name) : field.name;

/**
 * The header tree of a table: the stored groups and names over the fields that are bound now. New fields stand at the
 * end, and fields that are no longer bound are gone.
 */
export function createTreeData(stored: unknown, fields: readonly HeaderField[]): HeaderNode[] {
  const fieldById = new Map(fields.map((field) => [field.uuid, field]));
  const nodes: HeaderNode[] = [];
  for (const entry of recordsIn(stored) as StoredEntry[]) {
    const { name, pid, aggregate } = entry;
    const id = String(entry.id ?? entry.uuid ?? '');
    const common = { id, name: String(name ?? ''), pid: pid == null ? undefined : String(pid), children: [] };
    if (normalizeNodeType(entry.type) === GROUP) {
      nodes.push({ ...common, type: GROUP, show: normalizeShow(entry.show) });
      continue;
    }
    const field = fieldById.get(id);
    if (!field) continue;
    fieldById.delete(id);
    const show = normalizeShow(entry.show, field.show);
    const named = { name: nameOf(entry, field), fieldName: field.name };
    nodes.push({ ...common, ...named, type: FIELD, show, data_type: field.type, aggregate });
  }
  for (const { uuid, name, type, show } of fieldById.values()) {
    const own = { id: uuid, name, fieldName: name, data_type: type };
    nodes.push({ ...own, type: FIELD, show: normalizeShow(show), children: [] });
  }
  return arrayToTree(nodes);
}

/** An entry whose group is not in the list stands at the top. */
function arrayToTree(nodes: readonly HeaderNode[]): HeaderNode[] {
  const groups = new Map(nodes.filter(({ type }) => type === GROUP).map((group) => [group.id, group]));
  const top: HeaderNode[] = [];
  for (const node of nodes) {
    const group = node.pid === undefined ? undefined : groups.get(node.pid);
    const siblings = group && !liesIn(group, node, groups) ? group.children : top;
    siblings.push(node);
  }
  return top;
}

/** Whether a group lies in a node, or is that node: a stored list may run in a circle. */
function liesIn(group: HeaderNode, node: HeaderNode, groups: ReadonlyMap<string, HeaderNode>): boolean {
  const seen = new Set<HeaderNode>();
  for (let above: HeaderNode | undefined = group; above && !seen.has(above); above = groups.get(above.pid ?? '')) {
    if (above === node) return true;
    seen.add(above);
  }
  return false;
}
