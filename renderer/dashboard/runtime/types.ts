import type { CustomModule } from '../../charts/types/ChartFactory';
import { BI_TAB_CONTAINER_TYPE, type Dashboard } from '../../contracts/dashboard';
import type { QueryParamValue, QueryPlan } from '../../contracts/query';
import type { OptionLoader, SheetResult } from '../../query';
import type { PaletteKey } from '../palette';
import { tableTypes } from '../table';
import { FlexContainer, LayoutGrid, PanelContainer } from './containers/boxes/BaseLayoutContainer';
import { Tabs } from './containers/oldTabs/Tabs';
import { GridContainer } from './containers/repeat/GridContainer';
import { BiTabContainer } from './containers/tabs/BiTabContainer';
import { controlTypes } from './controls';
import { Clock } from './displays/clock/Clock';
import { DataTime } from './displays/clock/DataTime';
import { GanttTable } from './displays/gantt/GanttTable';
import { OLD_TABS } from './layout/rules';
import { queryPanel } from './queryPanel';
import { toolbar } from './toolbar/Toolbar';
import { Watermark } from './toolbar/watermark';

/*
 * Whatever belongs to dashboards beside the charts joins them here, each with its line. A widget type stands in a folder
 * of its own in containers/, displays/, controls/ or in `renderer/dashboard/table`.
 */

/** A widget that dashboards bring along beside the charts, with what its author reads in the palette. */
export interface DashboardType extends CustomModule {
  displayName: string;
  displayNameEn: string;
  /** Types that only stand for others are never placed by hand. */
  group: PaletteKey | 'standsForOthers';
}

export const widgetTypes: readonly DashboardType[] = [
  {
    type: BI_TAB_CONTAINER_TYPE,
    module: BiTabContainer,
    displayName: '标签页容器',
    displayNameEn: 'Tab container',
    group: 'containers',
  },
  { type: OLD_TABS, module: Tabs, displayName: '选项卡', displayNameEn: 'Tabs', group: 'containers' },
  {
    type: 'PanelContainer',
    module: PanelContainer,
    displayName: '面板容器',
    displayNameEn: 'Panel',
    group: 'containers',
  },
  {
    type: 'FlexContainer',
    module: FlexContainer,
    displayName: '弹性容器',
    displayNameEn: 'Flexible row',
    group: 'containers',
  },
  {
    type: 'LayoutGrid',
    module: LayoutGrid,
    displayName: '栅格容器',
    displayNameEn: 'Layout grid',
    group: 'containers',
  },
  {
    type: 'GridContainer',
    module: GridContainer,
    displayName: '重复网格',
    displayNameEn: 'Repeated grid',
    group: 'containers',
  },
  { type: 'DataTime', module: DataTime, displayName: '日期时间', displayNameEn: 'Date and time', group: 'basic' },
  { type: 'Clock', module: Clock, displayName: '时钟', displayNameEn: 'Clock', group: 'basic' },
  { type: 'GanttTable', module: GanttTable, displayName: '甘特图', displayNameEn: 'Gantt chart', group: 'tables' },
  ...controlTypes,
  ...tableTypes,
];

/** Whether widgets of a type choose what others show. */
export const isControlType = (type: string): boolean =>
  widgetTypes.some((own) => own.type === type && ['filters', 'selectors'].includes(own.group));

/** The strip of buttons above the canvas. */
export interface ToolbarStrip {
  readonly el: HTMLElement;
  /** `openQuery` opens the query's dialog, where the dashboard has one. */
  show(openQuery?: () => void): void;
  hide(): void;
  destroy(): void;
}

export interface QueryPanelHost {
  /** Settles when the answers are there. */
  submit(values: QueryParamValue[]): Promise<void>;
  planChanged(plan: QueryPlan, action: 'add' | 'edit' | 'delete', done: (id?: string | number) => void): void;
  /** Reads the options of lists that depend on other parameters. */
  load: OptionLoader;
}

/** Above or beside the canvas, in a dialog behind a button of the toolbar, or as the form of a phone. */
export type QueryFace = 'inline' | 'dialog' | 'phone';

export interface QueryPanel {
  /** Stands beside the canvas. A dialog has none. */
  readonly el?: HTMLElement;
  /** Opens the dialog. */
  show(): void;
  hide(): void;
  /** What is chosen now. */
  getData(): QueryParamValue[];
  setSheetData(results: SheetResult[]): void;
  /** The reader's saved queries. */
  setQueryPlan?(plans: QueryPlan[]): void;
  /** The colour around the page, or none where that is the page's own. */
  setAround?(colour: string): void;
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
  queryPanel(dashboard: Dashboard, face: QueryFace, host: QueryPanelHost): QueryPanel;
  watermark?(dashboard: Dashboard): Overlay;
}

/** What stands around the canvas or over it. */
export const surroundings: Surroundings = {
  toolbar,
  queryPanel,
  watermark: (dashboard) => new Watermark(dashboard),
};
