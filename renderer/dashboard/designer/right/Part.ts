import type { DashboardConfig } from '../../../contracts/dashboard';
import { h } from '../../../widgets/base/h';
import { icon, RIGHT_OUTLINED_SVG } from '../../../widgets/base/icons';

interface Content {
  readonly el: HTMLElement;
  destroy(): void;
}

/** A part of the settings. It is built anew when somebody else has changed what it shows. */
export class Part {
  readonly el = h('div').el;
  #content?: Content;
  #shown?: readonly unknown[];

  constructor(
    /** What of the record it shows. */
    private readonly read: (config: DashboardConfig) => readonly unknown[],
    private readonly create: () => Content,
  ) {}

  update(config: DashboardConfig): void {
    const next = this.read(config);
    if (this.#shown?.every((value, place) => value === next[place])) return;
    this.#shown = next;
    this.#content?.destroy();
    this.#content = this.create();
    this.el.replaceChildren(this.#content.el);
  }

  /** The record that comes is its own work: it shows that already. */
  take(config: DashboardConfig): void {
    this.#shown = this.read(config);
  }

  destroy(): void {
    this.#content?.destroy();
  }
}

/** A part below a title that folds it. What nobody has unfolded is not built. */
export class Section {
  readonly el: HTMLElement;
  #isOpen = false;

  constructor(
    title: string,
    private readonly part: Pick<Part, 'el' | 'update' | 'destroy'>,
    private readonly config: () => DashboardConfig,
  ) {
    const content = h('div', 'lmchart-section_content content').child(part.el).hide();
    const button = h('button', 'lmchart-section_title title')
      .attr({ type: 'button', 'aria-expanded': false })
      .children(icon(RIGHT_OUTLINED_SVG, 'lmchart-section_caret'), h('span').innerText(title))
      .on('click', () => {
        this.#isOpen = !this.#isOpen;
        button.attr('aria-expanded', this.#isOpen);
        content.is_show(this.#isOpen);
        this.update();
      });
    this.el = h('section', 'lmchart-section').children(button, content).el;
  }

  update(): void {
    if (this.#isOpen) this.part.update(this.config());
  }

  destroy(): void {
    this.part.destroy();
  }
}
