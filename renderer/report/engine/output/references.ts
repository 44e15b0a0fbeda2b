import type { CellValue, FormulaBinding, FormulaReference, Rect, RowRecord, SheetCell } from '../../../contracts/sheet';
import { cellKey, parseCellKey } from '../../../kernel/cells/addresses';
import { isRecord } from '../../../kernel/records';

type SetReference = Extract<FormulaReference, { kind: 'set' }>;
type CellPlace = [row: number, col: number];

/** Visits the cells of a set, which names them one by one or, when they are many, by ranges. */
export function eachSetCell(
  { runtimeKeys, runtimeRanges = [] }: Pick<SetReference, 'runtimeKeys' | 'runtimeRanges'>,
  visit: (row: number, col: number) => void,
): void {
  for (const key of runtimeKeys) {
    const { row, col } = parseCellKey(key);
    visit(row, col);
  }
  for (const { sr, sc, er, ec } of runtimeRanges) {
    for (let row = sr; row <= er; row++) for (let col = sc; col <= ec; col++) visit(row, col);
  }
}

/** Changes the references of a binding; one that stays the same is the same record, and so is a binding without change. */
function mapReferences(
  binding: FormulaBinding,
  change: (reference: FormulaReference) => FormulaReference,
): FormulaBinding {
  if (!Array.isArray(binding?.refs)) return binding;
  const refs = binding.refs.map(change);
  return refs.every((reference, place) => reference === binding.refs[place]) ? binding : { ...binding, refs };
}

const scalarAt = (reference: FormulaReference, [row, col]: CellPlace): FormulaReference =>
  ({ ...reference, runtimeKey: cellKey(row, col), runtimeRow: row, runtimeCol: col }) as FormulaReference;

/** From the rows of a sheet to those of a page. */
export type RowMap = ReadonlyMap<number, number>;

/** The binding of a cell that was copied to a page: what it refers to outside the page is lost. */
export function remapFormulaBinding(binding: FormulaBinding, rows: RowMap): FormulaBinding {
  return mapReferences(binding, (reference) => {
    if (reference.kind === 'scalar') {
      const { row, col } = parseCellKey(reference.runtimeKey);
      const pageRow = rows.get(row);
      if (pageRow !== undefined) return scalarAt(reference, [pageRow, col]);
      return { ...reference, kind: 'invalid', error: '#REF!', message: 'Reference is outside the current page.' };
    }
    if (reference.kind !== 'set') return reference;
    const keys = reference.runtimeKeys.flatMap((key) => {
      const { row, col } = parseCellKey(key);
      const pageRow = rows.get(row);
      return pageRow === undefined ? [] : [cellKey(pageRow, col)];
    });
    const runtimeRanges = reference.runtimeRanges?.flatMap((range) => remapRange(range, rows));
    return { ...reference, runtimeKeys: [...new Set(keys)], ...(runtimeRanges && { runtimeRanges }) };
  });
}

/** The parts of a range that a page has: rows that follow one another there stay one part. */
function remapRange({ sr, sc, er, ec }: Rect, rows: RowMap): Rect[] {
  const parts: Rect[] = [];
  for (let row = sr; row <= er; row++) {
    const pageRow = rows.get(row);
    if (pageRow === undefined) continue;
    const last = parts.at(-1);
    if (last?.er === pageRow - 1) last.er = pageRow;
    else parts.push({ sr: pageRow, sc, er: pageRow, ec });
  }
  return parts;
}

function staysOnPage({ refs }: FormulaBinding, rows: RowMap): boolean {
  let stays = true;
  const visit = (row: number) => {
    stays &&= rows.has(row);
  };
  for (const reference of refs) {
    if (reference.kind === 'scalar') visit(parseCellKey(reference.runtimeKey).row);
    else if (reference.kind === 'set') eachSetCell(reference, visit);
  }
  return stays;
}

/**
 * A row copied to a page. Merges are cut anew for each page, so that its cells come without them. With `shownIn`, which
 * tells what a column of the row shows on the whole sheet, formulas that look beyond the page keep that value.
 */
export function cloneRowDeep(
  row: RowRecord | undefined,
  rows?: RowMap,
  shownIn?: (column: number) => CellValue,
): RowRecord {
  const cells: RowRecord['cells'] = {};
  for (const [key, cell] of Object.entries(row?.cells ?? {})) {
    if (!isRecord(cell)) continue;
    const column = Number(key);
    const { merge, ...copy }: SheetCell = cell;
    const { formulaBinding } = copy;
    if (rows && formulaBinding) {
      if (shownIn && !staysOnPage(formulaBinding, rows)) {
        delete copy.formula;
        delete copy.formulaBinding;
        copy.text = shownIn(column);
      } else copy.formulaBinding = remapFormulaBinding(formulaBinding, rows);
    }
    cells[column] = copy;
  }
  const height = row?.height;
  return height === undefined || height === null ? { cells } : { cells, height };
}
