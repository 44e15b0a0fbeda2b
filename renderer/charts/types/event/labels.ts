import { mergeRecords, type PlainRecord, recordOf } from '../../../kernel/records';
import type { LabelOption } from '../../../platform/drawing';
import { richPart } from '../../core/options/templates';
import { resolveColor } from '../../core/theme/resolveColor';
import { themeManager } from '../../core/theme/ThemeManager';
import { isMaterializedBlackTextColor } from '../../core/theme/textDefaults';
import type { ThemeTokens } from '../../core/theme/tokens';

/** One event: a dot, with its texts beside it. */
export interface EventPoint extends PlainRecord {
  value: unknown;
  name: string;
  /** The lines of the label before they were arranged, each in its style: "{dimension|Start}". */
  lines: string[];
  label: LabelOption;
}

/** A text for the part of a label: what would end it there becomes its full-width form. */
export const lineOf = (style: string, text: unknown): string => `{${style}|${richPart(text).replaceAll('|', '｜')}}`;

const DEFAULT_COLOUR = 'rgba(112, 122, 160, 1)';
const FONT = 'Microsoft YaHei';
/** Of the horizontal chart. */
export const LETTER = 18;

const textColour = ({ chartTextColor, textColorSecondary, textColorPrimary }: Partial<ThemeTokens>) =>
  chartTextColor || textColorSecondary || textColorPrimary || DEFAULT_COLOUR;

const isFormerDefault = (colour: string) =>
  ['#538fe2', 'rgba(112,122,160,1)'].includes(colour.replace(/\s/g, '').toLowerCase());

/** Whether an author chose this colour. Earlier versions stored theirs where the theme should have decided. */
export function _isUserFixedColor(setting: unknown): boolean {
  if (typeof setting === 'string') {
    return setting !== '' && !isMaterializedBlackTextColor(setting) && !isFormerDefault(setting);
  }
  const { mode } = recordOf(setting);
  return mode !== undefined && mode !== 'auto';
}

/** A colour that may follow the theme; the fallback where there is none. */
export function _resolveAdaptive(setting: unknown, fallback: unknown, tokens: ThemeTokens = themeManager.tokens) {
  if (setting === undefined || setting === null) return fallback;
  const { mode } = recordOf(setting);
  if (!mode) return setting;
  const themed = mode === 'auto' ? tokens.chartTextColor || tokens.textColorPrimary || fallback : fallback;
  return resolveColor(setting, undefined, themed) || fallback;
}

/** A distance in pixels, as a number or a text. */
export function toDistanceNumber(setting: unknown, fallback: number): number {
  const distance = setting === null || setting === '' ? Number.NaN : Number.parseFloat(String(setting));
  return Number.isFinite(distance) ? distance : fallback;
}

/** Space on all four sides, from one size or a list of them. */
export function normalizePadding(setting: unknown): number[] {
  const sides = Array.isArray(setting) ? setting : [setting, setting, setting, setting];
  return Array.from({ length: 4 }, (_, side) => toDistanceNumber(sides[side], 0));
}

/** The texts of an author over those of a style; a colour that he didn't choose leaves that of the theme. */
function withText(style: PlainRecord, textStyle: unknown): PlainRecord {
  const { color, ...font } = recordOf(textStyle);
  const own = _isUserFixedColor(color) ? { color: _resolveAdaptive(color, style.color) } : {};
  return mergeRecords(style, { ...font, ...own });
}

/** A point of the horizontal chart: the texts stand above and below the line. */
export const horizontalPoint = (name: string, lines: string[], tokens: Partial<ThemeTokens> = {}): EventPoint => {
  const style = { color: textColour(tokens), fontFamily: FONT, fontSize: LETTER };
  return {
    value: 0,
    name,
    lines,
    label: {
      show: true,
      lineHeight: 20,
      align: 'center',
      overflow: 'truncate',
      ellipsis: '...',
      formatter: () => lines.join('\n'),
      rich: { bolder: { ...style }, dimension: { ...style } },
    },
  };
};

/** A point of the vertical chart: the texts stand on the right. */
export const verticalPoint = (name: string, lines: string[], tokens: ThemeTokens): EventPoint => ({
  value: 0,
  name,
  lines,
  label: {
    show: true,
    lineHeight: 20,
    align: 'left',
    distance: 15,
    padding: 0,
    position: 'right',
    formatter: () => lines.join('\n'),
    rich: {
      columns: {
        fontWeight: 500,
        color: textColour(tokens),
        fontFamily: FONT,
        fontSize: 16,
        backgroundColor: 'rgba(255,255,255, 0)',
        padding: normalizePadding(5),
      },
    },
  },
});

export interface Arrangement {
  /** "top", "bottom", or anything else for both in turn; nothing leaves the label without a text. */
  AxisText?: unknown;
  dimension?: unknown;
  bolder?: unknown;
}

const DISTANCE = 30;

/** Places the texts of the horizontal chart on the sides of the line that the author chose. @public */
export function setTextTyle({ AxisText, dimension, bolder }: Arrangement, points: readonly EventPoint[]): void {
  if (!AxisText) return;
  const { type, marginTop, align, label, ...own } = recordOf(AxisText);
  const isShown = own.label__show === true || recordOf(label).show === true;
  const distance = toDistanceNumber(marginTop, DISTANCE);
  points.forEach((point, place) => {
    point.label.show = isShown;
    if (!isShown) return;
    const isDimension = (line: string) => line.startsWith('{dimension|');
    const name = point.lines.findLast(isDimension);
    const values = point.lines.filter((line) => !isDimension(line));
    const alternates = type !== 'top' && type !== 'bottom';
    const isAbove = type === 'top' || (Boolean(type) && alternates && place % 2 === 1);
    const names = name === undefined ? [] : [name];
    // The name is always next to its dot when the sides take turns.
    const lines = isAbove && alternates ? [...values, ...names] : [...names, ...values];
    Object.assign(point.label, {
      position: [0, isAbove ? -distance : distance],
      verticalAlign: isAbove ? 'bottom' : 'top',
      formatter: () => (type ? lines.join('\n') : ''),
      ...(align !== undefined && { align }),
    });
    const rich = point.label.rich!;
    for (const [style, setting] of Object.entries({ dimension, bolder })) {
      if (setting && rich[style]) rich[style] = styledPart(rich[style], recordOf(setting), isAbove);
    }
  });
}

function styledPart(style: PlainRecord, setting: PlainRecord, isAbove: boolean): PlainRecord {
  if (setting.show === false) return { ...style, fontSize: 0 };
  const space = toDistanceNumber(setting.distance, 0);
  const padding = space > 0 ? { padding: isAbove ? [space, 0, 0, 0] : [0, 0, space, 0] } : {};
  return { ...withText(style, setting.textStyle), ...padding };
}

/** The settings of an author for the texts of the vertical chart. */
export function styleVerticalLabel({ label }: EventPoint, setting: PlainRecord): void {
  const { show, distance, padding, rich } = setting;
  if (show !== undefined) label.show = Boolean(show);
  if (distance !== undefined || padding !== undefined)
    Object.assign(label, { distance: distance ?? padding, padding: 0 });
  const columns = recordOf(recordOf(rich).columns);
  const { backgroundColor, color, fontSize, textStyle } = columns;
  const style = recordOf(label.rich?.columns);
  const outer = { color, ...(fontSize !== undefined && { fontSize }) };
  label.rich = {
    ...label.rich,
    columns: {
      ...withText(withText(style, outer), textStyle),
      backgroundColor: _resolveAdaptive(backgroundColor, style.backgroundColor),
    },
  };
}
