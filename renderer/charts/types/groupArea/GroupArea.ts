/*
 * Turns the grouped line chart into areas through its default option and the look of its series.
 */
import type { AxisOption, SeriesOption } from '../../../platform/drawing';
import { GroupLine } from '../groupLine/GroupLine';
import { groupLineOption } from '../groupLine/option';

/** The same with the areas below the lines. */
export class GroupArea extends GroupLine {
  /**
   * The base runs first, because its default option is replaced here. Without `boundaryGap` the
   * areas reach the edges.
   */
  override definition(): void {
    super.definition();
    const { xAxis, ...option } = groupLineOption();
    this.definitions.defaultOption = { ...option, xAxis: { ...(xAxis as AxisOption), boundaryGap: false } };
  }

  protected override lookOf(): SeriesOption {
    return { areaStyle: { opacity: 0.2 } };
  }
}
