/*
 * Drives the mobile picker in a browser page with mouse wheel, touch and keys, and compares the
 * wheels, the row's text and the reported dates. `build` puts a picker into the body and collects
 * its events, while `columns` and `chosen` read the document, so they need an open sheet. Pickers
 * gather in `built` and are destroyed after each test.
 */
import { afterEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { expectNoLeaks } from '../base/leakCheck';
import { LmMobileDatePicker, type MobileDatePickerOptions } from './LmMobileDatePicker';

const built: LmMobileDatePicker[] = [];
afterEach(() => {
  // `splice(0)` empties the list while handing it over, so no later test destroys the same picker
  // again.
  for (const picker of built.splice(0)) picker.destroy();
});

function build(options: MobileDatePickerOptions) {
  const events: Date[] = [];
  const picker = new LmMobileDatePicker(document.body, { onChange: (date) => events.push(date), ...options });
  built.push(picker);
  return { picker, root: picker.rootElement, events };
}

const columns = () => [...document.querySelectorAll<HTMLElement>('.lm-mobile-date-picker-column')];
const chosen = () =>
  [...document.querySelectorAll('.lm-mobile-date-picker-column-item-selected')].map((row) => row.textContent);
const turn = (column: number, deltaY: number) => columns()[column]!.dispatchEvent(new WheelEvent('wheel', { deltaY }));
const press = (name: string) => document.querySelector<HTMLElement>(`.lm-mobile-popup-${name}`)!.click();
const closed = () => expect.poll(() => document.querySelector('.lm-mobile-popup')).toBeNull();

function drag(column: number, distance: number): void {
  const target = columns()[column]!;
  const send = (type: string, clientY: number) => {
    const touch = new Touch({ identifier: 1, target, clientX: 0, clientY });
    // A lifted finger is no longer among the touches, so `touchend` carries none.
    target.dispatchEvent(new TouchEvent(type, { touches: type === 'touchend' ? [] : [touch], cancelable: true }));
  };
  send('touchstart', 300);
  send('touchmove', 300 + distance);
  send('touchend', 300 + distance);
}

test('after 31 January comes the last of February, and only a confirmed choice counts', async () => {
  await expectNoLeaks(async () => {
    const { picker, root, events } = build({ defaultValue: new Date(2024, 0, 31, 8, 7) });
    root.click();
    expect(chosen()).toEqual(['2024年', '1月', '31日']);
    turn(1, 1);
    expect(chosen()).toEqual(['2024年', '2月', '29日']);
    press('cancel');
    await closed();
    expect([root.textContent, events]).toEqual(['2024-01-31', []]);

    root.click();
    // Cancelling dropped the draft, so the wheels start again at 31 January 2024. Dragging up goes
    // forward: one year, then the months to their end at December; 390 pixels down lead back ten
    // months to February.
    drag(0, -47);
    drag(1, -1000);
    drag(1, 390);
    expect(chosen()).toEqual(['2025年', '2月', '28日']);
    press('confirm');
    // No wheel shows 08:07, yet the time of the default value is kept.
    expect([root.textContent, events]).toEqual(['2025-02-28', [new Date(2025, 1, 28, 8, 7)]]);
    await closed();
    // Destroyed with its sheet open, and then once more: neither may throw or leave anything
    // behind.
    root.click();
    picker.destroy();
    picker.destroy();
  });
});

test('the keyboard opens the sheet and turns its wheels', async () => {
  const { root, events } = build({ defaultValue: new Date(2024, 0, 31), precision: 'month' });
  root.focus();
  // ArrowUp on January stays there instead of going round to December, so ArrowDown ends at
  // February.
  await userEvent.keyboard('{Enter}{ArrowDown}{Tab}{ArrowUp}{ArrowDown}');
  expect(chosen()).toEqual(['2025年', '2月']);
  await userEvent.keyboard('{Escape}');
  await closed();
  expect([events, document.activeElement]).toEqual([[], root]);
});

test('a year that is not on the wheel gives way to the one that is shown', async () => {
  const { root, events } = build({
    precision: 'year',
    defaultValue: new Date(2012, 1, 29),
    min: new Date(2021, 0, 1),
    max: new Date(2023, 0, 1),
  });
  expect(root.textContent).toBe('2012年');
  root.click();
  expect(chosen()).toEqual(['2021年']);
  press('confirm');
  // 29 February 2012 moves to 2021, where that month has 28 days.
  expect(events).toEqual([new Date(2021, 1, 28)]);
  await closed();
});

test.each([
  ['month', '2024-03', 2],
  ['datetime', '2024-03-05 08:07', 5],
  ['time', '08:07', 2],
] as const)('precision %s', (precision, text, wheels) => {
  const { picker, root } = build({ precision, defaultValue: new Date(2024, 2, 5, 8, 7) });
  expect(root.textContent).toBe(text);
  root.click();
  expect(columns()).toHaveLength(wheels);
  picker.setValue(null);
  expect(root.textContent).toBe('请选择日期');
});
