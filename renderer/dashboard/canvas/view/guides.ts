/*
 * Shows the guides of a page and lets authors pull new ones from the rulers, move them, or drop
 * them off the page to remove them. Places are kept in pixels of the page and multiplied by the
 * scale when drawn. During a pull only the line on screen moves; the stored guides stay untouched,
 * so a cancelled pull just shows them again. A drop hands a changed copy to the callback, and the
 * owner is expected to call show with the result.
 */
import type { CanvasRecord } from '../../../contracts/dashboard';
import type { Release } from '../../../widgets/base/events';
import { type ElementWrapper, h } from '../../../widgets/base/h';
import { follow } from '../gestures/Drag';
import { snapTo } from '../gestures/snap';
import type { Ruler } from './Ruler';
import type { Stage } from './Stage';

type Guides = NonNullable<CanvasRecord['guides']>;
type Direction = keyof Guides;

/** Places at which a guide is caught, and from how far, in pixels of the screen. */
const CATCHES: Guides = { horizontal: [0, 300, 600], vertical: [0, 200, 400] };
const REACH = 5;

/** The lines that authors pull out of the rulers, to lay widgets along them. */
export class GuideLines {
  readonly #layer = h('div', 'lm-canvas_guides');
  #guides: Guides = { horizontal: [], vertical: [] };
  #release: Release = () => {};

  constructor(
    private readonly stage: Stage,
    rulers: Record<Direction, Ruler>,
    /** The author has changed them. */
    private readonly change: (guides: Guides) => void,
  ) {
    stage.marks.child(this.#layer);
    for (const direction of ['horizontal', 'vertical'] as const) {
      // An index one past the last guide stands for a new one.
      rulers[direction].el.on('pointerdown', (event) => this.#pull(event, direction, this.#guides[direction].length));
    }
  }

  show(guides: Guides): void {
    this.#guides = guides;
    const lines = (['horizontal', 'vertical'] as const).flatMap((direction) =>
      guides[direction].map((place, index) => {
        const line = this.#line(direction, place);
        return line.on('pointerdown.stop', (event) => this.#pull(event, direction, index, line)).el;
      }),
    );
    this.#layer.el.replaceChildren(...lines);
  }

  destroy(): void {
    this.#release();
  }

  #line(direction: Direction, place: number): ElementWrapper {
    return this.#put(h('div', `lm-canvas_guide is-${direction}`), direction, place);
  }

  #put(line: ElementWrapper, direction: Direction, place: number): ElementWrapper {
    return line
      .attr('data-at', `${place}px`)
      .css(direction === 'horizontal' ? 'top' : 'left', `${place * this.stage.scale}px`);
  }

  /** Moves a guide, or makes the one that is not there yet. Off the page it is gone. */
  #pull(press: PointerEvent, direction: Direction, index: number, line = this.#line(direction, 0)): void {
    if (press.button !== 0) return;
    press.preventDefault();
    // There is one release for all guides, so a former pull is let go before the next begins.
    this.#release();
    const { stage } = this;
    let place: number | undefined;
    const end = () => {
      line.removeClass('is-pulled');
      this.show(this.#guides);
    };
    this.#release = follow(press, {
      start: () => {
        // A new line enters the layer only here, so a press that starts no pull leaves nothing
        // behind.
        this.#layer.child(line.addClass('is-pulled'));
      },
      move: ({ clientX, clientY }) => {
        const point = stage.pointAt(clientX, clientY);
        const at = direction === 'horizontal' ? point.y : point.x;
        // The reach is divided by the scale to stay 5 pixels on the screen: at scale 0.5 that is
        // 10 pixels of the page.
        const to = Math.round(at + snapTo([at], CATCHES[direction], REACH / stage.scale).by);
        const { width, height } = stage.size;
        const isOnPage = to >= 0 && to <= (direction === 'horizontal' ? height : width);
        place = isOnPage ? to : undefined;
        this.#put(line, direction, to).active(!isOnPage, 'is-leaving');
      },
      drop: () => {
        const before = this.#guides;
        end();
        // With guides [100, 400], index 1 replaces 400 and index 2 appends. Off the page nothing
        // is put in, so an old guide goes and a new one is not added.
        const own = before[direction].toSpliced(index, 1, ...(place === undefined ? [] : [place]));
        this.change({ ...before, [direction]: own });
      },
      cancel: end,
    });
  }
}
