import { isAbsent, isRecord, listOf, type PlainRecord, recordOf } from '../../../kernel/records';
import type {
  ChartOption,
  Drawing,
  LabelOption,
  PointEvent,
  SeriesOption,
  StyleOption,
} from '../../../platform/drawing';
import type { ChartConfig } from '../../contracts';
import { resolveColor } from '../../core/theme/resolveColor';
import { themeManager } from '../../core/theme/ThemeManager';
import type { ThemeTokens } from '../../core/theme/tokens';

/** How regions look: those of a series, or of the ground below the marks. */
export interface RegionStyle extends PlainRecord {
  itemStyle: StyleOption;
  label: LabelOption;
  emphasis: { itemStyle: StyleOption; label: LabelOption };
}

interface RegionLook {
  borderWidth: number;
  showsNames: boolean;
}

export function regionStyle(tokens: ThemeTokens, { borderWidth, showsNames }: RegionLook): RegionStyle {
  const { mapAreaColor, mapBorderColor, mapHighlightColor, mapHighlightBorder, surfaceBg } = tokens;
  const text = {
    // A name may lie on any colour of a scale.
    color: tokens.textColorPrimary,
    textBorderColor: surfaceBg,
    textBorderWidth: 2,
    fontFamily: tokens.chartTextFamily,
    fontSize: tokens.chartTextSize || tokens.fontSizeBase,
    fontWeight: tokens.chartTextWeight,
    fontStyle: tokens.chartTextStyle,
  };
  return {
    itemStyle: {
      areaColor: mapAreaColor,
      borderColor: mapBorderColor,
      borderWidth,
      shadowColor: tokens.surfaceBorderColor || mapBorderColor,
      shadowBlur: 0,
      shadowOffsetX: 0,
      shadowOffsetY: 0,
    },
    label: { show: showsNames, ...text },
    emphasis: {
      itemStyle: { areaColor: mapHighlightColor, borderColor: mapHighlightBorder, borderWidth: 1 },
      label: { show: true, ...text },
    },
  };
}

/** As large as it fits, also beside a scale that takes some of the room. */
export const MAP_BOX = { left: 12, right: 12, top: 12, bottom: 12, preserveAspect: true, roam: true } as const;

/** What an author has set: no empty text, no zero, and no colour that follows the theme. */
function given(settings: PlainRecord, names: Readonly<Record<string, string>>): PlainRecord {
  const entries = Object.entries(names).map(([name, key]) => {
    const value = settings[key];
    return [name, isRecord(value) ? resolveColor(value, themeManager.mode) : value] as const;
  });
  return Object.fromEntries(entries.filter(([, value]) => value));
}

/** Text styles may hold a colour that follows the theme. */
const fontOf = ({ color, ...font }: PlainRecord, own: unknown): PlainRecord => ({
  ...font,
  color: (!isAbsent(color) && resolveColor(color, themeManager.mode)) || own,
});

const SIZED = { borderColor: 'borderColor', borderWidth: 'borderWidth' };
const SHADOW = ['shadowColor', 'shadowBlur', 'shadowOffsetX', 'shadowOffsetY'];

/** The sections of the settings that say how regions look. */
export const REGION_SETTINGS: readonly string[] = ['custom', 'highlight', 'shadow'];

/** Lays what the author chose for the regions over their style. */
export function styleRegions(target: PlainRecord, chartConfig: ChartConfig, show: (value: unknown) => string): void {
  const style = target as RegionStyle;
  const { itemStyle, label, emphasis } = style;
  const [custom, highlight, shadow] = REGION_SETTINGS.map((key) => recordOf(chartConfig[key])) as [
    PlainRecord,
    PlainRecord,
    PlainRecord,
  ];
  Object.assign(itemStyle, given(custom, { areaColor: 'areaColor', ...SIZED }));
  Object.assign(itemStyle, given(shadow, Object.fromEntries(SHADOW.map((key) => [key, key]))));
  Object.assign(emphasis.itemStyle, given(highlight, { areaColor: 'AreaColor', ...SIZED }));
  for (const [own, { showText, textStyle }] of [
    [label, custom],
    [emphasis.label, highlight],
  ] as const) {
    if (!isAbsent(showText)) own.show = Boolean(showText);
    if (isRecord(textStyle)) Object.assign(own, fontOf(textStyle, own.color));
  }
  if (!isAbsent(custom.roam)) style.roam = !custom.roam;
  const formatter = ({ name, value, data }: PointEvent) => {
    const { sourceIndex, shownName = name } = recordOf(data);
    const shown = custom.showNum && sourceIndex !== null ? show(value) : '';
    return shown ? `${shownName}\n${shown}` : String(shownName);
  };
  label.formatter = formatter;
  emphasis.label.formatter = formatter;
}

export const firstSeries = ({ series }: ChartOption): SeriesOption => listOf<SeriesOption>(series)[0]!;

/** Lets a refresh show the part of a map into which the reader has zoomed. */
export function keepView(drawing: Drawing, chartOptions: ChartOption): void {
  const groundOf = ({ geo, series }: ChartOption) => listOf<PlainRecord>((geo ?? series) as PlainRecord[])[0];
  const { center, zoom } = groundOf((drawing.getOption() as ChartOption | undefined) ?? {}) ?? {};
  if (center && zoom) Object.assign(groundOf(chartOptions)!, { center, zoom });
}
