/*
 * Moves settings from older keys to newer ones in the extensions of a chart, with one function for
 * each kind of chart. All of them copy through fillFrom, whose tables run from the new name to the
 * older one, and which fills gaps only. The progress bar and water functions then delete what they
 * have read, so copying has to come first. The bidirectional one also reads chartConfig, which it
 * leaves unchanged.
 */
import { deepCopy, isAbsent, isRecord, type PlainRecord, recordOf } from '../../../kernel/records';

/**
 * Settings of single types that have moved within their extensions. The functions change the record that they get, and
 * leave one alone that has its settings in their new places.
 */

function fillFrom(target: PlainRecord, source: PlainRecord, names: Readonly<Record<string, string>>): void {
  for (const [name, older] of Object.entries(names)) {
    // A value already in the new place wins. The copy keeps nested records, such as a textStyle,
    // from being shared by both places.
    if (isAbsent(target[name]) && !isAbsent(source[older])) target[name] = deepCopy(source[older]);
  }
}

const MARGINS = {
  topMargin: 'top',
  bottomMargin: 'bottom',
  leftMargin: 'left',
  centerPosition: 'center',
  rightMargin: 'right',
};

export function migrateBidirectionalExtensions(extensions: PlainRecord, chartConfig: PlainRecord): void {
  // chartBasic counts only where chartStyle is null or undefined; the two are not merged.
  const style = extensions.chartStyle ?? chartConfig.chartBasic;
  if (isRecord(style)) {
    // The rest is a new record, so the source keeps its grid while the new chartStyle goes without
    // one.
    const { grid, ...chartStyle } = style;
    fillFrom(chartStyle, recordOf(grid), MARGINS);
    extensions.chartStyle = chartStyle;
  }
  const { yAxis } = chartConfig;
  // Of a list of axes the second counts, or the first where there is no second; an empty list ends
  // the function below.
  const axis = Array.isArray(yAxis) ? (yAxis[1] ?? yAxis[0]) : yAxis;
  if (!isRecord(axis)) return;
  const label = isRecord(extensions.yAxisLabel) ? { ...extensions.yAxisLabel } : {};
  const axisLabel = recordOf(axis.axisLabel);
  fillFrom(label, axis, { labelLength: 'labelLength' });
  fillFrom(label, axisLabel, { rotate: 'rotate', textStyle: 'textStyle' });
  if (Object.keys(label).length > 0) extensions.yAxisLabel = label;
}

export function migrateProgressBarExtensions(extensions: unknown): void {
  // Either new record is enough to stop here, and the older ones then stay where they are.
  if (!isRecord(extensions) || extensions.progressStyle || extensions.labelStyle) return;
  const { customStyle, chartStyle } = extensions;
  const progressStyle: PlainRecord = {};
  const labelStyle: PlainRecord = {};
  if (isRecord(customStyle)) {
    fillFrom(progressStyle, customStyle, { barWidth: 'barWidth', barGap: 'barGap' });
    fillFrom(labelStyle, customStyle, {
      show: 'showLabel',
      textStyle: 'Style',
      position: 'barFontPosition',
      valueType: 'valueType',
      decimalPlaces: 'scaleDecimals',
    });
    // The whole record goes, with any keys that the tables above don't name.
    delete extensions.customStyle;
  }
  if (isRecord(chartStyle)) {
    if (isRecord(chartStyle.customRadius)) progressStyle.borderRadius = radiusOf(chartStyle.customRadius);
    if (isRecord(chartStyle.yAxis)) fillFrom(progressStyle, chartStyle.yAxis, { inverse: 'inverse' });
    delete extensions.chartStyle;
  }
  // An empty record is not stored: it would be truthy and stop the next call at the first check.
  if (Object.keys(progressStyle).length > 0) extensions.progressStyle = progressStyle;
  if (Object.keys(labelStyle).length > 0) extensions.labelStyle = labelStyle;
}

/**
 * The corners follow the order of CSS border-radius: topLeft 4 and bottomRight 8 give "4px 0px 8px
 * 0px". Without useVal or a record of corners the radius is "0px".
 */
function radiusOf({ useVal, enable }: PlainRecord): string {
  if (!useVal || !isRecord(enable)) return '0px';
  const corners = [enable.topLeft, enable.topRight, enable.bottomRight, enable.bottomLeft];
  return corners.map((corner) => `${corner || 0}px`).join(' ');
}

/** What the style of a water ball held of its ground, with the names that this has there. */
const GROUND = {
  bgColor: 'backgroundColor',
  bgBorderWidth: 'bgBorderWidth',
  bgBorderColor: 'bgBorderColor',
  bgShadowColor: 'bgShadowColor',
  bgShadowBlur: 'bgShadowBlur',
  outlineShow: 'outlineShow',
  outlineWidth: 'borderWidth',
  outlineColor: 'borderColor',
  outlineDistance: 'borderDistance',
  outlineShadowColor: 'shadowColor',
  outlineShadowBlur: 'shadowBlur',
};

export function migrateWaterExtensions(extensions: unknown): void {
  if (!isRecord(extensions)) return;
  const { chartStyle, wave } = extensions;
  // Where a background exists, the older ground keys stay in chartStyle.
  if (isRecord(chartStyle) && !extensions.background) {
    const background: PlainRecord = {};
    fillFrom(background, chartStyle, GROUND);
    for (const older of Object.values(GROUND)) delete chartStyle[older];
    if (Object.keys(background).length > 0) extensions.background = background;
  }
  if (isRecord(wave) && isRecord(wave.itemStyle)) {
    fillFrom(wave, wave.itemStyle, { opacity: 'opacity', shadowColor: 'shadowColor', shadowBlur: 'shadowBlur' });
    delete wave.itemStyle;
  }
}
