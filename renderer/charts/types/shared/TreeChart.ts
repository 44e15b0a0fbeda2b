import { listOf } from '../../../kernel/records';
import type { PointEvent, SeriesOption } from '../../../platform/drawing';
import { escapeHtml } from '../../core/base/html';
import { getColumnName } from '../../core/base/texts';
import { LABEL_POSITIONS } from '../../core/options/encodings/labels';
import { customLabelOWO } from '../../core/options/labels';
import { MarkChart } from './MarkChart';
import { createTree } from './memberTree';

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

  /** What a label says where the author wrote no text of his own. */
  protected abstract labelOf(name: string, value: string): string;

  protected fill(series: SeriesOption): void {
    const [column] = this.dataHandler.bindMeasures;
    // The way back to all begins with it.
    series.name = column && getColumnName(column);
    series.data = createTree(this.rows, this.namedRows);
    const { success, content } = customLabelOWO.getContent(this.extensions.seriesLabels?.labelFormatter);
    const formatter = ({ name, value }: PointEvent) => {
      const shown = listOf(value)[0] === undefined ? '' : this.shownValue(listOf(value)[0]);
      if (!success) return this.labelOf(name, shown);
      return column && shown ? customLabelOWO.contentrReplace({ column, data: shown, content }) : content || name;
    };
    series.label = { ...series.label, formatter };
  }

  protected describe({ seriesName = '', marker = '', name, value }: PointEvent): string {
    const text = `${escapeHtml(name)}: ${escapeHtml(this.shownValue(listOf(value)[0]))}`;
    return `<p style="margin:0">${escapeHtml(seriesName)}</p><p style="margin:0">${marker}${text}</p>`;
  }
}
