import { isRecord, type PlainRecord, recordOf } from '../../../kernel/records';
import type { ChartOption, SeriesOption } from '../../../platform/drawing';
import type { ChartConfig } from '../../contracts';
import type { Slice } from '../pie/slices';
import { getParametricEquation } from './surface';

/** Where the model stands, as seen by a camera that nobody can move. */
export const roomOption = (): ChartOption => {
  const axis = () => ({ min: -1, max: 1 });
  return {
    xAxis3D: axis(),
    yAxis3D: axis(),
    zAxis3D: axis(),
    grid3D: {
      show: false,
      boxHeight: 5,
      top: '0%',
      left: '0%',
      viewControl: {
        distance: 180,
        alpha: 25,
        beta: 60,
        rotateSensitivity: 0,
        zoomSensitivity: 0,
        panSensitivity: 0,
        autoRotate: false,
      },
    },
  };
};

export type SolidSlice = Pick<Slice, 'name' | 'value'> & { itemStyle?: PlainRecord };

const [TALL, FLAT] = [25, 10];

/** A surface for each slice. Those as large as the first one are as high. */
export function getPie3D(slices: readonly SolidSlice[], innerRatio?: number, size = 1): SeriesOption[] {
  const k = innerRatio === undefined ? 1 / 3 : (1 - innerRatio) / (1 + innerRatio);
  const values = slices.map(({ value }) => Number(value));
  const total = values.reduce((sum, value) => sum + value, 0);
  let passed = 0;
  return slices.map((slice, position) => {
    const startRatio = passed / total;
    passed += values[position]!;
    const endRatio = passed / total;
    const height = values[position] === values[0] ? TALL : FLAT;
    return {
      name: slice.name || `series${position}`,
      type: 'surface',
      parametric: true,
      wireframe: { show: false },
      pieData: { ...slice, startRatio, endRatio },
      pieStatus: { selected: false, hovered: false, k },
      ...(slice.itemStyle && { itemStyle: slice.itemStyle }),
      parametricEquation: getParametricEquation(startRatio, endRatio, false, k, height, size),
    };
  });
}

/** A part of the whole: 5 and "50%" are half. */
function partOf(setting: unknown, fallback: number): number {
  const number = Number.parseFloat(String(setting ?? ''));
  if (Number.isNaN(number)) return fallback;
  return number / (String(setting).includes('%') ? 100 : 10);
}

/** Of older records, where all are percentages. */
const percentOf = (setting: unknown, fallback: number) => Number.parseFloat(String(setting)) / 100 || fallback;

/** The hole and the size that an author chose, as parts of the whole. */
export function shapeOf({ extensions, custom }: ChartConfig): { innerRatio: number; size: number } {
  const shape = isRecord(extensions?.shape) ? extensions.shape : {};
  const older = recordOf(custom);
  return {
    innerRatio: 'radiusIn' in shape ? partOf(shape.radiusIn, 0) : percentOf(older.radiusIn, 0),
    size: 'size' in shape ? partOf(shape.size, 0.55) : percentOf(older.radiusOut, 0.55),
  };
}

/** Moves the room so that its middle stands where the author puts the pie. */
export function placeOf({ extensions, custom }: ChartConfig): PlainRecord {
  const [place, older] = [extensions?.pieCenter, custom].map(recordOf) as [PlainRecord, PlainRecord];
  const offset = (setting: unknown) => {
    const percent = Number.parseFloat(String(setting ?? ''));
    return Number.isNaN(percent) ? undefined : `${percent - 50}%`;
  };
  const [left, top] = [offset(place.centerX ?? older.centerX), offset(place.centerY ?? older.centerY)];
  return { ...(left && { left, width: '100%' }), ...(top && { top, height: '100%' }) };
}
