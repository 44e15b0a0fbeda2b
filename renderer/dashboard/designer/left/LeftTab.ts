/*
 * Shows the content that belongs to a menu number: the layers, the templates, or a palette of
 * things to place. One content lives at a time, and `show` destroys it before it builds the next.
 * `show(0)` hides the panel silently, while closing from inside also calls `closed`, so that the
 * menu can drop its mark.
 */
import { h } from '../../../widgets/base/h';
import { CLOSE_OUTLINED_SVG } from '../../../widgets/base/icons';
import { displayText } from '../../../widgets/base/texts';
import { iconButton } from '../../../widgets/button/iconButton';
import { LayerPanel } from '../../canvas/layers/LayerPanel';
import { Palette } from '../../chart-designer/containers/Palette';
import { paletteGroups } from '../../palette';
import type { Designer } from '../engine/Designer';
import { MENU, titleOf } from './Left';
import { TemplateCenter } from './TemplateCenter';

/** The panel beside the menu. It is built anew whenever it opens, and ends with that. */
export class LeftTab {
  readonly el = h('section', 'lmchart-left_tab').el;
  #content?: { el: HTMLElement; destroy(): void };

  constructor(
    private readonly designer: Designer,
    private readonly closed: () => void,
  ) {
    // Starts hidden and without content.
    this.show(0);
  }

  /** Shows what an entry of the menu stands for; 0 closes the panel. */
  show(entry: number): void {
    this.#content?.destroy();
    this.#content = undefined;
    this.el.hidden = entry === 0;
    if (entry === 0) return;
    const title = titleOf(entry);
    const close = iconButton(CLOSE_OUTLINED_SVG, displayText('关闭'), () => this.#close());
    this.#content = this.#create(entry);
    this.el.ariaLabel = title;
    this.el.replaceChildren(
      h('header', 'lmchart-left_head').children(h('h2').innerText(title), close).el,
      this.#content.el,
    );
  }

  #create(entry: number): { el: HTMLElement; destroy(): void } {
    const { designer } = this;
    if (entry === MENU.layers) return new LayerPanel(designer.canvas, { branches: true });
    if (entry === MENU.templates) return new TemplateCenter(designer);
    // The menu number doubles as the `index` of the palette groups; both have to agree for a group
    // to appear.
    const groups = paletteGroups(designer.options.customModules).filter(({ index }) => index === entry);
    const add = (placed: Parameters<Designer['add']>[0]) => {
      // Adding comes before closing, because closing destroys the palette that this call came
      // from.
      designer.add(placed);
      this.#close();
    };
    const palette = new Palette(groups, add, null);
    // The palette's own `el` is a wrapper, so it is put into the plain shape that `show` expects.
    return { el: palette.el.el, destroy: () => palette.destroy() };
  }

  #close(): void {
    this.show(0);
    this.closed();
  }

  destroy(): void {
    this.#content?.destroy();
    this.el.remove();
  }
}
