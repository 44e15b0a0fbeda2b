/*
 * Rebuilds sheets from packed records and the datasets in `rawData`. The work takes two rounds
 * that share one `ReportFormulas`: the first opens every sheet and passes its cells on, the second
 * calls the functions that came back, which make styles, rows and row providers. Frames and
 * columns are cached by their packed records, because a structured clone keeps shared objects
 * shared. What several cells had in common in the message they therefore have in common again.
 */
import type { RawData } from '../../contracts/reportTemplate';
import type { SheetRecord, SpreadData } from '../../contracts/sheet';
import type { Json } from '../../contracts/widget';
import { Column } from '../../kernel/frame/Column';
import { GridCells } from '../engine/cells';
import { ReadonlyDataFrame } from '../engine/data/store';
import { finalizeGrid } from '../engine/finalize';
import { CellSource, type Filling } from '../engine/layouts/cell';
import { MergeIntervalIndex } from '../engine/merges/MergeIntervalIndex';
import { SheetRows } from '../engine/output/rows';
import { SheetStyles } from '../engine/output/style';
import { LargeRowProvider } from '../engine/provider/provider';
import { rangeToRect } from '../engine/read/validate';
import { indexesOf } from '../engine/references/instances';
import { SegmentReader } from '../engine/segments/VirtualSegment';
import { ReportFormulas, storedCells } from '../engine/styles/ReportFormulas';
import { columnKey, type PackedColumn, type PackedFrame, type PackedSource, type RowDescription } from './description';
import type { PackedSheet } from './protocol';

/** Makes sheets of what the worker has sent, with the datasets that the page still holds. */
export function unpackSheets(
  sheets: readonly (SheetRecord | PackedSheet)[],
  rawData: RawData,
  { datasetNames }: Json = {},
): SpreadData {
  const unpacker = new SheetUnpacker(rawData, datasetNames as Record<string, string>);
  // All sheets have to pass this round before any is finished. A sheet that came without packed
  // rows needs no rebuilding, but its stored cells are added, since the styles of other sheets may
  // depend on them.
  const opened = sheets.map((sheet) => {
    if ('packedRows' in sheet) return unpacker.open(sheet as PackedSheet);
    unpacker.formulas.add(storedCells(sheet));
    return () => sheet;
  });
  // Styles may follow the values of any sheet.
  return opened.map((finish) => finish());
}

class SheetUnpacker {
  readonly #datasets = new Map<string, ReadonlyDataFrame>();
  readonly #frames = new Map<PackedFrame, ReadonlyDataFrame>();
  /**
   * May hold undefined for a column that its dataset doesn't have.
   */
  readonly #columns = new Map<PackedColumn, Column | undefined>();
  readonly formulas: ReportFormulas;

  constructor(
    readonly rawData: RawData,
    datasetNames?: Record<string, string>,
  ) {
    this.formulas = ReportFormulas.over(rawData, datasetNames);
  }

  /** The sheet comes when all sheets are open. */
  open({ packedRows, ...record }: PackedSheet): () => SheetRecord {
    const { rowCount, colCount, model, headers, segments, grid } = packedRows as RowDescription;
    const cells = GridCells.of({
      ...grid,
      shapes: grid.shapes.map(({ templateRow, sources }) => ({
        templateRow,
        sources: sources.map((source) => this.#source(source)),
      })),
    });
    const merges = new MergeIntervalIndex(record.merges.map(rangeToRect));
    const indexes = indexesOf(cells);
    const reader = new SegmentReader(segments, indexes);
    const { name } = record;
    const { formulas } = this;
    const formats = model.conditionalFormats;
    // Runs while sheets are still being opened, so the rules made here must not be evaluated
    // before the last sheet is open.
    const styleRules = finalizeGrid(cells, { name, merges, formats, indexes, segments: reader, formulas });
    // Keeps the grid, merges and rules of this sheet until the second round.
    return () => {
      const styles = new SheetStyles(model.styles);
      const rows = new SheetRows({ model, cells, merges, styles, styleRules, headers });
      const rowProvider = new LargeRowProvider({ rows, segments: reader }, rowCount, colCount);
      return { ...(record as SheetRecord), styles: styles.list, rowProvider };
    };
  }

  #source({ cell, templateRow, col, filling }: PackedSource): CellSource {
    // A cell without a filling has no frame or columns to restore.
    if (!filling) return new CellSource(cell, templateRow, col);
    const { frame, value, rowKeys, colKeys, ...plain } = filling;
    const unpacked: Filling = {
      ...plain,
      frame: this.#frame(frame),
      value: value && this.#column(value),
      rowKeys: rowKeys && { ...rowKeys, frame: this.#frame(rowKeys.frame) },
      colKeys: colKeys && { ...colKeys, frame: this.#frame(colKeys.frame) },
    };
    return new CellSource(cell, templateRow, col, unpacked);
  }

  #frame(packed: PackedFrame): ReadonlyDataFrame {
    let frame = this.#frames.get(packed);
    if (!frame) {
      // The list of fields stays empty: columns are found through the function alone, under the
      // same `columnKey` that the packer used. Each is made when it is first asked for.
      frame = new ReadonlyDataFrame(packed.rowCount, [], (field, source) => {
        const column = packed.columns.get(columnKey(field, source));
        return column && this.#column(column);
      });
      this.#frames.set(packed, frame);
    }
    return frame;
  }

  #column(packed: PackedColumn): Column | undefined {
    // Asks `has` and not the value, so that a column found missing isn't looked up again.
    if (!this.#columns.has(packed)) this.#columns.set(packed, this.#readColumn(packed));
    return this.#columns.get(packed);
  }

  #readColumn(packed: PackedColumn): Column | undefined {
    // Sent values are already in the order of the frame's rows, so row 3 reads `values[3]`.
    if ('values' in packed) return Column.of(packed.values.length, (row) => packed.values[row]);
    const column = this.#dataset(packed.dataset).column(packed.field);
    // The rows count within the dataset: with [14, 12], row 0 of the result shows row 14 of the
    // dataset's column. Without rows the column is used whole.
    return packed.rows ? column?.take(packed.rows) : column;
  }

  #dataset(name: string): ReadonlyDataFrame {
    // A dataset that `rawData` doesn't have becomes an empty frame instead of an error. Each name
    // is read once, however many columns refer to it.
    const frame = this.#datasets.get(name) ?? ReadonlyDataFrame.of(this.rawData[name] ?? [], name);
    this.#datasets.set(name, frame);
    return frame;
  }
}
