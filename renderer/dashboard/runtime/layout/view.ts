import './view.css';
import { cssPrefix } from '../../../charts/core/base/cssPrefix';
import type { CanvasRecord, LayoutItem } from '../../../contracts/dashboard';
import { h } from '../../../widgets/base/h';
import type { StyleRecord } from '../../../widgets/base/styles';
import { adaptPreviewLayoutItems, fitPage, type PreviewGeometry } from './canvas';

const name = `${cssPrefix}-dashboard`;

interface ViewSettings {
  canvas: CanvasRecord;
  isPhone: boolean;
}

/** Nothing stands for the usual size. */
const pixelsOf = (size: unknown): number | undefined => Number.parseFloat(String(size)) || undefined;

/** The elements of a dashboard, and the canvas at the size that suits its host. */
export class CanvasView {
  readonly rootEl = h('div', name);
  /** The canvas itself: the ground of the page, on which its widgets stand. */
  readonly mainEl = h('div', `${name}_canvas`);
  readonly viewport = h('div', `${name}_viewport`);
  readonly #body = h('div', `${name}_body`);
  readonly #stage = h('div', `${name}_stage`);
  #geometry?: PreviewGeometry;
  #fitted = '';

  constructor(
    host: HTMLElement,
    /** Designers scroll and scale the canvas themselves. */
    private readonly isDesigner: boolean,
  ) {
    this.rootEl.active(isDesigner, `${name}-design`);
    this.rootEl.child(this.#body.child(this.viewport.child(this.#stage.child(this.mainEl))));
    host.append(this.rootEl.el);
  }

  /** How large the canvas is shown; 1 is as it was designed. */
  get scale(): number {
    return this.#geometry?.scale ?? 1;
  }

  /** The layout as it is shown: on a page that is stretched to its screen everything stands lower and is higher. */
  shownItems(items: Record<string, LayoutItem>): Record<string, LayoutItem> {
    return this.#geometry?.adapted ? adaptPreviewLayoutItems(items, this.#geometry.verticalRatio) : items;
  }

  /** Fits the canvas to its host. Answers whether anything has changed. */
  fit({ canvas, isPhone }: ViewSettings): boolean {
    const { isDesigner } = this;
    const { offsetWidth: width, offsetHeight: height } = this.viewport.el;
    const request = {
      mode: isDesigner ? 'none' : isPhone ? 'adaptScreen' : (canvas.scaling ?? 'adaptScreen'),
      readOnly: !isDesigner,
      canvasWidth: pixelsOf(canvas.width),
      canvasHeight: pixelsOf(canvas.height),
      canvasPadding: pixelsOf(canvas.style?.padding),
      // Phones scroll.
      singleHeight: isPhone ? 0 : pixelsOf(canvas.singleHeight),
    };
    const state = JSON.stringify([request, width, height]);
    // A host without a size is hidden, and shows the page again as it was.
    if (state === this.#fitted || (this.#fitted && width === 0)) return false;
    this.#fitted = state;
    const sized = (viewportWidth: number) => fitPage({ ...request, viewportWidth, viewportHeight: height });
    // Pages of phones begin at the top.
    this.#stage.css('marginTop', isPhone ? '0' : '');
    const geometry = sized(width);
    const { overflowX = 'visible', overflowY = 'visible' } = geometry ?? {};
    // Buttons lie over the end of a phone's page, also of one that fits its screen.
    this.viewport.css({ overflowX, overflowY: isPhone ? 'auto' : overflowY });
    if (!geometry) return true;
    this.#apply(geometry);
    // A scroll bar, which comes with a page that is too high, takes its room from the canvas.
    const { clientWidth } = this.viewport.el;
    if (clientWidth < width) this.#apply(sized(clientWidth) ?? geometry);
    return true;
  }

  #apply(geometry: PreviewGeometry): void {
    this.#geometry = this.isDesigner ? undefined : geometry;
    const { scale } = this;
    const { canvasWidth, canvasHeight, canvasPadding } = geometry;
    this.mainEl.css({
      width: `${canvasWidth}px`,
      height: `${canvasHeight}px`,
      border: canvasPadding ? `${canvasPadding}px solid transparent` : '',
      transform: scale === 1 ? '' : `scale(${scale})`,
    });
    const outer = (size: number) => `${(size + 2 * canvasPadding) * scale}px`;
    this.#stage.css({ width: outer(canvasWidth), height: outer(canvasHeight) });
  }

  /** Calls back when the host has another size. Returns the function that ends it. */
  onResize(listener: () => void): () => void {
    const observer = new ResizeObserver(listener);
    observer.observe(this.viewport.el);
    return () => observer.disconnect();
  }

  /** Paints the page. What a canvas of another ratio leaves of its host has the same colour, or that of a dark client. */
  paint(ground: StyleRecord): void {
    this.mainEl.css(ground);
    this.viewport.css('background', `var(--lm-around, ${ground.background ?? 'transparent'})`);
  }

  /** Puts a strip above everything else. */
  addAbove(strip: HTMLElement): void {
    this.#body.el.before(strip);
  }

  /** Puts a panel before the canvas. */
  addBeside(panel: HTMLElement): void {
    this.viewport.el.before(panel);
  }

  /** Whether a panel stands above the canvas or on its left. */
  setDirection(direction: 'column' | 'row'): void {
    this.#body.css('flexDirection', direction);
  }
}
