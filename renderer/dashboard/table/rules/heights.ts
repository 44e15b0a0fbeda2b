import { isRecord, type PlainRecord } from '../../../kernel/records';
import { DEFAULT_ROW_HEIGHT } from '../draw/plan';
import { typeOf } from '../model/columns';
import type { TableModel } from '../model/contracts';

const HIGHEST_ROW = 160;
const ROW_PADDING = 10;
/** What a cell keeps beside its text: padding on both sides, and the line. */
const CELL_PADDING = 15;
const NO_WRAPPING = 1;
const FIXED = 1;

export interface HeightRequest {
  model: TableModel;
  /** In pixels, by column. */
  widths: readonly number[];
  chartConfig: PlainRecord;
  fontSize: number;
}

const lineHeight = (fontSize: number) => Math.ceil(fontSize * 1.4);

const settingOf = ({ basic }: PlainRecord): PlainRecord =>
  isRecord(basic) && isRecord(basic.heightSetting) ? basic.heightSetting : {};

const fixedHeight = ({ fixedRowHeight }: PlainRecord) =>
  Math.max(DEFAULT_ROW_HEIGHT, Number(fixedRowHeight) || DEFAULT_ROW_HEIGHT);

/** Whether texts go on in a second line: in rows of a fixed height only where there is room for one. */
export function wrapsText({ chartConfig, fontSize }: Pick<HeightRequest, 'chartConfig' | 'fontSize'>): boolean {
  const setting = settingOf(chartConfig);
  if (Number(setting.warpType) === NO_WRAPPING) return false;
  return Number(setting.type) !== FIXED || fixedHeight(setting) >= 2 * lineHeight(fontSize) + ROW_PADDING;
}

/** The height of all rows, or of each one where their texts decide. */
export function estimateRowHeights(request: HeightRequest): number | Float64Array {
  const { model, widths, chartConfig, fontSize } = request;
  const setting = settingOf(chartConfig);
  if (Number(setting.type) === FIXED || !wrapsText(request)) return fixedHeight(setting);
  // Numbers don't wrap.
  const columns = model.columns.filter((column) => !column.isNumber && typeOf(column) !== 2);
  const lines = columns.map(({ index }) => {
    const known = new Map<unknown, number>();
    const count = lineCounter(widths[index]!, fontSize);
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

/** A line break, a blank, a wide character, or a word of all others. */
const PARTS = /\n|\s|[\u1100-\u11ff\u2e80-\uffff]|[^\s\u1100-\u11ff\u2e80-\uffff]+/gu;
const WIDE = /^[\u1100-\u11ff\u2e80-\uffff]/;

/** Counts the lines that a text takes in a column. Chinese characters are twice as wide as others and break anywhere. */
export function lineCounter(width: number, fontSize: number): (text: string) => number {
  const perLine = Math.max(6, Math.floor(width / Math.max(6, fontSize * 0.55)));
  const widePerLine = Math.max(1, Math.floor((width - CELL_PADDING) / fontSize));
  return (text) => {
    let lines = 1;
    /** How much of the last line is taken; all of it is 1. */
    let taken = 0;
    for (const [part] of text.matchAll(PARTS)) {
      const size = WIDE.test(part) ? 1 / widePerLine : part.length / perLine;
      if (part === '\n' || (taken > 0 && taken + size > 1.0001)) {
        lines++;
        taken = 0;
        if (part === '\n' || part === ' ') continue;
      }
      taken += size;
      while (taken > 1.0001) {
        lines++;
        taken -= 1;
      }
    }
    return lines;
  };
}
