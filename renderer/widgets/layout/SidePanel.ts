/*
 * Builds a panel with a content box, a handle for its width and a fold button; placing `el` and
 * filling `content` is left to the owner. Dragging and arrow keys lead to `setWidth`, the button
 * to `setFolded`. Both change the element and then ask for a `resized` call in the next animation
 * frame.
 */
import './side-panel.css';
import { listenDrag } from '../base/drag';
import { listen, type Release } from '../base/events';
import { h } from '../base/h';
import { icon, NEXT_SVG, PREVIOUS_SVG } from '../base/icons';
import { displayText } from '../base/texts';

interface PanelSide {
  /** On which side of the work the panel stands. */
  side: 'left' | 'right';
  name: string;
  /**
   * The starting width in pixels, brought into the range from `least` to `most`.
   */
  width: number;
  least: number;
  most: number;
}

const NAME = 'lm-side';
const KEY_STEP = 16;

/** A panel beside what is worked on, which can be made wider, and folded away. */
export class SidePanel {
  readonly el = h('section', NAME).el;
  readonly content = h('div', `${NAME}-content`).el;
  private readonly handle = h('div', `${NAME}-handle`).attr({ role: 'separator', tabindex: 0 }).el;
  private readonly fold = h('button', `${NAME}-fold`).attr('type', 'button').el;
  private readonly releases: Release[];
  private width: number;
  /**
   * The id of the requested frame, or 0 when none is pending.
   */
  private frame = 0;

  constructor(
    private readonly options: PanelSide,
    private readonly resized: () => void = () => {},
  ) {
    const { side, name, width } = options;
    this.width = width;
    this.el.dataset.side = side;
    this.el.setAttribute('aria-label', displayText(name));
    this.handle.setAttribute('aria-label', displayText('调整宽度'));
    this.el.append(this.content, this.handle, this.fold);
    // Turns a movement to the right into growth or shrinking. A right panel 300 wide, dragged from
    // x 800 to 760, gets 300 + (-40) * -1 = 340.
    const outward = side === 'left' ? 1 : -1;
    let from = { x: 0, width: 0 };
    this.releases = [
      listenDrag(this.handle, {
        start: ({ clientX }) => {
          // Moves are measured from the start of the drag, so a pointer that overshoots a limit
          // must come back before the width changes again.
          from = { x: clientX, width: this.width };
        },
        move: ({ clientX }) => this.setWidth(from.width + (clientX - from.x) * outward),
      }),
      listen(this.handle, 'keydown', ({ key }) => {
        const step = { ArrowLeft: -KEY_STEP, ArrowRight: KEY_STEP }[key];
        // Other keys have no entry and are ignored. ArrowLeft widens a right panel by 16.
        if (step) this.setWidth(this.width + step * outward);
      }),
      listen(this.fold, 'click', () => this.setFolded(!this.isFolded)),
    ];
    // These two calls also fill in the ARIA values, name and icon. They share one frame, so
    // `resized` first runs after the constructor has returned.
    this.setWidth(width);
    this.setFolded(false);
  }

  get isFolded(): boolean {
    return this.el.classList.contains('folded');
  }

  /** The width that the author has chosen outlives folding. */
  private setWidth(width: number): void {
    const { least, most } = this.options;
    this.width = Math.min(Math.max(width, least), most);
    const { handle } = this;
    handle.ariaValueMin = String(least);
    handle.ariaValueMax = String(most);
    handle.ariaValueNow = String(this.width);
    this.el.style.setProperty('--side-width', `${this.width}px`);
    this.relayOut();
  }

  private setFolded(isFolded: boolean): void {
    this.el.classList.toggle('folded', isFolded);
    const name = `${displayText(isFolded ? '展开' : '收起')} ${displayText(this.options.name)}`;
    this.fold.title = name;
    this.fold.ariaLabel = name;
    this.fold.ariaExpanded = String(!isFolded);
    // NEXT_SVG shows on a folded left panel and on an open right one.
    this.fold.replaceChildren(icon((this.options.side === 'left') === isFolded ? NEXT_SVG : PREVIOUS_SVG));
    this.relayOut();
  }

  /** What stands beside it takes its new room once a frame. */
  private relayOut(): void {
    this.frame ||= requestAnimationFrame(() => {
      // Cleared first, so that a width changed within `resized` can request another frame.
      this.frame = 0;
      this.resized();
    });
  }

  destroy(): void {
    // Keeps `resized` from being called after the panel is gone.
    cancelAnimationFrame(this.frame);
    for (const release of this.releases) release();
    this.el.remove();
  }
}
