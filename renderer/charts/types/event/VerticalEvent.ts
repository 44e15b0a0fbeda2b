/*
 * Draws events along the y axis, with their texts on the right of the dots. Naming `yAxis` as the
 * category axis makes the inherited `fill` write the event names there. Names and values share the
 * single style `columns`, so whatever `arrange` changes in it reaches all lines of a label alike.
 */
import { recordOf } from '../../../kernel/records';
import { compileEvent } from '../../core/options/encodings/compilers/event';
import { themeManager } from '../../core/theme/ThemeManager';
import { EventChart } from './EventChart';
import { type EventPoint, styleVerticalLabel, verticalPoint } from './labels';
import { verticalOption } from './option';
import { verticalSchema } from './schema';

/** What a line takes with the space around it. */
const LOOSE = 30;

export class VerticalEvent extends EventChart {
  protected readonly styles = ['columns', 'columns'] as const;

  definition(): void {
    Object.assign(this.definitions, {
      dataType: 3,
      defaultOption: verticalOption(themeManager.tokens),
      jsonConfig: verticalSchema,
      labelPlace: 'none',
      categoryAxis: 'yAxis',
      encoding: { compile: compileEvent },
    });
  }

  protected createPoint(name: string, lines: string[]): EventPoint {
    return verticalPoint(name, lines, themeManager.tokens);
  }

  protected arrange(points: EventPoint[]): void {
    const lines = points.reduce((most, point) => Math.max(most, point.lines.length), 0);
    // Where events are near each other, their texts are set more closely, before some have to go.
    if ((this.room.height * 0.9) / (points.length || 1) < lines * LOOSE) {
      // With 10 events of up to 3 lines, 90 pixels are needed for each; a height of 900 gives 81,
      // so the space above and below goes. This comes before the author's settings, which build
      // their style on top of this one.
      for (const { label } of points) label.rich!.columns!.padding = [0, 5, 0, 5];
    }
    const setting = this.sectionOf('eventLabel');
    if (setting) for (const point of points) styleVerticalLabel(point, recordOf(setting));
  }
}
