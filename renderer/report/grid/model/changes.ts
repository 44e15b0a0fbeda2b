import { isEqual, mapValues } from 'lodash';
import type { ColumnRecord, RowRecord, SheetCell } from '../../../contracts/sheet';
import { isSameName, type Relocation } from '../../../kernel/cells/references';
import type { Draft } from '../store/Draft';
import { LineState } from '../store/LineState';
import type { LineChange, LinesOf } from '../store/Lines';
import type { DataProxy } from './DataProxy';
import { KEPT_FIELDS } from './fields';
import { Follower, type Move, relocateCell } from './follow';

export const MOST_STEPS = 100;

/** A member of the sheet that a change may replace. */
type Place = [holder: object, key: string];

interface ValueChange {
  place: number;
  before: unknown;
  after: unknown;
}

interface Step {
  /** Only what the change left different. */
  rows?: LineChange<RowRecord>;
  cols?: LineChange<ColumnRecord>;
  values: ValueChange[];
  /** Formulas of other sheets follow them. In the order in which they are undone, and after that redone. */
  moves: FollowedMove[];
  /** "The same field of the same cell" goes on with the step before it. */
  field: string | undefined;
  /** How many followers the sheet had then. */
  position: { before: number; after: number };
}

interface FollowedMove {
  move: Move;
  follower: Follower;
  /** Whether any formula elsewhere has changed with it. */
  isFollowed: boolean;
}

interface OpenChange {
  rows: LineState<RowRecord>;
  cols: LineState<ColumnRecord>;
  values: unknown[];
  position: number;
  field: string | undefined;
  moves: Move[];
  isLoose: boolean;
}

/**
 * Changes of a sheet, and the way back. The records of a sheet are replaced and never changed, so a step only keeps
 * those that were there before, however large the sheet is.
 */
export class Changes {
  private readonly places: Place[];
  private open: OpenChange | undefined;
  private done: Step[] = [];
  private undone: Step[] = [];
  /** What the sheet's formulas followed so far. Older steps have to follow it too, when they come back. */
  private followers: Follower[] = [];

  constructor(
    private readonly data: DataProxy,
    private readonly draft: Draft,
  ) {
    this.places = [[data.rows, 'bands'], [data.merges, 'names'], ...KEPT_FIELDS.map((field): Place => [data, field])];
  }

  get canUndo(): boolean {
    return this.done.length > 0;
  }

  get canRedo(): boolean {
    return this.undone.length > 0;
  }

  /** Whether the last step changed what cells hold, and not only how the sheet is folded or laid out. */
  get hasWritten(): boolean {
    const { before, after } = this.done.at(-1)?.rows ?? {};
    if (before instanceof LineState || after instanceof LineState) return true;
    return [...(after ?? [])].some(([index, row]) => !isEqual(contentOf(row), contentOf(before?.get(index))));
  }

  clear(): void {
    this.finishLoose();
    this.done = [];
    this.undone = [];
    this.followers = [];
  }

  /** What is handed out now stays as it is, also when the change goes on. */
  share(): void {
    if (this.open?.isLoose) this.finishLoose();
    else if (this.open) this.draft.open();
  }

  /** All that the action changes is one step, or nothing where it fails. An action inside another one belongs to it. */
  run(action: () => void, field?: string): void {
    if (this.open && !this.open.isLoose) {
      action();
      return;
    }
    this.finishLoose();
    const { rows, cols, values } = this.begin(field, false);
    try {
      action();
    } catch (error) {
      this.open = undefined;
      this.draft.close();
      this.data.rows.state = rows;
      this.data.cols.state = cols;
      for (const [place, value] of values.entries()) this.write(place, value);
      throw error;
    }
    this.finish();
  }

  /** What a record brings is no step, unless it is loaded inside a change. */
  load(action: () => void): void {
    if (this.open && !this.open.isLoose) {
      action();
      return;
    }
    this.clear();
    action();
    this.data.invalidateFormulaCache();
  }

  /** A list to write to, for as long as the change lasts. */
  own<Entry>(list: Entry[]): Entry[] {
    return this.draft.owns(list) ? list : this.draft.adopt([...list]);
  }

  /** The next change begins a step of its own, also in the same field. */
  seal(): void {
    const last = this.done.at(-1);
    if (last) last.field = undefined;
  }

  /** Cells went elsewhere: the formulas and warnings that name them follow, in every sheet of the workbook. */
  move(move: Move): void {
    const { name } = this.data;
    const isHere = (sheet: string | undefined) => sheet === undefined || isSameName(sheet, name);
    this.rewrite((cell) => relocateCell(cell, move.there, isHere));
    this.open?.moves.push(move);
  }

  /** Puts other cells in the place of those that name cells, as a part of the change. */
  rewrite(rewrite: (cell: SheetCell) => SheetCell): void {
    const { rows, cols } = this.data;
    const state = rows.withCells(rows.state, cols.len, rewrite);
    if (state !== rows.state) rows.state = this.draft.adopt(state);
  }

  /**
   * Cells change with something outside the sheet. That is no step here, but the older steps follow as well. Tells
   * whether any cell did change.
   */
  follow(follower: Follower): boolean {
    this.finishLoose();
    if (this.canUndo || this.canRedo || this.open) this.followers.push(follower);
    const { rows, cols } = this.data;
    const state = rows.withCells(rows.state, cols.len, follower.follow);
    if (state === rows.state) return false;
    rows.state = state;
    this.data.changed();
    return true;
  }

  undo(): boolean {
    return this.go(this.done, this.undone, 'before');
  }

  redo(): boolean {
    return this.go(this.undone, this.done, 'after');
  }

  private go(from: Step[], to: Step[], side: 'before' | 'after'): boolean {
    this.finishLoose();
    const step = from.pop();
    if (!step) return false;
    if (step.rows) this.data.rows.restore(this.upToDate(step.rows[side], step.position[side]));
    if (step.cols) this.data.cols.restore(step.cols[side]);
    for (const value of step.values) this.write(value.place, value[side]);
    const moves = step.moves.map(({ move, follower }) => this.tellOthers(move, follower.back));
    to.push({ ...step, moves: moves.reverse() });
    this.data.changed();
    return true;
  }

  private upToDate(lines: LinesOf<RowRecord>, position: number): LinesOf<RowRecord> {
    const missed = this.followers.slice(position);
    if (missed.length === 0) return lines;
    const { rows, cols } = this.data;
    const followed = (state: LineState<RowRecord>) =>
      missed.reduce((former, { follow }) => rows.withCells(former, cols.len, follow), state);
    if (lines instanceof LineState) return followed(lines);
    const indexes = [...lines.keys()];
    const state = followed(new LineState(indexes.length, [...lines.values()], false));
    return new Map(indexes.map((index, place) => [index, state.lines[place]]));
  }

  private followerOf({ there, back }: Move): Follower {
    const isHere = (sheet: string | undefined) => sheet !== undefined && isSameName(sheet, this.data.name);
    const moved = (relocate: Relocation) => (cell: SheetCell) => relocateCell(cell, relocate, isHere);
    return new Follower(moved(there), undefined, moved(back));
  }

  private tellOthers(move: Move, follower = this.followerOf(move)): FollowedMove {
    const others = this.data.spreadsheet?.datas.filter((other) => other !== this.data) ?? [];
    return { move, follower, isFollowed: others.filter((other) => other.changes.follow(follower)).length > 0 };
  }

  private begin(field: string | undefined, isLoose: boolean): OpenChange {
    const { rows, cols } = this.data;
    const position = this.followers.length;
    this.open = { rows: rows.state, cols: cols.state, values: this.read(), position, field, moves: [], isLoose };
    this.draft.open();
    rows.beginChange();
    cols.beginChange();
    return this.open;
  }

  /** Whoever writes outside a change gets one that ends with the current task. */
  openLoose(): void {
    this.begin(undefined, true);
    queueMicrotask(() => this.finishLoose());
  }

  private finishLoose(): void {
    if (this.open?.isLoose) this.finish();
  }

  private finish(): void {
    const { field, moves, ...before } = this.open!;
    this.open = undefined;
    this.draft.close();
    const rows = this.data.rows.endChange(before.rows);
    const cols = this.data.cols.endChange(before.cols);
    const values = this.read().flatMap((after, place) => {
      const value = before.values[place];
      // A step that nobody sees would make undo look broken.
      return after === value || isEqual(after, value) ? [] : [{ place, before: value, after }];
    });
    const followed = moves.map((move) => this.tellOthers(move)).reverse();
    if (!rows && !cols && values.length === 0 && !followed.some(({ isFollowed }) => isFollowed)) return;
    const position = { before: before.position, after: this.followers.length };
    this.keep({ rows, cols, values, moves: followed, field, position });
    this.data.changed();
  }

  private keep(step: Step): void {
    this.undone = [];
    const last = this.done.at(-1);
    const isSameField = last && step.field !== undefined && last.field === step.field;
    const isJoined = isSameField && last.position.after === step.position.after && goOn(last, step);
    if (!isJoined) this.done.push(step);
    if (this.done.length > MOST_STEPS) this.done.shift();
    this.data.stepped(!isJoined);
  }

  private read(): unknown[] {
    return this.places.map(([holder, key]) => Reflect.get(holder, key));
  }

  private write(place: number, value: unknown): void {
    const [holder, key] = this.places[place]!;
    Reflect.set(holder, key, value);
  }
}

const contentOf = (row: RowRecord | undefined) => mapValues(row?.cells, ({ tree: _, ...content }) => content);

/** Takes what a later step changed into the first one, unless rows or columns came, went or moved. */
function goOn(first: Step, later: Step): boolean {
  const isPlain = ({ rows, cols, moves }: Step) => !cols && moves.length === 0 && !(rows?.before instanceof LineState);
  if (!isPlain(first) || !isPlain(later)) return false;
  if (later.rows) {
    const [before, after] = [linesOf(first, 'before'), linesOf(first, 'after')];
    first.rows = {
      before: new Map([...linesOf(later, 'before'), ...before]),
      after: new Map([...after, ...linesOf(later, 'after')]),
    };
  }
  for (const value of later.values) {
    const known = first.values.find(({ place }) => place === value.place);
    if (known) known.after = value.after;
    else first.values.push(value);
  }
  return true;
}

const linesOf = ({ rows }: Step, side: 'before' | 'after') =>
  (rows?.[side] ?? new Map()) as ReadonlyMap<number, RowRecord | undefined>;
