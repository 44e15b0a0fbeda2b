/*
 * Builds the controls that choose one or several values from a list: a dropdown, or the mobile
 * select on a phone. Their differing widgets are brought to one shape by follow, which passes on
 * the options, the value and the loading state of an item. Choices go back to the form through the
 * reader.
 */
import type { QueryOption } from '../../contracts/query';
import { LmMobileSelect } from '../../widgets/mobile/LmMobileSelect';
import { LmSelect } from '../../widgets/select/LmSelect';
import type { FormItem } from '../form/QueryForm';
import { t } from '../texts';
import { type Control, type CreateControl, type Reader, singleValue } from './control';
import { LMSelect } from './multiSelect';

interface ListWidget extends Omit<Control, 'show'> {
  setValue(value: unknown): void;
  setLoading(loading: boolean): void;
}

/** Shows a list. Its options are handed on only when there are others. */
function follow(widget: ListWidget, setOptions: (options: readonly QueryOption[]) => void): Control {
  let shown: readonly QueryOption[] | undefined;
  return {
    show(item) {
      const { options, loading } = item;
      // Options go before the value, as LMSelect drops values that its present options lack.
      if (options !== shown) setOptions(options);
      shown = options;
      // A list of several values passes through singleValue unchanged.
      widget.setValue(singleValue(item));
      widget.setLoading(loading);
    },
    focus: () => widget.focus(),
    destroy: () => widget.destroy(),
  };
}

const labelled = (options: readonly QueryOption[]) => options.map(({ name: label, value }) => ({ label, value }));

const settingsOf = ({ param }: FormItem, { open }: Reader) => ({
  title: param.name,
  placeholder: t('qingxuanze2'),
  allowClear: true,
  showSearch: true,
  hideSearchWhenClosed: true,
  // Closing is not reported.
  onDropdownVisibleChange: (isOpen: boolean) => isOpen && open(),
});

export const createSelect: CreateControl = (place, item, reader) => {
  const List = reader.isPhone ? LmMobileSelect<unknown> : LmSelect<unknown>;
  const select = new List(place, {
    ...settingsOf(item, reader),
    // A cleared choice becomes the empty text, while 0 and false pass as they are.
    onChange: (value) => reader.choose(value ?? ''),
  });
  return follow(select, (options) => select.setOptions(labelled(options)));
};

export const createMultiSelect: CreateControl = (place, item, reader) => {
  const { choose, open, isPhone } = reader;
  if (isPhone) {
    const sheet = new LmMobileSelect<unknown, 'multiple'>(place, {
      ...settingsOf(item, reader),
      mode: 'multiple',
      onChange: choose,
    });
    return follow(sheet as ListWidget, (options) => sheet.setOptions(labelled(options)));
  }
  // onMSelect brings no value, so the choice is read from the select at that moment.
  const select = new LMSelect(place, { onMSelect: () => choose(select.getValue()), onMShow: open });
  return follow(select, (options) => select.setOptions(options));
};
