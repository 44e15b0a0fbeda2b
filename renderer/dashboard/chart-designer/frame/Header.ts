/*
 * Builds the bar of an editor and ties its buttons and keys to the steps and the exits it is
 * given. It holds no record of its own: `update` reads from `steps` what can be undone and whether
 * anything is unsaved, so its owner has to call it after each change. Leaving goes through a
 * question when there are changes, while saving goes straight to the exit.
 */
import { pictureOf } from '../../../charts/types/catalogue';
import type { DesignerOptions, EditedWidget } from '../../../contracts/designer';
import type { CleanHtml } from '../../../kernel/html/markup';
import { areKeysAtRest } from '../../../platform/keysAtRest';
import { listen, type Release } from '../../../widgets/base/events';
import { h } from '../../../widgets/base/h';
import { icon, REDO_SVG, SAVE_SVG, UNDO_SVG } from '../../../widgets/base/icons';
import { LmButton } from '../../../widgets/button/LmButton';
import { messageDox } from '../../designer-panels/toolkit';
import { t } from '../texts';

/** The record of an editor with its steps. */
export interface Steps {
  /** Whether it is another record than the one that was opened. */
  readonly isChanged: boolean;
  readonly canUndo: boolean;
  readonly canRedo: boolean;
  undo(): void;
  redo(): void;
}

/** What is edited, the steps back, and the two ways out, with their keys. */
export class Header {
  readonly el = h('header', 'lmchart-cd_header');
  readonly #undo: LmButton;
  readonly #redo: LmButton;
  readonly #buttons: LmButton[];
  readonly #question: messageDox;
  readonly #releaseKeys: Release;

  constructor(
    { headerOption: { title }, chartData: { type } }: EditedWidget,
    private readonly steps: Steps,
    exits: { save(): void; leave(): void },
    private readonly onUnsaved: DesignerOptions['onUnsaved'],
  ) {
    this.el.children(
      h('img', 'lmchart-cd_picture').attr({ src: pictureOf(type), alt: '' }),
      h('h2', 'lmchart-cd_title').innerText(title).attr('title', title),
    );
    this.#question = new messageDox({
      content_title: t('tuichubianji'),
      content: t('bencixiugaibuhuibeibaocun'),
      // The exit is taken only from here or, without changes, from the button itself.
      fn: () => exits.leave(),
    });
    const pair = h('div', 'lmchart-cd_steps').el;
    const step = (markup: CleanHtml, label: string, onClick: () => void) => {
      const button = new LmButton(pair, { type: 'text', icon: icon(markup), onClick });
      button.rootElement.setAttribute('aria-label', label);
      button.rootElement.title = label;
      return button;
    };
    // Only what would be lost is asked about.
    const leave = () => (steps.isChanged ? this.#question.show() : exits.leave());
    // In the order in which every designer has them.
    const exit = new LmButton(this.el.el, { children: t('tuichubianji'), onClick: leave });
    this.#undo = step(UNDO_SVG, t('chexiao'), () => steps.undo());
    this.#redo = step(REDO_SVG, t('chongzuo'), () => steps.redo());
    this.el.child(pair);
    const save = new LmButton(this.el.el, {
      children: t('baocun'),
      type: 'primary',
      icon: icon(SAVE_SVG),
      onClick: () => exits.save(),
    });
    this.#buttons = [exit, this.#undo, this.#redo, save];
    this.#releaseKeys = listen(document, 'keydown', (event) => {
      // The listener sits on the document, so a header that is not in the page must not react to
      // keys meant for others.
      if (!(event.ctrlKey || event.metaKey) || !this.el.el.isConnected) return;
      // With Shift held, `key` is a capital letter; in lower case, Ctrl+Shift+Z still finds `z`
      // and then means redo.
      const key = event.key.toLowerCase();
      const isBack = key === 'z' && !event.shiftKey;
      const run = { s: exits.save, y: steps.redo, z: isBack ? steps.undo : steps.redo }[key];
      if (!run || areKeysAtRest(event, undefined, this.el.el)) return;
      event.preventDefault();
      // The function was taken off its object by the lookup, so it is called with its owner as
      // `this`.
      run.call(key === 's' ? exits : steps);
    });
    this.update();
  }

  /**
   * Also runs at the end of the constructor, so the host hears of the state at once.
   */
  update(): void {
    this.#undo.setDisabled(!this.steps.canUndo);
    this.#redo.setDisabled(!this.steps.canRedo);
    this.onUnsaved?.(this, this.steps.isChanged);
  }

  destroy(): void {
    // Withdraws the report made under this same object, or the host would go on counting it as
    // unsaved.
    this.onUnsaved?.(this, false);
    this.#releaseKeys();
    this.#question.destroy();
    for (const button of this.#buttons) button.destroy();
  }
}
