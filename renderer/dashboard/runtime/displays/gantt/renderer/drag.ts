import { listenDrag } from '../../../../../widgets/base/drag';
import type { Release } from '../../../../../widgets/base/events';
import type { TaskBar } from './draw';
import type { Span } from './geometry';

/** What a drag takes hold of. */
type Part = 'progress' | 'left' | 'right' | 'bar';

export interface DragHost {
  /** The bar to which an element belongs. */
  barOf(element: EventTarget | null): TaskBar | undefined;
  /** How large the chart is shown beside its own pixels. */
  scale(): number;
  snap(distance: number): number;
  /** Whether a bar may have that place. */
  allows(bar: TaskBar, span: Span): boolean;
  dragging(): void;
  /** The bar stands elsewhere. */
  moved(): void;
  /** The drag has changed the bar, or its done part. */
  changed(bar: TaskBar, doneWidth?: number): void;
}

const partOf = (element: Element): Part =>
  (['progress', 'left', 'right'] as const).find((part) => element.matches(`.handle.${part}`)) ?? 'bar';

const spanAfter = ({ x, width }: Span, part: Part, distance: number): Span => {
  if (part === 'right') return { x, width: width + distance };
  return part === 'left' ? { x: x + distance, width: width - distance } : { x: x + distance, width };
};

/** Lets people move bars, drag their ends, and say how much is done. */
export function followDrags(chart: HTMLElement, host: DragHost): Release {
  let drag: { bar: TaskBar; part: Part; press: number; span: Span; done: number; scale: number } | undefined;
  let newDone: number | undefined;

  return listenDrag(chart, {
    start(event) {
      const bar = host.barOf(event.target);
      const part = partOf(event.target as Element);
      // A finger on a bar scrolls the plan.
      if (!bar || (event.pointerType === 'touch' && part === 'bar')) return false;
      drag = { bar, part, press: event.clientX, span: bar.span, done: bar.doneWidth, scale: host.scale() };
      newDone = undefined;
      return true;
    },
    move({ clientX }) {
      if (!drag) return;
      const { bar, part, span, done, press, scale } = drag;
      const distance = (clientX - press) / scale;
      if (part === 'progress') {
        const moved = Math.min(span.width, Math.max(0, done + distance));
        if (moved === (newDone ?? done)) return;
        newDone = moved;
        bar.place(span, newDone);
      } else {
        const next = spanAfter(span, part, host.snap(distance));
        if ((next.x === bar.span.x && next.width === bar.span.width) || !host.allows(bar, next)) return;
        bar.place(next);
        host.moved();
      }
      host.dragging();
    },
    end() {
      if (!drag) return;
      const { bar, span } = drag;
      drag = undefined;
      if (newDone !== undefined || bar.span !== span) host.changed(bar, newDone);
    },
  });
}
