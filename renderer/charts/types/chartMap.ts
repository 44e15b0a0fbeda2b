import type { LMChart } from '../core/LMChart';
import { Bar } from './bar/Bar';
import type { ChartMeta } from './catalogue';

export interface WidgetClass {
  new (...values: ConstructorParameters<typeof LMChart>): LMChart;
  meta?: ChartMeta;
}

/** Every widget type, by the key that records name it with. */
export const builtInTypes: Readonly<Record<string, WidgetClass>> = { Bar };

/** Types that became modes of another one, with what that one has to know. */
export const typeModes: Readonly<Record<string, { type: string; config: Readonly<Record<string, unknown>> }>> = {
  standardBar: { type: 'Bar', config: { _mode: 'standard' } },
  stepBar: { type: 'Bar', config: { _mode: 'step' } },
};
