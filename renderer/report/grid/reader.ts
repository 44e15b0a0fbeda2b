import type {
  CellValue,
  FormulaReference,
  SheetCell,
  SheetReader,
  SheetRecord,
  ValueHandle,
  Walk,
} from '../../contracts/sheet';
import { reduceValues } from '../../kernel/cells/reduceValues';
import { formulas } from './formulas';
import type { DataProxy } from './model/DataProxy';
import { formulaOf } from './model/formulaTypes';

/** Reads a sheet for formulas, paging, print and export, wherever its rows come from. It copies nothing. */
export interface SheetConsumerView extends SheetReader {
  readonly dataProxy: DataProxy;
  readonly capabilities: Readonly<Record<string, boolean>>;
  resolveReference(reference: FormulaReference, scope?: unknown): ValueHandle;
  iterateValues(handle: ValueHandle, options?: Walk): Iterable<CellValue>;
  reduce(handle: ValueHandle, reducer?: string): number;
}

/** What a sheet with stored rows can do. */
const STORED = { randomAccess: true, rangeIteration: true, merges: true, writable: true };

export function createSheetConsumerView(data: DataProxy): SheetConsumerView {
  const { rows, cols, merges } = data;
  const view: SheetConsumerView = {
    dataProxy: data,
    get capabilities() {
      return { ...STORED, ...rows.provider?.capabilities };
    },
    get rowCount() {
      return rows.len;
    },
    get colCount() {
      return cols.len;
    },
    getRow: (row) => rows.get(row),
    getCell: (row, column) => rows.getCell(row, column) ?? undefined,
    getRowHeight: (row) => rows.getHeight(row),
    isRowHidden: (row) => rows.isHide(row),
    iterateRange: (range, options) => rows.iterateRange(range, options),
    queryMerges: (range) => merges.query(range),
    resolveReference(reference, scope) {
      if (rows.provider?.resolveReference) return rows.provider.resolveReference(reference, scope);
      const { templateRow: row, templateCol: col, token } = reference;
      if (row !== undefined && col !== undefined) return { kind: 'scalar', address: { row, col } };
      return { kind: 'invalid', error: `Cannot resolve ${token || 'reference'}` };
    },
    *iterateValues(handle, options) {
      // What stands in cells is read from them: rows that were changed lie over the provider's, and formulas have results.
      if (handle.kind === 'instanceSet') {
        yield* rows.provider?.iterateValues?.(handle, options) ?? [];
      } else if (handle.kind === 'scalar') {
        const { row, col } = handle.address;
        const cell = rows.getCell(row, col);
        if (cell) yield valueOfCell(data, cell, row, col);
      } else if (handle.kind === 'range') {
        for (const { cells } of rows.iterateRange(handle.range, options)) {
          for (const { cell, row, col } of cells) yield valueOfCell(data, cell, row, col);
        }
      }
    },
    reduce(handle, reducer = 'SUM') {
      return reduceValues(view.iterateValues(handle), reducer);
    },
  };
  return view;
}

/** What formulas take of a cell. */
export function valueOfCell(data: DataProxy, cell: SheetCell, row: number, col: number): CellValue {
  const formula = formulaOf(cell.text);
  if (!formula) return cell.text;
  // What paging has worked out holds for the page.
  return cell.cacheResult === undefined
    ? formulas.renderFormulaCell(data, cell, row, col, formula)
    : (cell.cacheResult as CellValue);
}

/** The row of the template that a shown row was made from. */
export function getTemplateRowOf(data: DataProxy, row: number): number | undefined {
  const known = data.or?.[row] ?? data.rowProvider?.getTemplateRow(row);
  if (known !== undefined) return known;
  return Object.values(data.rows.get(row)?.cells ?? {}).find(({ o_r }) => o_r !== undefined)?.o_r;
}

/** The data cell that a header cell filters or sorts: the next one to its right, otherwise the next one below. */
export function findLinkedDataCell(view: SheetReader, row: number, column: number): SheetCell | undefined {
  const beside = { sr: row, er: row, sc: column + 1, ec: view.colCount - 1 };
  const below = { sr: row + 1, er: view.rowCount - 1, sc: column, ec: column };
  for (const range of [beside, below]) {
    for (const { cells } of view.iterateRange(range)) {
      const linked = cells.find(({ cell }) => cell.bindObj?.value);
      if (linked) return linked.cell;
    }
  }
  return undefined;
}

/**
 * The data of a copied sheet. It shares the records of the source, which never change, and has a row provider of its
 * own, so that it survives the end of the source.
 */
export function copySheetData<Made>(source: DataProxy, createData: (name: string, record: SheetRecord) => Made): Made {
  const record = source.getData();
  const { rowProvider } = source;
  if (rowProvider && !rowProvider.fork) {
    throw Object.assign(new Error('Provider-backed sheets require a forkable row provider.'), {
      code: 'ROW_PROVIDER_NOT_FORKABLE',
    });
  }
  return createData(source.name, rowProvider ? { ...record, rowProvider: rowProvider.fork!() } : record);
}
