import type { SchemaBlock } from '../../charts/core/definition/ChartDefinition';
import type { LMChart } from '../../charts/core/LMChart';
import type { DashboardConfig, DataSource } from '../../contracts/dashboard';
import type { DesignerOptions } from '../../contracts/designer';
import type { ChartOptionV2, FieldLists } from '../../contracts/widget';
import type { PropertyControl } from './PropertyControl';

/** One setting as a designer shows it. `default` holds its value of the moment. */
export interface SchemaItem extends SchemaBlock {
  pkey?: string;
  children?: SchemaItem[];
  group?: SchemaItem[];
  tip?: string;
  titleTipValues?: unknown[];
  // Our own schemas have neither `props` nor `linkage`; types of host pages may.
  option?: { name: string; value: unknown; props?: LinkedSetting[] }[];
  linkage?: {
    pk: string;
    key: string;
    trigger: { value: unknown; targetVal?: unknown; action?: string; init?: boolean }[];
  }[];
}
export interface LinkedSetting {
  key: string;
  value?: unknown;
  function?: string;
}
/** What a control may know, always as it is now. */
export interface PanelContext {
  readonly options: DesignerOptions;
  readonly chart?: ChartOptionV2; // the edited widget; none in the settings of a page
  readonly page?: DashboardConfig; // with its other widgets
  readonly sources: readonly DataSource[];
  fields(): FieldLists;
  preview(): LMChart | undefined;
}
/** Settings laid out with their dependent rows. */
export interface Form {
  readonly el: HTMLElement;
  readonly isEmpty: boolean;
  /** By the place of the value in the record: "extensions.seriesLabels.colums_label". */
  find(path: string): { item: SchemaItem; el: HTMLElement; control?: PropertyControl<unknown> } | undefined;
  set(path: string, value: unknown, tell?: boolean): void;
  /** Shows in the preview what other values would do, until null ends it. The settings keep theirs. */
  tryOut(values: ReadonlyMap<SchemaItem, unknown> | null): void;
  destroy(): void;
}
export type ControlFactory = (item: SchemaItem, context: PanelContext, form: Form) => PropertyControl<unknown>;
