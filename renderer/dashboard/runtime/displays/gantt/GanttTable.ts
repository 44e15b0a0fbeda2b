/*
 * Shows tasks from a widget's data as table rows with bars on a time line beside them. Settings
 * are resolved from theme and author first, then render puts both halves into one scroller and
 * fills them from the data handler. The table gets formatted texts and the chart gets raw values,
 * row by row in the same order. The chart decides which rows are drawn and reports them to the
 * table, which keeps the two in step.
 */
import './ganttTable.css';
import { cssPrefix } from '../../../../charts/core/base/cssPrefix';
import { getColumnName } from '../../../../charts/core/base/texts';
import { LMChart } from '../../../../charts/core/LMChart';
import { themeManager } from '../../../../charts/core/theme/ThemeManager';
import type { ChartConfig } from '../../../../contracts/widget';
import { h } from '../../../../widgets/base/h';
import {
  chartVariables,
  type GanttSettings,
  resolveGanttChartConfig,
  tableVariables,
  tableWidthOf,
  toThemeConfig,
} from './options';
import { Gantt } from './renderer/Gantt';
import { viewModeOf } from './renderer/TimeScale';
import type { TaskRecord } from './renderer/tasks';
import { ganttSchema } from './schema';
import { type TableRow, TaskTable } from './TaskTable';

/** The last dimensions are the task, its start and its end. */
const TASK_FIELDS = 3;
/** In a narrower place the table only names the tasks: their bars show all else. */
const ROOM_FOR_DATES = 480;

/** Shows a project plan: a table of its tasks, and each as a bar on a time line beside it. */
export class GanttTable extends LMChart {
  /** Table and chart scroll together. */
  readonly #scroller = h('div', `${cssPrefix}-gantt`);
  readonly #table = new TaskTable();
  /**
   * Has to stand below the scroller and the table: the scroller is read at once, and the table as
   * soon as a callback runs.
   */
  readonly #chart = new Gantt({
    scroller: this.#scroller.el,
    covered: () => this.#table.el.el.offsetWidth,
    drawn: (first, end) => this.#table.show(first, end),
    // Clicks and drags on bars reach those who listen on the widget itself.
    trigger: (name, ...values) => this.trigger(name, ...values),
  });
  /**
   * What the last fill has used. resize compares it with the present width and fills again only
   * when the two differ.
   */
  #namesOnly = false;
  declare settings: GanttSettings;

  definition(): void {
    Object.assign(this.definitions, {
      type: 'GanttTable',
      indexCount: [TASK_FIELDS, -1],
      columnCount: [1, -1],
      jsonConfig: ganttSchema,
    });
  }

  _transOption(chartConfig: ChartConfig): void {
    const { themeRuntime, appearance } = this;
    const theme = themeRuntime
      ? toThemeConfig(themeRuntime.resolveWidgetAppearance(appearance).table, themeManager.tokens)
      : {};
    this.settings = resolveGanttChartConfig(theme, chartConfig);
  }

  /**
   * Nothing to prepare, as #fill reads the data handler directly.
   */
  _transData(): void {}

  render(): void {
    const { settings } = this;
    // Built at the first render and kept afterwards, so later renders change variables and rows
    // but not the elements.
    if (!this.controlEl.contains(this.#scroller)) {
      const content = h('div', `${cssPrefix}-gantt_content`).children(this.#table.el, this.#chart.el);
      this.controlEl.child(this.#scroller.child(content));
    }
    this.#table.el.css(tableVariables(settings));
    h(this.#chart.el).css(chartVariables(settings));
    this.#fill();
    this.closeLoading();
  }

  /** A plan without tasks shows the days around today. */
  protected override get lacksRows(): boolean {
    return false;
  }

  /** What was hidden draws its rows now. */
  override resize(): void {
    if (this.#isNarrow !== this.#namesOnly) this.#fill();
    this.#chart.fit();
  }

  get #isNarrow(): boolean {
    const { clientWidth } = this.#scroller.el;
    // Without a width, as in a hidden place, the last choice stands, so hiding a plan does not
    // swap its columns.
    return clientWidth === 0 ? this.#namesOnly : clientWidth < ROOM_FOR_DATES;
  }

  override destroy(): void {
    this.#chart.destroy();
    super.destroy();
  }

  #fill(): void {
    const { dataHandler } = this;
    const dimensions = dataHandler.renderIndexs;
    const [progress] = dataHandler.bindMeasures;
    const fields = progress ? [...dimensions, progress] : dimensions;
    const texts = fields.map(({ uuid }) => dataHandler.getFormatDataByColumn(uuid));
    const rows: TableRow[] = (texts[0] ?? []).map((_, row) =>
      Object.fromEntries(fields.map(({ uuid }, place) => [uuid, texts[place]![row]])),
    );
    // Counted from the end, so further dimensions may stand before the task. They appear in the
    // table alone.
    const [names, starts, ends] = dimensions.slice(-TASK_FIELDS).map(({ uuid }) => dataHandler.getDataByColumn(uuid));
    const shares = progress ? dataHandler.getDataByColumn(progress.uuid) : [];
    const tasks = rows.map(
      (_, row): TaskRecord => ({
        id: String(row),
        name: String(names?.[row] ?? ''),
        start: starts?.[row],
        end: ends?.[row],
        progress: shares[row],
      }),
    );
    this.#namesOnly = this.#isNarrow;
    // Cuts the last two dimensions, start and end: of phase, task, start and end the first two
    // stay. The progress is left out as well.
    const shown = this.#namesOnly ? dimensions.slice(0, 1 - TASK_FIELDS) : fields;
    this.#table.update(
      shown.map((field) => ({ key: field.uuid, name: getColumnName(field) })),
      rows,
      tableWidthOf(this.settings),
    );
    // Comes after the table, so a width asked for through covered is that of the columns just set.
    this.#chart.update(tasks, viewModeOf(this.settings.gantt.model));
  }
}
