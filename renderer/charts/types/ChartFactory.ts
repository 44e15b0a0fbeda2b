import type { WidgetRecord } from '../contracts';
import type { LMChart } from '../core/LMChart';
import type { ThemeRuntime } from '../core/theme/ThemeRuntime';
import { builtInTypes, modes, type WidgetClass } from './chartMap';

/** A widget type that a host page brings along. */
export interface CustomModule {
  type: string;
  module: WidgetClass;
}

/** All types of the page. What one factory adds, every factory has. */
const chartMap = new Map<string, WidgetClass>(Object.entries(builtInTypes));

/** Makes widgets from the records that dashboards keep. */
export class ChartFactory {
  constructor(
    private customModules: readonly CustomModule[] = [],
    private readonly themeRuntime?: ThemeRuntime,
  ) {
    this.mergeCustomControl();
  }

  mergeCustomControl(): void {
    for (const { type, module } of this.customModules) chartMap.set(String(type), module);
  }

  update(customModules: readonly CustomModule[]): void {
    this.customModules = customModules;
    this.mergeCustomControl();
  }

  /** A widget of that type in the element; null when no such type exists. */
  createChart(type: string, element: HTMLElement, config: WidgetRecord = {}, id?: string): LMChart | null {
    const mode = Object.hasOwn(modes, type) ? modes[type] : undefined;
    const Widget = chartMap.get(mode?.type ?? type) ?? chartMap.get(type);
    if (!Widget) return null;
    const record = { ...config, ...mode?.config };
    if (this.themeRuntime) record._themeRuntime = this.themeRuntime;
    const widget = new Widget(element, record, id);
    widget.useType = record.useType;
    return widget;
  }
}
