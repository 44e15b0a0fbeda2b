import { mergeRecords, recordOf } from '../../../kernel/records';
import { missingExtraKinds, type PointEvent, type SeriesOption } from '../../../platform/drawing';
import { escapeHtml } from '../../core/base/html';
import { compileWordcloud } from '../../core/options/encodings/compilers/wordcloud';
import { resolveColor } from '../../core/theme/resolveColor';
import { themeManager } from '../../core/theme/ThemeManager';
import { MarkChart } from '../shared/MarkChart';
import { startWithExtraKinds } from '../shared/startWithExtraKinds';
import { wordcloudOption } from './option';
import { wordcloudSchema } from './schema';

/** The library places words in calls within calls: with thousands the stack ends, long after there is room for more. */
const MOST_WORDS = 500;

/** It looks for room in a grid of this many places, and would never end on a ground of a million pixels each way. */
const MOST_PLACES = 1_000_000;
const GRID = 8;

/** Words, as large as their values. */
export class Wordcloud extends MarkChart {
  definition(): void {
    Object.assign(this.definitions, {
      dataType: 1,
      defaultOption: wordcloudOption(themeManager.tokens),
      jsonConfig: wordcloudSchema,
      labelPlace: 'none',
      categoryAxis: 'none',
      encoding: { compile: compileWordcloud },
    });
  }

  override prepare(): Promise<void> | undefined {
    return missingExtraKinds();
  }

  override runtimeInit(): void {
    startWithExtraKinds(this, () => super.runtimeInit());
  }

  protected fill(series: SeriesOption): void {
    const { minSize, maxSize, rotates, onlyColor, color } = recordOf(this.extensions.wordStyle);
    const [least, most] = series.sizeRange as [number, number];
    const smallest = Number(minSize) || least;
    series.sizeRange = [smallest, Math.max(smallest, Number(maxSize) || most)];
    const { clientWidth, clientHeight } = this.controlEl.el;
    const [width, height] = [Number(series.width) || clientWidth, Number(series.height) || clientHeight];
    series.gridSize = Math.max(Number(series.gridSize) || GRID, Math.sqrt((width * height) / MOST_PLACES));
    if (rotates) Object.assign(series, { rotationRange: [-90, 90], rotationStep: 45 });
    if (onlyColor) {
      const own = resolveColor(color, undefined, themeManager.tokens.primaryColor);
      series.textStyle = mergeRecords(recordOf(series.textStyle), { color: own });
    }
    // The library fails later, where nobody can catch it, on a word without a number.
    const words = this.namedRows.flatMap(([name, value], sourceIndex) =>
      value === null || value === '' || !Number.isFinite(Number(value))
        ? []
        : [{ name: String(name ?? ''), value: Number(value), sourceIndex }],
    );
    series.data = words.length > MOST_WORDS ? words.sort((a, b) => b.value - a.value).slice(0, MOST_WORDS) : words;
  }

  protected describe({ name, marker = '', value }: PointEvent): string {
    return `${marker}${escapeHtml(`${name}: ${this.shownValue(value)}`)}`;
  }
}
