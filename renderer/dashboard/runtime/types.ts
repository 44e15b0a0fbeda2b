import type { CustomModule } from '../../charts/types/ChartFactory';
import type { Dashboard } from '../../contracts/dashboard';
import type { QueryParamValue, QueryPlan } from '../../contracts/query';
import type { Json } from '../../contracts/widget';
import { controlTypes } from './controls';

/*
 * Whatever belongs to dashboards beside the charts joins them here, each with its line. A widget type stands in a folder
 * of its own in containers/, displays/, controls/ or in `renderer/dashboard/table`.
 */

export const widgetTypes: readonly CustomModule[] = [...controlTypes];

/** The strip of buttons above the canvas. */
export interface ToolbarStrip {
  readonly el: HTMLElement;
  show(): void;
  hide(): void;
  /** The values of the query behind its button, where it has one. */
  getParams?(): Promise<QueryParamValue[] | false>;
  setSheetData?(options: QueryOptions[]): void;
  destroy(): void;
}

/** The rows from which a query panel takes the options of its lists. */
export interface QueryOptions {
  name: string;
  id?: string | number;
  response_data: Json[];
}

export interface QueryPanelHost {
  submit(values: QueryParamValue[]): void;
  planChanged(plan: QueryPlan, action: 'add' | 'edit' | 'delete', done: (id?: string | number) => void): void;
}

/** The query panel above or beside the canvas, or the form of a phone. */
export interface QueryPanel {
  readonly el: HTMLElement;
  show(): void;
  hide(): void;
  getPanelElHeight(): number;
  getParams(use?: string): Promise<QueryParamValue[] | false>;
  setSheetData(options: QueryOptions[]): void;
  destroy(): void;
}

/** A drawing over the canvas. */
export interface Overlay {
  update(): void;
  destroy(): void;
}

export interface Surroundings {
  toolbar?: {
    hasButtons(dashboard: Dashboard): boolean;
    create(dashboard: Dashboard): ToolbarStrip;
  };
  queryPanel?(dashboard: Dashboard, face: 'inline' | 'phone', host: QueryPanelHost): QueryPanel;
  watermark?(dashboard: Dashboard): Overlay;
}

/** What stands around the canvas or over it. */
export const surroundings: Surroundings = {};
