import { recordOf } from '../../../kernel/records';
import type { PointEvent, SeriesOption } from '../../../platform/drawing';
import { escapeHtml } from '../../core/base/html';
import { getColumnName } from '../../core/base/texts';
import { lengthOf } from '../../core/options/categoryLabels';
import { LABEL_POSITIONS } from '../../core/options/encodings/labels';
import { themeManager } from '../../core/theme/ThemeManager';
import { largestPlaces, MOST_DRAWN } from '../shared/largest';
import { MarkChart } from '../shared/MarkChart';
import { branchesOf, prune, withRows } from './branches';
import { treeOption } from './option';
import { treeSchema } from './schema';

/** Of the width, what the names of the last level take. */
const [LEAST, MOST] = [0.2, 0.4];
const LETTER = 12;

/** The members of several dimensions, each below that of the one before. */
export class Tree extends MarkChart {
  definition(): void {
    Object.assign(this.definitions, {
      dataType: 1,
      defaultOption: treeOption(themeManager.tokens),
      jsonConfig: treeSchema,
      labelPlace: 'none',
      categoryAxis: 'none',
      encoding: { labelPosition: LABEL_POSITIONS.beside },
    });
  }

  protected override get crowded(): string[] {
    return this.rows.length > MOST_DRAWN ? this.dataHandler.renderIndexs.slice(-1).map(getColumnName) : [];
  }

  /** A node stands for all that hangs on it. */
  override rowOf(): undefined {
    return undefined;
  }

  /** The library fails where a branch of the tree that it shows is gone. */
  protected override get startsEmpty(): boolean {
    return true;
  }

  protected fill(series: SeriesOption): void {
    const largest = new Set(largestPlaces(this.rows.map((row) => Math.abs(Number(row.at(-1)) || 0))));
    const all = withRows(branchesOf(this.namedRows), this.namedRows);
    const [root = all] = this.crowded.length > 0 ? prune(all, largest) : [];
    // The root that holds several members together is nobody to name.
    const isOurs = new Set(this.rows.map(([member]) => member)).size !== 1;
    series.data = [isOurs ? { ...root, label: { show: false } } : root];
    // The names of the last level stand beside it.
    const { width } = this.room;
    const longest = this.namedRows.reduce((most, row) => Math.max(most, lengthOf(String(row.at(-2) ?? ''))), 0);
    const beside = Math.max(LEAST * width, Math.min(MOST * width, (longest + 2) * LETTER));
    series.right = beside;
    const leaves = recordOf(series.leaves);
    series.leaves = { ...leaves, label: { width: beside - LETTER, overflow: 'truncate', ...recordOf(leaves.label) } };
  }

  protected describe({ name, value }: PointEvent): string {
    const text = value === undefined || value === null ? '' : `: ${this.shownValue(value)}`;
    return escapeHtml(name + text);
  }
}
