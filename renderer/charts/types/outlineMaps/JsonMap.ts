import { chartshow } from '../../core/base/chartshow';
import { themeManager } from '../../core/theme/ThemeManager';
import { isOutline } from '../maps/outlines';
import { type NamedOutline, OutlineMap } from './OutlineMap';
import { outlineMapOption } from './option';
import { jsonMapSchema } from './schema';

const read = (content: unknown): unknown => {
  if (typeof content !== 'string') return content;
  try {
    return JSON.parse(content);
  } catch {
    return null;
  }
};

/** Areas of the author's own as GeoJSON: sales areas, plots, sites. */
export class JsonMap extends OutlineMap {
  definition(): void {
    Object.assign(this.definitions, {
      dataType: 1,
      categoryAxis: 'none',
      labelPlace: 'none',
      defaultOption: {
        ...outlineMapOption(themeManager.tokens, chartshow.t('zidingyijsonditu')),
        visualMap: {},
      },
      jsonConfig: jsonMapSchema,
    });
  }

  protected get mapName(): string {
    return `jsonMap-${this.id}`;
  }

  /** A new map shows the country. */
  protected get source(): unknown {
    return this.chartConfig.saveJsonPath || `${this.staticPath}/map/全国.json`;
  }

  protected isContent(source: unknown): boolean {
    return typeof source !== 'string' || source.trimStart().startsWith('{');
  }

  protected parse(content: unknown): NamedOutline {
    const geoJson = read(content);
    if (!isOutline(geoJson)) throw new Error(chartshow.t('huoquditushibai'));
    const names = geoJson.features.map(({ properties }) => String(properties?.name ?? ''));
    return { outline: { geoJson }, names: new Set(names) };
  }
}
