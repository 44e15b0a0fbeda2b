/*
 * Runs the time picker in a real browser page and checks what it reports, what its columns offer
 * and where its panel appears. Each test gets its picker from build, which records the arguments
 * of onChange in events and lists the picker for afterEach to destroy. The panel is looked up in
 * the document rather than under the picker's root, and just while it isn't hidden.
 */
import { afterEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { expectNoLeaks } from '../base/leakCheck';
import { LmTimePicker, type TimePickerOptions } from './LmTimePicker';

const built: LmTimePicker[] = [];
afterEach(() => {
  // Emptying the list keeps a picker from being destroyed again after later tests.
  for (const picker of built.splice(0)) picker.destroy();
});

function build(options: TimePickerOptions) {
  const events: unknown[] = [];
  const picker = new LmTimePicker(document.body, { onChange: (...values) => events.push(values), ...options });
  built.push(picker);
  const root = picker.rootElement;
  return { picker, root, events, field: root.querySelector('input')! };
}

/**
 * Null while the panel is closed, whatever the type says; the first test relies on that.
 */
const panel = () => document.querySelector<HTMLElement>('.lm-time-picker-panel:not([hidden])')!;
const columns = () =>
  [...panel().querySelectorAll('.lm-time-picker-column')].map((column) => [...column.children] as HTMLElement[]);

test('a minute without an hour is reported at once, and the panel stays', async () => {
  await expectNoLeaks(async () => {
    const { picker, root, events, field } = build({ allowClear: true });
    await userEvent.click(field);
    columns()[1]![7]!.click();
    // Hour and second were not chosen and are filled with 0, which is why three cells are marked
    // below.
    expect(events).toEqual([['00:07:00', { h: 0, m: 7, s: 0 }]]);
    expect(panel().querySelectorAll('.lm-time-picker-cell-selected')).toHaveLength(3);
    panel().querySelector<HTMLElement>('.lm-time-picker-ok-btn')!.click();
    root.querySelector<HTMLElement>('.lm-time-picker-clear')!.click();
    expect([events.at(-1), field.value, panel()]).toEqual([['', null], '', null]);
    // Destroyed inside the leak check, and once more by afterEach, so destroy has to bear a second
    // call.
    picker.destroy();
  });
});

test('the format and the steps decide what there is to choose', () => {
  // An hour step of 0 counts as 1 and gives 24 cells, a minute step of 15 gives 00, 15, 30 and 45.
  // Minute 7 is none of these, so it is shown in the field but has no cell to mark.
  const { root, field } = build({ format: 'HH:mm', hourStep: 0, minuteStep: 15, defaultValue: '8:7' });
  expect(field.value).toBe('08:07');
  root.querySelector<HTMLElement>('.lm-time-picker-input')!.click();
  expect(columns().map(({ length }) => length)).toEqual([24, 4]);
  expect([...panel().querySelectorAll('.lm-time-picker-cell-selected')].map((cell) => cell.textContent)).toEqual([
    '08',
  ]);
});

test('near the bottom of the window the whole panel is in view, and the keyboard chooses in it', async () => {
  const { root, events } = build({ style: { position: 'fixed', bottom: '0' } });
  await userEvent.tab();
  await userEvent.keyboard('{Enter}{ArrowDown}{ArrowRight}{ArrowDown}{Enter}');
  expect(events).toEqual([['00:01:00', { h: 0, m: 1, s: 0 }]]);
  expect(panel().offsetTop).toBeGreaterThan(0);
  // The panel stands above the field, its lower edge 4 pixels, the gap, from the field's top.
  expect(panel().offsetTop + panel().offsetHeight).toBe(root.offsetTop - 4);
});
