import './choices.css';
import { chartshow } from '../../../charts/core/base/chartshow';
import { cssPrefix } from '../../../charts/core/base/cssPrefix';
import { type ElementWrapper, h } from '../../../widgets/base/h';
import { CLOSE_OUTLINED_SVG, icon } from '../../../widgets/base/icons';
import type { RuntimeWidget } from '../widget';

/** What was chosen in another widget, in words. */
export interface NamedChoice {
  text: string;
  /** Takes it back. */
  drop(): void;
}

const shown = new WeakMap<RuntimeWidget, ElementWrapper>();

/** Names in a corner of a widget what narrows its rows, in place of what was named there before. */
export function showChoices(widget: RuntimeWidget, choices: readonly NamedChoice[]): void {
  shown.get(widget)?.el.remove();
  if (choices.length === 0) return;
  const entries = choices.map(({ text, drop }) => {
    const label = chartshow.t('quxiaoshaixuan', { choice: text });
    return h('div').children(
      h('span').innerText(text).attr('title', text),
      h('button')
        .attr({ type: 'button', title: label, 'aria-label': label })
        .child(icon(CLOSE_OUTLINED_SVG))
        .on('click.stop', drop),
    );
  });
  const { toolbar, titleEl } = widget.titleContainer;
  const list = h('div', `${cssPrefix}-choices`).children(...entries);
  // Below no title it would lie over what the widget shows.
  list.active(!titleEl.needShow, `${cssPrefix}-choices_alone`);
  shown.set(widget, list);
  if (toolbar.needShow) toolbar.el.el.before(list.el);
  else widget.rootEl.child(list);
}
