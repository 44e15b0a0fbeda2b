/*
 * Keeps the height of a page within its limits and lets authors change it with a handle, by
 * pointer or arrow keys. Both ways go through heightFor, so neither can make a page too low for
 * its widgets. A pull previews each height and applies the last one on drop, while a key press
 * applies at once.
 */
import type { DashboardConfig } from '../../../contracts/dashboard';
import type { Release } from '../../../widgets/base/events';
import { h } from '../../../widgets/base/h';
import { pageSizeOf } from '../edits/page';
import { boundsOf, boxOf } from '../edits/place';
import { follow } from '../gestures/Drag';
import { say } from '../texts';
import type { Stage } from './Stage';

const LOWEST = 320;
const HIGHEST = 20_000;
/** Below the last widget. */
const ROOM = 24;
const STEP = 10;

/** The lowest page that still holds its widgets. */
export function leastHeight({ layout: { items }, charts }: DashboardConfig): number {
  // Widgets without a place, and those that lie in another widget, do not count.
  const onPage = charts.flatMap(({ id }) => (items[id] && !items[id].parentId ? [boxOf(items[id])] : []));
  const { y, height } = boundsOf(onPage);
  // A widget at 380 that is 620 high needs 380 + 620 + 24 = 1024.
  return Math.max(LOWEST, Math.ceil(y + height + ROOM));
}

/** The height that a page gets when somebody asks for one, in whole steps. */
export function heightFor(config: DashboardConfig, wanted: number, step = 1): number {
  const height = Number.isFinite(wanted) ? wanted : pageSizeOf(config).height;
  // Limits come after rounding, so the result may lie between steps, such as 1024. The upper limit
  // wins over the least height.
  return Math.min(HIGHEST, Math.max(leastHeight(config), Math.round(height / step) * step));
}

interface HeightHost {
  readonly config: DashboardConfig;
  /** Shows the page in another height, for the moment. */
  preview(height: number): void;
  apply(height: number): void;
}

/** The handle at the lower edge of the page. */
export class HeightHandle {
  readonly #handle = h('div', 'lm-canvas_height').attr({
    role: 'slider',
    tabindex: 0,
    'aria-orientation': 'vertical',
    'aria-label': say('画布高度'),
    'aria-valuemax': HIGHEST,
  });
  #release: Release = () => {};

  constructor(
    private readonly stage: Stage,
    private readonly host: HeightHost,
  ) {
    stage.marks.child(this.#handle);
    this.#handle.on('pointerdown.stop', (event) => this.#pressed(event));
    this.#handle.on('keydown', (event) => {
      const way = { ArrowDown: STEP, ArrowUp: -STEP }[event.key];
      if (way === undefined) return;
      event.preventDefault();
      const { config } = host;
      host.apply(heightFor(config, pageSizeOf(config).height + way, STEP));
    });
  }

  show(height: number, least: number): void {
    const { padding } = this.stage.size;
    // The marks end where the padding begins, so the scaled padding is added to reach the outer
    // edge.
    this.#handle
      .css('top', `calc(100% + ${padding * this.stage.scale + 6}px)`)
      .attr({ 'aria-valuenow': height, 'aria-valuemin': least, 'data-height': `${height}px` });
  }

  destroy(): void {
    this.#release();
  }

  #pressed(press: PointerEvent): void {
    const { host, stage } = this;
    if (press.button !== 0) return;
    const { config } = host;
    const before = pageSizeOf(config).height;
    // Measured in pixels of the page, so the zoom does not matter: at scale 0.5, a pull of 31
    // pixels adds 62, and 900 becomes 960.
    const from = stage.pointAt(0, press.clientY).y;
    let height = before;
    this.#release();
    this.#release = follow(press, {
      start: () => {
        // Without this the upper edge could shift as the height changes, and with it the point the
        // pull is measured by.
        stage.holdTop();
        this.#handle.addClass('is-pulled');
      },
      move: ({ clientY }) => {
        height = heightFor(config, before + stage.pointAt(0, clientY).y - from, STEP);
        host.preview(height);
        this.show(height, leastHeight(config));
      },
      drop: () => {
        this.#handle.removeClass('is-pulled');
        host.apply(height);
      },
      cancel: () => {
        this.#handle.removeClass('is-pulled');
        host.preview(before);
        this.show(before, leastHeight(config));
      },
    });
  }
}
