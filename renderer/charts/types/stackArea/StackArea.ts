/*
 * Turns the areas of the base class into one stack. The base builds the definitions and the
 * series, and this class then puts its own default options and a shared stack name over them.
 */
import type { SeriesOption } from '../../../platform/drawing';
import type { Limit } from '../../core/CartesianChart';
import { themeManager } from '../../core/theme/ThemeManager';
import { Area } from '../area/Area';
import { stackOption } from './option';

/** Areas on top of each other: the upper edge shows the total. */
export class StackArea extends Area {
  protected override get opacity(): number {
    return 0.6;
  }

  override definition(): void {
    super.definition();
    this.definitions.defaultOption = stackOption(themeManager.tokens);
  }

  protected override buildSeries(limit: Limit): SeriesOption[] {
    // The drawing library adds up series with the same stack name: 2 on top of 3 ends at 5.
    return super.buildSeries(limit).map((series) => ({ ...series, stack: 'Total' }));
  }
}
