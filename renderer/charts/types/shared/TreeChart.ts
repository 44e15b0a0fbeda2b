/*
 * Turns the bound rows into a tree of items for a series and supplies the text of its labels and
 * tooltip. `fill` builds the tree first, then sets joined totals on its branches level by level,
 * and last leaves a formatter that runs later for each label. Label and tooltip both read a point
 * through `valuesOf` and `shownValue`, so they write its value alike.
 */
import { isGiven } from '../../../kernel/records';
import type { PointEvent, SeriesOption } from '../../../platform/drawing';
import type { BoundField } from '../../contracts';
import { escapeHtml } from '../../core/base/html';
import { getColumnName } from '../../core/base/texts';
import { LABEL_POSITIONS } from '../../core/options/encodings/labels';
import { customLabelOWO } from '../../core/options/labels';
import { MarkChart, valuesOf } from './MarkChart';
import { createTree, type TreeItem } from './memberTree';
import { membersBelowZero } from './values';

/**
 * Row 0 is a real row, so the test is against null. An item with null stands for the rows below
 * it: over leaves of rows 3 and 4 it gives [3, 4].
 */
const rowsIn = ({ sourceIndex, children = [] }: TreeItem): number[] =>
  sourceIndex === null ? children.flatMap(rowsIn) : [sourceIndex];

/** A measure over a hierarchy, as areas within areas. */
export abstract class TreeChart extends MarkChart {
  protected describeType(): void {
    Object.assign(this.definitions, {
      dataType: 1,
      labelPlace: 'none',
      categoryAxis: 'none',
      encoding: { labelPosition: LABEL_POSITIONS.inside },
    });
  }

  protected override get belowZero(): string[] {
    return membersBelowZero(this);
  }

  /** What a label says where the author wrote no text of his own. */
  protected abstract labelOf(name: string, value: string): string;

  protected fill(series: SeriesOption): void {
    const [column] = this.dataHandler.bindMeasures;
    // The way back to all begins with it.
    series.name = column && getColumnName(column);
    const items = createTree(this.rows, this.namedRows);
    series.data = items;
    if (column) this.#joinBranches(items, column);
    const { success, content } = customLabelOWO.getContent(this.extensions.seriesLabels?.labelFormatter);
    const formatter = (point: PointEvent) => {
      const { name } = point;
      const [value] = valuesOf(point);
      const shown = isGiven(value) ? this.shownValue(value) : '';
      if (!success) return this.labelOf(name, shown);
      // Without a measure or a shown value the template stays as written, and an empty one gives
      // way to the name.
      return column && shown ? customLabelOWO.contentrReplace({ column, data: shown, content }) : content || name;
    };
    series.label = { ...series.label, formatter };
  }

  /** The library adds up what lies within an item. Means and counts of different values are those of all its rows. */
  #joinBranches(items: readonly TreeItem[], measure: BoundField): void {
    const branches = items.filter(({ children }) => children);
    // The totals are read back by the place of each branch in this list. Having no branches ends
    // the descent, and so does a falsy result, which leaves the deeper levels as they are.
    const totals = branches.length > 0 && this.dataHandler.joinRows(measure, branches.map(rowsIn));
    if (!totals) return;
    branches.forEach((branch, place) => {
      branch.joined = totals[place];
    });
    this.#joinBranches(
      branches.flatMap(({ children = [] }) => children),
      measure,
    );
  }

  protected describe(point: PointEvent): string {
    const { seriesName = '', marker = '', name } = point;
    const text = `${escapeHtml(name)}: ${escapeHtml(this.shownValue(valuesOf(point)[0]))}`;
    return `<p style="margin:0">${escapeHtml(seriesName)}</p><p style="margin:0">${marker}${text}</p>`;
  }
}
