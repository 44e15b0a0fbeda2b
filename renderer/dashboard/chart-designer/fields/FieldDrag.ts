import type { DatasheetColumn } from '../../../contracts/data';
import { listen, type Release } from '../../../widgets/base/events';
import { h } from '../../../widgets/base/h';

/** What is on its way: fields of the dataset, or one that is bound already. */
export type Dragged = { columns: readonly DatasheetColumn[] } | { uuid: string };

/** A list that takes fields. */
export interface DropTarget {
  readonly el: HTMLElement;
  /** Whether such a drag may end here at all. */
  accepts(dragged: Dragged): boolean;
  /** Shows where a field would go. It is called again with each move of the pointer. */
  show(dragged: Dragged, x: number, y: number): void;
  hide(): void;
  /** Takes the fields to where the last `show` was. */
  drop(dragged: Dragged): void;
}

/** A press that moves less than this is a click. */
const LEAST_WAY = 4;

/** One way to drag fields, for all lists of a designer. What lies under the pointer is asked once a frame. */
export class FieldDrag {
  readonly #targets = new Set<DropTarget>();
  #running: Release[] = [];
  /** Hears that fields were dropped. */
  dropped = () => {};

  add(target: DropTarget): Release {
    this.#targets.add(target);
    return () => this.#targets.delete(target);
  }

  /** Follows a press on a field. `dragged` is asked when it becomes a drag. */
  follow(press: PointerEvent, label: () => string, dragged: () => Dragged): void {
    if (press.button !== 0) return;
    this.stop();
    let started: Dragged | undefined;
    let over: DropTarget | undefined;
    let frame = 0;
    let at = { x: press.clientX, y: press.clientY };
    const ghost = h('div', 'lmchart-drag-ghost');
    const aim = () => {
      frame = 0;
      ghost.css('transform', `translate(${at.x + 12}px, ${at.y + 12}px)`);
      const under = document.elementFromPoint(at.x, at.y);
      const next = [...this.#targets].find((target) => target.el.contains(under) && target.accepts(started!));
      if (next !== over) over?.hide();
      over = next;
      over?.show(started!, at.x, at.y);
    };
    const finish = (drops: boolean) => {
      this.stop();
      if (!started) return;
      // The release after a drag is no click on what lies there.
      const swallow = listen(document, 'click', (event) => event.stopPropagation(), { capture: true, once: true });
      setTimeout(swallow);
      if (!drops || !over) return;
      over.drop(started);
      this.dropped();
    };
    this.#running = [
      listen(document, 'pointermove', (move) => {
        at = { x: move.clientX, y: move.clientY };
        if (!started) {
          if (Math.hypot(at.x - press.clientX, at.y - press.clientY) < LEAST_WAY) return;
          started = dragged();
          document.body.append(ghost.innerText(label()).el);
          document.documentElement.classList.add('lmchart-dragging');
        }
        frame ||= requestAnimationFrame(aim);
      }),
      listen(document, 'pointerup', () => {
        if (frame && started) {
          cancelAnimationFrame(frame);
          aim();
        }
        finish(true);
      }),
      listen(document, 'pointercancel', () => finish(false)),
      listen(
        document,
        'keydown',
        (event) => {
          if (event.key !== 'Escape' || !started) return;
          event.preventDefault();
          event.stopPropagation();
          finish(false);
        },
        { capture: true },
      ),
      () => {
        cancelAnimationFrame(frame);
        over?.hide();
        ghost.el.remove();
        document.documentElement.classList.remove('lmchart-dragging');
      },
    ];
  }

  stop(): void {
    for (const release of this.#running.splice(0)) release();
  }
}
