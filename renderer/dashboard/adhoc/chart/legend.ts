import { isGiven, type PlainRecord, recordOf } from '../../../kernel/records';

const isBeside = (position: unknown) => position === 'left' || position === 'right';

/** A legend on one side of the chart. Beside it, its names run down letter by letter. */
export function getLegendConfig({ show = true, position = 'bottom', textStyle }: PlainRecord = {}) {
  if (!isBeside(position)) {
    return {
      show,
      orient: 'horizontal',
      OffsetStartX: 'center',
      OffsetStartY: position,
      ...(textStyle ? { textStyle } : {}),
    };
  }
  return {
    show,
    orient: 'vertical',
    OffsetStartX: position,
    OffsetStartY: 'middle',
    iconPosition: 'top',
    textStyle: { ...recordOf(textStyle), width: 16, overflow: 'breakAll' },
  };
}

const MARGIN = 40;
const WITH_LEGEND: Readonly<Record<string, number>> = { top: 64, bottom: 64, left: 112, right: 112 };

/** The room around the axes of a chart with that legend. */
export function getGridConfig({ show = true, position = 'bottom' }: PlainRecord = {}, hasRightAxis = false) {
  const grid = { containLabel: true, top: MARGIN, bottom: MARGIN, left: MARGIN, right: MARGIN };
  if (show === false) return grid;
  const side = String(position);
  const widened = side in WITH_LEGEND ? { ...grid, [side]: WITH_LEGEND[side]! } : grid;
  return hasRightAxis ? { ...widened, right: Math.max(widened.right, 72) } : widened;
}

/** Where older analyses have the angle of an axis' labels. */
export const olderAngles = (axis: 'x' | 'y') => [`${axis}AxisRotate`, `${axis}AxisLabelRotate`, `${axis}Rotate`];

/** How far the labels of an axis are turned, in degrees. Older analyses have it in several places. */
export function getAxisRotation(settings: PlainRecord = {}, axis: 'x' | 'y'): number | undefined {
  const own = recordOf(settings[`${axis}Axis`]);
  const places = [...olderAngles(axis).map((key) => settings[key]), own.rotate, recordOf(own.axisLabel).rotate];
  const angle = Number(places.find(isGiven) ?? Number.NaN);
  return Number.isFinite(angle) ? Math.min(90, Math.max(-90, angle)) : undefined;
}
