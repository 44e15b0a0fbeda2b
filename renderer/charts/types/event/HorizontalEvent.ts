import { compileHorizontalEvent } from '../../core/options/encodings/compilers/event';
import { themeManager } from '../../core/theme/ThemeManager';
import { EventChart } from './EventChart';
import { type EventPoint, horizontalPoint, setTextTyle } from './labels';
import { horizontalOption } from './option';
import { horizontalSchema } from './schema';

/** What a new chart has: texts above and below the line in turn. */
const IN_TURN = { type: 'alternate', label__show: true };

export class HorizontalEvent extends EventChart {
  protected readonly styles = ['dimension', 'bolder'] as const;

  definition(): void {
    Object.assign(this.definitions, {
      dataType: 3,
      defaultOption: horizontalOption(themeManager.tokens),
      jsonConfig: horizontalSchema,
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
    const width = (this.room.width * 0.9) / (points.length || 1);
    for (const { label } of points) label.width = Math.max(20, width * (isInTurn(AxisText) ? 1.9 : 0.95));
  }
}

const isInTurn = (axisText: unknown) => !['top', 'bottom'].includes(String((axisText as { type?: unknown }).type));
