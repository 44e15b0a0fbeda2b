/*
 * Builds the buttons for the selection and ties each to a callback of the owner. They are made
 * once in the constructor but get their names only in `setCount`, which therefore has to run
 * before the bar is shown and again whenever the number of selected widgets changes.
 */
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
  /**
   * `text` stays untranslated here, so that `setCount` can pass it through `say` each time.
   */
  readonly #buttons: { button: ElementWrapper; text: string; isSingle: boolean }[];

  constructor({ edit, copy, remove }: EditActions) {
    // An action counts as one for a single widget unless its button says otherwise, as the one for
    // deleting does.
    const button = (text: string, picture: CleanHtml, run: () => void, isSingle = true) => ({
      button: h('button', 'lm-canvas_button')
        .attr({ type: 'button', tabindex: -1 }) // the canvas has keys for them
        .child(icon(picture))
        .on('click.stop', run),
      text,
      isSingle,
    });
    this.#buttons = [
      button('编辑', EDIT_OUTLINED_SVG, edit),
      button('复制', COPY_SVG, copy),
      button('删除', DELETE_OUTLINED_SVG, remove, false),
    ];
    this.el.children(...this.#buttons.map(({ button }) => button));
  }

  /** Several widgets can only be deleted here. The names follow the language of the page. */
  setCount(count: number): void {
    for (const { button, text, isSingle } of this.#buttons) {
      // A count of 0 hides the single ones too, just as several widgets do.
      button.attr({ title: say(text), 'aria-label': say(text) }).is_show(!isSingle || count === 1);
    }
  }
}
