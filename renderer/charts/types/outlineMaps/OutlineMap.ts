/*
 * Draws a map from an outline that a subclass supplies and parses. `prepare` gets the content from
 * the settings, from what was read before or over the network, and `#take` parses it and hands it
 * to the drawn outline. This has to come before `_transData`, which joins the rows to the region
 * names. `#isNew` links the steps: taking an outline sets it, drawing reads it, and a finished
 * `render` clears it.
 */
import { isRecord } from '../../../kernel/records';
import type { PointEvent } from '../../../platform/drawing';
import type { ChartConfig } from '../../contracts';
import { chartshow } from '../../core/base/chartshow';
import { escapeHtml } from '../../core/base/html';
import { getColumnName } from '../../core/base/texts';
import { LibraryChart } from '../../core/LibraryChart';
import { mergeChartOption } from '../../core/options/merge';
import { processExtensions } from '../../core/options/processExtensions';
import { getters } from '../../core/server/registry';
import { type DrawableOutline, DrawnOutline } from '../maps/DrawnOutline';
import { describeRow } from '../maps/describe';
import { paintRegions, scaleRegions } from '../maps/paint';
import { firstSeries, keepView, REGION_SETTINGS, styleRegions } from '../maps/style';

/** What an outline shows, and the names of its regions. */
export interface NamedOutline {
  outline: DrawableOutline;
  names: ReadonlySet<string>;
}

/** Pages reach uploaded files by their path alone; a copied link also names the server, which is another site to them. */
function pathOfUpload(address: string): string {
  // Slashes at the end of the setting are dropped, so the path that remains starts with `/media/`.
  const server = getters('serverAddress')?.replace(/\/+$/, '');
  return server && address.startsWith(`${server}/media/`) ? address.slice(server.length) : address;
}

/** A map whose outline its author supplies, with a value for each region. */
export abstract class OutlineMap extends LibraryChart {
  /**
   * `mapName` runs here, after the base constructor but before the fields of a subclass exist, so
   * it can't use those.
   */
  readonly #outline = new DrawnOutline(this.mapName());
  /** What was read, by its address. */
  readonly #read = new Map<string, string>();
  #content: unknown = null;
  #names: ReadonlySet<string> = new Set();
  /** The library draws another outline under a known name only where it has cleared the last one. */
  #isNew = false;

  /** The outline, or the address of its file. */
  protected abstract readonly source: unknown;
  /** Whether that is the outline itself. */
  protected abstract isContent(source: unknown): boolean;
  /** Throws when it can't be drawn. */
  protected abstract parse(content: unknown): NamedOutline;
  protected abstract mapName(): string;

  /**
   * Gives a promise only when a file has to be fetched. With the content at hand it works at once,
   * and a failure to parse is thrown directly.
   */
  override prepare(stop: AbortSignal): Promise<void> | undefined {
    const { source } = this;
    const address = this.isContent(source) ? undefined : String(source);
    const content = address === undefined ? source : this.#read.get(address);
    if (content !== undefined) return this.#take(content);
    return this.#load(address!, stop);
  }

  async #load(address: string, stop: AbortSignal): Promise<void> {
    const response = await fetch(pathOfUpload(address), { signal: stop }).catch((cause) => {
      throw new Error(chartshow.t('huoquditushibai'), { cause });
    });
    if (!response.ok) throw new Error(chartshow.t('huoquditushibai'), { cause: response.status });
    const content = await response.text();
    // A stopped request must not replace an outline that was taken after it.
    if (stop.aborted) return;
    this.#take(content);
    // Kept only once it has been parsed, so a file that fails is asked for again next time.
    this.#read.set(address, content);
  }

  #take(content: unknown): undefined {
    // Text is compared by value and objects by reference. The same content leaves `#isNew` alone,
    // and with it the reader's view.
    if (content === this.#content) return;
    // This may throw, and so comes before any field changes: the last outline and its names stay
    // together.
    const { outline, names } = this.parse(content);
    this.#outline.set(outline);
    this.#content = content;
    this.#names = names;
    this.#isNew = true;
  }

  /** A filter that leaves nothing leaves the regions. */
  protected override get lacksRows(): boolean {
    return false;
  }

  protected override get startsEmpty(): boolean {
    return this.#isNew || super.startsEmpty;
  }

  override render(): void {
    // The view belongs to one outline, so a new one starts without it.
    if (this.drawing && !this.#isNew) keepView(this.drawing, this.chartOptions);
    super.render();
    // Cleared last, because `startsEmpty` reads it. If drawing throws, the next attempt still
    // counts as new.
    this.#isNew = false;
  }

  _transOption(chartConfig: ChartConfig): void {
    const { chartOptions } = this;
    mergeChartOption([...REGION_SETTINGS, 'saveJsonPath', 'saveSvgPath'], chartConfig, chartOptions);
    processExtensions(chartConfig, chartOptions);
    styleRegions(firstSeries(chartOptions), chartConfig, (value) => this.#shown(value));
  }

  /**
   * Null and NaN give an empty text, so regions without a value show none.
   */
  #shown(value: unknown): string {
    const [measure] = this.dataHandler.bindMeasures;
    const text = String((measure ? this.dataHandler.formatValue(measure, value) : value) ?? '');
    return text === 'NaN' ? '' : text;
  }

  _transData(): void {
    const { dataHandler } = this;
    const series = firstSeries(this.chartOptions);
    series.map = this.#outline.name;
    // With several dimensions, the last one names the regions.
    const dimension = dataHandler.renderIndexs.at(-1);
    const [measure] = dataHandler.bindMeasures;
    const rows = dimension && measure ? dataHandler.getFormatDataByColumn(dimension.uuid).map(String) : [];
    const values = measure ? dataHandler.getDataByColumn(measure.uuid) : [];
    const named = new Set(rows);
    // For regions A and B, the rows A 4, B 9 and Elsewhere 50 all stay, as some match. Elsewhere
    // 50 alone matches nothing, and the data becomes A and B with NaN.
    const isMatched = rows.some((name) => this.#names.has(name));
    // `sourceIndex` leads a region back to its row; those added for lack of a row have null.
    series.data = [
      ...(isMatched ? rows.map((name, sourceIndex) => ({ name, value: values[sourceIndex], sourceIndex })) : []),
      ...[...this.#names]
        .filter((name) => !isMatched || !named.has(name))
        .map((name) => ({ name, value: Number.NaN, sourceIndex: null })),
    ];
    if (measure) series.name = getColumnName(measure);
    // Only values with a region count for the scale: of 4, 9 and Elsewhere's 50, it gets 4 and 9.
    const drawn = values.filter((_, row) => this.#names.has(rows[row]!));
    scaleRegions(this, drawn, (value) => this.#shown(value));
    series.tooltip = { formatter: (point: PointEvent) => this.#describe(point) };
  }

  #describe(point: PointEvent): string {
    const row = this.rowOf(point);
    const text = row === undefined ? chartshow.t('wushuju') : describeRow(this, row);
    return `${point.marker ?? ''}${escapeHtml(point.name)}<br/>${text}`;
  }

  override _applyPostDataChartConfig(): void {
    super._applyPostDataChartConfig();
    paintRegions(this);
  }

  /** A region without a row has nothing to tell. */
  override onPointClick(point: PointEvent): void {
    if (isRecord(point.data) && this.rowOf(point) !== undefined) super.onPointClick(point);
  }

  override destroy(): void {
    // A second call ends here, so the outline is released once.
    if (this._destroyed) return;
    super.destroy();
    this.#outline.release();
    this.#content = null;
  }
}
