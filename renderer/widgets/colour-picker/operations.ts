/*
 * Builds the buttons that act on the colour as a whole. A click only calls the owner, which holds
 * all the state. The pressed mode is marked once, while the row is built, whereas `refresh` keeps
 * the automatic button in step with `isAuto`.
 */
import { h } from '../base/h';
import type { PanelOwner, PanelPart } from './types';

/** The row above the palette: the mode switch, clear and automatic. Nothing when none of them is wanted. */
export function createOperations(owner: PanelOwner): PanelPart | null {
  const { options, prefix, modes, mode } = owner;
  if (modes.length < 2 && !options.allowClear && !options.allowAuto) return null;
  const row = h('div', `${prefix}-operation`);
  if (modes.length > 1) {
    const buttons = modes.map(({ value, label }) =>
      h('button', `${prefix}-mode-switch-btn`)
        .attr({ type: 'button', 'aria-pressed': value === mode })
        .active(value === mode, `${prefix}-mode-switch-btn-active`)
        .innerText(label)
        .on('click', () => owner.switchMode(value)),
    );
    row.child(h('div', `${prefix}-mode-switch`).children(...buttons));
  }
  if (options.allowClear) {
    const clear = h('button', `${prefix}-clear`).attr({ type: 'button', 'aria-label': 'Clear' });
    row.child(clear.on('click', () => owner.clear()));
  }
  // The button is made even when it isn't allowed, because `refresh` updates it without asking; it
  // is then just never put into the row.
  const auto = h('button', `${prefix}-auto`)
    .attr('type', 'button')
    .innerText(options.autoText ?? '')
    .on('click', () => owner.chooseAuto());
  if (options.allowAuto) row.child(auto);
  return {
    el: row.el,
    refresh: () => auto.active(owner.isAuto, `${prefix}-auto-active`).attr('aria-pressed', owner.isAuto),
    destroy: () => row.el.remove(),
  };
}
