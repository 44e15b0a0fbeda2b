import type { ReadonlyDataFrame } from '../../engine/data/store';
import type { FieldRef } from '../../engine/records';

/** Above the first dimension: all records of a group, or of a sheet. */
export const ALL = -1;

/**
 * Whom the cells of a row, or of a column, are about: all records of a group, those with one value of a dimension, or a
 * single record. A member knows the one around it and those within it.
 */
export class Member {
  readonly children: Member[] = [];
  /** Its records, by their positions in the frame. */
  readonly rows: number[] = [];
  /** Where its cells stand in the output. */
  first = Number.POSITIVE_INFINITY;
  last = -1;
  /** In a tree by ids: how deep it stands, and how many follow that belong beneath it. */
  depth = 0;
  beneath = 0;
  /** How many trees there are around its own: a group within a line of another one has a tree of its own. */
  readonly nesting: number;
  readonly #byCode = new Map<number, Member>();

  constructor(
    readonly parent?: Member,
    readonly level = ALL,
    readonly value = '',
  ) {
    this.nesting = parent ? parent.nesting + (level === ALL ? 1 : 0) : 0;
  }

  /** Records of one text, such as 1 and "1", are one. `isSorted`: only those that follow one another. */
  child(code: number, value: string, isSorted: boolean): Member {
    let child = this.#byCode.get(code);
    if (!child || (isSorted && child !== this.children.at(-1))) {
      child = this.add(value);
      this.#byCode.set(code, child);
    }
    return child;
  }

  add(value = ''): Member {
    const child = new Member(this, this.level + 1, value);
    this.children.push(child);
    return child;
  }

  /** Notes a place of the output for this member and all around it. */
  standsAt(place: number): void {
    for (let member: Member | undefined = this; member; member = member.parent) {
      if (place < member.first) member.first = place;
      if (place > member.last) member.last = place;
    }
  }

  /** The member around this one at a level of its own tree, or of one around that. */
  at(level: number, nesting = this.nesting): Member | undefined {
    let member: Member | undefined = this;
    while (member && (member.nesting > nesting || member.level > level)) member = member.parent;
    return member?.level === level && member.nesting === nesting ? member : undefined;
  }

  isWithin(other: Member): boolean {
    for (let member: Member | undefined = this; member; member = member.parent) if (member === other) return true;
    return false;
  }

  /** The innermost members, in order. */
  leaves(): Member[] {
    return this.children.length === 0 ? [this] : this.children.flatMap((child) => child.leaves());
  }

  /** All members of one level, in order, also those of other parents. */
  ofLevel(level: number): Member[] {
    return this.level === level ? [this] : this.children.flatMap((child) => child.ofLevel(level));
  }
}

/** What stands together: the records of one output line, and its place in a tree by ids. */
export interface Leaf {
  rows: readonly number[];
  depth?: number;
  beneath?: number;
}

interface TreeOptions {
  within?: Member;
  /** Each leaf is a record, and stands alone even where others agree with it. */
  isList?: boolean;
  /** The leaves stay in their order, though the values of a dimension may come apart in it. */
  isSorted?: boolean;
}

/** A tree with a level for each dimension, whose members come in the order of the leaves. */
export function createTree(
  frame: ReadonlyDataFrame,
  dimensions: readonly Pick<FieldRef, 'field' | 'source'>[],
  leaves: readonly Leaf[],
  { within, isList = false, isSorted = false }: TreeOptions = {},
): Member {
  const root = new Member(within);
  const keys = dimensions.map(({ field, source }) => frame.column(field, source)?.codes);
  for (const { rows, depth = 0, beneath = 0 } of leaves) {
    const path = [root];
    for (const key of keys) {
      const code = key && rows.length > 0 ? key.codes[rows[0]!]! : -1;
      path.push(path.at(-1)!.child(code, key?.texts[code] ?? '', isSorted));
    }
    if (isList || keys.length === 0) path.push(path.at(-1)!.add());
    for (const member of path) for (const row of rows) member.rows.push(row);
    Object.assign(path.at(-1)!, { depth, beneath });
  }
  return root;
}
