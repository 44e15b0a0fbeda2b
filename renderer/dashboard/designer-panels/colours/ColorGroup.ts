import { resolveColorStops } from '../../../charts/core/options/gradients';
import { placesOfMembers } from '../../../charts/core/options/nameColours';
import {
  _findSeriesColorItem,
  _normalizeSeriesColorItems,
  _resolveSeriesColorValue,
  findMarkColours,
  NAMED_MARKS,
} from '../../../charts/core/options/seriesColours';
import { CHART_PALETTES } from '../../../charts/core/theme/palettes';
import { themeManager } from '../../../charts/core/theme/ThemeManager';
import { isGiven, isRecord, listOf, type PlainRecord, recordsIn } from '../../../kernel/records';
import type { SeriesOption } from '../../../platform/drawing';
import { h } from '../../../widgets/base/h';
import type { Form, PanelContext, SchemaItem } from '../contracts';
import { layOut } from '../layOut';
import { PropertyControl } from '../PropertyControl';
import { colouredParts, type NamedSeries } from '../series/names';
import { cssPrefix, type TextKey, t } from '../toolkit';
import { blocksOf, ColourMenu } from './ColourMenu';

/** The colour of one series, by its name and the measure that it shows. Records have more forms, which stay until they are changed. */
type SeriesColorItem = PlainRecord;

/** How many colours are shown where nobody knows the series yet. */
const UNKNOWN = 6;

/** So many series get a colour by hand. Nobody tells more apart. */
const MOST = 50;

/** The colours of a chart's series: a palette, or one for each that the author names. */
export class ColorGroup extends PropertyControl<unknown> {
  readonly el = h('div', `${cssPrefix}-colourGroup`).el;
  override readonly isWide = true;
  /** As they are stored, each a colour or a record with it. */
  private items: unknown[];
  private readonly menu: ColourMenu;
  private form?: Form;

  constructor(
    item: SchemaItem,
    private readonly context: PanelContext,
  ) {
    const items = _normalizeSeriesColorItems(item.default);
    super({ key: item.key ?? '', default: items });
    this.items = items;
    this.menu = new ColourMenu({
      title: item.title ?? t('xilieyanse'),
      isDisabled: Boolean(item.disabled),
      presets: CHART_PALETTES.map(({ labelKey, colors }) => {
        const look = document.createElement('span');
        look.append(...blocksOf(colors));
        return { name: t(labelKey as TextKey), colours: colors, look };
      }),
      choose: (colours) => this.replace(this.coloured(colours)),
      actions: [
        { name: t('zidingyiyanse'), run: () => this.customise() },
        { name: t('gensuizhuti'), run: () => this.replace([]) },
      ],
    });
    this.el.append(this.menu.el);
    this.show();
  }

  getValue(): unknown[] {
    return this.items;
  }

  setValue(items: unknown): void {
    this.items = _normalizeSeriesColorItems(items);
    this.show();
  }

  destroy(): void {
    this.form?.destroy();
    this.menu.destroy();
    this.el.remove();
  }

  private replace(items: SeriesColorItem[]): void {
    this.report(items);
    // Single colours that are shown are the new ones.
    if (this.form) this.customise();
  }

  /** What has a colour of its own. Before the chart is drawn, what has one already is known. */
  private get parts(): NamedSeries[] {
    const drawn = colouredParts(this.context.preview());
    if (drawn.length > 0) return drawn;
    const names = recordsIn(this.items).flatMap(({ seriesName, uuid }) =>
      seriesName ? { name: seriesName, uuid } : [],
    );
    return names as NamedSeries[];
  }

  /** The colours that the theme has for series in turn. */
  private get palette(): readonly string[] {
    const own = () => themeManager.tokens.colorPalette;
    return this.context.preview()?._withThemeTokenContext(own) ?? own();
  }

  /** By name, the places of these parts in lists of colours. Names keep theirs, whatever a filter leaves of them. */
  private placesOf(parts: readonly NamedSeries[]): Map<string, number> {
    const widget = this.context.preview();
    const names = parts.map(({ name }) => name);
    const known = widget && placesOfMembers(widget, widget.definitions.type === 'Pareto' ? names : undefined);
    return new Map(names.map((name, place) => [name, known?.get(name) ?? place]));
  }

  /** The stored colours of these parts, as the chart finds them. */
  private itemsOf(parts: readonly NamedSeries[]): unknown[] {
    const widget = this.context.preview();
    const places = this.placesOf(parts);
    const [series] = listOf<SeriesOption>(widget?.chartOptions.series);
    const hasMarks = widget?.definitions.type === 'Pareto' || NAMED_MARKS.includes(series?.type ?? '');
    if (hasMarks) return findMarkColours(this.items, [...places.keys()], places);
    return [...places].map(([name, place]) => _findSeriesColorItem(this.items, { name }, place));
  }

  /** A colour as CSS; nothing while it follows the theme. */
  private cssOf(item: unknown, place: number): string | undefined {
    const read = () => _resolveSeriesColorValue(item, place);
    const colour = this.context.preview()?._withThemeTokenContext(read) ?? read();
    if (!isRecord(colour)) return isGiven(colour) ? String(colour) : undefined;
    const stops = resolveColorStops(colour).map(({ color, offset }) => `${color} ${offset * 100}%`);
    return stops.length > 1 ? `linear-gradient(90deg, ${stops.join(', ')})` : undefined;
  }

  private show(): void {
    const { palette, parts, items } = this;
    const shown = parts.length > 0 ? this.itemsOf(parts) : items.length > 0 ? items : palette.slice(0, UNKNOWN);
    const places = [...this.placesOf(parts).values()];
    const colours = shown.map((item, position) => {
      const place = places[position] ?? position;
      return this.cssOf(item, place) ?? palette[place % palette.length] ?? '';
    });
    this.menu.show(blocksOf(colours.slice(0, MOST)));
  }

  private coloured(colours: readonly string[]): SeriesColorItem[] {
    const { parts } = this;
    const series: readonly Partial<NamedSeries>[] = parts.length > 0 ? parts : colours.map(() => ({}));
    return series.map((part, place) => itemOf(part, colours[place % colours.length]!));
  }

  /** Shows a colour for each series below the strip. The chart follows while one is dragged. */
  private customise(): void {
    const { palette } = this;
    const parts = this.parts.slice(0, MOST);
    const series: readonly Partial<NamedSeries>[] =
      parts.length > 0 ? parts : palette.slice(0, UNKNOWN).map(() => ({}));
    const stored = parts.length > 0 ? this.itemsOf(parts) : series.map((_, place) => this.items[place]);
    const places = [...this.placesOf(parts).values()];
    // The preview may lack some of the series that readers see.
    const others = this.items.flatMap((item, seriesIndex) => {
      if (stored.includes(item) || !isGiven(item)) return [];
      return [isNamed(item) ? item : { seriesIndex, ...(isRecord(item) ? item : itemOf({}, item)) }];
    });
    const items = series.map(
      ({ name }, place): SchemaItem => ({
        title: name || `${t('yanse')} ${place + 1}`,
        key: String(place),
        widget: 'colorPicker',
        allowAuto: true,
        hasGradients: true,
        fallbackColor: palette[(places[place] ?? place) % palette.length],
        default: this.cssOf(stored[place], place) ?? { mode: 'auto' },
      }),
    );
    const opened = items.map((item) => item.default);
    this.form?.destroy();
    this.form = layOut(items, this.context, () => {
      const own = series.map((part, place) => {
        const { default: colour } = items[place]!;
        const item = stored[place];
        if (colour !== opened[place] || !isGiven(item)) return itemOf(part, colour);
        // Its place would be that of another series as soon as one more is named.
        const {
          columsName: _older,
          name: _old,
          seriesIndex: _place,
          ...kept
        } = isRecord(item) ? item : itemOf(part, item);
        return { ...kept, ...nameOf(part) };
      });
      this.report([...own, ...others]);
    });
    this.el.append(this.form.el);
  }

  private report(items: SeriesColorItem[]): void {
    this.setValue(items);
    this.trigger('config_update', { key: this.option.key, value: items });
  }
}

const nameOf = ({ name = '', uuid }: Partial<NamedSeries>): SeriesColorItem => ({
  seriesName: name,
  ...(uuid !== undefined && { uuid }),
});

const itemOf = (part: Partial<NamedSeries>, color: unknown): SeriesColorItem => ({
  ...nameOf(part),
  color,
  colorStops: [],
});

const isNamed = (item: unknown): item is SeriesColorItem =>
  isRecord(item) && [item.columsName, item.name, item.seriesName].some(isGiven);
