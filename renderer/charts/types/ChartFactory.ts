import { h } from '../../widgets/base/h';
import type { Extensions, WidgetRecord } from '../contracts';
import { chartshow } from '../core/base/chartshow';
import { cssPrefix } from '../core/base/cssPrefix';
import { fillErrorPanel } from '../core/frame/errorPanel';
import type { LMChart } from '../core/LMChart';
import type { ThemeRuntime } from '../core/theme/ThemeRuntime';
import { CategoryIcons, CategoryLabels, type ChartMeta, ChartMetaRegistry, metaOf } from './catalogue';
import { typeRecords } from './chartMap';
import type { TypeEntry, WidgetClass } from './TypeRecord';

/** A widget type that a host page brings along. */
export interface CustomModule {
  type: string;
  module: WidgetClass;
  displayName?: string;
  displayNameEn?: string;
}

/** The types of the page. What one factory adds, every factory has. */
const chartMap = new Map<string, WidgetClass>();
const namesOfTypes = new Map<string, Pick<CustomModule, 'displayName' | 'displayNameEn'>>();
/** The entries of the catalogue by their keys, each with the key of the type that it is a mode of. */
const entryMap = new Map<string, { entry: TypeEntry; mainType: string }>();
for (const { widget, entries } of typeRecords) {
  const [{ type: mainType }] = entries;
  chartMap.set(mainType, widget);
  for (const entry of entries) entryMap.set(entry.type, { entry, mainType });
  if (!Object.hasOwn(widget, 'meta')) widget.meta = metaOf(mainType);
}

/** A type of the page has a key of its own, and takes as many fields as the built-in one that it extends. */
function entryOf(type: string, Widget: WidgetClass) {
  const extended = typeRecords.findLast(({ widget }) => Widget.prototype instanceof widget || Widget === widget);
  return { ...extended?.entries[0], ...namesOfTypes.get(type), type };
}

/** Makes widgets from the records that dashboards keep. */
export class ChartFactory {
  static readonly CategoryLabels = CategoryLabels;
  static readonly CategoryIcons = CategoryIcons;

  constructor(
    private customModules: readonly CustomModule[] = [],
    private readonly themeRuntime?: ThemeRuntime,
  ) {
    this.mergeCustomControl();
  }

  mergeCustomControl(): void {
    for (const { type, module, ...names } of this.customModules) {
      chartMap.set(String(type), module);
      namesOfTypes.set(String(type), names);
    }
  }

  update(customModules: readonly CustomModule[]): void {
    this.customModules = customModules;
    this.mergeCustomControl();
  }

  /**
   * A widget of that type in the element. When there is no such type, or its record is broken, the element says so, and
   * the answer is null. The caller's record stays as it is.
   */
  createChart(type: string, element: HTMLElement, config: WidgetRecord = {}, id?: string): LMChart | null {
    const { entry, mainType = type } = entryMap.get(type) ?? {};
    const Widget = chartMap.get(mainType) ?? chartMap.get(type);
    const refuse = (description: string[]) => {
      const panel = h('div', `${cssPrefix}-chart_error`);
      fillErrorPanel(panel, { description });
      element.replaceChildren(panel.el);
      return null;
    };
    if (!Widget) return refuse([chartshow.t('tubiaoleixingbuzhengquechuangjianshibai'), type]);
    const record: WidgetRecord = { ...config, ...entry?.config, _entry: entry ?? entryOf(type, Widget) };
    if (this.themeRuntime) record._themeRuntime = this.themeRuntime;
    let widget: LMChart;
    try {
      widget = new Widget(element, record, id);
    } catch (error) {
      console.error(`[ChartFactory] ${type} ${id ?? config.id}:`, error);
      return refuse([chartshow.t('tubiaopeizhicuowuqingjianchabucunzaideziduan')]);
    }
    widget.useType = record.useType;
    const { adHocRuntime, adHocSource, dashboardFilter }: Extensions = {
      ...record.chartConfig?.extensions,
      ...record.extensions,
    };
    if (adHocRuntime || adHocSource || dashboardFilter) widget._configuredType = type;
    if (type !== mainType) widget._originalType = type;
    return widget;
  }

  static getAllMeta(): ChartMeta[] {
    return ChartMetaRegistry.filter(({ deprecated }) => !deprecated);
  }

  static getMetaByType(type: string): ChartMeta | undefined {
    return metaOf(type);
  }

  static getMetaByCategory(category: string): ChartMeta[] {
    return ChartFactory.getAllMeta().filter((meta) => meta.category === category);
  }

  static getMetaGroupedByCategory(): Record<string, ChartMeta[]> {
    const groups: Record<string, ChartMeta[]> = {};
    for (const meta of ChartFactory.getAllMeta()) {
      groups[meta.category] ??= [];
      groups[meta.category]!.push(meta);
    }
    return groups;
  }

  /** Types whose names, key or tags hold the word. */
  static searchMeta(keyword?: string): ChartMeta[] {
    const all = ChartFactory.getAllMeta();
    if (!keyword) return all;
    const word = keyword.toLowerCase();
    return all.filter(
      ({ displayName, displayNameEn, type, tags }) =>
        displayName.includes(keyword) ||
        [displayNameEn.toLowerCase(), type.toLowerCase(), ...tags].some((text) => text.includes(word)),
    );
  }
}

/** The key under which a widget was asked for. */
export const getConfiguredChartType = (widget: LMChart): string =>
  widget._configuredType || widget._originalType || widget.definitions.type;

/** The widget of a record, when its type is still the same. One of another type is destroyed. */
export function discardChartInstanceOnTypeChange(
  charts: Record<string, LMChart>,
  { id, type }: Pick<WidgetRecord, 'id' | 'type'>,
): LMChart | null {
  const widget = id !== undefined && Object.hasOwn(charts, id) ? charts[id]! : null;
  if (!widget || !type) return widget;
  const current = getConfiguredChartType(widget);
  if (!current || String(current) === String(type)) return widget;
  try {
    widget.destroy();
  } finally {
    delete charts[id!];
  }
  return null;
}
