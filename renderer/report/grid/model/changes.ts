import { isEqual } from 'lodash';
import type { Draft } from '../store/Draft';
import type { DataProxy } from './DataProxy';
import { KEPT_FIELDS } from './fields';
import { Follower, type Move, relocateCell } from './follow';

const MOST_STEPS = 100;

/** Where a part of the sheet's state stands. */
type Place = [holder: object, key: string];

interface Step {
  /** Only what the change left different. */
  values: { place: number; before: unknown; after: unknown }[];
  /** "The same field of the same cell" goes on with the step before it. */
  field: string | undefined;
  /** Formulas of other sheets follow them. */
  moves: { move: Move; follower: Follower }[];
  /** How many followers the sheet had, when the values were taken. */
  position: number;
}

interface OpenChange {
  before: unknown[];
  field: string | undefined;
  moves: Move[];
  isLoose: boolean;
}

/**
 * Changes of a sheet, and the way back. The records of a sheet are replaced and never changed, so a step only keeps
 * what was there before, however large the sheet is.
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
    const { rows, cols, merges } = data;
    this.places = [
      [rows, 'state'],
      [rows, 'bands'],
      [cols, 'state'],
      [merges, 'names'],
    ];
    this.places.push(...KEPT_FIELDS.map((field): Place => [data, field]));
  }

  get canUndo(): boolean {
    return this.done.length > 0;
  }

  get canRedo(): boolean {
    return this.undone.length > 0;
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

  /** All that the action changes is one step. An action inside another one belongs to it. */
  run(action: () => void, field?: string): void {
    if (this.open && !this.open.isLoose) {
      action();
      return;
    }
    this.finishLoose();
    const { before } = this.begin(field, false);
    try {
      action();
    } catch (error) {
      this.draft.close();
      this.open = undefined;
      this.write(before);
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
    const { rows, cols, name } = this.data;
    const isHere = (sheet: string | undefined) => sheet === undefined || isSameName(sheet, name);
    const state = rows.withCells(rows.state, cols.len, (cell) => relocateCell(cell, move.there, isHere));
    if (state !== rows.state) rows.state = this.draft.adopt(state);
    this.open?.moves.push(move);
  }

  /**
   * Cells change with something outside the sheet. That is no step here, but the older steps follow as well. Tells
   * whether any cell did change.
   */
  follow(follower: Follower): boolean {
    this.finishLoose();
    this.followers.push(follower);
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
    for (const value of step.values) {
      const [holder, key] = this.places[value.place]!;
      Reflect.set(holder, key, value.place === 0 ? this.upToDate(value[side], step.position) : value[side]);
    }
    // The way back has followers of its own, which know what the others replaced.
    const moves = step.moves.map(({ move, follower }) => ({
      move,
      ...this.tellOthers(side === 'before' ? move.back : move.there, follower),
    }));
    to.push({ ...step, moves: moves.reverse() });
    this.data.changed();
    return true;
  }

  private upToDate(state: unknown, position: number): DataProxy['rows']['state'] {
    const { rows, cols } = this.data;
    return this.followers
      .slice(position)
      .reduce((former, { follow }) => rows.withCells(former, cols.len, follow), state as typeof rows.state);
  }

  private tellOthers(relocate: Move['there'], undone?: Follower): { follower: Follower; isFollowed: boolean } {
    const { name, spreadsheet } = this.data;
    const isHere = (sheet: string | undefined) => sheet !== undefined && isSameName(sheet, name);
    const follower = new Follower((cell) => relocateCell(cell, relocate, isHere), undone);
    const others = spreadsheet?.datas.filter((other) => other !== this.data) ?? [];
    return { follower, isFollowed: others.filter((other) => other.changes.follow(follower)).length > 0 };
  }

  private begin(field: string | undefined, isLoose: boolean): OpenChange {
    this.open = { before: this.read(), field, moves: [], isLoose };
    this.draft.open();
    this.data.rows.beginChange();
    this.data.cols.beginChange();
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
    const { before, field, moves } = this.open!;
    this.open = undefined;
    this.draft.close();
    const { rows, cols } = this.data;
    rows.endChange(before[0] as typeof rows.state);
    cols.endChange(before[2] as typeof cols.state);
    const values = this.read().flatMap((after, place) => {
      if (after === before[place]) return [];
      // A step that nobody sees would make undo look broken.
      if (!isLarge(place) && isEqual(after, before[place])) return [];
      return [{ place, before: before[place], after }];
    });
    // In the order in which they are undone.
    const followed = moves.map((move) => ({ move, ...this.tellOthers(move.there) })).reverse();
    if (values.length === 0 && !followed.some(({ isFollowed }) => isFollowed)) return;
    this.keep({ values, field, moves: followed, position: this.followers.length });
    this.data.changed();
  }

  private keep(step: Step): void {
    this.undone = [];
    const last = this.done.at(-1);
    if (last && step.field !== undefined && last.field === step.field && last.position === step.position) {
      last.values = joined(last.values, step.values);
      return;
    }
    this.done.push(step);
    if (this.done.length > MOST_STEPS) this.done.shift();
  }

  private read(): unknown[] {
    return this.places.map(([holder, key]) => Reflect.get(holder, key));
  }

  private write(values: readonly unknown[]): void {
    for (const [place, [holder, key]] of this.places.entries()) Reflect.set(holder, key, values[place]);
  }
}

/** The stores compare their lines themselves. */
const isLarge = (place: number) => place === 0 || place === 2;

function joined(first: Step['values'], then: Step['values']): Step['values'] {
  const values = first.map((value) => {
    const later = then.find(({ place }) => place === value.place);
    return later ? { ...value, after: later.after } : value;
  });
  return [...values, ...then.filter(({ place }) => !first.some((value) => value.place === place))];
}

const isSameName = (one: string, other: string) => one.toLowerCase() === other.toLowerCase();
