/*
 * Holds each widget of the table to the same contract as a field in a form. A row gives a builder,
 * a value that suits the widget and, if it opens, the selector of what to click. The test body
 * then goes through one life in order: focus by the label, opening, changes by code, and
 * destruction. Later checks build on the state that earlier steps leave, above all on the popup
 * that is still open during the changes.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { LmCascader } from '../cascader/LmCascader';
import { LmCheckbox } from '../choice/LmCheckbox';
import { LmCheckboxGroup } from '../choice/LmCheckboxGroup';
import { LmRadioGroup } from '../choice/LmRadioGroup';
import { LmSegmented } from '../choice/LmSegmented';
import { LmSwitch } from '../choice/LmSwitch';
import { LmColorPicker } from '../colour-picker/LmColorPicker';
import { LmDatePicker } from '../dates/LmDatePicker';
import { LmMobileDatePicker } from '../dates/LmMobileDatePicker';
import { LmRangePicker } from '../dates/LmRangePicker';
import { LmTimePicker } from '../dates/LmTimePicker';
import { LmFormItem } from '../form/LmFormItem';
import { LmInput } from '../input/LmInput';
import { LmInputNumber } from '../input/LmInputNumber';
import { LmMobileSelect } from '../mobile/LmMobileSelect';
import { LmSelect } from '../select/LmSelect';
import { LmSlider } from '../slider/LmSlider';
import { LmTreeSelect } from '../tree-select/LmTreeSelect';
import { type ValueOptions, ValueWidget } from './ValueWidget';

type Options = ValueOptions & { onChange: () => void };
/**
 * Not every widget has a list of options, so `setOptions` is called only where it exists.
 */
type AnyWidget = ValueWidget<unknown, ValueOptions> & { setOptions?(options: object[]): void };

/**
 * Each entry carries the field names of all users of the list, which serves both as options and as
 * tree data.
 */
const choices = [
  { value: 'a', label: 'A', title: 'A', key: 'a' },
  { value: 'b', label: 'B', title: 'B', key: 'b' },
];
/**
 * Months count from 0, so 4 is May and 5 is June; the range thus crosses a month boundary.
 */
const [may, june] = [new Date(2024, 4, 17), new Date(2024, 5, 1)];

/** What each is built with, a value, and how it is opened when it opens. */
const widgets: [string, (place: HTMLElement, options: Options) => unknown, unknown, string?][] = [
  ['input', (place, options) => new LmInput(place, options), 'text'],
  ['number', (place, options) => new LmInputNumber(place, options), 5],
  ['select', (place, options) => new LmSelect(place, { options: choices, ...options }), 'b', '.lm-select'],
  [
    'select for several',
    (place, options) => new LmSelect(place, { mode: 'multiple', options: choices, ...options }),
    ['b'],
    '.lm-select',
  ],
  ['cascader', (place, options) => new LmCascader(place, { options: choices, ...options }), ['b'], '[role=combobox]'],
  [
    'tree select',
    (place, options) => new LmTreeSelect(place, { treeData: choices, ...options }),
    'b',
    '[role=combobox]',
  ],
  ['date', (place, options) => new LmDatePicker(place, options), may, 'input'],
  ['inline date', (place, options) => new LmDatePicker(place, { open: true, ...options }), may],
  ['range', (place, options) => new LmRangePicker(place, options), [may, june], 'input'],
  ['time', (place, options) => new LmTimePicker(place, options), { h: 8, m: 30, s: 0 }, 'input'],
  ['touch date', (place, options) => new LmMobileDatePicker(place, options), may],
  ['touch select', (place, options) => new LmMobileSelect(place, { options: choices, ...options }), 'b'],
  ['slider', (place, options) => new LmSlider(place, options), 30],
  ['check box', (place, options) => new LmCheckbox(place, options), true],
  ['switch', (place, options) => new LmSwitch(place, options), true],
  ['check boxes', (place, options) => new LmCheckboxGroup(place, { options: choices, ...options }), ['b']],
  ['radios', (place, options) => new LmRadioGroup(place, { options: choices, ...options }), 'b'],
  ['segments', (place, options) => new LmSegmented(place, { options: choices, ...options }), 'b'],
  ['colour', (place, options) => new LmColorPicker(place, options), '#52c41a', '.lm-color-picker-trigger'],
];

/**
 * A popup that is in the page but hidden counts as closed.
 */
const popup = () => document.querySelector('.lm-popup:not([hidden])');
// A test that fails halfway never reaches its own `destroy`, and its popup would be found by the
// next one.
afterEach(() => document.body.replaceChildren());

test.each(widgets)('%s: one contract, with an open popup and after the end', async (_name, build, value, opener) => {
  const onChange = vi.fn();
  const item = new LmFormItem(document.body, { label: 'Name' });
  const widget = build(item.controlContainer, { onChange }) as AnyWidget;
  expect(widget).toBeInstanceOf(ValueWidget);
  // A click on the label has to bring the focus into the control, whatever element the widget uses
  // for it.
  await userEvent.click(item.rootElement.querySelector('label')!);
  const field = document.activeElement!;
  expect(item.controlContainer.contains(field)).toBe(true);
  // `closest` begins at the focused element itself, so the reference to the label may stand there
  // or on an element around it. The attribute can list several ids, hence `toContain`.
  expect(field.closest('[aria-labelledby]')?.getAttribute('aria-labelledby')).toContain(
    item.rootElement.querySelector('label')!.id,
  );

  if (opener) await userEvent.click(item.controlContainer.querySelector(opener)!);
  // Keeps the element itself, so that the comparison after the changes also fails when the popup
  // was closed and another one opened. Widgets without an opener have null here.
  const open = popup();
  expect(Boolean(open)).toBe(Boolean(opener));
  // Runs once on the living widget and once after its end, where the setters must neither throw
  // nor bring anything back. The options come as a new array after the value, which has to survive
  // them, and the status is set while disabled and has to outlast the enabling.
  const change = () => {
    widget.setValue(value);
    widget.setOptions?.([...choices]);
    widget.setDisabled(true);
    widget.setStatus('error');
    widget.setDisabled(false);
  };
  change();
  expect(widget.getValue()).toEqual(value);
  expect(popup()).toBe(open);
  expect(item.controlContainer.querySelector('[data-status=error], [class*=status-error]')).not.toBeNull();
  widget.setStatus('');
  expect(item.controlContainer.querySelector('[data-status], [class*=status-error], [aria-invalid]')).toBeNull();
  // Changes made by code are not reported as the user's. This covers the earlier clicks too: the
  // label may focus a check box but must not tick it.
  expect(onChange).not.toHaveBeenCalled();

  widget.destroy();
  change();
  widget.focus();
  // Neither the control nor its popup may be left in the page, even though all setters and `focus`
  // ran after the end.
  expect([item.controlContainer.childElementCount, popup()]).toEqual([0, null]);
  item.destroy();
});
