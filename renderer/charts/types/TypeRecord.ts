import type { FieldCount } from '../core/definition/ChartDefinition';
import type { LMChart } from '../core/LMChart';
import type { Category, ChartMeta } from './catalogue';

export interface WidgetClass {
  new (...values: ConstructorParameters<typeof LMChart>): LMChart;
  meta?: ChartMeta;
}

/** One key under which records ask for a widget, and what the designers show of it. */
export interface TypeEntry {
  type: string;
  category: Category;
  displayName: string;
  displayNameEn: string;
  /** Words under which it is found besides, in lower case. */
  tags?: string[];
  /** How many fields it takes: a number, or the fewest and the most, where -1 is no limit. */
  dimensions: FieldCount;
  measures: FieldCount;
  drillDown?: boolean;
  /** Drawn, and no longer offered. */
  deprecated?: boolean;
  /** The engine that draws it, when it isn't the drawing library. */
  renderer?: string;
  /** The fields of a mode, which the widget has before its `definition` runs. */
  config?: Readonly<Record<string, unknown>>;
}

/** What the folder of a type exports. The first entry is the type itself, the others are its modes. */
export interface TypeRecord {
  widget: WidgetClass;
  entries: readonly [TypeEntry, ...TypeEntry[]];
}
