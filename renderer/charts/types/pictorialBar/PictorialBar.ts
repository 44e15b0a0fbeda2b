/*
 * Draws one measure as piles of pictures, with a faint full pile behind each. The default option
 * holds two series whose order counts: first the values, then the ground. buildSeries gives both
 * their data, and _transData then lays the colours, the author's picture and the faintness over
 * them.
 */
import { listOf } from '../../../kernel/records';
import type { SeriesOption } from '../../../platform/drawing';
import { getColumnName } from '../../core/base/texts';
import { CartesianChart, type Limit } from '../../core/CartesianChart';
import { compilePictorialBar } from '../../core/options/encodings/compilers/pictorialBar';
import { setvisualMap } from '../../core/options/valueColours';
import { applyPictorialStyle, pictorialBarOption } from './option';
import { pictorialBarSchema } from './schema';

/** How strongly the pictures show that no value has reached. */
const GROUND = { opacity: 0.12 };

/** One measure as piles of pictures. */
export class PictorialBar extends CartesianChart {
  definition(): void {
    Object.assign(this.definitions, {
      supportWarn: true,
      dataType: 1,
      labelPlace: 'first',
      seriesShow: 0,
      encoding: { compile: compilePictorialBar },
      defaultOption: pictorialBarOption(),
      jsonConfig: pictorialBarSchema,
    });
  }

  /**
   * Each ground point is 1 on an axis from 0 to 1, so its pile reaches the top whatever the value:
   * 20, 50 and 80 get 1, 1 and 1. Without a measure there are no series.
   */
  protected buildSeries(limit: Limit): SeriesOption[] {
    const { chartOptions, dataHandler } = this;
    const [measure] = dataHandler.bindMeasures;
    const [values, ground] = listOf<SeriesOption>(chartOptions.series);
    if (!measure) return [];
    const data = limit(dataHandler.getDataByColumn(measure.uuid));
    return [
      { ...values, name: getColumnName(measure), data },
      { ...ground, data: data.map(() => ({ value: 1, label: { show: false } })) },
    ];
  }

  override _applyMockSeriesColors(): void {}

  override _transData(): void {
    super._transData();
    // applyPictorialStyle recolours the visual maps it finds in the options, so it has to follow
    // setvisualMap.
    setvisualMap({ that: this });
    applyPictorialStyle(this.extensions.barStyle, this.chartOptions);
    const [, ground] = listOf<SeriesOption>(this.chartOptions.series);
    // The opacity is spread last and wins, while the colour just set for the pictures stays.
    if (ground) ground.itemStyle = { ...ground.itemStyle, ...GROUND };
  }
}
