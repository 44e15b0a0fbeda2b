/** The stored form: what is known of single lines by their index, and how many there are. */
export interface LineRecords<Line> {
  len: number;
  [index: number]: Line;
}

const SHORT = 1000;
const SAMPLES = 64;

/** Whether only few lines of a long sheet are stored; a look at some of them tells. */
function hasFew(record: LineRecords<unknown>): boolean {
  if (record.len <= SHORT) return false;
  let found = 0;
  for (let sample = 0; sample < SAMPLES; sample++) {
    if (record[Math.floor((sample * record.len) / SAMPLES)] !== undefined) found++;
  }
  return found < SAMPLES / 8;
}

/**
 * The lines of a sheet at one moment. A change puts another state in its place, which shares all lines that stay: a list
 * of 100,000 is copied in half a millisecond, a record of as many takes fifty times as long.
 */
export class LineState<Line> {
  private record: LineRecords<Line> | undefined;

  constructor(
    readonly len: number,
    readonly lines: (Line | undefined)[] = [],
    /** Few lines of a very long sheet are stored. */
    readonly isSparse = len > SHORT,
  ) {}

  static of<Line>(record: LineRecords<Line>): LineState<Line> {
    const lines: (Line | undefined)[] = [];
    const isSparse = hasFew(record);
    if (isSparse) for (const key in record) if (key !== 'len') lines[Number(key)] = record[Number(key)];
    if (!isSparse) for (let index = 0; index < record.len; index++) lines.push(record[index]);
    const state = new LineState(record.len, lines, isSparse);
    state.record = record;
    return state;
  }

  /** The stored form; that of a sheet as it was loaded is the record that it came from. */
  get stored(): LineRecords<Line> {
    if (!this.record) {
      const record: LineRecords<Line> = { len: this.len };
      this.each((index, line) => {
        record[index] = line;
      });
      this.record = record;
    }
    return this.record;
  }

  each(visit: (index: number, line: Line) => void): void {
    const { lines } = this;
    if (this.isSparse) {
      for (const key in lines) if (lines[key]) visit(Number(key), lines[key]);
      return;
    }
    for (let index = 0; index < lines.length; index++) {
      const line = lines[index];
      if (line !== undefined) visit(index, line);
    }
  }

  /** A state whose list may be written to until somebody else has it. */
  copy(len = this.len): LineState<Line> {
    if (!this.isSparse) return new LineState(len, this.lines.slice(), false);
    const lines: (Line | undefined)[] = [];
    this.each((index, line) => {
      lines[index] = line;
    });
    return new LineState(len, lines, true);
  }

  /** Makes room from `index` on, or takes lines out from there on where `count` is negative. */
  spliced(index: number, count: number): LineState<Line> {
    const len = Math.max(1, this.len + count);
    const lines: (Line | undefined)[] = [];
    if (this.isSparse || index >= this.lines.length) {
      this.each((place, line) => {
        if (place < index) lines[place] = line;
        else if (place + Math.min(count, 0) >= index) lines[place + count] = line;
      });
      return new LineState(len, lines, this.isSparse);
    }
    const room = new Array<undefined>(Math.max(count, 0)).fill(undefined);
    return new LineState(
      len,
      this.lines.slice(0, index).concat(room, this.lines.slice(index - Math.min(count, 0))),
      false,
    );
  }
}
