import { isEqual } from 'lodash';
import { type StructureChange, shiftRun } from '../../../kernel/cells/shift';
import type { Axis } from '../contracts';
import { overlay, type Run, RunAxis } from './Axis';
import { Draft } from './Draft';

/** The stored form: what is known of single lines by their index, and how many there are. */
export interface LineRecords<Line> {
  len: number;
  [index: number]: Line;
}

/** What rows and columns have in common: sizes, hiding, coming and going. */
export abstract class Lines<Line extends { hide?: boolean }> {
  private stored: LineRecords<Line>;
  private readonly runs = new RunAxis(() => this.layout());
  /** Positions and sizes. Who draws may keep it: it stays the same object. */
  readonly axis: Axis = this.runs;
  private except: ReadonlySet<number> = new Set();
  /** The lines that the change under way wrote to, as they were before; nothing once lines have moved. */
  private former: Map<number, Line | undefined> | undefined;

  constructor(
    len: number,
    protected readonly draft: Draft = new Draft(),
  ) {
    this.stored = { len };
  }

  /** Shared with whoever was handed it: a change puts another one in its place. */
  get records(): LineRecords<Line> {
    return this.stored;
  }

  set records(records: LineRecords<Line>) {
    this.stored = records;
    this.former = undefined;
    this.resized();
  }

  get len(): number {
    return this.stored.len;
  }

  /** Lines that a filter leaves out take no room. */
  get exceptSet(): ReadonlySet<number> {
    return this.except;
  }

  set exceptSet(except: ReadonlySet<number>) {
    this.except = except;
    this.resized();
  }

  protected abstract copyOf(line: Line | undefined, index: number): Line;
  /** The size that a line sets for itself; nothing leaves it to `baseRuns`. */
  protected abstract ownSize(line: Line, index: number): number | undefined;
  protected abstract baseRuns(): Run[];

  protected resized(): void {
    this.runs.invalidate();
  }

  /** Visits the stored lines in order. */
  protected eachStored(visit: (index: number, line: Line) => void, records = this.stored): void {
    for (let index = 0; index < records.len; index++) {
      const line = records[index];
      if (line !== undefined) visit(index, line);
    }
  }

  private layout(): Run[] {
    const own: Run[] = [];
    this.eachStored((index, line) => {
      const size = this.ownSize(line, index);
      if (size !== undefined) append(own, index, size);
    });
    const left: Run[] = [];
    for (const index of [...this.except].sort((one, other) => one - other)) append(left, index, 0);
    return overlay(overlay(this.baseRuns(), own), left);
  }

  /** The record of a line to write to, for as long as the change lasts. */
  getOrNew(index: number): Line {
    const line = this.stored[index];
    if (line && this.draft.owns(line)) return line;
    const own = this.draft.adopt(this.copyOf(line, index));
    if (!this.draft.owns(this.stored)) this.stored = this.draft.adopt({ ...this.stored });
    if (this.former && !this.former.has(index)) this.former.set(index, line);
    this.stored[index] = own;
    return own;
  }

  /** Lines behind the last one. */
  grow(len: number): void {
    if (len > this.len) this.records = this.draft.adopt({ ...this.stored, len });
  }

  isHide(index: number): boolean {
    return Boolean(this.stored[index]?.hide);
  }

  setHide(first: number, hide: boolean, last = first): void {
    for (let index = first; index <= last; index++) {
      if (this.isHide(index) !== hide) this.getOrNew(index).hide = hide;
    }
    this.resized();
  }

  /** Makes room for new lines, or takes lines out with all that is in them. */
  restructure(change: StructureChange): void {
    const grown = change.type === 'ir' || change.type === 'ic' ? change.n : -change.n;
    // A sheet without any line could never be written to again.
    const moved: LineRecords<Line> = { len: Math.max(1, this.len + grown) };
    this.eachStored((index, line) => {
      const place = shiftRun(index, index, change);
      if (place) moved[place[0]] = line;
    });
    this.records = this.draft.adopt(moved);
  }

  /** Called with each change, so that `endChange` can tell whether it left anything different. */
  beginChange(): void {
    this.former = new Map();
  }

  endChange(before: LineRecords<Line>): void {
    const { former } = this;
    this.former = undefined;
    if (this.stored === before) return;
    if (!former) {
      if (this.len === before.len && isEqual(this.stored, before)) this.stored = before;
      return;
    }
    const sizeOf = (line: Line | undefined, index: number) => line && this.ownSize(line, index);
    let isSame = true;
    let isResized = false;
    for (const [index, line] of former) {
      const now = this.stored[index]!;
      isSame &&= this.isSame(line, now);
      isResized ||= sizeOf(line, index) !== sizeOf(now, index);
    }
    if (isSame) this.stored = before;
    if (isResized) this.resized();
  }

  protected isSame(before: Line | undefined, now: Line): boolean {
    return isEqual(before, now);
  }
}

/** Neighbours of one size become one run. */
export function append(runs: Run[], index: number, size: number): void {
  const last = runs.at(-1);
  if (last && last.end === index && last.size === size) last.end++;
  else runs.push({ first: index, end: index + 1, size });
}
