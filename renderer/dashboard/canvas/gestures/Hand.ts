import type { DashboardConfig } from '../../../contracts/dashboard';
import type { Release } from '../../../widgets/base/events';
import { h } from '../../../widgets/base/h';
import type { LMDashboard } from '../../runtime/LMDashboard';
import type { Box, CanvasChange } from '../contracts';
import { withContents } from '../edits/add';
import { lockedWidgets } from '../edits/flags';
import { entryOf } from '../edits/group';
import { isFlow, ON_TOP, settled } from '../edits/layers';
import { withBoxes, withItems } from '../edits/place';
import type { Point, Stage } from '../view/Stage';
import { follow } from './Drag';
import { move } from './move';
import type { Placement, Target } from './targets';

/** What the pointer does to the canvas. */
export interface HandHost {
  readonly stage: Stage;
  readonly dashboard: LMDashboard;
  readonly placement: Placement;
  readonly config: DashboardConfig;
  /** The selected layers: widgets and groups. */
  readonly entries: readonly string[];
  /** The widgets that they stand for. */
  readonly selected: readonly string[];
  selectEntries(ids: readonly string[]): void;
  edit(change: CanvasChange, next: DashboardConfig): void;
  /** The widget in which an element of the page lies. */
  widgetAt(target: EventTarget | null): string | undefined;
  /** Widgets are on their way: marks and readouts follow. */
  showing(boxes: ReadonlyMap<string, Box>): void;
}

export class Hand {
  /** Lies over everything while something is dragged, so that no widget below takes part. */
  readonly #shield = h('div', 'lm-canvas_shield');
  #release: Release = () => {};

  constructor(private readonly host: HandHost) {
    host.stage.view.on('pointerdown', (event) => this.#pressed(event));
    host.stage.view.on('dblclick', ({ target }) => {
      const id = host.widgetAt(target);
      if (id) host.selectEntries([id]);
    });
  }

  destroy(): void {
    this.#release();
  }

  #pressed(event: PointerEvent): void {
    if (event.button !== 0 || !event.isPrimary) return;
    const id = this.host.widgetAt(event.target);
    if (id) this.#pressWidget(event, id);
    else if (!event.shiftKey) this.host.selectEntries([]);
  }

  #pressWidget(event: PointerEvent, id: string): void {
    const { host } = this;
    const entry = entryOf(host.config, id);
    const wasSelected = host.selected.includes(id);
    if (!wasSelected) host.selectEntries(event.shiftKey ? [...host.entries, entry] : [entry]);
    this.#moveSelection(event, () => {
      if (!wasSelected) return;
      const others = host.entries.filter((one) => one !== entry && one !== id);
      host.selectEntries(event.shiftKey ? others : [entry]);
    });
  }

  /** The widgets that a gesture takes along: what stands in another one of them moves with it. */
  #targets(): Target[] {
    const { config, selected, placement } = this.host;
    const locked = lockedWidgets(config);
    const inside = new Set(selected.flatMap((id) => withContents(config, [id]).slice(1)));
    const free = selected.filter((id) => !locked.has(id) && !inside.has(id));
    return free.flatMap((id) => placement.target(id) ?? []);
  }

  #moveSelection(press: PointerEvent, click: () => void): void {
    const { stage, placement } = this.host;
    const from = stage.pointAt(press.clientX, press.clientY);
    let targets: Target[] = [];
    let boxes = new Map<string, Box>();
    const show = (next: readonly Box[]) => {
      boxes = new Map(targets.map((target, place) => [target.id, placement.stored(target, next[place]!)]));
      for (const target of targets) placement.show(target, boxes.get(target.id)!);
      this.host.showing(boxes);
    };
    const travel = ({ clientX, clientY }: PointerEvent): Point => {
      const { x, y } = stage.pointAt(clientX, clientY);
      return { x: x - from.x, y: y - from.y };
    };
    const finish = () => this.#shield.el.remove();
    this.#release = follow(press, {
      start: () => {
        stage.el.child(this.#shield);
        targets = this.#targets();
      },
      move: (event) => {
        const seen = targets.map((target) => target.seen);
        show(move(seen, travel(event)).boxes);
      },
      drop: () => {
        finish();
        this.#drop(targets, boxes);
      },
      cancel: () => {
        finish();
        show(targets.map((target) => target.seen));
      },
      click,
    });
  }

  #drop(targets: readonly Target[], boxes: ReadonlyMap<string, Box>): void {
    const { config, dashboard } = this.host;
    const [first] = targets;
    if (!first) return;
    const change: CanvasChange = { kind: 'move', chartIds: targets.map(({ id }) => id) };
    const dropped = targets.length === 1 && dropAt(config, dashboard, first.id);
    this.host.edit(change, dropped || withBoxes(config, boxes));
  }
}

/** The page after a widget was dropped into a container, out of one, or at another place of its row. */
export function dropAt(
  config: DashboardConfig,
  dashboard: LMDashboard,
  id: string,
  point?: Point,
): DashboardConfig | undefined {
  const element = dashboard.placedWidget(id)?.targetEl.el;
  if (!element) return undefined;
  const { left, top, width, height } = element.getBoundingClientRect();
  const { x, y } = point ?? { x: left + width / 2, y: top + height / 2 };
  const before = config.layout.items[id];
  if (!dashboard.moveChartToLayoutContainerAtPoint(id, x, y)) return undefined;
  const parent = dashboard.getLayoutItems()[id]?.parentId;
  const isOther = String(parent ?? '') !== String(before?.parentId ?? '');
  // A row takes it at its end first, and then where it was dropped.
  if (isOther && parent && isFlow(dashboard.charts[parent]?.definitions.type)) {
    dashboard.moveChartToLayoutContainerAtPoint(id, x, y);
  }
  const items = Object.fromEntries(Object.entries(dashboard.getLayoutItems()).map(([own, item]) => [own, { ...item }]));
  if (isOther) items[id]!.zIndex = ON_TOP;
  return settled(withItems(config, items));
}
