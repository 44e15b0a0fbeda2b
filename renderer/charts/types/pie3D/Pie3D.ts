import { listOf } from '../../../kernel/records';
import { canDrawSolids, missingExtraKinds, type PointEvent, type SeriesOption } from '../../../platform/drawing';
import type { Mark } from '../../core/base/mark';
import { themeManager } from '../../core/theme/ThemeManager';
import { Pie } from '../pie/Pie';
import type { Slice } from '../pie/slices';
import { describeSolid } from '../pie/tooltip';
import { startWithExtraKinds } from '../shared/startWithExtraKinds';
import { getPie3D, placeOf, roomOption, type SolidSlice, shapeOf } from './option';
import { pie3DSchema } from './schema';

/** A page has room for sixteen such drawings, and others may want one too. */
const MOST_SOLID = 12;
/** Each slice is thousands of triangles. */
const MOST_SLICES = 100;

/** The widgets that are drawn as solids. */
const solids = new Set<Pie3D>();

/** A pie whose slices are solid pieces, seen from the side; a flat one where the page has no room for another solid. */
export class Pie3D extends Pie {
  protected override describeSlice = describeSolid;
  #slices: readonly unknown[] | null = null;

  override definition(): void {
    super.definition();
    this.definitions.jsonConfig = pie3DSchema;
  }

  override prepare(): Promise<void> | undefined {
    return missingExtraKinds();
  }

  override runtimeInit(): void {
    startWithExtraKinds(this, () => super.runtimeInit());
  }

  /** Of a solid, each slice is a series. */
  override rowOf(mark: Mark): number | undefined {
    if (!this.#slices) return super.rowOf(mark);
    const data = this.#slices[mark.seriesIndex ?? 0];
    return super.rowOf({ ...mark, data });
  }

  /** The flat pie is the model for the solid one, with all that settings and warnings have made of its slices. */
  override _applyPostDataChartConfig(): void {
    this.#slices = null;
    super._applyPostDataChartConfig();
    const [flat] = listOf<SeriesOption>(this.chartOptions.series);
    const slices = (flat?.data ?? []).filter((slice) => Number((slice as Slice).value) > 0);
    if (slices.length <= MOST_SLICES && this.#takePlace()) this.#makeSolid(slices as SolidSlice[]);
  }

  #takePlace(): boolean {
    if (!canDrawSolids()) return false;
    if (solids.size < MOST_SOLID) solids.add(this);
    return solids.has(this);
  }

  #makeSolid(slices: readonly SolidSlice[]): void {
    const { chartConfig, chartOptions } = this;
    const { grid3D, ...room } = roomOption();
    const { innerRatio, size } = shapeOf(chartConfig);
    const palette = listOf(chartOptions.color ?? themeManager.tokens.colorPalette);
    const coloured = slices.map((slice, position) => ({
      ...slice,
      itemStyle: { color: palette[position % palette.length], ...slice.itemStyle },
    }));
    this.#slices = coloured;
    Object.assign(chartOptions, room, { grid3D: { ...(grid3D as object), ...placeOf(chartConfig) } });
    chartOptions.series = getPie3D(coloured, innerRatio, size);
    const write = chartOptions.tooltip?.formatter;
    if (typeof write !== 'function') return;
    // The library names the place on the surface, not the slice.
    const formatter = ({ seriesIndex = 0, ...point }: PointEvent) => {
      const data = coloured[seriesIndex];
      return data ? write({ ...point, name: data.name, value: data.value, dataIndex: seriesIndex, data }) : '';
    };
    chartOptions.tooltip = { ...chartOptions.tooltip, formatter };
  }

  override destroy(): void {
    solids.delete(this);
    super.destroy();
  }
}
