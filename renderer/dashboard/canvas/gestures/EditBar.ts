import type { CleanHtml } from '../../../kernel/html/markup';
import { type ElementWrapper, h } from '../../../widgets/base/h';
import { DELETE_OUTLINED_SVG, EDIT_OUTLINED_SVG, icon, lines } from '../../../widgets/base/icons';
import { say } from '../texts';

export interface EditActions {
  edit(): void;
  copy(): void;
  remove(): void;
}

const COPY_SVG = lines('M5.4 5.4h8.4v8.4H5.4Z', 'M3.6 10.6H2.2V2.2h8.4v1.4');

/** The buttons beside the selection. */
export class EditBar {
  readonly el = h('div', 'lm-canvas_bar');
  readonly #single: ElementWrapper[];

  constructor({ edit, copy, remove }: EditActions) {
    const button = (title: string, picture: CleanHtml, run: () => void) =>
      h('button', 'lm-canvas_button')
        .attr({ type: 'button', title, 'aria-label': title, tabindex: -1 }) // the canvas has keys for them
        .child(icon(picture))
        .on('click.stop', run);
    this.#single = [button(say('编辑'), EDIT_OUTLINED_SVG, edit), button(say('复制'), COPY_SVG, copy)];
    this.el.children(...this.#single, button(say('删除'), DELETE_OUTLINED_SVG, remove));
  }

  /** Several widgets can only be deleted here. */
  setCount(count: number): void {
    for (const button of this.#single) button.is_show(count === 1);
  }
}
