import { FieldType } from '../../../contracts/widget';
import { isRecord, type PlainRecord } from '../../../kernel/records';
import { DEFAULT_ROW_HEIGHT } from '../draw/plan';
import { typeOf } from '../model/columns';
import type { TableModel } from '../model/contracts';

const HIGHEST_ROW = 160;
const ROW_PADDING = 10;
/** What a cell keeps beside its text: padding on both sides, and the line. */
const CELL_PADDING = 17;
const TOLERANCE = 0.01;
const NO_WRAPPING = 1;
const FIXED = 1;

export interface HeightRequest {
  model: TableModel;
  /** In pixels, by column. */
  widths: readonly number[];
  chartConfig: PlainRecord;
  fontSize: number;
  fontFamily?: string;
}

export const lineHeight = (fontSize: number) => Math.ceil(fontSize * 1.4);

const settingOf = ({ basic }: PlainRecord): PlainRecord =>
  isRecord(basic) && isRecord(basic.heightSetting) ? basic.heightSetting : {};

/** What the author has set, and never less than a line of text. Without wrapping, rows are at least as high as usual. */
function fixedHeight({ type, fixedRowHeight }: PlainRecord, fontSize: number): number {
  const least = Number(type) === FIXED ? lineHeight(fontSize) : DEFAULT_ROW_HEIGHT;
  return Math.max(least, Number(fixedRowHeight) || DEFAULT_ROW_HEIGHT);
}

/** Whether texts go on in a second line: in rows of a fixed height only where there is room for one. */
export function wrapsText({ chartConfig, fontSize }: Pick<HeightRequest, 'chartConfig' | 'fontSize'>): boolean {
  const setting = settingOf(chartConfig);
  if (Number(setting.warpType) === NO_WRAPPING) return false;
  return Number(setting.type) !== FIXED || fixedHeight(setting, fontSize) >= 2 * lineHeight(fontSize) + ROW_PADDING;
}

/** The height of all rows, or of each one where their texts decide. */
export function estimateRowHeights(request: HeightRequest): number | Float64Array {
  const { model, widths, chartConfig, fontSize, fontFamily } = request;
  const setting = settingOf(chartConfig);
  if (Number(setting.type) === FIXED || !wrapsText(request)) return fixedHeight(setting, fontSize);
  // Numbers don't wrap.
  const columns = model.columns.filter((column) => !column.isNumber && typeOf(column) !== FieldType.number);
  const letters = measureLetters(fontSize, fontFamily);
  const lines = columns.map(({ index }) => {
    const known = new Map<unknown, number>();
    const count = lineCounter(widths[index]!, fontSize, letters);
    return (row: number) => {
      const value = model.source.value(row, index);
      let own = known.get(value);
      if (own === undefined) {
        own = typeof value === 'number' ? 1 : count(model.source.text(row, index));
        known.set(value, own);
      }
      return own;
    };
  });
  return Float64Array.from(model.rows, ({ position }) => {
    const most = lines.reduce((highest, count) => Math.max(highest, count(position)), 1);
    const height = most * lineHeight(fontSize) + ROW_PADDING;
    return Math.min(HIGHEST_ROW, Math.max(DEFAULT_ROW_HEIGHT, height));
  });
}

/** Chinese characters and others that are as wide as high. */
const FIRST_WIDE = 0x1100;
const WIDE = '[\\u1100-\\u11ff\\u2e80-\\uffff]';
/** No line ends with the first ones, and none begins with the others. */
const [OPENING, CLOSING] = ['[（【《「『“‘]', '[，。、；：！？）】》」』”’…,.;:!?)]'];
/** A line break, a blank, a wide character, or a word of all others. */
const PARTS = new RegExp(`\\n|\\s|${OPENING}*(?:${WIDE}|(?:(?!${WIDE})\\S)+)${CLOSING}*`, 'g');

const SAMPLE = 'The quick brown fox jumps over 12 lazy dogs';

/** The widths of characters in the font of the table, by their codes, as far as a page is there to measure them on. */
function measureLetters(fontSize: number, fontFamily = 'sans-serif'): Float64Array | undefined {
  if (typeof OffscreenCanvas === 'undefined') return undefined;
  const context = new OffscreenCanvas(1, 1).getContext('2d')!;
  context.font = `${fontSize}px ${fontFamily}`;
  const usual = context.measureText(SAMPLE).width / SAMPLE.length;
  return Float64Array.from({ length: FIRST_WIDE }, (_, code) =>
    code >= 32 && code < 127 ? context.measureText(String.fromCharCode(code)).width : usual,
  );
}

/** Counts the lines that a text takes in a column. */
function lineCounter(width: number, fontSize: number, letters: Float64Array | undefined): (text: string) => number {
  const room = Math.max(fontSize, width - CELL_PADDING);
  const usual = room / Math.max(6, Math.floor(width / Math.max(6, fontSize * 0.55)));
  const widthOf = (text: string) => {
    let sum = 0;
    for (let place = 0; place < text.length; place++) {
      const code = text.charCodeAt(place);
      sum += code >= FIRST_WIDE ? fontSize : (letters?.[code] ?? usual);
    }
    return sum;
  };
  return (text) => {
    let lines = 1;
    let taken = 0;
    for (const [part] of text.matchAll(PARTS)) {
      if (part === '\n') {
        lines++;
        taken = 0;
        continue;
      }
      const size = widthOf(part);
      // Blanks at the end of a line take no room.
      if (part.trim() === '') {
        taken = Math.min(room, taken + size);
        continue;
      }
      if (taken > 0 && taken + size > room + TOLERANCE) {
        lines++;
        taken = 0;
      }
      taken += size;
      while (taken > room + TOLERANCE) {
        lines++;
        taken -= room;
      }
    }
    return lines;
  };
}
