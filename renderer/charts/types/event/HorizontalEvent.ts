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

  protected createPoint(name: string, lines: string[]): EventPoint {
    return horizontalPoint(name, lines, themeManager.tokens);
  }

  protected arrange(points: EventPoint[]): void {
    const AxisText = this.sectionOf('AxisText') ?? IN_TURN;
    setTextTyle({ AxisText, dimension: this.sectionOf('dimension'), bolder: this.sectionOf('bolder') }, points);
    // Texts on one side share its length; in turn, each has twice as much.
    const share = (this.room.width * 0.9) / (points.length || 1);
    const width = Math.max(20, share * (isInTurn(AxisText) ? 1.9 : 0.95));
    // Letters without a size of the author's get smaller, before texts lose their ends.
    const texts = points.flatMap(({ lines }) => lines.map((line) => line.slice(line.indexOf('|') + 1, -1)));
    const longest = texts.reduce((most, text) => Math.max(most, lengthOf(text)), 1);
    const fontSize = Math.max(SMALLEST, Math.min(LETTER, Math.floor(width / longest)));
    for (const { label } of points) {
      label.width = width;
      for (const style of Object.values(label.rich!)) if (style.fontSize === LETTER) style.fontSize = fontSize;
    }
  }
}

const isInTurn = (axisText: unknown) => !['top', 'bottom'].includes(String((axisText as { type?: unknown }).type));
