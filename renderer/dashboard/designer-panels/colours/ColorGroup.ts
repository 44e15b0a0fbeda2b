import { resolveColorStops } from '../../../charts/core/options/gradients';
import { CHART_PALETTES } from '../../../charts/core/theme/palettes';
import { themeManager } from '../../../charts/core/theme/ThemeManager';
import { type PlainRecord, recordsIn } from '../../../kernel/records';
import { h } from '../../../widgets/base/h';
import { isAutoColour, normalizeLegacyColor } from '../../records/schema/colours';
import type { Form, PanelContext, SchemaItem } from '../contracts';
import { layOut } from '../layOut';
import { PropertyControl } from '../PropertyControl';
import { getSeriesList } from '../series/names';
import { cssPrefix, type TextKey, t } from '../toolkit';
import { blocksOf, ColourMenu } from './ColourMenu';

/** The colour of one series. Without a name it belongs to the series at its place. */
interface SeriesColorItem extends PlainRecord {
  seriesName: string;
  color: unknown;
  colorStops: unknown[];
}

/** How many colours are shown where nobody knows the series yet. */
const UNKNOWN = 6;

/** So many series get a colour by hand. Nobody tells more apart. */
const MOST = 50;

/** The colours of a chart's series: a palette, or one for each that the author names. */
export class ColorGroup extends PropertyControl<SeriesColorItem[]> {
  readonly el = h('div', `${cssPrefix}-colourGroup`).el;
  override readonly isWide = true;
  private items: SeriesColorItem[];
  private readonly menu: ColourMenu;
  private form?: Form;

  constructor(
    item: SchemaItem,
    private readonly context: PanelContext,
  ) {
    const items = recordsIn(item.default) as SeriesColorItem[];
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

  getValue(): SeriesColorItem[] {
    return this.items;
  }

  setValue(items: SeriesColorItem[] | undefined): void {
    this.items = recordsIn(items) as SeriesColorItem[];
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

  private get names(): string[] {
    const drawn = getSeriesList(this.context.preview());
    // Before the chart is drawn, those that have colours are known.
    return [...new Set(drawn.length > 0 ? drawn : this.items.map(({ seriesName }) => seriesName).filter(Boolean))];
  }

  /** The colours that the theme has for series in turn. */
  private get palette(): readonly string[] {
    const own = () => themeManager.tokens.colorPalette;
    return this.context.preview()?._withThemeTokenContext(own) ?? own();
  }

  private show(): void {
    const { palette, items } = this;
    const colours = items.length > 0 ? items.map((one, place) => shownColour(one, place, palette)) : palette;
    const count = items.length > 0 ? MOST : this.names.length || UNKNOWN;
    this.menu.show(blocksOf(colours.slice(0, count)));
  }

  private coloured(colours: readonly string[]): SeriesColorItem[] {
    const { names } = this;
    const series = names.length > 0 ? names : colours.map(() => '');
    return series.map((seriesName, place) => ({ seriesName, color: colours[place % colours.length]!, colorStops: [] }));
  }

  /** Shows a colour for each series below the strip. The chart follows while one is dragged. */
  private customise(): void {
    const { palette, names } = this;
    const series = names.length > 0 ? names.slice(0, MOST) : this.coloured(palette).map(() => '');
    // The preview may lack some of the series that readers see.
    const others = this.items.filter(({ seriesName }) => seriesName !== '' && !series.includes(seriesName));
    const items = series.map((name, place): SchemaItem => {
      const own = this.items.find(({ seriesName }) => name !== '' && seriesName === name) ?? this.items[place];
      const isOwn = own && (own.seriesName === name || own.seriesName === '');
      return {
        title: name || `${t('yanse')} ${place + 1}`,
        key: String(place),
        widget: 'colorPicker',
        allowAuto: true,
        hasGradients: true,
        fallbackColor: palette[place % palette.length],
        default: isOwn && !isAutoColour(own.color) ? shownColour(own, place, palette) : { mode: 'auto' },
      };
    });
    this.form?.destroy();
    this.form = layOut(items, this.context, () => {
      const colours = items.map(({ default: color }) => color);
      const own = series.map((seriesName, place) => ({ seriesName, color: colours[place], colorStops: [] }));
      this.report([...own, ...others]);
    });
    this.el.append(this.form.el);
  }

  private report(items: SeriesColorItem[]): void {
    this.setValue(items);
    this.trigger('config_update', { key: this.option.key, value: items });
  }
}

/** One colour as CSS; of a series that follows the theme, that of its place. */
function shownColour(item: SeriesColorItem, place: number, palette: readonly string[]): string {
  const stops = item.colorStops?.length > 0 ? resolveColorStops(item) : [];
  if (stops.length > 1) {
    return `linear-gradient(90deg, ${stops.map(({ color, offset }) => `${color} ${offset * 100}%`).join(', ')})`;
  }
  const automatic = palette[place % palette.length] ?? '';
  return isAutoColour(item.color) ? automatic : String(normalizeLegacyColor(item.color) || automatic);
}
