/** What differs between the formula languages of reports. All patterns are sticky: they match where the reader stands. */
export interface Dialect {
  number: RegExp;
  /** The characters that open and close a text. */
  quotes: string;
  /** Two quotes within a text stand for one. */
  doubledQuotes?: boolean;
  /** A backslash takes the next character as it is. */
  backslash?: boolean;
  names: RegExp;
  /** "{1,2;3,4}" */
  arrays?: boolean;
  references?: {
    /** Characters before an address that change what it means. */
    marks: string;
    /** A sheet before an address, with its "!". */
    sheets?: RegExp;
    /** Brackets and braces behind an address choose among its cells. */
    qualifiers?: boolean;
  };
  /** The higher the level, the tighter an operator binds. */
  binary: Readonly<Record<string, readonly [level: number, toTheRight?: boolean]>>;
  prefix: readonly string[];
  postfix?: readonly string[];
  /** "--1" is 1: a run of signs is one. */
  foldSigns?: boolean;
}

const SHEET = String.raw`(?:'(?:[^']|'')+'|[\p{L}_][\p{L}\p{N}_.]*)`;
/** The sheet before an address, or the first and the last of several: "Sales!", "'My sheet'!", "Jan:Mar!". */
const SHEET_PREFIX = `${SHEET}(?::${SHEET})?!`;

/** Cells of reports, in templates and in finished sheets. */
export const REPORT: Dialect = {
  number: /(?:\d[\d.]*|\.\d[\d.]*)(?:e[+-]?\d+(?![\w.]))?/iy,
  quotes: '"',
  doubledQuotes: true,
  names: /\$?[\p{L}_][\p{L}\p{N}_.]*/uy,
  arrays: true,
  references: { marks: '$&', sheets: new RegExp(SHEET_PREFIX, 'uy'), qualifiers: true },
  binary: {
    '=': [1],
    '<>': [1],
    '<=': [1],
    '>=': [1],
    '<': [1],
    '>': [1],
    '&': [2],
    '+': [3],
    '-': [3],
    '*': [4],
    '/': [4],
    '^': [5, true],
  },
  prefix: ['+', '-'],
  postfix: ['%'],
};

/** Cells of the older tables: no other sheets, and texts in either kind of quotes. */
export const LEGACY: Dialect = {
  number: /\d+\.?\d*|\.\d+/y,
  quotes: `'"`,
  backslash: true,
  names: /[a-z]+/iy,
  references: { marks: '' },
  binary: {
    '=': [1],
    '!=': [1],
    '<=': [2],
    '>=': [2],
    '<': [2],
    '>': [2],
    '+': [3],
    '-': [3],
    '*': [4],
    '/': [4],
  },
  prefix: ['+', '-'],
  foldSigns: true,
};
