/*
 * Drives the range picker in a browser page and checks the reported ranges, the texts of the two
 * fields and the marked cells. `build` returns helpers for its own picker, whereas `panel`,
 * `cells` and `click` search the whole document for a panel that isn't hidden, so a test has to
 * call `open` before using the last two.
 */
import { afterEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { expectNoLeaks } from '../base/leakCheck';
import { LmRangePicker, type RangePickerOptions } from './LmRangePicker';

const built: LmRangePicker[] = [];
afterEach(() => {
  for (const picker of built.splice(0)) picker.destroy();
});

function build(options: RangePickerOptions) {
  const events: unknown[] = [];
  const picker = new LmRangePicker(document.body, { onChange: (...values) => events.push(values), ...options });
  built.push(picker);
  const root = picker.rootElement;
  const open = () => root.querySelector<HTMLElement>('.lm-range-picker-input')!.click();
  const shown = () => [...root.querySelectorAll('input')].map(({ value }) => value);
  return { picker, root, events, open, shown };
}

const panel = () => document.querySelector<HTMLElement>('.lm-range-picker-panel:not([hidden])')!;
/**
 * Leaves out the days of neighbouring months, which would bring the same numbers in twice.
 */
const cells = (state: string) =>
  [...panel().querySelectorAll<HTMLElement>(`.lm-date-picker-cell${state}:not(.lm-date-picker-cell-other)`)].map(
    ({ textContent }) => textContent,
  );
/**
 * Takes the first match, so where two calendars show the same number the earlier one in the
 * document is clicked.
 */
const click = (text: string) =>
  [...panel().querySelectorAll<HTMLElement>('.lm-date-picker-cell:not(.lm-date-picker-cell-other)')]
    .find(({ textContent }) => textContent === text)!
    .click();

test('two clicks choose a range in its order; one alone changes nothing', async () => {
  await expectNoLeaks(async () => {
    const { picker, root, events, open, shown } = build({ value: ['2024-05-20', '2024-05-22'] });
    open();
    click('10');
    expect(cells('-selected')).toEqual(['10']);
    // A click outside after only one end was chosen: the half-made range goes, and the old one is
    // back on reopening.
    await userEvent.click(document.documentElement, { position: { x: 1, y: 1 } });
    open();
    expect([shown(), cells('-selected'), cells('-in-range')]).toEqual([
      ['2024-05-20', '2024-05-22'],
      ['20', '22'],
      ['21'],
    ]);
    // The later day is clicked first, yet the range is reported from the 2nd to the 10th.
    click('10');
    click('2');
    expect(events).toEqual([
      [
        [new Date(2024, 4, 2), new Date(2024, 4, 10)],
        ['2024-05-02', '2024-05-10'],
      ],
    ]);
    root.querySelector<HTMLElement>('.lm-range-picker-clear')!.click();
    // Clearing reports null with two empty texts, not an empty pair of dates.
    expect([events.at(-1), panel(), shown()]).toEqual([[null, ['', '']], null, ['', '']]);
    picker.destroy();
  });
});

test('December stands beside January, and both turn together', async () => {
  // Wide enough for two calendars side by side; the narrow width further down leaves one.
  await page.viewport(1000, 700);
  const { open } = build({ value: ['2024-12-05', null] });
  const titles = () => [...panel().querySelectorAll('.lm-date-picker-header-title')].map((title) => title.textContent);
  open();
  expect(titles()).toEqual(['2024年12月', '2025年1月']);
  panel().querySelector<HTMLElement>('.lm-date-picker-next')!.click();
  expect(titles()).toEqual(['2025年1月', '2025年2月']);
  expect(panel().offsetWidth).toBeGreaterThanOrEqual(520);
  // On a phone one calendar turns both ways, and all of it is in view.
  await page.viewport(390, 700);
  // Polled, as the panel need not have followed the new width by the time `viewport` is done.
  await expect.poll(titles).toEqual(['2025年1月']);
  expect(panel().getBoundingClientRect().right).toBeLessThanOrEqual(390);
  panel().querySelector<HTMLElement>('.lm-date-picker-next')!.click();
  expect(titles()).toEqual(['2025年2月']);
});

test('both ends with a time: whole days at first, and each part is reported until it is confirmed', async () => {
  const { picker, events, open, shown } = build({ format: 'yyyy-MM-dd HH:mm', value: ['2024-05-20 08:30', null] });
  open();
  click('3');
  click('2');
  const column = (place: number) => panel().querySelectorAll('.lm-time-picker-column')[place]!;
  // The start takes over 08:30 from the old value. The end had no time, so it runs to the last
  // minute of its day, 23:59.
  expect(events.at(-1)).toEqual([
    [new Date(2024, 4, 2, 8, 30), new Date(2024, 4, 3, 23, 59)],
    ['2024-05-02 08:30', '2024-05-03 23:59'],
  ]);
  expect([cells('-selected'), cells('-in-range')]).toEqual([['2', '3'], []]);
  // Columns 0 and 1 belong to the start, so this is the hour of the end; row 17 turns 23:59 into
  // 17:59.
  (column(2).children[17] as HTMLElement).click();
  expect(shown()).toEqual(['2024-05-02 08:30', '2024-05-03 17:59']);
  // An owner that gives back what it hears disturbs nobody on the way to the next range.
  click('6');
  // Hands back the reported range while the next one is half made: the 6th has to stay the only
  // marked day.
  picker.setValue(shown() as [string, string]);
  expect(cells('-selected')).toEqual(['6']);
  panel().querySelector<HTMLElement>('.lm-time-picker-ok-btn')!.click();
  expect(panel()).toBeNull();
});

test('months between the ends are marked', () => {
  const { open, shown } = build({ picker: 'month', defaultValue: ['2024-03', '2024-06'] });
  open();
  expect([shown(), cells('-selected'), cells('-in-range')]).toEqual([
    ['2024-03', '2024-06'],
    ['3月', '6月'],
    ['4月', '5月'],
  ]);
});

test('a shortcut is taken as it stands, unless one of its ends is no date', () => {
  const { open, events, shown } = build({
    shortcuts: [
      { text: 'broken', value: ['2024-01-01', 'soon'] },
      { text: 'backwards', value: ['2024-06-01', '2024-01-01'] },
    ],
  });
  open();
  // The first button reports nothing, as "soon" is no date. The second gives the one event, with
  // its ends in the order given, unlike two clicks, which are sorted.
  for (const button of panel().querySelectorAll<HTMLElement>('.lm-range-picker-shortcut')) button.click();
  expect([events.length, shown()]).toEqual([1, ['2024-06-01', '2024-01-01']]);
});

test('without a range the calendars show the days that are offered', () => {
  const { open } = build({ min: '2024-03-05', max: '2024-03-08' });
  open();
  // Works only if the view went to March 2024 by itself: in any other month the 6th is out of
  // bounds and can't be selected.
  click('6');
  expect(cells('-selected')).toEqual(['6']);
});
