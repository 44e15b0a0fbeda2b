/*
 * Shows the title of the edited widget with buttons for undo, redo, leaving and saving. Undo and
 * redo go straight to the session, while leaving and saving are left to the callbacks. The header
 * does not watch the session, so its owner has to call update after each change, or the two step
 * buttons keep their old state.
 */
import type { CleanHtml } from '../../kernel/html/markup';
import { h } from '../../widgets/base/h';
import { icon, lines } from '../../widgets/base/icons';
import { LmButton } from '../../widgets/button/LmButton';
import type { Session } from './binding/Session';
import { t } from './texts';

const UNDO_SVG = lines('M2.6 6.2h7.2a3.6 3.6 0 0 1 0 7.2H6', 'M5.4 3.2l-3 3 3 3');
const REDO_SVG = lines('M13.4 6.2H6.2a3.6 3.6 0 0 0 0 7.2H10', 'm10.6 3.2 3 3-3 3');

/** Whose widget it is, the steps back, and the two ways out. */
export class Header {
  readonly el = h('header', 'lmchart-cd_header');
  readonly #undo: LmButton;
  readonly #redo: LmButton;
  readonly #buttons: LmButton[];

  constructor(
    private readonly session: Session,
    { leave, save }: { leave: () => void; save: () => void },
  ) {
    const title = session.edited.headerOption.title;
    this.el.child(h('h2', 'lmchart-cd_title').innerText(title).attr('title', title));
    // These buttons show just an icon, so the label is set both for screen readers and as a
    // tooltip.
    const step = (markup: CleanHtml, label: string, onClick: () => void) => {
      const button = new LmButton(this.el.el, { type: 'text', icon: icon(markup), onClick });
      button.rootElement.setAttribute('aria-label', label);
      button.rootElement.title = label;
      return button;
    };
    this.#undo = step(UNDO_SVG, t('chexiao'), () => session.undo());
    this.#redo = step(REDO_SVG, t('chongzuo'), () => session.redo());
    this.#buttons = [
      this.#undo,
      this.#redo,
      new LmButton(this.el.el, { children: t('tuichubianji'), onClick: leave }),
      new LmButton(this.el.el, { children: t('baocun'), type: 'primary', onClick: save }),
    ];
    // Sets the step buttons right from the start, before the first change.
    this.update();
  }

  update(): void {
    this.#undo.setDisabled(!this.session.canUndo);
    this.#redo.setDisabled(!this.session.canRedo);
  }

  destroy(): void {
    for (const button of this.#buttons) button.destroy();
  }
}
