/*
 * Draws one measure as several lines, one for each member of the second dimension, over the
 * categories of the first. `nameCategories` reads the groups and notes which data row belongs to
 * each line and category. `buildSeries` and `rowOf` work from these notes, so it has to run before
 * them whenever the data changes.
 */
import { listOf } from '../../../kernel/records';
import type { PointEvent, SeriesOption } from '../../../platform/drawing';
import type { Mark } from '../../core/base/mark';
import type { Limit } from '../../core/CartesianChart';
import { setCategories } from '../../core/options/axes';
import { sharedLook } from '../../core/options/series';
import { Line } from '../line/Line';
import { drawnGroups, NO_GROUPS, rowsOfMembers } from '../shared/groups';
import { setGroupTooltip } from '../shared/groupTooltip';
import { crowdedAmong } from '../shared/largest';
import { oldLabelOf } from '../shared/olderLabels';
import { groupLineOption, SYMBOLS } from './option';
import { groupLineSchema } from './schema';

/** One measure over the first dimension, with a line for each member of the second one. */
export class GroupLine extends Line {
  /**
   * `#rows[n]` belongs to `#groups.members[n]`, so both are replaced together.
   */
  #groups = NO_GROUPS;
  /** By series, then by category. */
  #rows: (number | undefined)[][] = [];

  override definition(): void {
    super.definition();
    Object.assign(this.definitions, {
      seriesShow: 'member',
      defaultOption: groupLineOption(),
      jsonConfig: groupLineSchema,
    });
  }

  protected override get crowded(): string[] {
    // Skips the first dimension, which names the categories and not the lines.
    return crowdedAmong(this, this.dataHandler.renderIndexs.slice(1));
  }

  /**
   * A point's `dataIndex` is a category here, not a data row, so the row is looked up. Undefined
   * means that the member has no row in that category.
   */
  override rowOf({ seriesIndex = 0, dataIndex }: Mark): number | undefined {
    return this.#rows[seriesIndex]?.[dataIndex];
  }

  override pointText({ value }: PointEvent): unknown {
    const [measure] = this.dataHandler.bindMeasures;
    return measure && this.dataHandler.formatValue(measure, value);
  }

  protected override nameCategories(limit: Limit): void {
    const { chartOptions, dataHandler } = this;
    const [outer] = dataHandler.renderIndexs;
    this.#groups = drawnGroups(this).groups;
    this.#rows = rowsOfMembers(this.#groups);
    const names = this.#groups.categories.map((category) => outer && dataHandler.formatValue(outer, category));
    setCategories(chartOptions, limit(names));
  }

  protected override buildSeries(limit: Limit): SeriesOption[] {
    const { chartOptions, dataHandler } = this;
    const inner = dataHandler.renderIndexs[1];
    const [measure] = dataHandler.bindMeasures;
    const template = sharedLook(listOf(chartOptions.series)[0]);
    if (!inner || !measure) return [];
    const values = dataHandler.getDataByColumn(measure.uuid);
    // Fetches each line's values by row number: rows [0, undefined, 4] become [values[0], null,
    // values[4]]. The null keeps later points over their own categories, and `connectNulls` draws
    // the line across the gap.
    return this.#groups.members.map((member, position) => ({
      ...template,
      type: 'line',
      label: { ...template.label, ...oldLabelOf(this.extensions.seriesLabels) },
      name: String(dataHandler.formatValue(inner, member) ?? ''),
      data: limit(this.#rows[position]!.map((row) => (row === undefined ? null : (values[row] ?? null)))),
      connectNulls: true,
      showSymbol: true,
      ...this.lookOf(position),
    }));
  }

  /** What tells one line from the others besides its colour. */
  protected lookOf(position: number): SeriesOption {
    // The marks repeat after seven lines: position 7 gives 7 % 7 = 0, a circle again.
    const symbol = SYMBOLS[position % SYMBOLS.length];
    return { symbol, symbolSize: 8, emphasis: { focus: 'series', lineStyle: { width: 3 } } };
  }

  override _transData(): void {
    super._transData();
    setGroupTooltip(this);
  }
}
