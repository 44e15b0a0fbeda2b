import { isAbsent } from '../../../kernel/records';
import { h } from '../../../widgets/base/h';
import { displayText } from '../../../widgets/base/texts';
import { dateWriter, periodWriter } from '../components/fields';
import { getRuntimeFilterBinding } from '../queries/parameters';
import type { HtmlBiComponent, RuntimeDataset } from '../types';
import { setState } from './states';

export interface DropdownOption {
  token: string;
  label: string;
  value: unknown;
}

/** The values of the filter's field, each once. They stay what they are: a number is no text. */
export function buildNativeDropdownOptions(
  component: HtmlBiComponent,
  { columns, data }: RuntimeDataset,
): DropdownOption[] {
  const place = Math.max(0, columns.indexOf(getRuntimeFilterBinding(component)?.name ?? ''));
  const column = columns[place] ?? '';
  const period = periodWriter(component, column) ?? ((value: unknown) => value);
  const values = new Set(data.map((row) => period(row[place])).filter((value) => !isAbsent(value)));
  const write = dateWriter(component, column) ?? String;
  return Array.from(values, (value, index) => ({ token: `option-${index}`, label: String(write(value)), value }));
}

/** What the drop-downs show that were filled. */
const chosen = new WeakMap<HTMLSelectElement, DropdownOption>();

/** Fills a drop-down. The choice in force stays, also when its value is gone: until another one is made, charts follow it. */
export function renderNativeDropdown(
  select: HTMLSelectElement,
  component: HtmlBiComponent,
  dataset: RuntimeDataset,
  onChange: (value: unknown) => void,
): void {
  const all = [...select.options].find(({ value }) => value === '')?.text.trim() || displayText('全部');
  const options = buildNativeDropdownOptions(component, dataset);
  const known = chosen.get(select);
  const current = known && (options.find(({ value }) => value === known.value) ?? { ...known, token: 'option-kept' });
  if (current && !options.includes(current)) options.push(current);
  const optionOf = ({ token, label }: Pick<DropdownOption, 'token' | 'label'>) =>
    h('option').attr('value', token).innerText(label).el;
  select.replaceChildren(optionOf({ token: '', label: all }), ...options.map(optionOf));
  select.value = current?.token ?? '';
  select.disabled = false;
  setState(select, options.length > 0 ? 'ready' : 'empty');
  select.onchange = () => {
    const option = options.find(({ token }) => token === select.value);
    if (option) chosen.set(select, option);
    else chosen.delete(select);
    onChange(option?.value ?? '');
  };
}
