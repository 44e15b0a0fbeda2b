import isEqual from 'lodash/isEqual';
import pick from 'lodash/pick';
import { ChartDefinition } from '../../../charts/core/definition/ChartDefinition';
import type { LMChart } from '../../../charts/core/LMChart';
import type { DataSource } from '../../../contracts/dashboard';
import type { DatasheetColumn, SheetParam } from '../../../contracts/data';
import type { DesignerOptions, EditedWidget } from '../../../contracts/designer';
import type { BoundField, ChartOptionV2, DataBlock } from '../../../contracts/widget';
import { History } from '../../../kernel/history';
import { omitKeys } from '../../../kernel/records';
import { LmMessage } from '../../../widgets/message/LmMessage';
import type { PanelContext } from '../../designer-panels/contracts';
import { readDataset } from '../../designer-panels/dataset';
import { defaultPreviewRow } from '../../designer-panels/toolkit';
import { sourceOf } from '../../records/widget';
import { t } from '../texts';
import { changeSource, listsOf, matchFields, withFields } from './fields';

const GRID_ROWS = 18;

/** What says which fields a widget shows, and where they come from. */
const BINDING = ['dimensions', 'measures', 'option'] as const;

/** Which fields are missing. */
const marksOf = ({ dimensions, measures }: ChartOptionV2): string =>
  ([...dimensions, ...measures] as BoundField[]).map(({ noSuchField }) => Boolean(noSuchField)).join();

/** What is known of the chosen dataset. */
export interface Dataset {
  source?: DataSource;
  /** None while they are read, or could not be. */
  columns?: readonly DatasheetColumn[];
  params: readonly SheetParam[];
  isLost?: boolean;
}

/** What is said of a widget by what it stands in: a container, or a page that is no dashboard. */
export interface Surroundings {
  /** It is drawn there from rows that others fetch: no levels, selectors and filters of its own, and no events. */
  isDrawnOnly?: boolean;
  /** The field by which the container repeats the widget. */
  lockedField?: BoundField;
  /** The rows that the widget gets there. */
  rows?(): Promise<DataBlock> | undefined;
}

/** One widget being edited: its record, which all panels show, and the dataset that it is bound to. */
export class Session {
  dataset: Dataset = { params: [] };
  /** Whether the preview computes with all rows. */
  seesAllRows = false;
  /** The widget as the preview shows it. */
  widget: () => LMChart | undefined = () => undefined;
  /** Asks again for rows that did not come. */
  readRows = () => {};
  /** Brings the preview up to date. */
  redraw = () => {};
  readonly #history: History<ChartOptionV2>;
  readonly #opened: ChartOptionV2;
  /** The same with the marks of its fields as they are by now. */
  #matched: ChartOptionV2;
  /** Datasets that were read already: a step back shows their fields at once. */
  readonly #known = new Map<DataSource | undefined, Dataset>();
  #unlisted?: DataSource;
  #tried: ChartOptionV2 | null = null;
  #isEnded = false;

  constructor(
    readonly edited: EditedWidget & Surroundings,
    readonly options: DesignerOptions,
    private readonly changed: () => void,
  ) {
    this.#opened = withFields(edited.chartData);
    this.#matched = this.#opened;
    this.#history = new History(this.#opened);
  }

  get chart(): ChartOptionV2 {
    return this.#history.state;
  }

  /** What the preview shows: the record, or what a dialog tries out. */
  get shown(): ChartOptionV2 {
    return this.#tried ?? this.chart;
  }

  get type(): ChartDefinition {
    return this.widget()?.definitions ?? new ChartDefinition();
  }

  get canUndo(): boolean {
    return this.#history.canUndo;
  }

  get canRedo(): boolean {
    return this.#history.canRedo;
  }

  /** Whether there is something to save. Very old steps are forgotten, so that none back need not mean none done. */
  get isChanged(): boolean {
    return !isEqual(this.chart, this.#matched);
  }

  /**
   * What the host gets: the very record that it gave, when neither its author nor its dataset has changed anything. Fields
   * that nobody has changed stay in the form in which they were stored.
   */
  get saved(): ChartOptionV2 {
    const { chartData } = this.edited;
    const [now, before] = [this.chart, this.#matched];
    if (marksOf(now) !== marksOf(this.#opened)) return now;
    if (!this.isChanged) return chartData;
    const isBoundAsBefore = isEqual(pick(now, BINDING), pick(before, BINDING));
    const isOfToday = chartData.version === 2 && [chartData.dimensions, chartData.measures].every(Array.isArray);
    if (!isBoundAsBefore || !isOfToday) return now;
    const { option, ...own } = now;
    const source = { ...omitKeys(option ?? {}, ['dataConfig']), ...pick(chartData.option, 'dataConfig') };
    return {
      ...own,
      ...pick(chartData, 'dimensions', 'measures', 'drilldown'),
      ...(Object.keys(source).length > 0 && { option: source }),
    };
  }

  /** Shows another record in the preview, until null or an edit ends it. */
  tryOut(next: ChartOptionV2 | null): void {
    this.#tried = next;
    this.redraw();
  }

  /** A step of the author. */
  edit(next: ChartOptionV2, key?: string): void {
    if (next === this.chart && !this.#tried) return;
    this.#tried = null;
    this.#history.push(next, key);
    this.#match();
    this.changed();
  }

  undo(): void {
    if (this.canUndo) this.#follow(this.#history.undo());
  }

  redo(): void {
    if (this.canRedo) this.#follow(this.#history.redo());
  }

  #follow(chart: ChartOptionV2): void {
    if (this.#sourceIn(chart) !== this.dataset.source) this.#showFields();
    this.#match();
    this.changed();
  }

  /** A dashboard may have lost the entry of a dataset that its widgets still ask for. */
  #sourceIn({ option }: ChartOptionV2): DataSource | undefined {
    const { data_id, data_name } = option?.dataConfig ?? {};
    const listed = sourceOf({ data_id, data_name }, this.edited.dataSheets);
    if (listed || !data_id) return listed;
    if (this.#unlisted?.id !== data_id) this.#unlisted = { id: data_id, name: data_name ?? '', type: 2 };
    return this.#unlisted;
  }

  /** Another dataset, or none. */
  choose(source?: DataSource): void {
    if (source === this.#sourceIn(this.chart)) return;
    this.edit(changeSource(this.chart, source));
    this.#showFields();
  }

  #showFields(): void {
    const known = this.#known.get(this.#sourceIn(this.chart));
    if (!known) return void this.readFields();
    this.dataset = known;
    this.#match();
    this.changed();
  }

  /** What did not come, or may be another by now. */
  refresh(): void {
    void this.readFields();
    this.readRows();
  }

  /**
   * Reads the fields of the chosen dataset, which may have others by now. The newest question counts; without an answer
   * those that are known stay.
   */
  async readFields(): Promise<void> {
    const source = this.#sourceIn(this.chart);
    const known = this.#known.get(source);
    const asked: Dataset = { source, params: [], ...known };
    this.dataset = asked;
    this.changed();
    const found = await readDataset(source, this.options).catch((error) => {
      console.warn('[chart designer] fields:', error);
      return undefined;
    });
    if (this.#isEnded || this.dataset !== asked) return;
    if (found) this.#known.set(source, { source, ...found });
    else if (known) LmMessage.error(t('ziduanmeiyouduqu'));
    this.dataset = this.#known.get(source) ?? { source, params: [], isLost: true };
    this.#match();
    this.changed();
  }

  /** Fields that the dataset has lost are marked, also those of earlier steps, and no longer when they are back. */
  #match(): void {
    const { source, columns } = this.dataset;
    if (!source) return;
    this.#history.replace(matchFields(this.chart, columns));
    if (this.#sourceIn(this.#opened) === source) this.#matched = matchFields(this.#matched, columns);
  }

  /** How many rows the preview asks for; 0 are all. A limit that was saved once holds for readers too. */
  get rowLimit(): number {
    if (this.savedLimit > 0) return this.savedLimit;
    return this.seesAllRows ? 0 : this.previewRows;
  }

  /** A grid has many charts. */
  get previewRows(): number {
    return this.chart.type === 'GridContainer' ? GRID_ROWS : defaultPreviewRow;
  }

  get savedLimit(): number {
    return Number(this.chart.option?.dataConfig?.preview_row) || 0;
  }

  seeAllRows(all: boolean): void {
    this.seesAllRows = all;
    const { option } = this.chart;
    if (all && this.savedLimit > 0) {
      this.edit({ ...this.chart, option: { ...option, dataConfig: { ...option?.dataConfig, preview_row: 0 } } });
    } else this.changed();
  }

  /** What controls and dialogs may know of the widget, as it is when they ask. */
  get context(): PanelContext {
    const { options, edited } = this;
    const chart = () => this.chart;
    return {
      options,
      get chart() {
        return chart();
      },
      page: edited.page,
      sources: edited.dataSheets,
      fields: () => listsOf(this.chart),
      preview: () => this.widget(),
    };
  }

  end(): void {
    this.#isEnded = true;
  }
}
