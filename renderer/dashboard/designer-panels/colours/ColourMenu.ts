/*
 * Shows the colours in force on a button and opens a menu of presets and named actions below it.
 * It keeps no chosen value: a choice goes to the callbacks in its options, and the owner calls
 * `show` with what the strip is to display. The helpers at the end make the strip's parts from
 * colours or from a CSS gradient.
 */
import { h } from '../../../widgets/base/h';
import { CARET_DOWN_OUTLINED_SVG, icon } from '../../../widgets/base/icons';
import { Popup } from '../../../widgets/base/popup';
import { cssPrefix } from '../toolkit';

interface ColourMenuOptions {
  title: string;
  isDisabled: boolean;
  /** Ready-made choices, with what each looks like. */
  presets: readonly { name: string; colours: readonly string[]; look: HTMLElement }[];
  /**
   * Called without its object, as `createMenu` takes it out of the options. An implementation must
   * not rely on `this`; arrow functions are fine.
   */
  choose(colours: readonly string[]): void;
  /** What else can be done, by name. */
  actions: readonly { name: string; run(): void }[];
}

/** A strip that shows the colours in force, and opens the choice of others. */
export class ColourMenu {
  readonly el: HTMLElement;
  private readonly strip = h('span', `${cssPrefix}-ui_c_input`);
  private popup?: Popup;

  constructor(private readonly options: ColourMenuOptions) {
    const { title, isDisabled } = options;
    this.el = h('button', `${cssPrefix}-ui_colorSeries`)
      .attr({ type: 'button', title, 'aria-label': title, 'aria-haspopup': 'menu', disabled: isDisabled ? '' : null })
      .children(this.strip, icon(CARET_DOWN_OUTLINED_SVG, `${cssPrefix}-ui_c_dropdown`))
      .on('click', () => this.toggle()).el;
  }

  /**
   * Replaces all that the strip held. The elements are moved and not copied, so each call needs
   * elements that are not shown elsewhere.
   */
  show(content: readonly HTMLElement[]): void {
    this.strip.el.replaceChildren(...content);
  }

  destroy(): void {
    // There is no popup if the menu was never opened.
    this.popup?.destroy();
    this.el.remove();
  }

  private toggle(): void {
    // The menu is built at the first click and used again afterwards, so the presets and actions
    // are those of that moment, and each `look` element moves into it once.
    this.popup ??= this.createMenu();
    if (this.popup.isOpen) this.popup.close();
    else this.popup.open();
  }

  private createMenu(): Popup {
    const { presets, actions, choose } = this.options;
    const menu = h('div', `${cssPrefix}-ui_c_d_menu`);
    const popup = new Popup({
      anchor: this.el,
      owner: this.el,
      element: menu.el,
      rules: { gap: 4, flip: 8, clamp: 8, shift: true },
      // `popup` may be named inside its own options because this runs only after the constant has
      // been assigned.
      onDismiss: () => popup.close(),
    });
    // Closes the menu before the choice runs, so a dialog that the choice opens does not find the
    // menu still open.
    const pressed = (run: () => void) => () => {
      popup.close();
      run();
    };
    menu.children(
      ...presets.map(({ name, colours, look }) =>
        h('button', `${cssPrefix}-ui_c_d_m_item`)
          .attr({ type: 'button', title: name, 'aria-label': name })
          .child(look)
          .on(
            'click',
            pressed(() => choose(colours)),
          ),
      ),
      ...actions.map(({ name, run }) =>
        h('button', `${cssPrefix}-ui_c_d_m_custom`).attr('type', 'button').innerText(name).on('click', pressed(run)),
      ),
    );
    return popup;
  }
}

/**
 * An empty colour is shown as grey, so its block still has a visible place in the strip.
 */
export const blocksOf = (colours: readonly string[]): HTMLElement[] =>
  colours.map((colour) => h('span', `${cssPrefix}-ui_c_d_m_item_bc`).css('background', colour || '#ccc').el);

/** A gradient in CSS as a part of a strip. */
export const gradientBlock = (css: string): HTMLElement =>
  h('span', `${cssPrefix}-ui_c_gradient`).css('background', css).el;

/**
 * A text is one CSS gradient and fills a single block, while a list gives a block for each colour:
 * three colours make three blocks.
 */
export const stripContent = (strip: readonly string[] | string): HTMLElement[] =>
  typeof strip === 'string' ? [gradientBlock(strip)] : blocksOf(strip);
