import type { DashboardConfig } from '../../../contracts/dashboard';
import type { Release } from '../../../widgets/base/events';
import { type ElementWrapper, h } from '../../../widgets/base/h';
import type { LMDashboard } from '../../runtime/LMDashboard';
import type { Box, CanvasChange } from '../contracts';
import { withContents } from '../edits/add';
import { lockedWidgets } from '../edits/flags';
import { entryOf } from '../edits/group';
import { chartsById, ON_TOP } from '../edits/layers';
import { guidesOf, pageSizeOf } from '../edits/page';
import { boundsOf, withBoxes } from '../edits/place';
import { fitTabs } from '../edits/tabs';
import { pan } from '../view/pan';
import type { Point, Stage } from '../view/Stage';
import { selectArea } from './AreaSelection';
import { follow } from './Drag';
import { dropAt } from './drop';
import { Handles } from './Handles';
import { liftOut } from './liftOut';
import { type Moved, move } from './move';
import { resize } from './resize';
import { type Lines, linesOf, NO_LINES } from './snap';
import type { Placement, Target } from './targets';
import { turn } from './turn';

/** What the pointer works on. */
export interface HandHost {
  readonly stage: Stage;
  readonly dashboard: LMDashboard;
  readonly placement: Placement;
  readonly handles: Handles;
  readonly config: DashboardConfig;
  /** The selected layers: widgets and groups. */
  readonly entries: readonly string[];
  /** The widgets that they stand for. */
  readonly selected: readonly string[];
  selectEntries(ids: readonly string[]): void;
  edit(change: CanvasChange, next: DashboardConfig): void;
  /** The widget in which an element of the page lies. */
  widgetAt(target: EventTarget | null): string | undefined;
  /** The stored boxes of widgets that are on their way. */
  echo(boxes: readonly Box[]): void;
  /** The marks go back to the selected widgets. */
  refreshMarks(): void;
}

type Kind = 'move' | 'resize' | 'rotate';

interface Gesture extends Moved {
  /** A group that was turned. */
  frame?: Box;
}

/** In pixels of the screen. */
const SNAP_REACH = 5;
const TABLE_HANDLES = '.lm-table-v2__resize, .lm-table-v2__scrollbar';
const MOVING_CLASS = 'lm-canvas_moving';
const DROP_CLASS = 'lm-layout-container-drop-active';

/** Selects, moves, sizes and turns widgets with the pointer. */
export class Hand {
  /** Lies over everything while something is dragged, so that no widget below takes part. */
  readonly #shield = h('div', 'lm-canvas_shield');
  #release: Release = () => {};
  /** The place in a container that would take the dragged widget. */
  #highlighted?: ElementWrapper;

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
    const { host } = this;
    const target = event.target as HTMLElement;
    const isOnScrollBar = target === host.stage.view.el && event.offsetX > target.clientWidth + target.scrollLeft;
    if (event.button !== 0 || !event.isPrimary || isOnScrollBar || target.closest('.lm-canvas_bar')) return;
    this.#release();
    const grip = Handles.gripAt(target);
    const id = host.widgetAt(target);
    if (grip) this.#pull(event, grip);
    else if (id) this.#pressWidget(event, id);
    else if (event.ctrlKey || event.metaKey) this.#release = pan(host.stage, event);
    else this.#drawArea(event);
  }

  #drawArea(press: PointerEvent): void {
    const { host } = this;
    const before = press.shiftKey ? [...host.entries] : [];
    this.#release = selectArea(host.stage, press, {
      candidates: () => this.#onPage(),
      select: (ids) => host.selectEntries([...before, ...ids.map((id) => entryOf(host.config, id))]),
      cancel: () => host.selectEntries(before),
    });
  }

  /** The widgets that stand on the page itself, and that can be moved there. */
  #onPage(): Map<string, Box> {
    const { config, placement } = this.host;
    const locked = lockedWidgets(config);
    const free = config.charts.map(({ id }) => String(id)).filter((id) => !locked.has(id));
    return placement.allSeen(free.filter((id) => !config.layout.items[id]?.parentId));
  }

  #pressWidget(event: PointerEvent, id: string): void {
    const { host } = this;
    const entry = entryOf(host.config, id);
    const wasSelected = host.selected.includes(id);
    if (!wasSelected) host.selectEntries(event.shiftKey ? [...host.entries, entry] : [entry]);
    const target = event.target as HTMLElement;
    // Who edits a text marks parts of it, and columns and scrollbars of a table have a drag of their own.
    if (target.isContentEditable || target.closest(TABLE_HANDLES)) return;
    const click = () => {
      if (!wasSelected) return;
      const others = host.entries.filter((one) => one !== entry && one !== id);
      host.selectEntries(event.shiftKey ? others : [entry]);
    };
    const from = this.#pointOf(event);
    this.#run(event, 'move', click, (now, seen, lines) => {
      const { x, y } = this.#pointOf(now);
      return move(seen, { x: x - from.x, y: y - from.y }, lines, this.#reach);
    });
  }

  #pull(event: PointerEvent, grip: NonNullable<ReturnType<typeof Handles.gripAt>>): void {
    const from = this.#pointOf(event);
    if (grip === 'turn') {
      this.#run(event, 'rotate', undefined, (now, seen) => {
        const boxes = turn(seen, from, this.#pointOf(now), now.shiftKey);
        const rotate = boxes[0]!.rotate - seen[0]!.rotate;
        return { boxes, lines: {}, ...(seen.length > 1 && { frame: { ...boundsOf(seen), rotate } }) };
      });
      return;
    }
    this.#run(event, 'resize', undefined, (now, seen, lines) => {
      const { x, y } = this.#pointOf(now);
      const rules = { keepsRatio: now.shiftKey, lines, reach: this.#reach };
      return resize(seen, grip, { x: x - from.x, y: y - from.y }, rules);
    });
  }

  #pointOf({ clientX, clientY }: PointerEvent): Point {
    return this.host.stage.pointAt(clientX, clientY);
  }

  get #reach(): number {
    return SNAP_REACH / this.host.stage.scale;
  }

  /** The selected widgets as far as they can be moved. What stands in another one of them goes with it. */
  #targets(): Target[] {
    const { config, selected, placement } = this.host;
    const locked = lockedWidgets(config);
    const inside = new Set(selected.flatMap((id) => withContents(config, [id]).slice(1)));
    const free = selected.filter((id) => !locked.has(id) && !inside.has(id));
    const targets = free.flatMap((id) => placement.target(id) ?? []);
    // A row decides itself where its widgets stand.
    return targets.length > 1 ? targets.filter(({ isInFlow }) => !isInFlow) : targets;
  }

  /** Edges and middles of all that stays, those of the page, and the guides. */
  #linesBeside(targets: readonly Target[]): Lines {
    const { config, placement } = this.host;
    const moving = new Set(
      withContents(
        config,
        targets.map(({ id }) => id),
      ),
    );
    const others = config.charts.map(({ id }) => String(id)).filter((id) => !moving.has(id));
    const { width, height } = pageSizeOf(config);
    const page = { x: 0, y: 0, width, height, rotate: 0 };
    return linesOf([page, ...placement.allSeen(others).values()], guidesOf(config));
  }

  #run(
    press: PointerEvent,
    kind: Kind,
    click: (() => void) | undefined,
    next: (now: PointerEvent, seen: readonly Box[], lines: Lines) => Gesture,
  ): void {
    const { host } = this;
    const { stage, placement, handles, dashboard } = host;
    let targets: Target[] = [];
    let seen: Box[] = [];
    let lines = NO_LINES;
    let stored = new Map<string, Box>();
    let lower: Release = () => {};
    const finish = () => {
      this.#shield.el.remove();
      this.#highlight(undefined);
      for (const { id } of targets) dashboard.placedWidget(id)?.targetEl.removeClass(MOVING_CLASS);
      lower();
    };
    this.#release = follow(press, {
      start: () => {
        const cursor = kind === 'move' ? 'move' : getComputedStyle(press.target as HTMLElement).cursor;
        stage.content.child(this.#shield.css('cursor', cursor));
        getSelection()?.removeAllRanges();
        targets = this.#targets();
        seen = targets.map((target) => target.seen);
        if (kind !== 'rotate') lines = this.#linesBeside(targets);
        for (const { id } of targets) dashboard.placedWidget(id)!.targetEl.addClass(MOVING_CLASS);
        const nested = targets.filter(({ item }) => kind === 'move' && item.parentId);
        const lifted = nested.map(({ id }) => liftOut(dashboard.placedWidget(id)!.targetEl.el, stage.page.el));
        lower = () => {
          for (const release of lifted.reverse()) release();
        };
      },
      move: (event) => {
        if (targets.length === 0) return;
        const gesture = next(event, seen, lines);
        // The page is read before anything is written to it, so that it is laid out once.
        const isOverContainer = kind === 'move' && targets.length === 1 && this.#offer(targets[0]!, gesture.boxes[0]!);
        stored = new Map(
          targets.map((target, place) => [target.id, placement.stored(target, gesture.boxes[place]!, kind)]),
        );
        for (const target of targets)
          placement.show(target, stored.get(target.id)!, isOverContainer ? ON_TOP : undefined);
        handles.follow(gesture.boxes, true, gesture.frame);
        handles.showLines(gesture.lines);
        host.echo([...stored.values()]);
      },
      drop: () => {
        // The record may have changed meanwhile, and lost some of them.
        const charts = chartsById(host.config);
        const chartIds = targets.map(({ id }) => id).filter((id) => charts.has(id));
        for (const id of stored.keys()) if (!charts.has(id)) stored.delete(id);
        const dropped =
          kind === 'move' && targets.length === 1 && chartIds[0] && dropAt(host.config, dashboard, chartIds[0]);
        finish();
        const edited = dropped || fitTabs(withBoxes(host.config, stored), host.config);
        if (edited === host.config) this.#restore();
        else host.edit({ kind, chartIds }, edited);
      },
      cancel: () => {
        finish();
        this.#restore();
      },
      click,
    });
  }

  /** Everything back to where the record has it. */
  #restore(): void {
    this.host.dashboard.applyLayoutHierarchy();
    this.host.refreshMarks();
  }

  /** Lights up the container that would take a widget which is seen there. Answers whether it is another one than now. */
  #offer({ id, item }: Target, { x, y, width, height }: Box): boolean {
    const { stage, dashboard } = this.host;
    const middle = stage.screenPoint({ x: x + width / 2, y: y + height / 2 });
    const container = dashboard.findLayoutContainerAtPoint(id, middle.x, middle.y);
    this.#highlight(
      container === null ? undefined : (dashboard.charts[container]?.getContentElement?.('content') ?? undefined),
    );
    return container !== null && String(item.parentId ?? '') !== container;
  }

  #highlight(element: HTMLElement | undefined): void {
    if (this.#highlighted?.el === element) return;
    this.#highlighted?.removeClass(DROP_CLASS);
    this.#highlighted = element && h(element).addClass(DROP_CLASS);
  }
}
