import type { WidgetRecord } from '../contracts';
import type { LMChart } from '../core/LMChart';
import { ChartFactory, type CustomModule } from './ChartFactory';

interface PageSettings {
  /** Types that the page brings along. */
  customModules: CustomModule[];
  /** Where the engine's static files lie. */
  staticPath: string;
}

const settings: PageSettings = { customModules: [], staticPath: '../static' };

/** Makes a single widget, outside a dashboard. Pages set its members before they call it. */
export const LMChartFactory = Object.assign(
  (type: string, element: HTMLElement, config: WidgetRecord = {}): LMChart | null =>
    new ChartFactory(LMChartFactory.customModules).createChart(type, element, {
      ...config,
      staticPath: config.staticPath ?? LMChartFactory.staticPath,
    }),
  settings,
);
