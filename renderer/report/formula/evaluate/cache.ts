import type { CellValue, Rect, SheetCell } from '../../../contracts/sheet';
import type { FormulaSheet, FormulaWorkbook } from '../contracts';
import { share } from '../lists';
import type { Value } from '../values';

/** What a formula cell came to. */
export interface Result {
  value: Value;
  /** What the cell shows, once somebody has asked. */
  shown?: CellValue;
}

interface Entry extends Result {
  text: string;
  revision: number | undefined;
}

const MOST_PLACES = 2_000_000;
const MOST_VALUES = 5_000_000;

/** The results of one sheet, until something changes. */
export class SheetCache {
  /** Stored cells are replaced when they change. */
  readonly #byCell = new WeakMap<SheetCell, Entry>();
  /** Cells of a row provider are made anew for each look. */
  readonly #byPlace = new Map<number, Entry>();
  /** By their areas, as a text or as the list that formulas share. */
  readonly #lists = new Map<string | readonly Rect[], readonly Value[]>();
  #listValues = 0;

  constructor(
    readonly isProvided: boolean,
    readonly revision: number | undefined,
  ) {}

  get(cell: SheetCell, row: number, col: number, text: string): Result | undefined {
    const entry = this.isProvided ? this.#byPlace.get(placeKey(row, col)) : this.#byCell.get(cell);
    return entry?.text === text && entry.revision === this.revision ? entry : undefined;
  }

  set(cell: SheetCell, row: number, col: number, text: string, value: Value): Result {
    const entry: Entry = { text, value, revision: this.revision };
    if (!this.isProvided) this.#byCell.set(cell, entry);
    else {
      if (this.#byPlace.size > MOST_PLACES) this.#byPlace.clear();
      this.#byPlace.set(placeKey(row, col), entry);
    }
    return entry;
  }

  list(key: string | readonly Rect[]): readonly Value[] | undefined {
    return this.#lists.get(key);
  }

  /** Keeps the values of an area that many formulas read, such as all amounts for the share of each. */
  keepList(key: string | readonly Rect[], list: readonly Value[], size: number): readonly Value[] {
    if (this.#listValues + size > MOST_VALUES) {
      this.#lists.clear();
      this.#listValues = 0;
    }
    this.#listValues += size;
    this.#lists.set(key, share(list));
    return list;
  }
}

export const placeKey = (row: number, col: number): number => row * 16_384 + col;

type Owner = FormulaSheet | FormulaWorkbook;
const caches = new WeakMap<Owner, WeakMap<FormulaSheet, SheetCache>>();

/** The cache of a sheet belongs to its workbook: a change in one sheet may change the results of all. */
export function cacheOf(sheet: FormulaSheet): SheetCache {
  const owner = sheet.spreadsheet ?? sheet;
  let sheets = caches.get(owner);
  if (!sheets) {
    sheets = new WeakMap();
    caches.set(owner, sheets);
  }
  const revision = sheet.spreadsheet?.formulaDatasetRevision;
  let cache = sheets.get(sheet);
  if (!cache || cache.revision !== revision || cache.isProvided !== Boolean(sheet.rowProvider)) {
    cache = new SheetCache(Boolean(sheet.rowProvider), revision);
    sheets.set(sheet, cache);
  }
  return cache;
}

/** Forgets the results of a workbook, or of a sheet without one. */
export function invalidateFormulaCache(owner: Owner): void {
  caches.delete(('spreadsheet' in owner && owner.spreadsheet) || owner);
}
