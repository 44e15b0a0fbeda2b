import type { RowProvider, SheetCell } from '../../../contracts/sheet';
import { cellName } from '../../../kernel/cells/addresses';
import { isSameName } from '../../../kernel/cells/references';
import { sheetName } from '../../../kernel/workbookLimits';
import { newWorkbook, streamWorkbook, workbookFile } from '../../../platform/workbook';
import { shownText } from '../../grid/cells/cellText';
import { type CellElement, codeAddress, elementOf } from '../../grid/cells/elements';
import type { TemplateValues } from '../../grid/cells/templates';
import type { Axis } from '../../grid/contracts';
import type { DataProxy } from '../../grid/model/DataProxy';
import { formulaOf } from '../../grid/model/formulaTypes';
import type { ChartPicture } from '../../grid/view/charts/ChartsElement';
import { keepSheets, shownSheets } from '../keepSheets';
import { type FileCell, fileCell } from './cellValue';
import { formulaWriter } from './formulas';
import { OtherPrograms } from './otherPrograms';
import { type CellImage, type FileImage, imageOfCell, imageOfWatermark } from './pictures';
import { FileStyles, POINTS_PER_PIXEL, widthInCharacters } from './styles';

export interface WorkbookRequest {
  templates(data: DataProxy): TemplateValues;
  /** Hidden rows and columns are written too, and stay hidden. */
  exportHideCol?: boolean;
  /** Formulas stay formulas where other programs can compute them. */
  exportFormula?: boolean;
  /** Sheets on which nothing stands are left out, as long as there are others. */
  isFilledOnly?: boolean;
  /** In place of the names of the sheets. */
  names?: readonly string[];
  /** What floats over a sheet. */
  charts?(data: DataProxy): Promise<readonly ChartPicture[]>;
  progress?(done: number, total: number): void;
  signal?: AbortSignal;
}

type Streamed = Parameters<Parameters<typeof streamWorkbook>[0]>[0];
type Whole = Awaited<ReturnType<typeof newWorkbook>>;

/** After so long the page answers its user before the next rows. */
const SLICE_MS = 50;
/** Of a sheet whose rows are made on demand, so many are looked at for pictures. */
const SAMPLED_ROWS = 200;

/** From the rows or columns of a sheet to those of the file, which may leave out some. */
class LineMap {
  readonly written: number[] = [];
  private readonly places = new Map<number, number>();

  constructor(
    readonly count: number,
    isLeftOut: (line: number) => boolean,
  ) {
    for (let line = 0; line < count; line++) {
      if (isLeftOut(line)) continue;
      this.places.set(line, this.written.length);
      this.written.push(line);
    }
  }

  get(line: number): number | undefined {
    return this.places.get(line);
  }

  /** What the file has of some lines in a row. */
  span(first: number, last: number): [first: number, last: number] | undefined {
    let [from, to] = [first, last];
    while (from <= to && !this.places.has(from)) from++;
    while (to > from && !this.places.has(to)) to--;
    return from <= to ? [this.places.get(from)!, this.places.get(to)!] : undefined;
  }
}

interface WrittenSheet {
  data: DataProxy;
  name: string;
  /** Of a sheet that has one page: from the rows of the whole sheet, which formulas name, to its own. */
  pageRows?: ReadonlyMap<number | undefined, number>;
  rows: LineMap;
  columns: LineMap;
  charts: readonly ChartPicture[];
  formula?: ReturnType<typeof formulaWriter>;
}

/** The sheets of a report as a workbook with their values, looks, merged cells and pictures. */
export const writeWorkbook = (sheets: readonly DataProxy[], request: WorkbookRequest): Promise<Blob> =>
  keepSheets(sheets, () => writeSheets(sheets, request));

async function writeSheets(sheets: readonly DataProxy[], request: WorkbookRequest): Promise<Blob> {
  const names: string[] = [];
  const charts = await Promise.all(sheets.map((data) => request.charts?.(data) ?? []));
  const all = sheets.map((data, place): WrittenSheet => {
    const { eri, eci } = data.contentRange();
    names.push(sheetName(request.names?.[place] ?? data.name, names));
    const isKept = Boolean(request.exportHideCol);
    return {
      data,
      name: names.at(-1)!,
      pageRows: data.pageOf && new Map(data.pageOf.rows.map((row, place) => [row, place])),
      rows: new LineMap(eri, (row) => data.exceptRowSet.has(row) || (!isKept && data.rows.isHide(row))),
      columns: new LineMap(eci, (column) => !isKept && data.cols.isHide(column)),
      charts: charts[place]!,
    };
  });
  const filled = request.isFilledOnly ? all.filter((sheet) => sheet.rows.count > 0 || sheet.charts.length > 0) : [];
  const planned = filled.length > 0 ? filled : all;
  const writer = new SheetWriter(planned, request);
  if (!planned.some(hasPictures)) {
    return streamWorkbook(async (workbook) => {
      for (const sheet of planned) await writer.write(workbook, sheet);
    });
  }
  const workbook = await newWorkbook();
  for (const sheet of planned) await writer.write(workbook, sheet);
  return workbookFile(workbook);
}

function hasPictures({ data, rows, charts }: WrittenSheet): boolean {
  if (charts.length > 0 || Object.keys(data.waterMaskImageConfig ?? {}).length > 0) return true;
  const looked = data.rowProvider ? sampledRows(data.rowProvider, rows.written) : rows.written;
  return looked.some((row) => Object.values(data.rows.get(row)?.cells ?? {}).some(elementOf));
}

/** The first rows, and the first one of each row of the template: a stamp may stand below all others. */
function sampledRows(provider: RowProvider, rows: readonly number[]): number[] {
  const firsts = new Map<number, number>();
  for (const row of rows) {
    const kind = provider.getTemplateRow(row);
    if (!firsts.has(kind)) firsts.set(kind, row);
  }
  return [...rows.slice(0, SAMPLED_ROWS), ...firsts.values()];
}

/** What a cell draws instead of its text. */
type DrawnCell = CellImage & { element: CellElement };

const FIT = 4;

/** The pixels of lines of which a file says nothing. */
const USUAL_WIDTH = 64;
const USUAL_HEIGHT = 20;

/** Where the file has a cell that a formula names. */
function placeIn({ rows, columns, pageRows }: WrittenSheet, row: number, column: number) {
  const own = pageRows ? (pageRows.get(row) ?? -1) : row;
  const written = own === Number.POSITIVE_INFINITY && rows.written.length === rows.count ? own : rows.get(own);
  const at = columns.get(column);
  return written === undefined || at === undefined ? undefined : { row: written, col: at };
}

/** Where a distance ends in the lines of the file: 2.5 is the middle of the third. */
function lineAt(axis: Axis, lines: LineMap, distance: number, usual: number): number {
  const beyond = distance - axis.start(lines.count);
  if (beyond >= 0) return lines.written.length + beyond / usual;
  const { index, start, size } = axis.at(distance);
  return (lines.get(index) ?? lines.written.length) + Math.min((distance - start) / size, 0.99);
}

class SheetWriter {
  private readonly styles = new FileStyles();
  private readonly others = new OtherPrograms((...place) => this.read(...place));
  private readonly total: number;
  private done = 0;

  constructor(
    private readonly sheets: readonly WrittenSheet[],
    private readonly request: WorkbookRequest,
  ) {
    this.total = sheets.reduce((sum, { rows }) => sum + rows.written.length, 0);
  }

  async write(workbook: Streamed | Whole, sheet: WrittenSheet): Promise<void> {
    const { data, name, rows, columns } = sheet;
    const [frozenRows, frozenColumns] = data.frozen;
    const [ySplit, xSplit] = [rows.span(0, frozenRows - 1), columns.span(0, frozenColumns - 1)].map((span) =>
      span ? span[1] + 1 : 0,
    ) as [number, number];
    const views = xSplit || ySplit ? [{ state: 'frozen' as const, xSplit, ySplit }] : [];
    const state = shownSheets(this.sheets.map((other) => other.data)).includes(data) ? 'visible' : 'hidden';
    const target = workbook.addWorksheet(name, { views, state }) as ReturnType<Whole['addWorksheet']>;
    target.columns = columns.written.map((column) => ({
      width: widthInCharacters(data.cols.axis.size(column) || data.cols.getWidth(column)),
      ...(data.cols.isHide(column) && { hidden: true }),
    }));
    const pictures: DrawnCell[] = [];
    const merges = this.mergesByRow(sheet);
    let begun = performance.now();
    for (const [place, row] of rows.written.entries()) {
      const line = target.getRow(place + 1);
      line.height = (data.rows.axis.size(row) || data.rows.getHeight(row)) * POINTS_PER_PIXEL;
      if (data.rows.isHide(row)) line.hidden = true;
      const ri = data.sortedRowMap.get(row) ?? row;
      const { cells = {} } = data.rows.get(ri) ?? {};
      for (const key in cells) {
        const column = Number(key);
        const at = columns.get(column);
        if (at === undefined) continue;
        const { value, numFmt } = this.valueOf(sheet, cells[column]!, ri, column, pictures);
        const cell = line.getCell(at + 1);
        if (value !== null) cell.value = value as never;
        const { styleRef = -1, wrapType } = cells[column]!;
        cell.style = this.styles.get(data.styles[styleRef], { numFmt, wrapType }) as never;
      }
      for (const [top, left, bottom, right] of merges.get(place) ?? []) {
        target.mergeCells(top + 1, left + 1, bottom + 1, right + 1);
      }
      this.done++;
      if (performance.now() - begun < SLICE_MS) continue;
      this.request.signal?.throwIfAborted();
      this.request.progress?.(this.done, this.total);
      await new Promise((resolve) => setTimeout(resolve));
      begun = performance.now();
    }
    await this.addPictures(workbook as Whole, target, sheet, pictures);
    if ('commit' in target) (target as unknown as { commit(): void }).commit();
  }

  /** By the last row of each: a merge can be written when all its cells are there. */
  private mergesByRow({ data, rows, columns }: WrittenSheet): Map<number, [number, number, number, number][]> {
    const merges = new Map<number, [number, number, number, number][]>();
    const whole = { sr: 0, sc: 0, er: data.rows.len - 1, ec: data.cols.len - 1 };
    for (const { sr, sc, er, ec } of data.merges.query(whole)) {
      const [down, across] = [rows.span(sr, er), columns.span(sc, ec)];
      if (!down || !across || (down[0] === down[1] && across[0] === across[1])) continue;
      const known = merges.get(down[1]) ?? [];
      merges.set(down[1], [...known, [down[0], across[0], down[1], across[1]]]);
    }
    return merges;
  }

  private read(data: DataProxy, cell: SheetCell, ri: number, ci: number): FileCell {
    return fileCell(data, cell, ri, ci, () => this.request.templates(data));
  }

  private valueOf(
    sheet: WrittenSheet,
    cell: SheetCell,
    ri: number,
    ci: number,
    pictures: DrawnCell[],
  ): { value: unknown; numFmt?: string } {
    const { data, columns, rows } = sheet;
    const element = cell.text ? elementOf(cell) : undefined;
    if (element) {
      const format = data.styles[cell.styleRef ?? -1]?.format;
      const { text } = shownText(data, cell, ri, ci, format, () => this.request.templates(data));
      const { width, height } = data.cellRect(ri, ci);
      const [row, column] = [rows.get(ri) ?? 0, columns.get(ci) ?? 0];
      const scaleType = element === 'image' ? cell.scaleType : FIT;
      pictures.push({ element, address: text, row, column, width, height, scaleType });
      return { value: null };
    }
    const written = this.read(data, cell, ri, ci);
    const formula = this.request.exportFormula && this.formulaOf(sheet, cell, ri, ci, written);
    return formula ? { ...written, value: { ...formula, result: written.value } } : written;
  }

  /** A formula that gives in other programs what it gives here. */
  private formulaOf(sheet: WrittenSheet, cell: SheetCell, ri: number, ci: number, written: FileCell) {
    if (formulaOf(cell.text) === undefined) return undefined;
    const { data } = sheet;
    const { whole, rows } = data.pageOf ?? { whole: data };
    sheet.formula ??= formulaWriter((row, column, name) => {
      const owner = name === undefined ? sheet : this.sheetOf(name, data);
      return owner && placeIn(owner, row, column);
    });
    const formula = sheet.formula(cell);
    const fate = formula && this.others.fateOf(whole, cell, rows?.[ri] ?? ri, ci, written);
    if (!fate || fate === 'value') return undefined;
    const ref = cellName(sheet.rows.get(ri)!, sheet.columns.get(ci)!);
    return { formula, ...(fate === 'list formula' && { shareType: 'array', ref }) };
  }

  private sheetOf(name: string, { spreadsheet }: DataProxy): WrittenSheet | undefined {
    // A batch has the sheets of several reports, which may have the same names.
    const sheet = this.sheets.find(({ data }) => data.spreadsheet === spreadsheet && isSameName(data.name, name));
    // Another name in the file than in the report would lead elsewhere, and a page isn't the sheet that is meant.
    return sheet?.name === sheet?.data.name && !sheet?.pageRows ? sheet : undefined;
  }

  /** A picture that doesn't come is left out; the file is written all the same. */
  private async addPictures(
    workbook: Whole,
    target: ReturnType<Whole['addWorksheet']>,
    { data, rows, columns, charts }: WrittenSheet,
    pictures: readonly DrawnCell[],
  ): Promise<void> {
    const { serverAddress } = data.settings;
    const add = async (row: number, column: number, load: Promise<FileImage>) => {
      try {
        const { data: buffer, extension, x, y, width, height } = await load;
        const id = workbook.addImage({ buffer: buffer as never, extension });
        const [ri, ci] = [rows.written[row]!, columns.written[column]!];
        const tl = {
          row: row + Math.min(y / (data.rows.axis.size(ri) || 1), 0.99),
          col: column + Math.min(x / (data.cols.axis.size(ci) || 1), 0.99),
        };
        target.addImage(id, { tl, ext: { width, height } } as never);
      } catch (error) {
        console.error('[report picture]', error);
      }
    };
    for (const { image, x, y, width, height } of charts) {
      const id = workbook.addImage({ base64: image.src, extension: 'png' });
      const tl = {
        row: lineAt(data.rows.axis, rows, y, USUAL_HEIGHT),
        col: lineAt(data.cols.axis, columns, x, USUAL_WIDTH),
      };
      target.addImage(id, { tl, ext: { width, height } } as never);
    }
    const addressOf = async ({ element, address }: DrawnCell) =>
      element === 'image' ? address : codeAddress(element, address);
    await Promise.all([
      ...pictures.map((picture) =>
        add(
          picture.row,
          picture.column,
          addressOf(picture).then((address) => imageOfCell({ ...picture, address }, serverAddress)),
        ),
      ),
      ...Object.entries(data.waterMaskImageConfig ?? {}).flatMap(([key, watermark]) => {
        const [ri = 0, ci = 0] = key.split(':').map(Number);
        const [row, column] = [rows.get(ri), columns.get(ci)];
        if (row === undefined || column === undefined || !watermark?.url) return [];
        return add(row, column, imageOfWatermark(watermark, data.cellRect(ri, ci), serverAddress));
      }),
    ]);
  }
}
