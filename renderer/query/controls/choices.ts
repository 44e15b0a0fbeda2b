/*
 * Builds the radio and checkbox controls of a query parameter. Both hand their widget to follow,
 * which turns a form item into widget calls: the options first, when there are others, and then
 * the value. What the reader picks goes the other way, through choose, and the form answers with
 * another show.
 */
import { LmCheckboxGroup } from '../../widgets/choice/LmCheckboxGroup';
import { LmRadioGroup } from '../../widgets/choice/LmRadioGroup';
import type { FormItem } from '../form/QueryForm';
import { isYes } from '../records';
import { type CreateControl, singleValue } from './control';

const labelled = (options: readonly { name: string; value: unknown }[]) =>
  options.map(({ name: label, value }) => ({ label, value }));

export const createRadios: CreateControl = (place, { param }, { choose }) => {
  const group = new LmRadioGroup<unknown>(place, { onChange: choose });
  // A second click takes the choice back, which nothing else could do.
  group.rootElement.addEventListener('click', ({ target }) => {
    // Only a click on the input itself counts, so one on the text beside it is passed over.
    const isChosen = (target as Element).matches('.lm-radio-wrapper-checked > input');
    if (isChosen && !isYes(param.required)) choose('');
  });
  return follow(group, (item) => group.setValue(singleValue(item)));
};

export const createCheckboxes: CreateControl = (place, _item, { choose }) => {
  const group = new LmCheckboxGroup<unknown>(place, { onChange: choose });
  return follow(group, ({ value }) => group.setValue(value as unknown[]));
};

type Group = LmRadioGroup<unknown> | LmCheckboxGroup<unknown>;

function follow(group: Group, setValue: (item: FormItem) => void): ReturnType<CreateControl> {
  let shown: unknown;
  return {
    show(item) {
      const { options } = item;
      // Compared by identity: an array changed in place would go unnoticed.
      if (options !== shown) group.setOptions(labelled(options));
      shown = options;
      setValue(item);
    },
    focus: () => group.focus(),
    destroy: () => group.destroy(),
  };
}
