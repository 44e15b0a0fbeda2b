import type { PlainRecord } from '../../../kernel/records';
import type { ChartConfig } from '../../contracts';
import { chartshow } from '../../core/base/chartshow';
import { LABEL_POSITIONS } from '../../core/options/encodings/labels';
import { themeManager } from '../../core/theme/ThemeManager';
import { firstSeries } from '../maps/style';
import { type NamedOutline, OutlineMap } from './OutlineMap';
import { outlineMapOption } from './option';
import { defaultPlan } from './plan';
import { svgMapSchema } from './schema';

const isSVGString = (source: unknown): source is string => typeof source === 'string' && /<svg[\s>]/i.test(source);

/** A picture whose shapes have names: a floor plan, a machine, a hall. */
export class SvgMap extends OutlineMap {
  definition(): void {
    Object.assign(this.definitions, {
      dataType: 1,
      categoryAxis: 'none',
      labelPlace: 'none',
      encoding: { labelPosition: LABEL_POSITIONS.inside },
      defaultOption: outlineMapOption(themeManager.tokens, chartshow.t('zidingyisvgditu')),
      jsonConfig: svgMapSchema,
    });
  }

  override _transOption(chartConfig: ChartConfig): void {
    super._transOption(chartConfig);
    const { label } = firstSeries(this.chartOptions).emphasis as { label: PlainRecord };
    // The library keeps the shapes, with the names that they once showed under the pointer.
    if (!label.show) Object.assign(label, { show: true, formatter: () => '' });
  }

  protected mapName(): string {
    return `svgMap-${this.id}`;
  }

  protected get source(): unknown {
    return this.chartConfig.saveSvgPath || defaultPlan();
  }

  protected isContent(source: unknown): boolean {
    return isSVGString(source);
  }

  protected parse(content: unknown): NamedOutline {
    // Some records keep line breaks as two letters.
    const svg = (isSVGString(content) ? content : defaultPlan()).replaceAll('\\n', '\n').trim();
    const page = new DOMParser().parseFromString(svg, 'application/xml');
    // The library takes such a text, and fails when it draws.
    if (page.documentElement.localName !== 'svg' || page.querySelector('parsererror'))
      throw new Error(chartshow.t('huoquditushibai'));
    const names = Array.from(page.querySelectorAll('[name]'), (shape) => shape.getAttribute('name')!);
    return { outline: { svg }, names: new Set(names) };
  }
}
