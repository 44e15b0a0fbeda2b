import { isEqual } from 'lodash';
import type { StructureChange } from '../../../kernel/cells/shift';
import type { Axis } from '../contracts';
import { overlay, type Run, RunAxis } from './Axis';
import { Draft } from './Draft';
import { type LineRecords, LineState } from './LineState';

export type LinesOf<Line> = LineState<Line> | ReadonlyMap<number, Line | undefined>;

/** A step back and forth. Where only some lines changed it holds these alone, however many there are. */
export interface LineChange<Line> {
  before: LinesOf<Line>;
  after: LinesOf<Line>;
}

/** What rows and columns have in common: sizes, hiding, coming and going. */
export abstract class Lines<Line extends { hide?: boolean }> {
  private current: LineState<Line>;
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
    this.current = new LineState(len);
  }

  /** Shared with whoever was handed it: a change puts another one in its place. */
  get state(): LineState<Line> {
    return this.current;
  }

  set state(state: LineState<Line>) {
    this.current = state;
    this.former = undefined;
    this.resized();
  }

  get len(): number {
    return this.current.len;
  }

  getData(): LineRecords<Line> {
    return this.current.stored;
  }

  setData(records: LineRecords<Line>): void {
    this.state = LineState.of(records);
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

  /** The record of a line; nothing where all is as in every other line. */
  protected line(index: number): Line | undefined {
    return this.current.lines[index];
  }

  private layout(): Run[] {
    const own: Run[] = [];
    this.current.each((index, line) => {
      const size = this.ownSize(line, index);
      if (size !== undefined) append(own, index, size);
    });
    const left: Run[] = [];
    for (const index of [...this.except].sort((one, other) => one - other)) append(left, index, 0);
    return overlay(overlay(this.baseRuns(), own), left);
  }

  /** The record of a line to write to, for as long as the change lasts. */
  getOrNew(index: number): Line {
    const line = this.line(index);
    if (line && this.draft.owns(line)) return line;
    const own = this.draft.adopt(this.copyOf(line, index));
    if (!this.draft.owns(this.current)) this.current = this.draft.adopt(this.current.copy());
    if (this.former && !this.former.has(index)) this.former.set(index, line);
    this.current.lines[index] = own;
    return own;
  }

  /** Adds lines behind the last one. */
  grow(len: number): void {
    if (len > this.len) this.state = this.draft.adopt(this.current.copy(len));
  }

  isHide(index: number): boolean {
    return Boolean(this.line(index)?.hide);
  }

  setHide(first: number, hide: boolean, last = first): void {
    for (let index = first; index <= last; index++) {
      if (this.isHide(index) !== hide) this.getOrNew(index).hide = hide;
    }
    this.resized();
  }

  /** Makes room for new lines, or takes lines out with all that is in them. */
  restructure({ type, index, n }: StructureChange): void {
    const isComing = type === 'ir' || type === 'ic';
    this.state = this.draft.adopt(isComing ? this.state.spliced(index, n) : this.state.spliced(index - n + 1, -n));
  }

  /** Called with each change, so that `endChange` can tell whether it left anything different. */
  beginChange(): void {
    this.former = new Map();
  }

  /** What the change left different: single lines, or all of them where lines came or went. */
  endChange(before: LineState<Line>): LineChange<Line> | undefined {
    const { former, current } = this;
    this.former = undefined;
    if (current === before) return undefined;
    if (!former) {
      if (current.len !== before.len || !isEqual(current.lines, before.lines)) return { before, after: current };
      this.current = before;
      return undefined;
    }
    const changed = [...former].filter(([index, line]) => {
      if (!this.isSame(line, current.lines[index])) return true;
      // No step would know of the other record.
      current.lines[index] = line;
      return false;
    });
    if (changed.length === 0) this.current = before;
    if (changed.some(([index, line]) => this.isResized(index, line, current.lines[index]))) this.resized();
    if (changed.length === 0) return undefined;
    return { before: new Map(changed), after: new Map(changed.map(([index]) => [index, current.lines[index]])) };
  }

  private isResized(index: number, before: Line | undefined, now: Line | undefined): boolean {
    return (before && this.ownSize(before, index)) !== (now && this.ownSize(now, index));
  }

  /** Puts lines back as they were, or forth again. */
  restore(lines: LinesOf<Line>): void {
    if (lines instanceof LineState) {
      this.state = lines;
      return;
    }
    const changed = [...lines].some(([index, line]) => this.isResized(index, this.line(index), line));
    this.current = this.current.copy();
    for (const [index, line] of lines) this.current.lines[index] = line;
    if (changed) this.resized();
  }

  protected isSame(before: Line | undefined, now: Line | undefined): boolean {
    return isEqual(before, now);
  }
}

/** Neighbours of one size become one run. */
export function append(runs: Run[], index: number, size: number): void {
  const last = runs.at(-1);
  if (last && last.end === index && last.size === size) last.end++;
  else runs.push({ first: index, end: index + 1, size });
}
