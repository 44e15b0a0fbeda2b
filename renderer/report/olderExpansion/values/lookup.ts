import type { CellValue, Rect } from '../../../contracts/sheet';
import { holdsCell } from '../../../kernel/cells/addresses';
import { textOf } from '../../../kernel/frame/Column';
import type { TemplateCell } from '../../engine/read/model';
import { compareValues } from '../../engine/references/filter';
import type { FormulaRef } from '../../engine/references/parse';
import type { HierarchySegment, ReferenceFilter, ReferenceOffset } from '../../engine/references/selectors';
import type { CellRef } from '../../formula/syntax/index';
import type { Instance, SheetWriter } from '../expand/SheetWriter';
import { ALL, type Member } from '../expand/trees';

type Place = Pick<Instance, 'row' | 'col' | 'about' | 'across' | 'records'>;
type Found = readonly Instance[];

const NONE: Found = [];

function groupsOf<Key>(found: Found, keyOf: (instance: Instance) => Key): Map<Key, Found> {
  const groups = new Map<Key, Instance[]>();
  for (const instance of found) {
    const key = keyOf(instance);
    const group = groups.get(key);
    if (group) group.push(instance);
    else groups.set(key, [instance]);
  }
  return groups;
}

/** The place of each text among all, in the order in which they come first. Nothing has no place. */
function ranksOf<Thing>(things: readonly Thing[], textIn: (thing: Thing) => string): ReadonlyMap<Thing, number> {
  const known = new Map<string, number>();
  const ranks = new Map<Thing, number>();
  for (const thing of things) {
    const text = textIn(thing);
    if (text === '') continue;
    if (!known.has(text)) known.set(text, known.size + 1);
    ranks.set(thing, known.get(text)!);
  }
  return ranks;
}

/** What a template cell has become, from top to bottom. Lists that many formulas ask for are made once. */
class Instances {
  readonly all: Found;
  readonly isAcross: boolean;
  readonly #byMember: ReadonlyMap<Member, Found>;
  #ranks: ReadonlyMap<Instance, number> | undefined;
  readonly #within = new Map<Member, Found>();
  readonly #inColumns = new WeakMap<Found, Map<Member, Found>>();

  constructor(
    found: Found,
    readonly cell: TemplateCell | undefined,
  ) {
    this.all = found.toSorted((one, other) => one.row - other.row || one.col - other.col);
    this.isAcross = found.some(({ across }) => across.level !== ALL);
    this.#byMember = groupsOf(this.all, ({ about }) => about);
  }

  /** Which of the different texts each instance shows. */
  ranks(textIn: (instance: Instance) => string): ReadonlyMap<Instance, number> {
    this.#ranks ??= ranksOf(this.all, textIn);
    return this.#ranks;
  }

  of(member: Member): Found {
    return this.#byMember.get(member) ?? NONE;
  }

  /** The instances that are about the member or anything in it. */
  within(member: Member): Found {
    let found = this.#within.get(member);
    if (!found) {
      const from = this.#placeOf(member.first);
      found = this.all.slice(from, this.#placeOf(member.last + 1)).filter(({ about }) => about.isWithin(member));
      if (found.length === this.all.length) found = this.all;
      this.#within.set(member, found);
    }
    return found;
  }

  on(row: number): Found {
    return this.all.slice(this.#placeOf(row), this.#placeOf(row + 1));
  }

  /** The nearest ones above a row, as far up as each row has one. */
  blockAbove(row: number): Found {
    const end = this.#placeOf(row);
    let start = end;
    while (start > 0 && (start === end || this.all[start]!.row - this.all[start - 1]!.row < 2)) start--;
    return this.all.slice(start, end);
  }

  #placeOf(row: number): number {
    let [low, high] = [0, this.all.length];
    while (low < high) {
      const middle = (low + high) >> 1;
      if (this.all[middle]!.row < row) low = middle + 1;
      else high = middle;
    }
    return low;
  }

  /** Of these instances those in the formula's own column, in the columns within it, or in those around it. */
  inColumn(found: Found, across: Member): Found {
    if (!this.isAcross || found.length < 2) return found;
    const byColumn = this.#inColumns.get(found) ?? groupsOf(found, ({ across: column }) => column);
    this.#inColumns.set(found, byColumn);
    let own = byColumn.get(across);
    if (!own) {
      own = found.filter((instance) => instance.across.isWithin(across));
      if (own.length === 0) own = found.filter((instance) => across.isWithin(instance.across));
      byColumn.set(across, own);
    }
    return own;
  }
}

/** Finds the cells that references of formulas mean. A value is asked for afterwards, of the cells that were found. */
export class Lookup {
  readonly #instances = new Map<string, Instances>();
  readonly #levels = new Map<Member, Map<number, readonly Member[]>>();

  constructor(readonly sheet: SheetWriter) {}

  instancesOf({ row, col }: CellRef): Instances {
    const key = `${row},${col}`;
    let instances = this.#instances.get(key);
    if (!instances) {
      const cell = this.sheet.model.rows.find(({ index }) => index === row)?.cells.find((known) => known.col === col);
      instances = new Instances(cell ? this.sheet.instancesOf(cell) : NONE, cell);
      this.#instances.set(key, instances);
    }
    return instances;
  }

  /** The nearest cells: about the same records as the formula or some of them, on its row, or about more. */
  nearest(ref: CellRef, { row, about, across, records }: Place): Found {
    const instances = this.instancesOf(ref);
    // A formula beside a group looks along its row first.
    let found = records.plan.range ? NONE : instances.on(row);
    if (found.length === 0) found = instances.of(about);
    if (found.length === 0) found = instances.within(about);
    if (found.length === 0) found = instances.on(row);
    const { range, children } = records.plan;
    const holds = (area: Rect | null | undefined) =>
      area !== null && area !== undefined && holdsCell(area, ref.row, ref.col);
    // What a group has nothing of isn't taken from the lines of others.
    if (found.length === 0 && children?.some((child) => holds(child.range))) return NONE;
    const isOwn = holds(range);
    for (let member = about; found.length === 0 && member.parent; ) {
      if (isOwn && member.level === ALL) return NONE;
      member = member.parent;
      found = instances.of(member);
      if (found.length === 0) found = instances.within(member);
    }
    return instances.inColumn(found.length > 0 ? found : instances.all, across);
  }

  /** The same where one value is wanted. */
  single(ref: CellRef, place: Place): Found {
    const found = this.nearest(ref, place);
    if (found.length < 2) return found;
    const own = this.context(ref, place);
    return own.length > 0 ? own : found;
  }

  /** The cell that belongs to the formula's own place; none when several fit as well. */
  context(ref: CellRef, place: Place): Found {
    const instances = this.instancesOf(ref);
    const found = this.nearest(ref, place);
    // What is true of all records of the formula is read from the first of them.
    const level = found[0] && this.#levelOf(ref, found[0]);
    const own = level !== undefined && place.about.at(level, found[0]!.about.nesting);
    if (own && own === found[0]!.about.at(level)) return found.slice(0, 1);
    // A row of another kind may have the value in the same column, as a subtotal has its group's name.
    if (instances.on(place.row).length === 0 && textOf(this.#shownAt(place.row, ref.col)) !== '') {
      return [{ ...place, col: ref.col }];
    }
    if (found.length === 1) return found;
    const above = instances.blockAbove(place.row);
    const values = above.map(({ row, col }) => this.#shownAt(row, col));
    return values.every((value) => value === values[0]) ? above.slice(0, 1) : NONE;
  }

  /** What a cell of the output shows; nothing for a formula, whose value is not known yet. */
  #shownAt(row: number, col: number): CellValue {
    const { text, formula } = this.sheet.rows[row]?.[col] ?? {};
    return formula === undefined ? text : undefined;
  }

  #levelOf({ row, col }: CellRef, { records, about }: Instance): number | undefined {
    const dimensions = (records.plan.dimensions ?? []).filter(({ expansion }) => expansion !== 'right');
    const level = dimensions.findIndex((dimension) => dimension.row === row && dimension.col === col);
    return level < 0 || about.level === ALL ? undefined : level;
  }

  /** Which value of its dimension the formula stands at, from 1; of a listed field, which of all its values. */
  ordinal(ref: CellRef, place: Place): number {
    const instances = this.instancesOf(ref);
    const [first] = instances.all;
    if (first && !instances.isAcross && this.#levelOf(ref, first) === undefined) {
      const [own] = this.single(ref, place);
      return (own && instances.ranks((cell) => textOf(this.#shownAt(cell.row, cell.col))).get(own)) ?? 1;
    }
    const own = this.#memberAt(ref, place);
    const siblings = own ? this.#siblings(own) : [];
    const ranks = this.#ranks.get(siblings) ?? ranksOf(siblings, ({ value }) => value);
    this.#ranks.set(siblings, ranks);
    return (own && ranks.get(own)) ?? 1;
  }

  readonly #ranks = new WeakMap<readonly Member[], ReadonlyMap<Member, number>>();

  #memberAt(ref: CellRef, place: Place): Member | undefined {
    const [instance] = this.instancesOf(ref).all;
    if (!instance) return undefined;
    const level = this.#levelOf(ref, instance) ?? instance.about.level;
    return place.about.at(level, instance.about.nesting);
  }

  /** Outside a group its first or last value is that of the lines which follow, else of the last ones. */
  #nearestMember({ dimension, offset }: HierarchySegment, { row }: Place): Member | undefined {
    const { all } = this.instancesOf(dimension);
    const nearest = all.find((instance) => instance.row >= row) ?? all.at(-1);
    const level = nearest && this.#levelOf(dimension, nearest);
    return level === undefined || offset?.type === 'relative' ? undefined : nearest!.about.at(level);
  }

  #siblings(member: Member): readonly Member[] {
    return member.parent?.children ?? [member];
  }

  /** All members of one level, also under other parents: the month before January is a December. */
  #peers(member: Member): readonly Member[] {
    let root = member;
    while (root.parent && root.level !== ALL) root = root.parent;
    const levels = this.#levels.get(root) ?? new Map<number, readonly Member[]>();
    this.#levels.set(root, levels);
    let peers = levels.get(member.level);
    if (!peers) {
      const all = root.ofLevel(member.level);
      // Records have no names; among values an empty one is none.
      const named = all.filter(({ value }) => value !== '');
      peers = named.length > 0 ? named : all;
    }
    levels.set(member.level, peers);
    return peers;
  }

  #chosen(own: Member | undefined, offset: ReferenceOffset | undefined): readonly Member[] {
    if (!own) return [];
    const siblings = this.#siblings(own);
    if (!offset) return siblings;
    if (offset.type === 'relative') {
      const peers = this.#peers(own);
      const place = peers.indexOf(own);
      return place < 0 ? [] : [peers[place + offset.value] ?? []].flat();
    }
    const position = offset.type === 'absolute' ? offset.value - 1 : siblings.length - offset.value;
    return [siblings[position] ?? []].flat();
  }

  /** The cells of a hierarchical reference: "the month before", "the last of the year", along rows, columns or both. */
  byPosition({ ref, selector, wantsSet }: FormulaRef, place: Place): Found {
    if (selector?.kind !== 'hierarchical' || !selector.descriptor) return NONE;
    const { vertical, horizontal, layers = [] } = selector.descriptor;
    const instances = this.instancesOf(ref);
    const only = vertical && this.#onlyValue(vertical);
    let found: Found;
    if (only) found = this.#besideOnly(only, vertical, instances);
    else if (layers.length > 1) found = this.#byLayers(layers, instances, place);
    else if (!vertical) found = instances.of(place.about);
    else {
      const own = this.#memberAt(vertical.dimension, place) ?? this.#nearestMember(vertical, place);
      const members = this.#chosen(own, vertical.offset);
      found = members.flatMap((member) => {
        const within = instances.within(member);
        return horizontal ? within : instances.inColumn(within, place.across);
      });
      // What stands beside a group isn't about any of its values.
      if (found.length === 0) found = members.flatMap((member) => instances.on(member.first));
      if (vertical.offset && found.length > 1 && !horizontal) {
        // The value before keeps its place among the rows of its own.
        const position = instances
          .inColumn(instances.within(own!), place.across)
          .findIndex(({ about }) => about === place.about);
        if (vertical.offset.type === 'relative' && position >= 0) found = [found[position] ?? found.at(-1)!];
        else if (!wantsSet) found = found.slice(0, 1);
      }
    }
    return horizontal ? this.#inColumns(horizontal, found, place) : found;
  }

  /** The cell of a dimension that stands once, outside all groups. */
  #onlyValue({ dimension }: HierarchySegment): Instance | undefined {
    const [only, another] = this.instancesOf(dimension).all;
    return only && !another && only.about.level === ALL ? only : undefined;
  }

  /** Such a value is the first and the last of its kind. */
  #besideOnly({ row, col }: Instance, { offset }: HierarchySegment, instances: Instances): Found {
    const isChosen = !offset || (offset.type !== 'relative' && offset.value === 1);
    return isChosen && textOf(this.#shownAt(row, col)) !== '' ? instances.on(row) : NONE;
  }

  #inColumns({ dimension, offset }: HierarchySegment, found: Found, place: Place): Found {
    const [head] = this.instancesOf(dimension).all;
    const own = head && place.across.at(head.across.level);
    // A formula outside the repeated columns counts from the first of them.
    const members = this.#chosen(own ?? head?.across, offset);
    return found.filter(({ across }) => members.some((member) => across.isWithin(member)));
  }

  /** Each layer chooses a value, and the next one counts among those within it, where the own one is found by its name. */
  #byLayers(layers: readonly HierarchySegment[], instances: Instances, place: Place): Found {
    let around: Member | undefined;
    for (const { dimension, offset } of layers) {
      const own = this.#memberAt(dimension, place);
      if (!own || !offset) return NONE;
      const among = around ? around.children : this.#siblings(own);
      const current = among.findIndex(({ value }) => value === own.value);
      const position = { absolute: -1, 'absolute-reverse': among.length, relative: current < 0 ? Number.NaN : current }[
        offset.type
      ];
      around = among[offset.type === 'absolute-reverse' ? position - offset.value : position + offset.value];
      if (!around) return NONE;
    }
    return around ? instances.inColumn(instances.within(around), place.across).slice(0, 1) : NONE;
  }

  valueOf(ref: CellRef, { row, records, about, across }: Place): CellValue {
    const instances = this.instancesOf(ref);
    const { cell } = instances;
    if (!cell || cell.formula) return undefined;
    // A text is only beside what stands on its row, or is about the same record.
    const isBeside = cell.binding || instances.on(row).length > 0 || instances.of(about).length > 0;
    return isBeside ? records.valueOf(cell, about, across) : undefined;
  }

  /** Of these cells those whose neighbours meet all conditions. */
  filter(found: Found, filters: readonly ReferenceFilter[], place: Place): Found {
    const targets = filters.map(({ right }) => {
      if (right.kind === 'literal') return right.value;
      const [other] = this.context(right.ref, place);
      return other && this.#shownAt(other.row, other.col);
    });
    const equal = filters.findIndex(({ operator }) => operator === '=');
    const candidates = equal < 0 ? found : this.#besides(found, filters[equal]!.left, textOf(targets[equal]));
    if (filters.length === 1 && equal === 0) return candidates;
    return candidates.filter((instance) =>
      filters.every(({ left, operator }, entry) =>
        compareValues(this.valueOf(left, instance), operator, targets[entry]),
      ),
    );
  }

  readonly #neighbours = new WeakMap<Found, Map<string, ReadonlyMap<string, Found>>>();

  /** The cells with a value beside them. Thousands of formulas may each ask for another one. */
  #besides(found: Found, ref: CellRef, value: string): Found {
    const known = this.#neighbours.get(found) ?? new Map<string, ReadonlyMap<string, Found>>();
    this.#neighbours.set(found, known);
    const key = `${ref.row},${ref.col}`;
    let byValue = known.get(key);
    if (!byValue) {
      byValue = groupsOf(found, (instance) => textOf(this.valueOf(ref, instance)));
      known.set(key, byValue);
    }
    return (value !== '' && byValue.get(value)) || NONE;
  }
}
