/*
 * Turns an author's saved settings for single series into properties of the built option, changing
 * the series records in place. Pie-like series are coloured mark by mark first; the colours of the
 * others are then all resolved before one is set, since a single chosen colour decides whether the
 * rest need explicit palette colours. After that each series gets its corners, the label settings
 * for all, its own label entry and its line entry, so later and more specific settings win. Item
 * and label styles go through `withStyle`, which also keeps the older nested form up to date.
 */
import { deepCopy, isRecord, listOf, mergeRecords, type PlainRecord } from '../../../kernel/records';
import type { AxisOption, ChartOption, LabelOption, SeriesOption } from '../../../platform/drawing';
import type { ChartConfig, Extensions } from '../../contracts';
import { resolveAdaptiveColors, resolveColor } from '../theme/resolveColor';
import { themeManager } from '../theme/ThemeManager';
import { _resolveAutoBarRadius } from './corners';
import {
  _findSeriesColorItem,
  _normalizeSeriesColorItems,
  _resolveSeriesColorValue,
  findMarkColours,
  isLegacyMeasurePlaceholder,
  NAMED_MARKS,
  type SeriesColour,
} from './seriesColours';
import { withStyle } from './styles';

/**
 * Sets on each series what the author chose for it: its colour, corners, label and line. Of a list of colours, a name
 * that stands for a member of a dimension has the one at its place among all members, whichever are left.
 */
export function applySeriesExtensions(
  { extensions }: ChartConfig,
  chartOptions: ChartOption,
  members: ReadonlyMap<unknown, number> = new Map(),
): void {
  if (!extensions) return;
  const colours = _normalizeSeriesColorItems(extensions.seriesColors);
  const radius = _resolveAutoBarRadius(extensions.barStyle?.customRadius, isHorizontal(chartOptions));
  const all = listOf<SeriesOption>(chartOptions.series);
  // Series of one name are parts of one to the reader, and look alike.
  const places = new Map<unknown, number>();
  // Numbers the distinct names in order of first appearance: for A, B, A the places are 0, 1 and
  // 0, so the third series shares the colour of the first.
  for (const { name } of all) if (name !== undefined && !places.has(name)) places.set(name, places.size);
  const placeOf = ({ name }: SeriesOption, position: number) => places.get(name) ?? position;
  const named = all.filter(({ type = '' }) => NAMED_MARKS.includes(type));
  const palette = listOf(chartOptions.color ?? themeManager.tokens.colorPalette);
  for (const series of named) colourMarks(series, colours, palette, members);
  const chosen = all.map((series, position) => {
    // A member's place among all members comes first, so filtering others out doesn't shift its
    // colour. An unnamed series falls back to its position.
    const place = members.get(series.name) ?? placeOf(series, position);
    return named.includes(series)
      ? null
      : _resolveSeriesColorValue(_findSeriesColorItem(colours, series, place), place);
  });
  // With series A, B and C and a colour only for A, B and C are given palette entries 1 and 2.
  // With none chosen, the palette is left to the library.
  const isAnyChosen = chosen.some(Boolean);
  all.forEach((series, position) => {
    // The library would start its palette anew after a chosen colour, and give two series the same one.
    const colour = chosen[position] ?? (isAnyChosen && palette[placeOf(series, position) % palette.length]);
    // A chosen colour replaces one that the type has set; a palette colour only fills a gap.
    if (colour && (chosen[position] || !series.itemStyle?.color)) setItemStyle(series, { color: colour });
    // A radius of 0 that the type has set itself stays, so such bars keep square corners.
    if (radius !== null && series.type === 'bar' && series.itemStyle?.borderRadius !== 0)
      setItemStyle(series, { borderRadius: radius });
    labelAll(series, extensions.labelStyle);
    labelOne(series, labelEntryOf(series, position, extensions));
    styleLine(series, extensions);
  });
}

function colourMarks(
  series: SeriesOption,
  colours: readonly SeriesColour[],
  palette: readonly unknown[],
  members: ReadonlyMap<unknown, number>,
): void {
  if (colours.length === 0 || !series.data) return;
  // A mark that is no record yields false as its name but keeps its slot, so names, colours and
  // marks share one index.
  const names = series.data.map((mark) => isRecord(mark) && mark.name);
  const own = findMarkColours(colours, names, members);
  const chosen = own.map(_resolveSeriesColorValue);
  const isAnyChosen = chosen.some(Boolean);
  series.data = series.data.map((mark, position) => {
    // The library's palette would begin with the first mark that has no colour of its own.
    const color = chosen[position] ?? (isAnyChosen && palette[position % palette.length]);
    return color && isRecord(mark)
      ? { ...mark, itemStyle: withStyle(mark.itemStyle as PlainRecord | undefined, { color }) }
      : mark;
  });
}

const isHorizontal = ({ yAxis }: ChartOption) => listOf<AxisOption>(yAxis)[0]?.type === 'category';

function setItemStyle(series: SeriesOption, style: PlainRecord): void {
  series.itemStyle = withStyle(series.itemStyle, style);
}

/** A text colour of the settings. What follows the theme takes the colour of its chart texts. */
function resolveTextColour(colour: unknown): string {
  const { chartTextColor, textColorSecondary, textColorPrimary } = themeManager.tokens;
  const fallback = chartTextColor || textColorSecondary || textColorPrimary || '#000';
  return resolveColor(colour, themeManager.mode, fallback) || fallback;
}

/** Settings with their colours as the drawing library takes them. */
function drawable<Settings>(settings: Settings): Settings {
  // Colours are resolved in place, so this must work on a copy; otherwise the saved settings would
  // lose their adaptive colours.
  const copy = deepCopy(settings);
  resolveAdaptiveColors(copy);
  return copy;
}

/** The font of a text, in colours that can be drawn. */
export function textStyleOf({ textStyle }: PlainRecord): PlainRecord {
  if (!isRecord(textStyle)) return {};
  return 'color' in textStyle ? { ...textStyle, color: resolveTextColour(textStyle.color) } : textStyle;
}

function setLabel(series: SeriesOption, label: LabelOption): void {
  series.label = withStyle(series.label, label);
}

/**
 * Looks for an entry by the series name, then by the measure of its partition, and last by
 * position.
 */
function labelEntryOf(series: SeriesOption, position: number, { seriesLabels }: Extensions): PlainRecord | undefined {
  const entries = seriesLabels?.colums_label ?? [];
  // Without this guard an unnamed series would match the first entry that has no name.
  const named = (name: unknown) => (name === undefined ? undefined : entries.find((entry) => entry.name === name));
  const { partitionMeasureName, partitionMeasureIndex } = series;
  // NaN finds no entry, whereas a null index turned into a number would be 0 and pick the first
  // one.
  const partition = named(partitionMeasureName) ?? entries[Number(partitionMeasureIndex ?? Number.NaN)];
  // Position counts only for a placeholder name: "度量二" at index 1 serves the second series, but a
  // real name that doesn't match is not applied to it.
  const placed = isLegacyMeasurePlaceholder(entries[position]?.name) ? entries[position] : undefined;
  return named(series.name) ?? partition ?? placed;
}

const LABEL_KEYS = ['show', 'position', 'distance', 'rotate', 'align', 'labelFormatter'];

function labelOne(series: SeriesOption, entry: PlainRecord | undefined): void {
  if (!entry) return;
  // Undefined settings are dropped, as they would overwrite what the label has; false and 0 are
  // kept.
  const label: LabelOption = Object.fromEntries(
    LABEL_KEYS.filter((key) => entry[key] !== undefined).map((key) => [key, entry[key]]),
  );
  if (entry.color !== undefined) label.color = resolveTextColour(entry.color);
  // The text style is spread last, so its colour wins over the entry's own.
  setLabel(series, { ...label, ...textStyleOf(entry) });
}

function labelAll(series: SeriesOption, settings: unknown): void {
  if (!isRecord(settings)) return;
  if (settings.label) series.label = mergeRecords(series.label ?? {}, drawable(settings.label));
  if (settings.labelLine) series.labelLine = mergeRecords(series.labelLine ?? {}, drawable(settings.labelLine));
  // Without `show`, the position and text style beside it are ignored too.
  if (settings.show !== undefined) {
    const { show, position } = settings as { show: boolean; position?: unknown };
    setLabel(series, { show, ...(position ? { position } : {}), ...textStyleOf(settings) });
  }
  const { labelLineShow, labelLineLength } = settings;
  if (labelLineShow === undefined) return;
  // A new record is made here, so the length can be set on it even where the series had no label
  // line.
  series.labelLine = { ...series.labelLine, show: labelLineShow };
  if (labelLineLength !== undefined) series.labelLine.length = labelLineLength;
}

function styleLine(series: SeriesOption, { seriesLines }: Extensions): void {
  const entry = seriesLines?.colums_line?.find(({ name, match }) => [name, match].includes(series.name));
  // An unnamed series can find an entry by accident, because `includes` matches undefined when
  // `match` is absent.
  if (!entry || series.name === undefined) return;
  const look = drawable(entry);
  const { smooth, lineType, lineWidth, showSymbol, lineSymbolSize, borderWidth, borderColor } = look;
  const given = (values: PlainRecord) => Object.entries(values).filter(([, value]) => value !== undefined);
  Object.assign(series, Object.fromEntries(given({ smooth, showSymbol })));
  if (showSymbol !== undefined && lineSymbolSize !== undefined) series.symbolSize = lineSymbolSize;
  // These two styles are copied before anything is added, so the shadow below lands on this
  // series' own record.
  series.lineStyle = { ...series.lineStyle, ...Object.fromEntries(given({ type: lineType, width: lineWidth })) };
  series.itemStyle = { ...series.itemStyle, ...Object.fromEntries(given({ borderWidth, borderColor })) };
  if (entry.useShadow) {
    const { shadowBlur = 0, shadowColor = 'rgba(0,0,0,0.3)', shadowOffsetX = 0, shadowOffsetY = 0 } = look;
    Object.assign(series.lineStyle, { shadowBlur, shadowColor, shadowOffsetX, shadowOffsetY });
  }
}
