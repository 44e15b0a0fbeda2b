/*
 * Builds the text controls of a query: one text box, and a pair of boxes for a range. Typing hands
 * the value to `choose`, and `show` writes a value back, touching a box only if its text differs.
 */
import { h } from '../../widgets/base/h';
import { LmInput } from '../../widgets/input/LmInput';
import type { Range } from '../form/values';
import { STYLE_TYPE } from '../records';
import { t } from '../texts';
import type { CreateControl } from './control';

/** What is being typed stays as it is. */
function showText(input: LmInput, text: string): void {
  if (input.getValue() !== text) input.setValue(text);
}

export const createInput: CreateControl = (place, _item, { choose }) => {
  const input = new LmInput(place, { placeholder: t('qingshuru'), allowClear: true, onInput: choose });
  input.nativeElement.autocomplete = 'off';
  return {
    show: ({ value }) => showText(input, String(value)),
    focus: () => input.focus(),
    destroy: () => input.destroy(),
  };
};

/** Two texts, from one to another. */
export const createTextRange: CreateControl = (place, { kind }, { choose, isPhone }) => {
  const box = h('div', 'lmparams-range');
  place.append(box.el);
  const hints = isPhone ? ([t('qishizhi'), t('jiezhizhi')] as const) : ([t('zuixiaozhi'), t('zuidazhi')] as const);
  // The order of the hints decides the roles: the first box is the start, the second, after the
  // dash, the end.
  const [start, end] = hints.map((placeholder, at) => {
    if (at > 0) box.child(h('span').innerText('-'));
    // Either box sends both texts. The handler may name `start` and `end` because it runs on
    // input, when `map` has returned and both are assigned.
    const input = new LmInput(box.el, { placeholder, onInput: () => choose([start!.getValue(), end!.getValue()]) });
    input.nativeElement.autocomplete = 'off';
    if (kind === STYLE_TYPE.NUMBER_RANGE) input.nativeElement.inputMode = 'decimal';
    return input;
  });
  return {
    show({ value }) {
      const [from, to] = value as Range;
      showText(start!, from);
      showText(end!, to);
    },
    focus: () => start!.focus(),
    destroy() {
      start!.destroy();
      end!.destroy();
      box.el.remove();
    },
  };
};
