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
    series.data = [branchesOf(this.namedRows)];
  }

  protected describe({ name, value }: PointEvent): string {
    const text = value === undefined || value === null ? '' : `: ${this.shownValue(value)}`;
    return escapeHtml(name + text);
  }
}
