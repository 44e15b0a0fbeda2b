import type { SeriesOption } from '../../../platform/drawing';
import type { ChartConfig } from '../../contracts';
import { lengthOf } from '../../core/options/categoryLabels';
import { compileHorizontalEvent } from '../../core/options/encodings/compilers/event';
import { themeManager } from '../../core/theme/ThemeManager';
import { EventChart } from './EventChart';
import { type EventPoint, horizontalPoint, LETTER, setTextTyle } from './labels';
import { horizontalOption } from './option';
import { horizontalSchema } from './schema';

/** What a new chart has: texts above and below the line in turn. */
const IN_TURN = { type: 'alternate', label__show: true };

/** With other settings of theirs, texts have to be switched on and placed. */
const drawnPlaces = ({ extensions }: ChartConfig): ChartConfig => ({
  extensions: { AxisText: extensions?.AxisText ? { label__show: false, type: '' } : IN_TURN },
});

const SMALLEST = 11;

export class HorizontalEvent extends EventChart {
  protected readonly styles = ['dimension', 'bolder'] as const;

  definition(): void {
    Object.assign(this.definitions, {
      dataType: 3,
      defaultOption: horizontalOption(themeManager.tokens),
      jsonConfig: horizontalSchema,
      drawn: drawnPlaces,
      labelPlace: 'none',
      encoding: { compile: compileHorizontalEvent },
    });
  }

  protected override fill(series: SeriesOption): void {
    super.fill(series);
    // Texts are placed by the left edge of their dots.
    const dx = Number(series.symbolSize) / 2 || 0;
    series.labelLayout = { hideOverlap: true, dx };
  }

  protected createPoint(name: string, lines: string[]): EventPoint {
    return horizontalPoint(name, lines, themeManager.tokens);
  }

  protected arrange(points: EventPoint[]): void {
    const AxisText = this.sectionOf('AxisText') ?? IN_TURN;
    setTextTyle({ AxisText, dimension: this.sectionOf('dimension'), bolder: this.sectionOf('bolder') }, points);
    // Texts on one side share its length; in turn, each has twice as much.
    const { width: room } = this.room;
    const share = (room * 0.9) / (points.length || 1);
    const width = share * (isInTurn(AxisText) ? 1.9 : 0.95);
    const widthAt = (place: number) => {
      const isAtEdge = place === 0 || place === points.length - 1;
      return Math.max(20, isAtEdge ? Math.min(width, share + room * 0.1) : width);
    };
    // Letters without a size of the author's get smaller, before texts lose their ends.
    const lengthsOf = ({ lines }: EventPoint) => lines.map((line) => lengthOf(line.slice(line.indexOf('|') + 1, -1)));
    const fitting = points.map((point, place) => widthAt(place) / Math.max(1, ...lengthsOf(point)));
    const fontSize = Math.max(SMALLEST, Math.floor(fitting.reduce((least, size) => Math.min(least, size), LETTER)));
    for (const [place, { label }] of points.entries()) {
      label.width = widthAt(place);
      for (const style of Object.values(label.rich!)) if (style.fontSize === LETTER) style.fontSize = fontSize;
    }
  }
}

const isInTurn = (axisText: unknown) => !['top', 'bottom'].includes(String((axisText as { type?: unknown }).type));
