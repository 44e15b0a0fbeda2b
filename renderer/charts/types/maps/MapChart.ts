import { isRecord, listOf, type PlainRecord, recordOf } from '../../../kernel/records';
import type { PointEvent, SeriesOption } from '../../../platform/drawing';
import { LmMessage } from '../../../widgets/message/LmMessage';
import type { ChartConfig } from '../../contracts';
import { chartshow } from '../../core/base/chartshow';
import { LibraryChart } from '../../core/LibraryChart';
import { mergeChartOption } from '../../core/options/merge';
import { processExtensions } from '../../core/options/processExtensions';
import { themeManager } from '../../core/theme/ThemeManager';
import { DrawnOutline } from './DrawnOutline';
import { dividedRegions, keptOutline, MissingOutline, type Outline, type RegionFeature, readOutline } from './outlines';
import {
  buildRegionUrl,
  generateRegionArray,
  is_drillDown,
  isChina,
  labelsOf,
  type MapPlace,
  type MapTraits,
  NATION,
  type PathEntry,
  pathAbove,
  provincePath,
  showsWayUp,
  WORLD,
} from './regions';
import { keepView, REGION_SETTINGS } from './style';
import { WayUp } from './WayUp';

/** An outline on the screen, and the way to it. */
interface Picture {
  url: string;
  path: readonly PathEntry[];
  outline: Outline;
}

/**
 * A map of administrative regions, into which readers go by a press. A step only changes the path and draws; the outline
 * of the path is what the drawing waits for. So the start, both ways and a refresh are one road.
 */
export abstract class MapChart extends LibraryChart implements MapPlace {
  abstract readonly traits: MapTraits;

  /** From the top of the map down to the region that is shown, or that will be when its outline has come. */
  mapLevel: readonly PathEntry[] = [NATION];
  /** The start that the author has fixed, as it was last taken. */
  fixedRegion: readonly string[] = [];
  readonly #outline = new DrawnOutline(`Map-${this.id}`);
  #picture: Picture | null = null;
  /** The outline of the last drawing. */
  #drawn: Outline | null = null;
  /** The next drawing is a step of the reader, and not a refresh. */
  #isStep = false;
  /** What there is no outline for is asked for once. */
  readonly #missing = new Set<string>();
  #wayUp: WayUp | null = null;

  get mapBaseUrl(): string {
    return `${this.staticPath}/map`;
  }

  get levelBottom(): number {
    return Number(this.#basics.levelBottom ?? 3);
  }

  get levelTop(): number {
    return Number(this.#basics.levelTop ?? 3);
  }

  get #basics(): PlainRecord {
    return recordOf(this.chartConfig.chartBasic);
  }

  /** Which regions have outlines of their own; nothing until the list is there, which the first call asks for. */
  #dividedRegions(): ReturnType<typeof dividedRegions> {
    return dividedRegions(`${this.staticPath}/jsonData/amapGaoDe.json`);
  }

  protected get regions(): readonly RegionFeature[] {
    return this.#picture?.outline.features ?? [];
  }

  /** A region as readers call it. Rows, the path and the outlines know it by its own name. */
  protected readonly nameOf = (region: string): string => {
    if (region === WORLD.region) return chartshow.t('shijie');
    if (region === NATION.region) return chartshow.t('quanguo');
    if (chartshow.getLang() === 'zh') return region;
    return this.regions.find(({ properties }) => properties.name === region)?.properties.name_en ?? region;
  };

  // The way to a region.

  override prepare(stop: AbortSignal): Promise<void> | undefined {
    if (!this.#isStep) this.#startOver();
    this.#isStep = false;
    const path = this.mapLevel;
    const url = buildRegionUrl(path, this);
    const outline = this.#picture?.url === url ? this.#picture.outline : keptOutline(url);
    if (outline) return this.#show({ url, path, outline });
    return readOutline(url, stop).then((read) => {
      if (!stop.aborted) this.#show({ url, path, outline: read });
    });
  }

  #startOver(): void {
    const labels = labelsOf(this.#basics.region);
    if (this.traits.keepsPlace && labels.join('-') === this.fixedRegion.join('-')) return;
    this.fixedRegion = labels;
    this.mapLevel = this.#nearest(this.traits.world ? generateRegionArray(labels) : provincePath(labels));
  }

  /** A region, or the first around it that may have an outline. */
  #nearest(path: readonly PathEntry[]): readonly PathEntry[] {
    if (!this.#missing.has(buildRegionUrl(path, this))) return path;
    return path.length > 1 ? this.#nearest(path.slice(0, -1)) : [NATION];
  }

  #show(picture: Picture): undefined {
    if (this.#picture?.outline !== picture.outline) {
      this.#outline.set({ geoJson: { type: 'FeatureCollection', features: picture.outline.features } });
    }
    this.#picture = picture;
    // The first press wants to know.
    this.#dividedRegions();
  }

  /** Path and picture go back to where they were. A start without an outline gives way to the region around it. */
  override prepareFailed(error: unknown): void {
    const failed = this.mapLevel;
    const { region } = failed.at(-1) ?? NATION;
    const message = chartshow.t('dituwufadakai', { name: this.nameOf(region) });
    if (this.$parent?.chartCallBack) this.$parent.chartCallBack({ action: 'message', type: 'error', message });
    else LmMessage.error(message);
    const url = buildRegionUrl(failed, this);
    if (error instanceof MissingOutline) this.#missing.add(url);
    const isOther = (path: readonly PathEntry[]) => buildRegionUrl(path, this) !== url;
    const back = [this.#nearest(failed), this.#picture?.path ?? [NATION]].find(isOther);
    if (back) this.#go(back);
    else this.errorRender(null, message);
  }

  #go(path: readonly PathEntry[]): void {
    this.mapLevel = path;
    this.#isStep = true;
    this.clearClickCard();
    this.redraw();
    this.#wayUp?.update();
  }

  /** Where the reader is, without a step whose outline hasn't come yet: the next one starts from what is seen. */
  get #place(): MapPlace {
    const { traits, levelBottom, levelTop } = this;
    return { traits, levelBottom, levelTop, mapLevel: this.#picture?.path ?? this.mapLevel };
  }

  /** The step that a press on a region means; nothing where the map ends there. */
  protected stepInto(name: string): (() => void) | undefined {
    const place = this.#place;
    const { level, adcode } = this.regions.find(({ properties }) => properties.name === name)?.properties ?? {};
    const isDivided = this.#dividedRegions()?.get(name) ?? true;
    if (!level || !is_drillDown(place, { name, level })) return undefined;
    if (place.mapLevel[0]?.level === 'world' && isChina(name)) return () => this.#go([NATION]);
    return isDivided ? () => this.#go([...place.mapLevel, { region: name, level, code: Number(adcode) }]) : undefined;
  }

  goUp(): void {
    const above = pathAbove(this.#place);
    if (above) this.#go(above);
  }

  // The picture.

  /** Puts the data on the regions. */
  protected abstract fill(): void;

  /** The settings that the type reads itself, by their keys. */
  protected get ownSettings(): readonly string[] {
    return [];
  }

  _transOption(chartConfig: ChartConfig): void {
    mergeChartOption([...REGION_SETTINGS, 'chartBasic', ...this.ownSettings], chartConfig, this.chartOptions);
    processExtensions(chartConfig, this.chartOptions);
  }

  _transData(): void {
    const { chartOptions } = this;
    const [regions] = listOf<SeriesOption>(chartOptions.series);
    if (!regions) return;
    regions.map = this.#outline.name;
    if (isRecord(chartOptions.geo)) chartOptions.geo.map = this.#outline.name;
    regions.data = this.regions.map(({ properties: { name, level, adcode } }) => {
      return { name, shownName: this.nameOf(name), value: 0, level, cityCode: adcode, sourceIndex: null };
    });
    this.fill();
  }

  /** A value as its measure is written. */
  protected shown(value: unknown): string {
    const [measure] = this.dataHandler.bindMeasures;
    return String((measure ? this.dataHandler.formatValue(measure, value) : value) ?? '');
  }

  /** A filter that leaves nothing leaves the regions, and the way out of them. */
  protected override get lacksRows(): boolean {
    return false;
  }

  override render(): void {
    if (!this.drawing) return;
    const { outline = null } = this.#picture ?? {};
    if (outline === this.#drawn) keepView(this.drawing, this.chartOptions);
    this.#drawn = outline;
    this.#wayUp ??= new WayUp(
      this.controlEl,
      () => showsWayUp(this),
      () => this.goUp(),
    );
    super.render();
    this.#wayUp.place(themeManager.tokens.textColorSecondary);
  }

  protected override get answersPresses(): boolean {
    return super.answersPresses || this.regions.some(({ properties }) => this.stepInto(properties.name));
  }

  override onPointClick(point: PointEvent): void {
    point.event?.event?.stopPropagation();
    this.press(point);
  }

  protected abstract press(point: PointEvent): void;

  override destroy(): void {
    if (this._destroyed) return;
    super.destroy();
    this.#outline.release();
    this.#picture = null;
  }
}
