/*
 * Lets an author turn the selected widget into another type from a card below a button. Opening
 * the card lists the types that need the same fields, and a click on one swaps the widget in the
 * dashboard's record through the designer. The selection is read at opening and again at the
 * click, so nothing about the widget is stored here.
 */
import './type-change.css';
import { h } from '../../../widgets/base/h';
import { LmMessage } from '../../../widgets/message/LmMessage';
import { LmPopover } from '../../../widgets/popover/LmPopover';
import { patchLayers } from '../../canvas/edits/flags';
import { layersOf } from '../../canvas/edits/layers';
import { replaceWidget } from '../../canvas/edits/replace';
import { MAX_LAYERS } from '../../layers/layerTree';
import { findLayer } from '../../layers/nodes';
import { entryPicture, paletteEntry } from '../../palette';
import type { Designer } from '../engine/Designer';
import { say } from '../texts';
import { asType, getCompatibleChartTypes } from './shared';

/** The types into which the selected widget can be turned, in a card below a button. */
export class TypeChooser {
  readonly #list = h('div', 'lmchart-types');
  readonly #card: LmPopover;

  constructor(
    button: HTMLElement,
    private readonly designer: Designer,
  ) {
    this.#card = new LmPopover(button, {
      trigger: 'click',
      placement: 'bottom',
      content: this.#list.el,
      // The list is built at each opening, since the selection may have changed since the last
      // one.
      onOpenChange: (isOpen) => isOpen && this.#fill(),
    });
  }

  hide(): void {
    this.#card.hide();
  }

  #fill(): void {
    const { type = '' } = this.designer.canvas.getSelection();
    const groups = getCompatibleChartTypes(type).map(({ text, childArr }) =>
      h('section').children(
        h('h3').innerText(text),
        ...childArr.map((entry) =>
          h('button', 'lmchart-types_entry')
            .attr({ type: 'button', title: entry.text, 'aria-pressed': entry.type === type })
            .active(entry.type === type)
            .children(h('img').attr({ src: entryPicture(entry), alt: '' }), h('span').innerText(entry.text))
            .on('click', () => this.#choose(entry.type)),
        ),
      ),
    );
    // Stands in when no group is left, as for a type that takes no fields.
    const none = h('p').innerText(say('没有其他类型需要相同的字段'));
    this.#list.el.replaceChildren(...(groups.length > 0 ? groups : [none]).map(({ el }) => el));
    // The card was placed before it had these entries, and its size may differ now.
    this.#card.updatePosition();
  }

  #choose(type: string): void {
    this.hide();
    const { designer } = this;
    const { chart, chartId } = designer.canvas.getSelection();
    // The current type is listed too, marked as pressed. Choosing it closes the card and makes no
    // edit.
    if (!chart || !chartId || chart.type === type) return;
    const before = paletteEntry(chart.type)?.text;
    const next = replaceWidget(designer.config, chart, asType(chart, type));
    // A layer that nobody has named is called like its type.
    const layer = findLayer(layersOf(designer.config), chartId, MAX_LAYERS)?.node.name;
    // A layer still called by the palette's text for the old type gets the text of the new one; a
    // name of the author's own differs from it and stays. The patch builds on the replaced record,
    // so type and name go into one edit.
    const renamed = layer === before ? patchLayers(next, [chartId], { name: paletteEntry(type)?.text }) : next;
    designer.edit({ kind: 'controlUpdate', chartIds: [chartId] }, renamed);
    LmMessage.success(say('图表类型已更改，记得保存报表'));
  }

  destroy(): void {
    this.#card.destroy();
  }
}
