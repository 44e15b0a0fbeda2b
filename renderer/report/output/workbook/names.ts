/*
 * Rewrites formulas of a workbook file so that they speak of cells instead of defined names and
 * parts of tables. readNames collects both from the XML of the file, following the links from
 * workbook to sheets to tables; FormulaReader replaces them piece by piece, going down into the
 * definitions it meets. filledFormula works on the text alone and moves relative addresses, which
 * has to happen before names are replaced, since the cells put in for a table must not move along.
 */
import { cellName, columnName, parseRange, rangeName } from '../../../kernel/cells/addresses';
import { isSameName, moveReferences, quoteSheetName } from '../../../kernel/cells/references';

/** What formulas of a workbook file may name instead of cells. */
export interface FileNames {
  defined: { name: string; text: string; sheet?: string }[];
  tables: FileTable[];
}

interface FileTable {
  name: string;
  sheet: string;
  range: string;
  columns: string[];
  /** How many of its rows stand above and below its data. */
  heads: number;
  totals: number;
}

export const elementsOf = (text: string | undefined, tag: string): Element[] =>
  text ? [...new DOMParser().parseFromString(text, 'text/xml').getElementsByTagNameNS('*', tag)] : [];

/** "../tables/table1.xml" from "xl/worksheets/sheet1.xml" is "xl/tables/table1.xml". */
const pathFrom = (path: string, target: string) => new URL(target, `file:///${path}`).pathname.slice(1);

/** The parts of a workbook that `readNames` wants. */
export const hasNames = (path: string): boolean =>
  /^xl\/(?:workbook\.xml|_rels\/|worksheets\/_rels\/|tables\/)/.test(path);

export function readNames(parts: ReadonlyMap<string, string>): FileNames {
  const linksOf = (path: string) =>
    elementsOf(parts.get(path.replace(/[^/]+$/, '_rels/$&.rels')), 'Relationship').map((link) => ({
      id: link.getAttribute('Id'),
      isTable: /\/table$/.test(link.getAttribute('Type') ?? ''),
      path: pathFrom(path, link.getAttribute('Target') ?? ''),
    }));
  const book = 'xl/workbook.xml';
  const links = linksOf(book);
  // The order has to stay that of the workbook, because localSheetId counts positions in this
  // list. A name without it looks up -1 and so belongs to no sheet.
  const sheets = elementsOf(parts.get(book), 'sheet').map((sheet) => ({
    name: sheet.getAttribute('name') ?? '',
    path: links.find(({ id }) =>
      [...sheet.attributes].some(({ localName, value }) => localName === 'id' && value === id),
    )?.path,
  }));
  return {
    defined: elementsOf(parts.get(book), 'definedName').map((element) => ({
      name: element.getAttribute('name') ?? '',
      text: element.textContent ?? '',
      sheet: sheets[Number(element.getAttribute('localSheetId') ?? -1)]?.name,
    })),
    tables: sheets.flatMap(({ name: sheet, path }) =>
      (path ? linksOf(path) : [])
        .filter(({ isTable }) => isTable)
        .flatMap((link) => elementsOf(parts.get(link.path), 'table'))
        .map((table) => ({
          sheet,
          name: table.getAttribute('displayName') ?? '',
          range: table.getAttribute('ref') ?? '',
          columns: [...table.getElementsByTagNameNS('*', 'tableColumn')].map(
            (column) => column.getAttribute('name') ?? '',
          ),
          heads: Number(table.getAttribute('headerRowCount') ?? 1),
          totals: Number(table.getAttribute('totalsRowCount') ?? 0),
        })),
    ),
  };
}

const TEXT = '"(?:[^"]|"")*"';
const SHEET = String.raw`(?:'(?:[^']|'')+'|[\p{L}_][\p{L}\p{N}_.]*)!`;
const WORD = String.raw`[\p{L}_\\][\p{L}\p{N}_.\\]*`;
/**
 * An apostrophe protects the next character, so the brackets in [Amount '[net']] don't end the
 * part; unprotected ones may nest one level deep.
 */
const TABLE_PART = String.raw`(?:[^[\]']|'.|\[(?:[^[\]']|'.)*\])*`;
/**
 * The first alternative that fits wins. Quoted texts come first and so keep their words; whole
 * columns come before words, or each D of D:D would be looked up as a name.
 */
const PIECES = new RegExp(
  [
    TEXT,
    String.raw`(?<sheet>${SHEET})?(?<lines>\$?[A-Z]{1,3}:\$?[A-Z]{1,3}|\$?\d+:\$?\d+)(?![\p{L}\p{N}_.!(])`,
    String.raw`(?<table>${WORD})?\[(?<part>${TABLE_PART})\]`,
    `(?<owner>${SHEET})?(?<word>${WORD})(?<next>[!(]?)`,
  ].join('|'),
  'gu',
);
/** Files mark the functions that came after their format. */
const MARKS = /^(?:_xl\w+\.)+/;
const CELLS = new RegExp(String.raw`^(?:${SHEET})?\$?[A-Z]{1,3}\$?\d+(?::\$?[A-Z]{1,3}\$?\d+)?$`, 'u');
/**
 * A name may lead back to itself, as Circle does when it means Circle*2; from this depth on names
 * are left as they are.
 */
const MOST_LEVELS = 10;

/** What has more letters, such as "YEN2027", is a name. */
const COLUMN = String.raw`\$?(?:[A-Z]{1,2}|[A-W][A-Z]{2}|X(?:[A-E][A-Z]|F[A-D]))`;
const ROW = String.raw`\$?[1-9]\d*`;
/**
 * Texts, quoted sheets, table parts and longer words are matched to be passed over whole;
 * otherwise the A1 in Rate_A1 or [A1] would be moved like a cell.
 */
const FILLED = new RegExp(
  [
    TEXT,
    `'(?:[^']|'')+'!`,
    String.raw`\[${TABLE_PART}\]`,
    String.raw`(?<cells>${COLUMN}${ROW}|${COLUMN}:${COLUMN}|${ROW}:${ROW})(?![\p{L}\p{N}_.!(])`,
    String.raw`[\p{L}\p{N}_.\\$]+`,
  ].join('|'),
  'giu',
);

/** A formula that a file has once for many cells, as it reads some rows and columns away from the first of them. */
export const filledFormula = (formula: string, rows: number, columns: number): string =>
  formula.replace(FILLED, (text, ...more) => {
    const { cells } = more.at(-1) as { cells?: string };
    // Whole rows are known as such behind a sheet.
    return cells ? moveReferences(`=a!${cells}`, rows, columns).slice(3) : text;
  });

/**
 * Thrown while pieces are being replaced, to leave all levels of resolve at once; read turns it
 * into undefined.
 */
class OtherFile extends Error {}

interface Owner {
  sheet: string;
  row: number;
}

/** Reads the formulas of a file as reports write them: with cells in place of names, and whole columns as far as they are filled. */
export class FormulaReader {
  constructor(
    private readonly names: FileNames,
    /** How many rows and columns of a sheet hold anything. */
    private readonly sizeOf: (sheet: string) => { rows: number; columns: number },
  ) {}

  /** Nothing for a formula that needs another file. */
  read(formula: string, owner: Owner): string | undefined {
    try {
      return this.resolve(formula, owner, 0);
    } catch (failure) {
      if (failure instanceof OtherFile) return undefined;
      throw failure;
    }
  }

  /**
   * The owner stays that of the formula at each level, so a name inside a definition is also
   * looked up from the formula's sheet. In Other!Rate*Net the first Rate is that of Other, while
   * the one within Net is not.
   */
  private resolve(formula: string, owner: Owner, level: number): string {
    return formula.replace(PIECES, (text, ...more) => {
      const found = more.at(-1) as Record<string, string | undefined>;
      if (found.lines) return found.sheet ? text : this.filled(found.lines, owner.sheet);
      if (found.part !== undefined) return this.cellsOfTable(found.table, found.part, owner) ?? text;
      const { word, next } = found;
      if (!word) return text;
      // Before an opening bracket stands a function, and before ! a sheet, as in Data!$A$1, where
      // $ can't begin a word; neither is looked up as a name.
      if (next) return text.replace(MARKS, '');
      const named = found.owner
        ?.slice(0, -1)
        .replace(/^'(.*)'$/, '$1')
        .replaceAll("''", "'");
      const meaning = level < MOST_LEVELS ? this.define(word, named ?? owner.sheet) : undefined;
      if (meaning === undefined) return text;
      const resolved = this.resolve(meaning, owner, level + 1);
      // Brackets keep the order of computing: with Net as Rate+1, Net*2 must not become Rate+1*2.
      // A cell, a range or a number goes in bare.
      return CELLS.test(resolved) || !Number.isNaN(Number(resolved)) ? resolved : `(${resolved})`;
    });
  }

  private define(word: string, sheet: string): string | undefined {
    const known = this.names.defined.filter(({ name }) => isSameName(name, word));
    // A name defined for this sheet goes before the same name of the whole workbook; one that
    // belongs to another sheet is passed over.
    const own = known.find((entry) => entry.sheet !== undefined && isSameName(entry.sheet, sheet));
    return (own ?? known.find((entry) => entry.sheet === undefined))?.text;
  }

  /** Reports don't read whole columns and rows of their own sheet. */
  private filled(lines: string, sheet: string): string {
    const { rows, columns } = this.sizeOf(sheet);
    const [first = '', last = ''] = lines.split(':');
    // With 40 rows and 6 columns, D:D becomes D1:D40 and $2:$3 becomes A$2:F$3.
    return /\d/.test(first) ? `A${first}:${columnName(columns - 1)}${last}` : `${first}1:${last}${rows}`;
  }

  /** "Sales[Amount]", and "[#This Row],[Amount]" of the table around the formula. */
  private cellsOfTable(name: string | undefined, part: string, { sheet, row }: Owner): string | undefined {
    if (/^\d+$/.test(part)) throw new OtherFile();
    // Without a name the table is the one around the formula's row. A range that can't be read
    // ends at row -1 and so holds no row.
    const table = this.names.tables.find(({ range, ...known }) => {
      if (name !== undefined) return isSameName(known.name, name);
      const { sr = 0, er = -1 } = parseRange(range) ?? {};
      return isSameName(known.sheet, sheet) && row >= sr && row <= er;
    });
    const range = table && parseRange(table.range);
    if (!range) return undefined;
    // The added outer brackets let Amount and [#Totals],[Tax] be read alike, since the innermost
    // brackets are the ones found. The protecting apostrophes are then dropped.
    const items = [...`[${part}]`.matchAll(/\[((?:[^[\]']|'.)+)\]/g)].map(([, item]) => item!.replace(/'(.)/g, '$1'));
    const marks = items.filter((item) => item.startsWith('#')).map((item) => item.toLowerCase());
    const places = items
      .filter((item) => !item.startsWith('#'))
      .map((item) => table.columns.findIndex((column) => isSameName(column, item)));
    if (places.includes(-1)) return undefined;
    const has = (mark: string) => marks.includes('#all') || marks.includes(mark);
    const hasData = marks.length === 0 || has('#data');
    const [top, bottom] = [range.sr + table.heads, range.er - table.totals];
    const rows = marks.includes('#this row')
      ? { sr: row, er: row }
      : {
          sr: has('#headers') ? range.sr : hasData ? top : bottom + 1,
          er: has('#totals') ? range.er : hasData ? bottom : top - 1,
        };
    const columns =
      places.length > 0 ? { sc: range.sc + Math.min(...places), ec: range.sc + Math.max(...places) } : range;
    // Rows come last, because columns may be the whole range, whose sr and er they have to
    // replace.
    const { sr, er, sc, ec } = { ...range, ...columns, ...rows };
    const cells = sr === er && sc === ec ? cellName(sr, sc) : rangeName({ sr, sc, er, ec });
    return isSameName(table.sheet, sheet) ? cells : `${quoteSheetName(table.sheet)}!${cells}`;
  }
}
