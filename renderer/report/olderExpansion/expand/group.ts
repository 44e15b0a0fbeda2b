import type { Rect } from '../../../contracts/sheet';
import { holdsCell, holdsRange } from '../../../kernel/cells/addresses';
import { growsRight } from '../../engine/analyze/groups';
import { rulesFor } from '../../engine/data/nesting';
import { isRowDimension } from '../../engine/data/regionRows';
import { placeSideBySide } from '../../engine/data/sideBySide';
import { normalizeSortRules } from '../../engine/data/sort';
import type { ReadonlyDataFrame } from '../../engine/data/store';
import { ColumnPlaces } from '../../engine/layouts/ColumnPlaces';
import { isBlank, type RegionExpansion, recordRows, repeats, rowsInRange } from '../../engine/layouts/layout';
import { innerGroups } from '../../engine/layouts/nested';
import { outermostLayer, summaryRows, tieredShape } from '../../engine/layouts/tiered';
import { CoordinateMap } from '../../engine/merges/CoordinateMap';
import type { ModelRow, TemplateCell } from '../../engine/read/model';
import { rangeToRect } from '../../engine/read/validate';
import type { FieldRef, RegionPlan } from '../../engine/records';
import { passingRows } from '../intake/records';
import { Records } from '../values/Records';
import { expandColumns } from './columns';
import { headsOf, headsWithin, type Nest } from './heads';
import { mergesOf } from './merges';
import { repeatGroup } from './repeat';
import type { SheetWriter, Source } from './SheetWriter';
import type { SharedLines } from './sharedLines';
import { sortedLeaves } from './sortedRows';
import { ALL, createTree, Member } from './trees';

/** A group of the template and its place: which of its records it shows, and where it begins. */
export interface Group {
  sheet: SheetWriter;
  plan: RegionPlan;
  range: Rect;
  frame: ReadonlyDataFrame;
  /** Whose records it shows: those of the sheet, or of one member of the group around it. */
  within: Member;
  startRow: number;
  /** How far it stands to the right of its own columns. */
  shift: number;
  /** Of a table that has its rows in common with others. */
  shared?: SharedLines;
  /** Of a group that stands in each line of another one. */
  nest?: Nest;
}

export function expandGroup(group: Group): RegionExpansion {
  const { plan } = group;
  if (plan.layout === 'groupRepeat' && plan.repeatKey) return repeatGroup(group);
  if (plan.layout === 'columns' && plan.columns) return expandColumns(group);
  const rows = () => passingRows(group.frame, group.within.rows, plan);
  return new GroupLayout({ ...group, ...placeSideBySide(plan, group.frame, rows) }).expand();
}

/** The lines of a group without any columns of their own: its records, in order and in their tree. */
export function linesOf(
  { plan, frame, within }: Group,
  dimensions: readonly FieldRef[],
  { isList, isSorted = true }: { isList: boolean; isSorted?: boolean },
): Member {
  const rows = passingRows(frame, within.rows, plan);
  const leaves = sortedLeaves(frame, rows, dimensions, plan, isList);
  return createTree(frame, dimensions, leaves, { within, isList, isSorted });
}

/**
 * One body for each line of the group, and around the bodies the rows that stand once, or once for each value of a
 * dimension. What grows to the right does so for each value of the dimensions across.
 */
class GroupLayout {
  readonly #group: Group;
  readonly #coordinates = new CoordinateMap();
  readonly #down: readonly FieldRef[];
  readonly #inner: ReturnType<typeof innerGroups>;
  readonly #rows: readonly ModelRow[];
  readonly #merges: readonly Rect[];
  readonly #places: ColumnPlaces;
  readonly #columns: readonly Member[];
  readonly #records: Records;
  readonly #root: Member;
  readonly #tiered: ReturnType<typeof tieredShape>;
  readonly #nest: Nest | undefined;
  readonly #innerMerges: Rect[] = [];
  readonly #sources = new Map<ModelRow, readonly Source[]>();
  /** Rows below it close groups; a group without any that do has none. */
  readonly #lastDataRow: number;
  #nextRow: number;

  constructor(group: Group) {
    const { sheet, plan, range, frame, startRow } = group;
    const { model } = sheet;
    this.#group = group;
    this.#nextRow = startRow;
    this.#inner = innerGroups(plan);
    this.#rows = rowsInRange(model, range);
    this.#merges = model.merges.map(rangeToRect).filter((merge) => holdsRange(range, merge));
    this.#nest = group.nest ?? (this.#inner.length > 0 ? this.#readNest() : undefined);
    this.#tiered = this.#nest ? undefined : tieredShape(model, plan);
    const isOwn = ({ row, col }: FieldRef) => !this.#isInner(row, col);
    const dimensions = plan.dimensions.filter(isRowDimension).filter(isOwn);
    const across = plan.dimensions.filter((dimension) => !isRowDimension(dimension));
    const nestedHeads = this.#nest?.heads.get(plan);
    const isList =
      this.#inner.length === 0 && plan.noAggregate && !nestedHeads && (across.length === 0 || !!this.#nest);
    // Around other groups a listed field stands for all records that agree in it.
    this.#down = this.#nest && !isList ? [...dimensions, ...plan.details.filter(isOwn)] : dimensions;
    const fields = [...plan.dimensions.map(({ field }) => field), ...frame.fields];
    const rules = this.#nest
      ? rulesFor([...dimensions, ...plan.details.filter(isOwn)], plan, frame)
      : normalizeSortRules(plan.sort ?? [], new Set(fields));
    const isAcross = ({ field }: { field: string }) => across.some((dimension) => dimension.field === field);
    const order = this.#nest ? dimensions : plan.order;
    this.#root = linesOf(
      { ...group, plan: { ...plan, order, sort: rules.filter((rule) => !isAcross(rule)) } },
      this.#down,
      // Rows that close a group, or are shared with other tables, need its lines together.
      { isList, isSorted: !this.#tiered && !group.shared && this.#inner.length === 0 },
    );
    const rowsOfAll = () => this.#root.rows.toSorted((one, other) => one - other);
    const ownHeads =
      !this.#nest && across.length > 0
        ? headsOf(sheet, frame, rowsOfAll(), across, { ...plan, sort: rules })
        : undefined;
    const { columns, columnOf } = nestedHeads ?? ownHeads ?? { columns: [], columnOf: new Map() };
    this.#columns = columns;
    this.#lastDataRow =
      this.#inner.length > 0
        ? Math.max(...this.#inner.map((inner) => inner.range.er))
        : this.#nest
          ? this.#rows.findLast(repeats)!.index
          : this.#tiered && !this.#tiered.isAlone
            ? this.#tiered.lastDataRow
            : Number.POSITIVE_INFINITY;
    this.#places =
      this.#nest?.places ??
      new ColumnPlaces(across.length > 0 ? this.#rows : [], range, Math.max(1, this.#columns.length));
    this.#records = new Records(frame, plan, columnOf, isList);
  }

  /** The columns of the tables within this group, which are the same in each of its lines. */
  #readNest(): Nest {
    const { sheet, plan, range, frame, within } = this.#group;
    const rows = passingRows(frame, within.rows, plan);
    const heads = headsWithin(plan, (table) => {
      const across = table.dimensions.filter((dimension) => !isRowDimension(dimension));
      if (across.length === 0 || rows.length === 0) return undefined;
      return headsOf(sheet, frame, rows, across, { ...table, sort: rulesFor(across, table, frame) });
    });
    const copies = Math.max(1, ...Array.from(heads.values(), ({ columns }) => columns.length));
    return { heads, places: new ColumnPlaces(this.#rows, range, copies) };
  }

  #isInner(row: number, col: number): boolean {
    return this.#inner.some(({ range }) => holdsCell(range, row, col));
  }

  get #isTable(): boolean {
    return this.#columns.length > 0;
  }

  /** The rows that each line has: all of them, those between the first and the last with data, or those of a record. */
  #bodyOf(): [first: number, end: number] {
    const rows = this.#rows;
    const { plan } = this.#group;
    if (this.#inner.length > 0) {
      const [top, bottom] = [this.#inner[0]!.range.sr, Math.max(...this.#inner.map(({ range }) => range.er))];
      // A line begins with the first value of the group, which may stand above the groups within it.
      const first = rows.findIndex(({ index }) => index >= top || this.#down.some(({ row }) => row === index));
      return [first, rows.findLastIndex(({ index }) => index <= bottom) + 1];
    }
    if (plan.layout === 'blockRepeat') return [0, rows.length];
    const first = rows.findIndex(repeats);
    if (first < 0) return [rows.length, rows.length];
    const hasSeveral = this.#nest !== undefined || plan.dimensions.some((dimension) => !isRowDimension(dimension));
    const last = hasSeveral ? rows.findLastIndex(repeats) : first;
    return [first, last + recordRows(rows, last).length];
  }

  expand(): RegionExpansion {
    const { range, shift, plan } = this.#group;
    const [first, end] = this.#bodyOf();
    const body = this.#rows.slice(first, end);
    const below = this.#rows.slice(end);
    const hasTotals = this.#inner.some((inner) => !repeats(rowsInRange(this.#group.sheet.model, inner.range).at(-1)!));
    const outermost = hasTotals ? ALL : outermostLayer(below, plan, this.#group.sheet.model);
    const closing =
      this.#tiered || this.#inner.length > 0
        ? summaryRows(below, this.#down, outermost)
        : below.map((row) => ({ row, layer: ALL }));

    for (const row of this.#rows.slice(0, first)) this.#write(row, this.#root);
    const write = (member: Member): void => {
      if (member.children.length === 0) this.#writeBody(body, member);
      for (const child of member.children) write(child);
      for (const { row, layer } of closing) if (layer === member.level) this.#write(row, member);
    };
    const { shared } = this.#group;
    for (const child of shared ? this.#sharedMembers(shared, body) : this.#root.children) write(child);
    if (this.#root.children.length === 0) {
      if (this.#inner.length > 0 && !this.#group.nest) this.#writeEmpty(this.#inner);
      // A card without any record shows what would be there.
      else if (plan.layout === 'blockRepeat') this.#writeBody(body, this.#root);
    }
    for (const { row, layer } of closing) if (layer === ALL) this.#write(row, this.#root);

    const merges = mergesOf({
      sheet: this.#group.sheet,
      plan,
      frame: this.#group.frame,
      down: this.#down,
      inner: this.#inner,
      isList: this.#records.isList,
      dataRow: this.#tiered?.dataRow.index,
      templateRows: this.#rows,
      templateMerges: this.#merges,
      body,
      root: this.#root,
      columns: this.#nest ? [] : this.#columns,
      places: this.#places,
      coordinates: this.#coordinates,
    });
    const hasGroups = this.#nest !== undefined || (this.#down.length > 0 && !plan.isImplicitList && !this.#isTable);
    return {
      nextRow: this.#nextRow,
      coordinates: this.#coordinates,
      columns: this.#isTable ? [...this.#places.templateColumns] : undefined,
      merges: [
        ...this.#innerMerges,
        ...merges.map(({ sr, sc, er, ec }) => ({ sr, sc: sc + shift, er, ec: ec + shift })),
      ],
      consumedMerges: new Set(this.#group.sheet.model.merges.filter((name) => holdsRange(range, rangeToRect(name)))),
      groups: hasGroups
        ? this.#root.children
            .map(({ first: from, last }): [number, number] => [from, last])
            .sort(([one], [other]) => one - other)
        : undefined,
    };
  }

  /** The values of all tables that share rows. Where this one has fewer lines than others, it leaves some free. */
  *#sharedMembers(shared: SharedLines, body: readonly ModelRow[]): Iterable<Member> {
    const own = new Map(this.#root.children.map((member) => [member.value, member]));
    for (const [value, length] of shared) {
      const end = this.#nextRow + length * body.length;
      const member = own.get(value) ?? this.#root.add(value);
      if (member.rows.length > 0) yield member;
      while (this.#nextRow < end) this.#writeBody(body, member.add());
    }
  }

  #sourcesOf(row: ModelRow): readonly Source[] {
    let sources = this.#sources.get(row);
    if (!sources) {
      const { shift, sheet } = this.#group;
      const places = this.#places;
      sources = row.cells
        .filter(({ col }) => !this.#isInner(row.index, col))
        .flatMap((cell): Source[] => {
          const source = { cell, templateRow: row.index, across: sheet.allAcross, shows: this.#subtotalIn(row, cell) };
          // Within groups a cell stands once that doesn't grow to the right.
          const isRepeated = places.isRepeated(cell.col) && (!this.#nest || growsRight(cell) || isBlank(cell));
          if (!this.#isTable || !isRepeated) return [{ ...source, col: places.place(cell.col) + shift }];
          return this.#columns.map((across, copy) => ({
            ...source,
            across,
            col: places.place(cell.col, copy) + shift,
          }));
        });
      this.#sources.set(row, sources);
    }
    return sources;
  }

  /** An empty cell below a measure shows its subtotal. */
  #subtotalIn({ index }: ModelRow, cell: TemplateCell): TemplateCell | undefined {
    if (!isBlank(cell) || index <= this.#lastDataRow) return undefined;
    const measure = this.#group.plan.measures.find(({ col }) => col === cell.col);
    return this.#rows.find((row) => row.index === measure?.row)?.cells.find(({ col }) => col === cell.col);
  }

  #write(row: ModelRow, about: Member): void {
    this.#group.sheet.write(this.#nextRow, row.index, this.#sourcesOf(row), this.#records, about);
    this.#coordinates.add(row.index, this.#nextRow++);
  }

  #writeBody(body: readonly ModelRow[], about: Member): void {
    for (let place = 0; place < body.length; place++) {
      const row = body[place]!;
      const inner = this.#inner.filter(({ range }) => row.index >= range.sr && row.index <= range.er);
      if (inner.length === 0) this.#write(row, about);
      else {
        const last = Math.max(...inner.map(({ range }) => range.er));
        for (const plan of inner) this.#writeInner(plan, about);
        while (body[place + 1] && body[place + 1]!.index <= last) place++;
      }
    }
  }

  /** A group within a line. What stands beside it is on each of its rows. */
  #writeInner(plan: ReturnType<typeof innerGroups>[number], about: Member): void {
    const startRow = this.#nextRow;
    const { sheet } = this.#group;
    const part = expandGroup({ ...this.#group, plan, range: plan.range, within: about, startRow, nest: this.#nest });
    this.#coordinates.addAll(part.coordinates);
    this.#nextRow = part.nextRow;
    this.#innerMerges.push(...part.merges);
    for (let row = startRow; row < this.#nextRow; row++) {
      const index = sheet.latestRows[row] ?? -1;
      const sources = this.#sourcesOf(this.#rows.find((known) => known.index === index) ?? { index, cells: [] });
      sheet.write(row, index, sources, this.#records, about);
    }
  }

  /** Without any data the rows of the innermost groups stand once, and are empty. */
  #writeEmpty(groups: ReturnType<typeof innerGroups>): void {
    const { sheet, shift } = this.#group;
    const across = sheet.allAcross;
    const nobody = new Member(this.#root, 0);
    for (const plan of groups) {
      const inner = innerGroups(plan);
      if (inner.length > 0) {
        this.#writeEmpty(inner);
        continue;
      }
      const rows = this.#rows.filter(({ index }) => index >= plan.range.sr && index <= plan.range.er);
      const shown = rows.slice(rows.findIndex(repeats));
      const [top, down] = [shown[0]!.index, this.#nextRow - shown[0]!.index];
      for (const { sr, sc, er, ec } of this.#merges) {
        if (sr < top || er > plan.range.er) continue;
        this.#innerMerges.push({ sr: sr + down, sc: sc + shift, er: er + down, ec: ec + shift });
      }
      for (const { index, cells } of shown) {
        const columnOf = ({ col }: TemplateCell) => this.#places.place(col) + shift;
        const sources = cells.map((cell) => ({ cell, templateRow: index, across, col: columnOf(cell) }));
        sheet.write(this.#nextRow, index, sources, this.#records, nobody);
        this.#coordinates.add(index, this.#nextRow++);
      }
    }
  }
}
