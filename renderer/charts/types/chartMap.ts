import type { LMChart } from '../core/LMChart';
import { Bar } from './bar/Bar';

export type WidgetClass = new (...values: ConstructorParameters<typeof LMChart>) => LMChart;

/** Every widget type, by the key that records name it with. */
export const builtInTypes: Readonly<Record<string, WidgetClass>> = { Bar };

/** Keys of types that became modes of another one, with what that one needs to know. */
export const modes: Readonly<Record<string, { type: string; config: Readonly<Record<string, unknown>> }>> = {
  standardBar: { type: 'Bar', config: { _mode: 'standard' } },
  stepBar: { type: 'Bar', config: { _mode: 'step' } },
};
