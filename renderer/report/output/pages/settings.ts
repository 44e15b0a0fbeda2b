/*
 * Turns stored print settings into what the page splitter needs: paper size and margins in pixels,
 * and the rows that repeat. getPaperWH finds the upright size first, swaps its sides for
 * landscape, then takes the margins off. repeatedRows converts stored row numbers to spans that
 * count from 0.
 */
import type { PrintOptions, RepeatRows } from '../../../contracts/sheet';
import { DEFAULT_MARGINS, marginToPx, PAPER_SIZES, PrintUnit, switchPrintUnitToPx } from '../../../kernel/paper';
import type { RepeatedRows, Span } from './split';

type Side = 'top' | 'bottom' | 'left' | 'right';

/** A4, upright. */
export const defaultPrintOptions: PrintOptions = {
  paper: { type: 2 },
  repeat: {},
  params: {
    direction: 2,
    padding: DEFAULT_MARGINS,
    autoFill: false,
  },
};

/** A sheet of paper in pixels, with the room between its margins. */
export interface PaperGeometry extends Record<Side, number> {
  owidth: number;
  oheight: number;
  /**
   * What the margins leave of the turned paper: 800 wide with margins of 50 and 30 gives 720.
   */
  iwidth: number;
  iheight: number;
}

const LANDSCAPE = 1;

function paperSize({ paper }: PrintOptions): [width: number, height: number] {
  const given = paper?.params;
  const own =
    given && ([given.width, given.height].map((length) => switchPrintUnitToPx(length, given.unit)) as [number, number]);
  // Own measures win if both are above 0 in pixels; NaN fails this test too. Otherwise the type
  // decides, and an unknown or missing type gets size 2.
  if (own && own[0] > 0 && own[1] > 0) return own;
  const { width, height } = PAPER_SIZES[Number(paper?.type)] ?? PAPER_SIZES[2]!;
  return [switchPrintUnitToPx(width, PrintUnit.Inch), switchPrintUnitToPx(height, PrintUnit.Inch)];
}

export const isLandscape = ({ params }: PrintOptions = defaultPrintOptions): boolean =>
  Number(params?.direction) === LANDSCAPE;

/** Stored rows count from 1. */
function spanOf(rows: Partial<RepeatRows> | undefined): Span | undefined {
  // One end alone means a single row. Stored 2 to 3 becomes 1 to 2 here. With neither end both are
  // NaN, which fails the comparisons below, so nothing repeats.
  const [start, end] = [Number(rows?.start ?? rows?.end), Number(rows?.end ?? rows?.start)];
  return start >= 1 && end >= start && rows?.enable !== false ? { first: start - 1, last: end - 1 } : undefined;
}

/** The rows that stand on every page. */
export const repeatedRows = (repeat: PrintOptions['repeat']): RepeatedRows => ({
  head: spanOf(repeat?.repeatRowHead),
  foot: spanOf(repeat?.repeatRowFoot),
});

/** The paper that print settings ask for. */
export function getPaperWH(settings: PrintOptions = defaultPrintOptions): PaperGeometry {
  const { padding = {}, paddingType } = settings.params ?? defaultPrintOptions.params!;
  const margin = (side: Side) => marginToPx(padding[side], paddingType);
  const [width, height] = paperSize(settings);
  // Swapped before the margins come off, so left and right belong to the paper as it is turned.
  const [owidth, oheight] = isLandscape(settings) ? [height, width] : [width, height];
  const margins = { top: margin('top'), bottom: margin('bottom'), left: margin('left'), right: margin('right') };
  return {
    ...margins,
    owidth,
    oheight,
    iwidth: owidth - margins.left - margins.right,
    iheight: oheight - margins.top - margins.bottom,
  };
}
