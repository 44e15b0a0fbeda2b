import { type ElementWrapper, h } from '../../../widgets/base/h';
import type { Box } from '../contracts';
import { boundsOf } from '../edits/place';
import type { Stage } from '../view/Stage';
import { type EditActions, EditBar } from './EditBar';
import type { Grip } from './resize';
import type { Snap } from './snap';

/** Clockwise from the top. */
const GRIPS: readonly Grip[] = [
  { x: 0, y: -1 },
  { x: 1, y: -1 },
  { x: 1, y: 0 },
  { x: 1, y: 1 },
  { x: 0, y: 1 },
  { x: -1, y: 1 },
  { x: -1, y: 0 },
  { x: -1, y: -1 },
];
const CURSORS = ['ns-resize', 'nesw-resize', 'ew-resize', 'nwse-resize'];
/** Shorter sides have no grip between their corners. */
const SHORT = 32;

/** What the buttons take beside the frame. */
const BAR_ROOM = 40;
/** Between them and an edge within which they stand. */
const BAR_GAP = 10;

/** Here nobody sees a line. If it were hidden, the browser would sort the layers of the page anew. */
const AWAY = -100_000;

/** The frame around the selection with its grips, and the lines at which it is caught. */
export class Handles {
  readonly #frame = h('div', 'lm-canvas_frame').hide();
  readonly #bar: EditBar;
  readonly #grips: ElementWrapper[];
  readonly #members = h('div', 'lm-canvas_members');
  #right = 0;
  readonly #lines = { x: h('div', 'lm-canvas_line'), y: h('div', 'lm-canvas_line') };

  constructor(
    private readonly stage: Stage,
    actions: EditActions,
  ) {
    this.#bar = new EditBar(actions);
    this.#grips = GRIPS.map(({ x, y }, place) =>
      h('i', 'lm-canvas_grip')
        .attr('data-grip', place)
        .css({ left: `${(x + 1) * 50}%`, top: `${(y + 1) * 50}%` }),
    );
    const turn = h('i', 'lm-canvas_grip lm-canvas_turn').attr('data-grip', 'turn');
    this.#frame.children(...this.#grips, turn, this.#bar.el);
    stage.marks.children(this.#members, this.#frame, this.#lines.x, this.#lines.y);
  }

  /** What an element of the frame does when it is pulled. */
  static gripAt(target: EventTarget | null): Grip | 'turn' | undefined {
    const { grip } = (target as HTMLElement).dataset;
    return grip === 'turn' ? grip : grip === undefined ? undefined : GRIPS[Number(grip)];
  }

  /** How the pointer looks over an element of the frame. */
  static cursorAt(target: EventTarget | null): string {
    return getComputedStyle(target as HTMLElement).cursor;
  }

  /** Shows where the selected widgets are seen. None: nothing is selected that can be seen. */
  show(boxes: readonly Box[], isLocked: boolean): void {
    this.#frame.active(isLocked, 'is-locked');
    this.#bar.setCount(boxes.length);
    const members = boxes.length > 1 ? boxes : [];
    this.#members.el.replaceChildren(...members.map((box) => this.#place(h('div', 'lm-canvas_member'), box).el));
    this.follow(boxes);
  }

  /** The frame alone, while the widgets are on their way. `rotate` is how far a group has been turned. */
  follow(boxes: readonly Box[], isMoving = false, rotated?: Box): void {
    this.#frame.active(isMoving, 'is-moving');
    this.#members.is_show(!isMoving);
    this.#frame.is_show(boxes.length > 0);
    if (boxes.length === 0) return;
    const frame = rotated ?? (boxes.length === 1 ? boxes[0]! : boundsOf(boxes));
    this.#place(this.#frame, frame);
    if (isMoving) return;
    const { scale } = this.stage;
    this.#right = (frame.x + frame.width) * scale;
    this.keepBarInView();
    const turns = Math.round(frame.rotate / 45);
    GRIPS.forEach(({ x, y }, place) => {
      const isShort = (x === 0 && frame.width * scale < SHORT) || (y === 0 && frame.height * scale < SHORT);
      this.#grips[place]!.css('cursor', CURSORS[(((place + turns) % 4) + 4) % 4]!).is_show(!isShort);
    });
  }

  /** The buttons stand beside the frame, and within it where it reaches the end of the view or beyond. */
  keepBarInView(): void {
    const { view, marks } = this.stage;
    const beyond = marks.box().left + this.#right - view.box().right;
    const isInside = beyond + BAR_ROOM > 0;
    const right = isInside ? `${Math.max(beyond, 0) + BAR_GAP}px` : '';
    this.#bar.el.active(isInside, 'is-inside').css({ right });
  }

  showLines(snap: Snap): void {
    const { scale } = this.stage;
    this.#lines.x.css('transform', `translateX(${(snap.x ?? AWAY) * scale}px)`);
    this.#lines.y.css('transform', `translateY(${(snap.y ?? AWAY) * scale}px)`);
  }

  #place(element: ElementWrapper, { x, y, width, height, rotate }: Box): ElementWrapper {
    const { scale } = this.stage;
    return element.css({
      width: `${width * scale}px`,
      height: `${height * scale}px`,
      transform: `translate(${x * scale}px, ${y * scale}px)${rotate ? ` rotate(${rotate}deg)` : ''}`,
    });
  }
}
