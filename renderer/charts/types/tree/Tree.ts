import type { PointEvent, SeriesOption } from '../../../platform/drawing';
import { escapeHtml } from '../../core/base/html';
import { LABEL_POSITIONS } from '../../core/options/encodings/labels';
import { themeManager } from '../../core/theme/ThemeManager';
import { MarkChart } from '../shared/MarkChart';
import { branchesOf } from './branches';
import { treeOption } from './option';
import { treeSchema } from './schema';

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

  /** A node stands for all that hangs on it. */
  override rowOf(): undefined {
    return undefined;
  }

  protected fill(series: SeriesOption): void {
    const root = branchesOf(this.namedRows);
    // The root that holds several members together is nobody to name.
    const isOurs = new Set(this.rows.map(([member]) => member)).size !== 1;
    series.data = [isOurs ? { ...root, label: { show: false } } : root];
  }

  protected describe({ name, value }: PointEvent): string {
    const text = value === undefined || value === null ? '' : `: ${this.shownValue(value)}`;
    return escapeHtml(name + text);
  }
}
