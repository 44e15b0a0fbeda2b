import type { Dashboard, DashboardConfig } from '../../../../contracts/dashboard';
import type { DesignerOptions } from '../../../../contracts/designer';
import type { Id, Json } from '../../../../contracts/widget';
import type { DashboardPageConfig, DeviceMode } from '../../../../contracts/workspace';
import type { CanvasChange, CanvasClipboard, CanvasOptions } from '../../../canvas/contracts';
import { DashboardCanvas } from '../../../canvas/DashboardCanvas';
import { addWidget } from '../../../canvas/edits/add';
import { isFlow } from '../../../canvas/edits/layers';
import { pageSizeOf } from '../../../canvas/edits/page';
import { fittingZoom } from '../../../canvas/view/zoom';
import type { NewWidget } from '../../../records/newWidget';
import type { LMDashboard } from '../../../runtime/LMDashboard';
import { withColumns } from '../../dashboards/follow';
import { withDevice } from '../../dashboards/pageConfig';
import { phoneSize } from '../../dashboards/phone';
import { fitInto, makeRoom, nextPlace } from '../../dashboards/placement';
import { isFilterWidget } from '../../filters/targets';
import { showTitleValues } from '../../titles/showValues';
import { showEmpty } from './text/empty';

type Joins = 'always' | undefined;

interface BoardHost {
  /** Keeps a step of the author. Those with the same `key` join while they follow each other. */
  store(page: DashboardPageConfig, key?: string, joins?: Joins): void;
  /** Another record is shown, whoever has made it. */
  changed(): void;
}

export interface BoardOptions extends DesignerOptions {
  takeDrop: NonNullable<CanvasOptions['takeDrop']>;
}

/** What is copied on one page can be pasted on every other one. */
const clipboard: CanvasClipboard = {};

/**
 * The dashboard of a page while it is designed: a canvas that shows one device's layout, and the configuration of the page
 * that follows each of its steps.
 */
export class Board {
  readonly canvas: DashboardCanvas;
  readonly dashboard: Dashboard;
  readonly #titles: ReturnType<typeof showTitleValues>;
  #page: DashboardPageConfig;
  /** Names the edit that a panel is making: what follows it under the same name is the same step. */
  #step?: [key: string, joins: Joins];

  constructor(
    place: HTMLElement,
    page: DashboardPageConfig,
    readonly mode: DeviceMode,
    readonly options: BoardOptions,
    private readonly host: BoardHost,
  ) {
    this.#page = page;
    const type = mode === 'mobile' ? 2 : 1;
    const config = page.deviceConfigs[mode];
    // Long pages are scrolled: their first screen is shown as large as it can be.
    const { width, singleHeight: height } = pageSizeOf(config);
    const room = { width: place.clientWidth, height: place.clientHeight };
    const canvasScale = mode === 'mobile' ? 100 : fittingZoom(room, { width, height });
    const keepColumns = (id: Id, basic: Json) => void this.canvas.updateControl(id, withColumns(basic));
    this.canvas = new DashboardCanvas(place, { ...options, type, canvasScale, config, keepColumns, clipboard });
    this.dashboard = this.canvas.reportInstance!;
    this.#titles = showTitleValues(this.dashboard);
    this.canvas.on('change', (change, next) => this.#take(next, this.#step ?? stepOf(change)));
    this.#told();
  }

  #take(next: DashboardConfig, step: readonly [key?: string, joins?: Joins]): void {
    this.#page = withDevice(this.#page, this.mode, next);
    const own = this.#page.deviceConfigs[this.mode];
    // Relations, and what a click does, may follow from the step.
    if (own !== next) this.canvas.load(own);
    this.host.store(this.#page, ...step);
    this.#told();
  }

  #told(): void {
    this.#titles.refresh();
    showEmpty(this.canvas);
    this.host.changed();
  }

  /** Shows what others have made of the page: a step back, or components that have changed. Answers which device shows it. */
  follow(page: DashboardPageConfig): DeviceMode {
    const before = this.#page;
    if (page === before) return this.mode;
    this.#page = page;
    const own = page.deviceConfigs[this.mode];
    if (own !== this.config) {
      this.canvas.load(own);
      this.#told();
      return this.mode;
    }
    const other: DeviceMode = this.mode === 'pc' ? 'mobile' : 'pc';
    return page.deviceConfigs[other] === before.deviceConfigs[other] ? this.mode : other;
  }

  get config(): DashboardConfig {
    return this.canvas.getConfig();
  }

  /** One step of the author. Those with the same `key` join while they follow each other. */
  edit(change: CanvasChange, next: DashboardConfig, key?: string, joins?: Joins): void {
    this.run(() => this.canvas.edit(change, next), key, joins);
  }

  /** The same for what commands of the canvas do. */
  run(command: () => void, key?: string, joins?: Joins): void {
    this.#step = key === undefined ? undefined : [key, joins];
    command();
    this.#step = undefined;
  }

  /** Where it is dropped, else beside the last one. The page grows for it. */
  add(wanted: NewWidget, point?: { x: number; y: number }): string {
    const made = this.mode === 'mobile' ? { ...wanted, ...phoneSize(wanted.chart, wanted) } : wanted;
    if (point) return this.canvas.drop(made, point.x, point.y, (next, id) => this.#settle(next, id));
    const { chart, width, height } = made;
    const id = crypto.randomUUID();
    // Controls stand in rows of their own.
    const place = nextPlace(this.config, { width, height }, isFilterWidget(chart) ? isFilterWidget : undefined);
    const added = addWidget(this.config, chart, place, id);
    this.canvas.edit({ kind: 'add', chartIds: [id] }, makeRoom(added, id));
    this.canvas.select(id);
    this.canvas.getControlElement(id)?.scrollIntoView({ block: 'nearest', inline: 'nearest' });
    return id;
  }

  #settle(config: DashboardConfig, id: string): DashboardConfig {
    const { parentId, slotId } = config.layout.items[id]!;
    if (!parentId) return makeRoom(config, id);
    const container = (this.dashboard as LMDashboard).charts[parentId]!;
    const content = container.getContentElement?.(slotId ?? '');
    // A row gives its widgets their places.
    if (!content || isFlow(container.definitions.type)) return config;
    return fitInto(config, id, { width: content.clientWidth, height: content.clientHeight });
  }

  destroy(): void {
    this.canvas.destroy();
  }
}

/** An arrow key that is held moves by many single pixels. */
const stepOf = ({ kind, chartIds = [] }: CanvasChange): [key?: string] =>
  kind === 'move' ? [`move ${chartIds.join()}`] : [];
