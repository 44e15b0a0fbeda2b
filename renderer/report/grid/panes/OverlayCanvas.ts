import { h } from '../../../widgets/base/h';
import { REPORT_PREFIX } from '../../../widgets/report/dom';

/** Canvas pixels by which it grows: one of another size is made anew, which takes longer than all that is drawn on it. */
const GROWTH = 512;
const inSteps = (length: number): number => Math.ceil(length / GROWTH) * GROWTH;

/** The transparent canvas over the cells, and some way beyond them. It takes no memory until somebody draws on it. */
export class OverlayCanvas {
  private canvas: HTMLCanvasElement | undefined;
  private size = { width: 0, height: 0, ratio: 1, scale: 1 };

  constructor(private readonly parent: HTMLElement) {}

  /** In sheet pixels; `scale`: page pixels for each of them. */
  setSize(width: number, height: number, ratio: number, scale: number): void {
    this.size = { width, height, ratio, scale };
    this.fit();
  }

  private fit(): void {
    const { canvas } = this;
    if (!canvas) return;
    const { width, height, ratio, scale } = this.size;
    const [across, down] = [inSteps(width * ratio), inSteps(height * ratio)];
    if (canvas.width !== across) canvas.width = across;
    if (canvas.height !== down) canvas.height = down;
    canvas.style.width = `${(across / ratio) * scale}px`;
    canvas.style.height = `${(down / ratio) * scale}px`;
  }

  clear(): void {
    const context = this.canvas?.getContext('2d');
    context?.resetTransform();
    context?.clearRect(0, 0, context.canvas.width, context.canvas.height);
  }

  /** Scaled to sheet pixels, from the corner of the view on. */
  context(): CanvasRenderingContext2D {
    if (!this.canvas) {
      this.canvas = h('canvas', `${REPORT_PREFIX}-drawing`).el;
      this.parent.append(this.canvas);
      this.fit();
    }
    const context = this.canvas.getContext('2d')!;
    const { ratio } = this.size;
    context.setTransform(ratio, 0, 0, ratio, 0, 0);
    return context;
  }
}
