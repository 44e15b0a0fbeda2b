import { isRecord, listOf } from '../../../kernel/records';
import type { ChartOption, PointEvent, SeriesOption } from '../../../platform/drawing';
import type { BoundField, ChartConfig } from '../../contracts';
import { chartshow } from '../../core/base/chartshow';
import type { TextKey } from '../../core/definition/Block';
import type { JsonConfig } from '../../core/definition/ChartDefinition';
import { answerClick } from './clickDialog';
import { nameRegions } from './ground';
import { MapChart } from './MapChart';
import { type MapTraits, placesOfKinds } from './regions';
import { type RegionStyle, styleRegions } from './style';

/** Marks on regions that have no colours of their own. A refresh leads back to the start. */
export abstract class GroundMap extends MapChart {
  /** What the dimensions stand for, in the order of those without a kind. */
  protected abstract readonly kinds: readonly TextKey[];
  /** The dimensions that a press on a mark means, by their kinds. */
  protected abstract readonly pressed: readonly TextKey[];

  get traits(): MapTraits {
    return { world: true, keepsPlace: false };
  }

  /** What an author can say that a dimension stands for. */
  get indexsTypes(): { name: string; value: string }[] {
    return this.kinds.map((key) => ({ name: chartshow.t(key), value: key }));
  }

  protected describeType(defaultOption: ChartOption, jsonConfig: () => JsonConfig): void {
    const marks = { categoryAxis: 'none', labelPlace: 'none', seriesShow: 'all' };
    Object.assign(this.definitions, { dataType: 1, supportWarn: true, ...marks, defaultOption, jsonConfig });
  }

  override _transOption(chartConfig: ChartConfig): void {
    super._transOption(chartConfig);
    const { geo } = this.chartOptions;
    if (!isRecord(geo)) return;
    styleRegions(geo, chartConfig, () => '');
    (geo as RegionStyle).emphasis.label.formatter = ({ name }: PointEvent) => this.nameOf(name);
  }

  /** Names of regions come last, below all that the marks have got from settings. */
  override _applyPostDataChartConfig(): void {
    super._applyPostDataChartConfig();
    const { geo, series } = this.chartOptions;
    const style = geo as RegionStyle | undefined;
    if (!style?.label.show) return;
    this.chartOptions.series = [...listOf<SeriesOption>(series), nameRegions(style, this.regions, this.nameOf)];
    style.label = { ...style.label, show: false };
  }

  /** The position of each kind among the dimensions. */
  protected get places(): number[] {
    return placesOfKinds(this.dataHandler.renderIndexs, this.kinds);
  }

  /** A press on a region leads into it, one on a mark is answered by the events of the widget. */
  protected press(point: PointEvent): void {
    if (point.componentType === 'geo' || point.seriesType === 'map') {
      this.stepInto(point.name)?.();
      return;
    }
    const { dataHandler, kinds, places } = this;
    const row = this.rowOf(point);
    if (row === undefined) return;
    const dimensions = this.pressed.flatMap((kind): { field: BoundField; value: unknown }[] => {
      const field = dataHandler.renderIndexs[places[kinds.indexOf(kind)]!];
      return field ? [{ field, value: dataHandler.getDataByColumn(field.uuid)[row] }] : [];
    });
    if (dimensions.length > 0) answerClick(this, point, { dimensions, row });
  }
}
