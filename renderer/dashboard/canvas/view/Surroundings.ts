/*
 * Puts the rulers, zoom buttons, guides, screen ends and height handle on a stage, and passes what
 * the author does with them to the host. Nothing here changes the record: guides and height go out
 * through the host, which calls update once the record, size or zoom is another. A scroll of the
 * view redraws the rulers alone, since the other marks move with the page.
 */
import type { CanvasRecord, DashboardConfig } from '../../../contracts/dashboard';
import type { CleanHtml } from '../../../kernel/html/markup';
import { type ElementWrapper, h } from '../../../widgets/base/h';
import { icon, lines, PLUS_OUTLINED_SVG } from '../../../widgets/base/icons';
import { guidesOf, pageSizeOf } from '../edits/page';
import { say } from '../texts';
import { GuideLines } from './guides';
import { HeightHandle, leastHeight } from './height';
import { Ruler } from './Ruler';
import type { Stage } from './Stage';
import type { ZoomStep } from './zoom';

interface SurroundingsHost {
  readonly config: DashboardConfig;
  change(canvas: Partial<CanvasRecord>): void;
  previewHeight(height: number): void;
  zoom(step: ZoomStep): void;
}

const MINUS_SVG = lines('M2.6 8h10.8');

/** What stands around the page and across it: rulers, guides, the ends of screens, its height and the zoom. */
export class Surroundings {
  readonly #rulers: { horizontal: Ruler; vertical: Ruler };
  readonly #breaks = h('div', 'lm-canvas_breaks');
  readonly #readout = h('output');
  /** The buttons by their names. */
  readonly #zoom: Record<'缩小' | '放大', ElementWrapper>;
  readonly #guides: GuideLines;
  readonly #height: HeightHandle;

  constructor(
    private readonly stage: Stage,
    private readonly host: SurroundingsHost,
  ) {
    // The rulers come first, because the guides listen for presses on their elements.
    this.#rulers = { horizontal: new Ruler(stage, 'x'), vertical: new Ruler(stage, 'y') };
    stage.marks.child(this.#breaks);
    this.#guides = new GuideLines(stage, this.#rulers, (guides) => host.change({ guides }));
    this.#height = new HeightHandle(stage, {
      // A getter, so that the handle reads the host's present record at each press or key, and not
      // the one from construction.
      get config() {
        return host.config;
      },
      preview: (height) => host.previewHeight(height),
      apply: (height) => host.change({ height }),
    });
    const button = (picture: CleanHtml, step: ZoomStep) =>
      h('button', 'lm-canvas_button')
        .attr('type', 'button')
        .child(icon(picture))
        .on('click', () => host.zoom(step));
    this.#zoom = { 缩小: button(MINUS_SVG, 'reduce'), 放大: button(PLUS_OUTLINED_SVG, 'add') };
    const zoom = h('div', 'lm-canvas_zoom').children(this.#zoom.缩小, this.#readout, this.#zoom.放大);
    stage.el.children(this.#rulers.horizontal.el, this.#rulers.vertical.el, zoom);
    stage.view.on('scroll', () => this.drawRulers());
  }

  /** After another record, another size of the page or another zoom. */
  update(): void {
    const { config } = this.host;
    const { height, singleHeight } = pageSizeOf(config);
    const { scale } = this.stage;
    this.#guides.show(guidesOf(config));
    this.#height.show(height, leastHeight(config));
    // Lines stand between screens, none at the lower edge: a page of 3240 with screens of 1080
    // gets two, at 1080 and 2160 times the scale. A page of one screen gets none.
    const ends = Array.from({ length: Math.max(0, Math.floor(height / singleHeight) - 1) }, (_, screen) =>
      h('div', 'lm-canvas_break').css('top', `${(screen + 1) * singleHeight * scale}px`),
    );
    this.#breaks.el.replaceChildren(...ends.map(({ el }) => el));
    for (const [text, button] of Object.entries(this.#zoom)) button.attr({ title: say(text), 'aria-label': say(text) });
    this.#readout.innerText(`${Math.round(scale * 100)}%`);
    this.drawRulers();
  }

  drawRulers(): void {
    this.#rulers.horizontal.draw();
    this.#rulers.vertical.draw();
  }

  /**
   * Lets go of a pull that may still be running. The elements hang in the stage, which takes them
   * out of the document itself.
   */
  destroy(): void {
    this.#guides.destroy();
    this.#height.destroy();
  }
}
