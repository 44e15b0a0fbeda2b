import { h } from '../../../../widgets/base/h';
import { ROW_HEIGHT } from './renderer/geometry';

export interface TableColumn {
  key: string;
  name: string;
}

export type TableRow = Readonly<Record<string, unknown>>;

const textOf = (value: unknown): string => (value === undefined || value === null ? '' : String(value));

/** Letters that are as wide as they are high. */
const WIDE = /[\u2e80-\uffef]/g;
const FEWEST_LETTERS = 5;
const MOST_LETTERS = 24;
/** Free space beside a text, in letters. */
const MARGIN = 2;
/** The length of a column of dates, in letters. */
const DATE = 10 + MARGIN;
/** A column of long texts gives way to dates, down to this, in letters. */
const LEAST_LONG = 10;
/** About the width of a letter, in pixels. */
const LETTER = 7;

const lengthOf = (value: unknown): number => {
  const text = textOf(value);
  return text.length + (text.match(WIDE)?.length ?? 0);
};

/**
 * The share of each column of a table that is so many pixels wide, by its longest text. Header and rows have it without being
 * measured, also while they are hidden.
 */
export function sharesOf(columns: readonly TableColumn[], rows: readonly TableRow[], width: number): string[] {
  const wanted = columns.map(({ key, name }) => {
    const longest = rows.reduce((most, row) => Math.max(most, lengthOf(row[key])), lengthOf(name));
    return Math.min(MOST_LETTERS, Math.max(FEWEST_LETTERS, longest)) + MARGIN;
  });
  const sumOf = (lengths: readonly number[]) => lengths.reduce((sum, length) => sum + length, 0);
  // A name says enough with its beginning, a date doesn't.
  const spare = wanted.map((length) => (length > DATE ? length - LEAST_LONG : 0));
  const missing = Math.max(0, sumOf(wanted) - width / LETTER);
  const part = Math.min(1, missing / (sumOf(spare) || 1));
  const lengths = wanted.map((length, place) => length - spare[place]! * part);
  return lengths.map((length) => `${((length / sumOf(lengths)) * 100).toFixed(3)}%`);
}

/** The tasks of a plan as a table. Its rows are as high as those of the chart beside it, and only those in view exist. */
export class TaskTable {
  readonly el = h('div', 'gantt-table');
  readonly #header = h('div', 'header');
  readonly #body = h('div', 'body');
  readonly #table = h('table').attr({ cellspacing: 0, cellpadding: 0, border: 0 });
  readonly #widths = h('colgroup');
  readonly #shown = h('tbody');
  /** The rows that exist, by their places. */
  readonly #drawn = new Map<number, HTMLElement>();
  #columns: readonly TableColumn[] = [];
  #rows: readonly TableRow[] = [];

  constructor() {
    this.el.children(this.#header, this.#body.child(this.#table.children(this.#widths, this.#shown)));
  }

  update(columns: readonly TableColumn[], rows: readonly TableRow[], width: number): void {
    this.#columns = columns;
    this.#rows = rows;
    const shares = sharesOf(columns, rows, width);
    this.#body.css('height', `${rows.length * ROW_HEIGHT}px`);
    this.#drawn.clear();
    this.#shown.el.replaceChildren();
    this.#widths.el.replaceChildren(...shares.map((width) => h('col').css({ width }).el));
    this.#header.el.replaceChildren(
      ...columns.map(
        ({ name }, place) => h('div', 'column').css('width', shares[place]).attr('title', name).innerText(name).el,
      ),
    );
  }

  /** Draws some of the rows, and keeps those that are there. */
  show(first: number, end: number): void {
    for (const [place, row] of this.#drawn) {
      if (place >= first && place < end) continue;
      row.remove();
      this.#drawn.delete(place);
    }
    const { el } = this.#shown;
    for (let place = first; place < end; place++) {
      if (this.#drawn.has(place)) continue;
      const row = this.#rowOf(this.#rows[place]!, place).el;
      this.#drawn.set(place, row);
      el.insertBefore(row, el.children[place - first] ?? null);
    }
    this.#table.css('top', `${first * ROW_HEIGHT}px`);
  }

  #rowOf(row: TableRow, index: number) {
    const cells = this.#columns.map(({ key }) => {
      const text = textOf(row[key]);
      return h('td').child(h('div', 'cell').attr('title', text).innerText(text));
    });
    return h('tr', index % 2 ? 'even' : '')
      .attr('data-index', index)
      .children(...cells);
  }
}
