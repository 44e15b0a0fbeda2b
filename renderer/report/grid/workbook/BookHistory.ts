import { isEqual } from 'lodash';
import type { ReportV2Config } from '../../../contracts/reportTemplate';
import type { ReportSettings } from '../../../contracts/sheet';
import { MOST_STEPS } from '../model/changes';
import type { DataProxy } from '../model/DataProxy';
import type { Follower } from '../model/follow';

/** What a workbook has beside the cells of its sheets. */
export interface BookState {
  datas: readonly DataProxy[];
  names: readonly string[];
  report: ReportSettings;
  /** The template that they were opened from, which a designer stores again with all that it doesn't know. */
  template?: ReportV2Config | null;
  /** The sheet in front. */
  shown: DataProxy;
}

interface BookChange {
  before: BookState;
  after: BookState;
  /** Formulas that changed with it. */
  follower: Follower | undefined;
}

/** A sheet that has the change in its own steps, or one of the workbook itself. */
type Part = DataProxy | BookChange;

interface Step {
  /** The state of the workbook after it. */
  id: number;
  parts: Part[];
  /** Quick changes of the same settings are one step. */
  joins?: { field: string; until: number };
}

const JOIN_MS = 500;
const isBookChange = (part: Part): part is BookChange => 'after' in part;

const isSame = (one: BookState, other: BookState) =>
  one.datas.length === other.datas.length &&
  one.datas.every((data, place) => data === other.datas[place]) &&
  isEqual([one.names, one.report], [other.names, other.report]);

interface Book {
  datas: DataProxy[];
  readState(): BookState;
  restore(state: BookState): void;
  showData(data: DataProxy): void;
  /** There is another step, or one was undone or done again. */
  stepped(): void;
}

/** The steps of all sheets of a workbook, in the order in which they were made. */
export class BookHistory {
  private done: Step[] = [];
  private undone: Step[] = [];
  private open: Part[] | undefined;
  private lastId = 0;
  /** Before the first step that is kept. */
  private first = 0;

  constructor(private readonly book: Book) {}

  get canUndo(): boolean {
    return this.done.length > 0;
  }

  get canRedo(): boolean {
    return this.undone.length > 0;
  }

  /** Names the state of the workbook: the same one after a step that was undone. */
  get state(): number {
    return this.done.at(-1)?.id ?? this.first;
  }

  /** Whether a step is being made: what belongs to it can be brought back. */
  get isOpen(): boolean {
    return this.open !== undefined;
  }

  /** All that the action changes, on whichever sheets, is one step, or nothing where it fails. */
  run(action: () => void, field?: string): void {
    if (this.open) {
      action();
      return;
    }
    this.seal();
    const parts: Part[] = [];
    this.open = parts;
    try {
      action();
    } catch (error) {
      this.goThrough(parts.reverse(), 'before');
      throw error;
    } finally {
      this.open = undefined;
      this.seal();
    }
    if (parts.length > 0) this.keep(parts, field);
  }

  /** Changes the list of sheets, their names or the settings of the report. Formulas of all sheets follow. */
  change(action: () => void, follower?: Follower, field?: string): void {
    this.run(() => {
      const before = this.book.readState();
      action();
      const after = this.book.readState();
      if (isSame(before, after)) return;
      this.open!.push({ before, after, follower });
      if (follower) for (const data of after.datas) data.changes.follow(follower);
    }, field);
  }

  /** A sheet has another step. */
  add(data: DataProxy, isNew: boolean): void {
    if (this.open) {
      if (isNew) this.open.push(data);
      return;
    }
    this.seal(data);
    if (isNew) {
      this.keep([data]);
      return;
    }
    this.forget(this.undone.splice(0), 'after');
    this.done.at(-1)!.id = ++this.lastId;
    this.book.stepped();
  }

  private keep(parts: Part[], field?: string): void {
    this.forget(this.undone.splice(0), 'after');
    const last = this.done.at(-1);
    const now = performance.now();
    const isJoined = field !== undefined && last?.joins?.field === field && now < last.joins.until;
    const step = isJoined ? last : { id: 0, parts: [] as Part[] };
    step.parts.push(...parts);
    step.id = ++this.lastId;
    if (field !== undefined) Object.assign(step, { joins: { field, until: now + JOIN_MS } });
    if (!isJoined) this.done.push(step);
    const gone = this.done.splice(0, this.done.length - MOST_STEPS);
    this.first = gone.at(-1)?.id ?? this.first;
    this.forget(gone, 'before');
    this.book.stepped();
  }

  /** Nothing goes on with an earlier step of its sheet once something else was done. */
  private seal(except?: DataProxy): void {
    for (const data of this.book.datas) if (data !== except) data.changes.seal();
  }

  undo(): boolean {
    return this.go(this.done, this.undone, 'before');
  }

  redo(): boolean {
    return this.go(this.undone, this.done, 'after');
  }

  private go(from: Step[], to: Step[], side: 'before' | 'after'): boolean {
    for (let step = from.pop(); step; step = from.pop()) {
      const parts = this.goThrough([...step.parts].reverse(), side);
      // A sheet that was loaded anew has forgotten its steps.
      if (parts.length === 0) continue;
      to.push({ id: step.id, parts });
      this.book.stepped();
      return true;
    }
    return false;
  }

  /** Returns the way back, in the order in which its parts are done now. */
  private goThrough(parts: readonly Part[], side: 'before' | 'after'): Part[] {
    return parts.flatMap((part) => {
      if (!isBookChange(part)) {
        const hasGone = side === 'before' ? part.undo() : part.redo();
        if (hasGone) this.book.showData(part);
        return hasGone ? part : [];
      }
      const { before, after, follower } = part;
      this.book.restore(part[side]);
      const back = follower?.back;
      if (back) {
        for (const data of before.datas) if (after.datas.includes(data)) data.changes.follow(back);
      }
      this.book.showData(part[side].shown);
      return { before, after, follower: back };
    });
  }

  /** Ends the sheets that no step brings back any more. */
  private forget(steps: readonly Step[], side: 'before' | 'after'): void {
    for (const part of steps.flatMap((step) => step.parts)) {
      if (!isBookChange(part)) continue;
      const kept = part[side === 'before' ? 'after' : 'before'].datas;
      for (const data of part[side].datas) if (!kept.includes(data)) data.destroy();
    }
  }

  clear(): void {
    this.forget(this.done.splice(0), 'before');
    this.forget(this.undone.splice(0), 'after');
    this.first = ++this.lastId;
  }
}
