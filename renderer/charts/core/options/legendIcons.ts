/*
 * Reads one icon side for the whole widget and applies it to each legend of the option. Left and
 * right map straight to the legend's `align`; any other side rebuilds the legend's text so that a
 * coloured rich-text block stands in for the icon. That block can't take its colour from the
 * library, so the colours are worked out here from series, points and palette.
 */
import { listOf } from '../../../kernel/records';
import type { ChartOption, LegendOption, SeriesOption } from '../../../platform/drawing';
import { themeManager } from '../theme/ThemeManager';
import type { OptionTarget } from './target';
import { richPart } from './templates';

const ICON_SIZE = 10;

/** Puts the icons of the legend on the side of their texts that the author chose. */
export function placeLegendIcons({ chartConfig, chartOptions, extensions }: OptionTarget): void {
  const settings = [extensions.legend, chartConfig.legend].flatMap((legend) => listOf<LegendOption>(legend));
  // The first non-empty position wins, so `extensions.legend` goes before `chartConfig.legend`.
  const side = settings.map(({ iconPosition }) => iconPosition).find(Boolean);
  if (!side) return;
  for (const legend of listOf<LegendOption>(chartOptions.legend)) {
    delete legend.iconPosition;
    if (side === 'left' || side === 'right') legend.align = side;
    else stackIcon(legend, side === 'bottom', coloursOfEntries(chartOptions));
  }
}

/** The library puts icons only beside a text, so above or below it they become a part of the text. */
function stackIcon(legend: LegendOption, below: boolean, colours: ReadonlyMap<string, unknown>): void {
  // Taken before it is replaced below, so a formatter function set earlier, such as one that
  // shortens names, still supplies the text.
  const { textStyle, formatter } = legend as { textStyle?: Record<string, unknown>; formatter?: unknown };
  const names = [...colours.keys()];
  const icon = { align: 'center', width: ICON_SIZE, height: ICON_SIZE, borderRadius: 2 };
  const rich = names.map((name, position) => [`icon${position}`, { ...icon, backgroundColor: colours.get(name) }]);
  const wraps = textStyle?.overflow === 'breakAll';
  legend.icon = 'none';
  legend.itemWidth = 0;
  legend.textStyle = { ...textStyle, align: 'center', rich: Object.fromEntries(rich) };
  legend.formatter = (name: string) => {
    const own = typeof formatter === 'function' ? String(formatter(name)) : name;
    const text = richPart(wraps ? [...own].join('\n') : own);
    // The index must match the order of `names` that built the keys of `rich`.
    const mark = `{icon${names.indexOf(name)}|}`;
    return below ? `${text}\n${mark}` : `${mark}\n${text}`;
  };
}

/** Each entry of the legend with the colour in which it is drawn. */
function coloursOfEntries({ series, color }: ChartOption): Map<string, unknown> {
  const palette = listOf(color ?? themeManager.tokens.colorPalette);
  const all = listOf<SeriesOption>(series);
  const colours = new Map<string, unknown>();
  const add = (name: unknown, own: unknown) => {
    if (name !== undefined && !colours.has(String(name))) {
      // Names with their own colour also use up a palette place: with three colours, the fourth
      // distinct name gets the first again.
      colours.set(String(name), own || palette[colours.size % palette.length]);
    }
  };
  for (const { type, name, data, itemStyle } of all) {
    if (type !== 'pie' && type !== 'funnel') add(name, itemStyle?.normal?.color ?? itemStyle?.color);
    else for (const point of (data ?? []) as SeriesOption[]) add(point.name, point.itemStyle?.color);
  }
  return colours;
}
