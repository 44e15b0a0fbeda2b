import type { SheetCell } from '../../../contracts/sheet';
import { isSameName } from '../../../kernel/cells/references';
import { newWorkbook, sheetName, streamWorkbook, workbookFile } from '../../../platform/workbook';
import { serialOf } from '../../formula/serials';
import { getCellFieldType, shownText } from '../../grid/cells/cellText';
import { type CellElement, codeAddress, elementOf } from '../../grid/cells/elements';
import type { TemplateValues } from '../../grid/cells/templates';
import type { Axis } from '../../grid/contracts';
import { isHtml } from '../../grid/draw/html';
import type { DataProxy } from '../../grid/model/DataProxy';
import { formulaOf } from '../../grid/model/formulaTypes';
import type { ChartPicture } from '../../grid/view/charts/ChartsElement';
import { keepSheets } from '../keepSheets';
import { exportedFormula } from './formulas';
import { buildNumericNumFmt, dateCell, keepsNumber } from './numberFormats';
import { type CellImage, type FileImage, imageOfCell, imageOfWatermark } from './pictures';
import { htmlToExcelRichText } from './richText';
import { FileStyles, fontOf, POINTS_PER_PIXEL, widthInCharacters } from './styles';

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
  rows: LineMap;
  columns: LineMap;
  charts: readonly ChartPicture[];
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
  const looked = data.rowProvider ? rows.written.slice(0, SAMPLED_ROWS) : rows.written;
  return looked.some((row) => Object.values(data.rows.get(row)?.cells ?? {}).some(elementOf));
}

/** What a cell draws instead of its text. */
type DrawnCell = CellImage & { element: CellElement };

const FIT = 4;
const CHECK_BOX = 1;

/** A numeric text as it was typed: 007 and the digits of a card are no numbers. */
const NUMBER = /^-?(?:0|[1-9]\d{0,14})(?:\.\d+)?$/;

type FileValue = number | string | boolean | Date | null | object;

/** The pixels of lines of which a file says nothing. */
const USUAL_WIDTH = 64;
const USUAL_HEIGHT = 20;

/** Where a distance ends in the lines of the file: 2.5 is the middle of the third. */
function placeIn(axis: Axis, lines: LineMap, distance: number, usual: number): number {
  const beyond = distance - axis.start(lines.count);
  if (beyond >= 0) return lines.written.length + beyond / usual;
  const { index, start, size } = axis.at(distance);
  return (lines.get(index) ?? lines.written.length) + Math.min((distance - start) / size, 0.99);
}

class SheetWriter {
  private readonly styles = new FileStyles();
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
    const target = workbook.addWorksheet(name, { views }) as ReturnType<Whole['addWorksheet']>;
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
        cell.style = this.styles.get(data.styles[cells[column]!.styleRef ?? -1], numFmt) as never;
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

  private valueOf(
    { data, columns, rows }: WrittenSheet,
    cell: SheetCell,
    ri: number,
    ci: number,
    pictures: DrawnCell[],
  ): { value: FileValue; numFmt?: string } {
    if (cell.controlType === CHECK_BOX) return { value: cell.isChecked ? '☑' : '☐' };
    if (cell.controlType) return { value: cell.btnText ?? null };
    if (cell.text === undefined || cell.text === null || cell.text === '') return { value: null };
    const style = data.styles[cell.styleRef ?? -1];
    const format = style?.format;
    const { text, value } = shownText(data, cell, ri, ci, format, () => this.request.templates(data));
    const element = elementOf(cell);
    if (element) {
      const { width, height } = data.cellRect(ri, ci);
      const [row, column] = [rows.get(ri) ?? 0, columns.get(ci) ?? 0];
      const scaleType = element === 'image' ? cell.scaleType : FIT;
      pictures.push({ element, address: text, row, column, width, height, scaleType });
      return { value: null };
    }
    if (isHtml(text)) return { value: { richText: htmlToExcelRichText(text, fontOf(style ?? {})) } };
    const kind = getCellFieldType(cell);
    // What a formula gives as a day is a number to a program that computes it anew.
    const isComputedDay =
      typeof value === 'string' && formulaOf(cell.text) !== undefined && serialOf(value) !== undefined;
    const isDate = kind === 'date' || isComputedDay || (typeof format === 'object' && Boolean(format.date));
    const written = (isDate && dateCell(value, format)) || this.plainValue(value, text, format, kind);
    // A division by zero gives 0 here, and an error in other programs.
    const mayDivideByZero = written.value === 0 && String(cell.text).includes('/');
    const isFormula = this.request.exportFormula && formulaOf(cell.text) !== undefined && !mayDivideByZero;
    const formula = isFormula
      ? exportedFormula(cell, (row, col, name) => this.placeOf(row, col, name, data))
      : undefined;
    return formula ? { ...written, value: { formula, result: written.value } } : written;
  }

  private plainValue(
    value: unknown,
    text: string,
    format: Parameters<typeof buildNumericNumFmt>[1],
    kind: ReturnType<typeof getCellFieldType>,
  ): { value: FileValue; numFmt?: string } {
    const isNumber = typeof value === 'number' || (kind !== 'text' && typeof value === 'string' && NUMBER.test(value));
    if (isNumber && Number.isFinite(Number(value)) && keepsNumber(format)) {
      return { value: Number(value), numFmt: buildNumericNumFmt(Number(value), format) };
    }
    return { value: typeof value === 'boolean' ? value : text };
  }

  private placeOf(row: number, column: number, name: string | undefined, own: DataProxy) {
    // A batch has the sheets of several reports, which may have the same names.
    const sheet = this.sheets.find(({ data }) =>
      name === undefined ? data === own : data.spreadsheet === own.spreadsheet && isSameName(data.name, name),
    );
    // Another name in the file than in the report would lead elsewhere.
    if (!sheet || (name !== undefined && sheet.name !== sheet.data.name)) return undefined;
    const [written, at] = [sheet.rows.get(row), sheet.columns.get(column)];
    return written === undefined || at === undefined ? undefined : { row: written, col: at };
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
        row: placeIn(data.rows.axis, rows, y, USUAL_HEIGHT),
        col: placeIn(data.cols.axis, columns, x, USUAL_WIDTH),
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
