/*
 * Turns GeoJSON, given as text, as an object or by the address of a file, into the outline and
 * region names that `OutlineMap` draws. The base class asks `source` what to show, `isContent`
 * whether it has to be fetched first, and `parse` for the result.
 */
import { chartshow } from '../../core/base/chartshow';
import { LABEL_POSITIONS } from '../../core/options/encodings/labels';
import { themeManager } from '../../core/theme/ThemeManager';
import { isOutline, type Outline } from '../maps/outlines';
import { type NamedOutline, OutlineMap } from './OutlineMap';
import { outlineMapOption } from './option';
import { jsonMapSchema } from './schema';

const read = (content: unknown): unknown => {
  if (typeof content !== 'string') return content;
  try {
    return JSON.parse(content);
  } catch {
    // Broken text ends as null instead of a syntax error, so `parse` reports it with the same
    // message as an outline without shapes.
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
      encoding: { labelPosition: LABEL_POSITIONS.inside },
      defaultOption: {
        ...outlineMapOption(themeManager.tokens, chartshow.t('zidingyijsonditu')),
        visualMap: {},
      },
      jsonConfig: jsonMapSchema,
    });
  }

  protected mapName(): string {
    return `jsonMap-${this.id}`;
  }

  /** A new map shows the country. */
  protected get source(): unknown {
    return this.chartConfig.saveJsonPath || `${this.staticPath}/map/全国.json`;
  }

  protected isContent(source: unknown): boolean {
    // Text that opens with a brace, after any white space, is the outline; other text is an
    // address.
    return typeof source !== 'string' || source.trimStart().startsWith('{');
  }

  protected parse(content: unknown): NamedOutline {
    const geoJson = read(content);
    // The library fails at the first feature that has no shape of its own.
    const features = isOutline(geoJson) ? geoJson.features.filter((feature) => feature?.geometry?.coordinates) : [];
    if (features.length === 0) throw new Error(chartshow.t('huoquditushibai'));
    // A feature without a name counts as '', and equal names become one region name.
    const names = features.map(({ properties }) => String(properties?.name ?? ''));
    return { outline: { geoJson: { ...(geoJson as Outline), features } }, names: new Set(names) };
  }
}
