/*
 * Drives the date picker in a real browser: choosing, typing, emptying, keyboard use, bounds,
 * times, placement and language. Most tests build a picker through `build`, which records what its
 * listeners hear in one array, so the order of opening, closing and choosing can be checked along
 * with the values. The small helpers look for the visible panel in the whole document and work on
 * the panel that is open at that moment.
 */
import { afterEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { setConfig } from '../base/config';
import { expectNoLeaks } from '../base/leakCheck';
import { type DatePickerOptions, LmDatePicker } from './LmDatePicker';

const built: LmDatePicker[] = [];
// `splice(0)` empties the array while handing out its pickers, so none is destroyed again after
// the next test.
afterEach(() => {
  for (const picker of built.splice(0)) picker.destroy();
});

function build(options: DatePickerOptions) {
  // A boolean is an opening or a closing, a pair is a choice with its date and its text.
  const events: unknown[] = [];
  const picker = new LmDatePicker(document.body, {
    onChange: (date, text) => events.push([date, text]),
    onOpenChange: (open) => events.push(open),
    ...options,
  });
  built.push(picker);
  const root = picker.rootElement;
  return { picker, root, events, box: root.querySelector<HTMLElement>('.lm-date-picker-input')! };
}

/**
 * Yields null when no panel is open, in spite of the `!`. Some tests rely on that to show that the
 * panel has closed.
 */
const panel = () => document.querySelector<HTMLElement>('.lm-date-picker-panel:not([hidden])')!;
/**
 * Leaves out the cells of neighbouring pages, since a month's grid can hold two cells with the
 * text "1".
 */
const cell = (text: string) =>
  [...panel().querySelectorAll<HTMLElement>('.lm-date-picker-cell:not(.lm-date-picker-cell-other)')].find(
    ({ textContent }) => textContent === text,
  )!;
const title = () => panel().querySelector('.lm-date-picker-header-title')!.textContent;
const texts = (selector: string) => [...panel().querySelectorAll(selector)].map(({ textContent }) => textContent);

test('a month is the first of that month, and the box can be emptied again', async () => {
  await expectNoLeaks(async () => {
    const { picker, root, events, box } = build({ picker: 'month', value: '2024-05', allowClear: true });
    await userEvent.click(box);
    await userEvent.click(cell('3月'));
    // The panel reports its closing before the choice is announced. Months count from 0 in `Date`,
    // so 2 is March.
    expect(events).toEqual([true, false, [new Date(2024, 2, 1), '2024-03']]);
    expect(root.querySelector('input')!.value).toBe('2024-03');
    await userEvent.click(root.querySelector('.lm-date-picker-clear')!);
    expect([events.at(-1), panel()]).toEqual([[null, ''], null]);
    picker.destroy();
    // A second `destroy` must do no harm.
    picker.destroy();
  });
});

test.each([
  ['year', '2024', '2020 ~ 2029', '2024'],
  ['month', '2024-05', '2024年', '5月'],
  ['date', '2024-05-01', '2024年5月', '1'],
  ['date', '2024/05/01', '2024年5月', '1'],
] as const)('the picker of a %s opens on %s', async (picker, value, heading, selected) => {
  const { box } = build({ picker, value });
  await userEvent.click(box);
  expect([title(), ...texts('.lm-date-picker-cell-selected')]).toEqual([heading, selected]);
});

test('a typed date counts, and the keys that go on from it name the day at the field', async () => {
  const { box, events } = build({ value: '2026-04-01' });
  const field = box.querySelector('input')!;
  await userEvent.fill(field, '2026-12-24');
  // The calendar already turns to the typed month, but no choice is reported until the text is
  // confirmed.
  expect([title(), events]).toEqual(['2026年12月', [true]]);
  await userEvent.keyboard('{Enter}');
  expect(events.slice(1)).toEqual([false, [new Date(2026, 11, 24), '2026-12-24']]);
  await userEvent.keyboard('{Enter}{ArrowRight}{ArrowRight}');
  // The focus stays in the field and `aria-activedescendant` names the day. The first arrow lands
  // on the chosen 24th and the second on the 25th.
  expect(document.getElementById(field.getAttribute('aria-activedescendant')!)?.textContent).toBe('25');
  // An unreadable text falls back to the last choice, and so does a readable one that is left with
  // Escape. A readable one left with Tab counts and is rewritten in the picker's format.
  for (const [typed, key, expected] of [
    ['soon', '{Tab}', '2026-12-24'],
    ['2027-01-05', '{Escape}', '2026-12-24'],
    ['2027年1月5日', '{Tab}', '2027-01-05'],
  ] as const) {
    await userEvent.fill(field, typed);
    await userEvent.keyboard(key);
    // When nothing is chosen, the last event is the closing, which is `false`.
    const chosen = expected === '2027-01-05' && [new Date(2027, 0, 5), expected];
    expect([field.value, events.at(-1)]).toEqual([expected, chosen]);
  }
});

// Goes from days to months to years, then takes 2030 from the edge of the 2020s. February 2030 has
// 28 days of its own, and its 2nd is refused by `disabledDate`, so the click on it adds no event.
test('from the day up to the year and down again, past a decade’s end', async () => {
  const { box, events } = build({ value: '2029-12-24', disabledDate: (date) => date.getDate() === 2 });
  await userEvent.click(box);
  for (const link of ['12月', '2029年']) {
    [...panel().querySelectorAll<HTMLElement>('button')].find(({ textContent }) => textContent === link)!.click();
  }
  expect(texts('.lm-date-picker-cell-other')).toEqual(['2019', '2030']);
  panel().querySelector<HTMLElement>('.lm-date-picker-cell-other:last-child')!.click();
  cell('2月').click();
  expect(title()).toBe('2030年2月');
  expect(panel().querySelectorAll('.lm-date-picker-cell:not(.lm-date-picker-cell-other)')).toHaveLength(28);
  cell('2').click();
  expect(events).toEqual([true]);
  cell('28').click();
  expect(events.at(-1)).toEqual([new Date(2030, 1, 28), '2030-02-28']);
});

test('emptying the box takes the mark out of the open calendar', async () => {
  const { root, box } = build({ value: '2024-05-17', allowClear: true });
  await userEvent.click(box);
  await userEvent.click(root.querySelector('.lm-date-picker-clear')!);
  expect(texts('.lm-date-picker-cell-selected')).toEqual([]);
});

test('in the page itself the calendar stays and shows the new choice', () => {
  const { events } = build({ open: true, value: '2024-05-17' });
  cell('20').click();
  // With `open: true` neither an opening nor a closing is reported, only the choice.
  expect(events).toEqual([[new Date(2024, 4, 20), '2024-05-20']]);
  expect(texts('.lm-date-picker-cell-selected')).toEqual(['20']);
});

// The panel is as wide as the box but at least 260px, and it stays 8px off the window's right
// edge: 1000 - 8 - 300 = 692 and 1000 - 8 - 260 = 732.
test.each([
  [300, 300, 692],
  [200, 260, 732],
])('below a box of %i px at the edge of the window', async (boxWidth, width, left) => {
  await page.viewport(1000, 700);
  const { box } = build({ style: { position: 'fixed', left: '900px', top: '10px', width: `${boxWidth}px` } });
  box.click();
  expect([panel().offsetWidth, panel().offsetLeft]).toEqual([width, left]);
});

test('the keyboard alone opens, turns the page and chooses, in a box and in the page', async () => {
  const popup = build({ value: '2024-05-17' });
  await userEvent.tab();
  // The arrows go from 17 May to the 24th and the 25th. The next page keeps the place in the grid,
  // the Saturday of the fourth row, which is 22 June, and the arrow up gives the 15th.
  await userEvent.keyboard('{Enter}{ArrowDown}{ArrowDown}{ArrowRight}{PageDown}{ArrowUp}{Enter}');
  expect(popup.events).toEqual([true, false, [new Date(2024, 5, 15), '2024-06-15']]);
  // After the choice the focus is back in the field, so the keyboard can go on from there.
  expect(document.activeElement).toBe(popup.root.querySelector('input'));

  const { events } = build({ open: true, value: '2024-05-17', picker: 'month' });
  await userEvent.tab();
  // The first arrow lands on the chosen May, the second on April.
  await userEvent.keyboard('{ArrowLeft}{ArrowLeft}{Enter}');
  expect(events).toEqual([[new Date(2024, 3, 1), '2024-04']]);
});

test('an English reader finds an English calendar', () => {
  setConfig({ language: 'en' });
  const { root } = build({ value: '2024-05-17', open: true });
  // Set back right after building, so the calendar has to keep the language in which it was built,
  // and the other tests are not affected.
  setConfig({ language: undefined });
  expect([title(), texts('.lm-date-picker-weekday').join(' ')]).toEqual(['May2024', 'Mo Tu We Th Fr Sa Su']);
  expect(root.textContent).not.toMatch(/\p{Script=Han}/u);
});

test('a format with hours offers a time beside the day, within the bounds', async () => {
  const { picker, events, box } = build({
    format: 'yyyy-MM-dd HH:mm',
    value: '2024-05-17 08:30',
    min: '2024-05-16 10:00',
  });
  await userEvent.click(box);
  await userEvent.click(cell('18'));
  const chooseHour = (hour: number) =>
    panel().querySelector<HTMLElement>(`[data-part="h"][data-value="${hour}"]`)!.click();
  chooseHour(20);
  await userEvent.click(cell('16'));
  chooseHour(7);
  // Each click reports a choice while the panel stays open. A new day keeps the time and a new
  // hour keeps the minutes. On the 16th, 07:30 would lie before the lower bound, so the time
  // becomes 10:00.
  expect(events.slice(1).map((event) => (event as unknown[])[1])).toEqual([
    '2024-05-18 08:30',
    '2024-05-18 20:30',
    '2024-05-16 20:30',
    '2024-05-16 10:00',
  ]);
  expect(picker.getValue()).toEqual(new Date(2024, 4, 16, 10));
  // With a time to choose, it is the OK button that closes the panel.
  panel().querySelector<HTMLElement>('.lm-time-picker-ok-btn')!.click();
  expect(panel()).toBeNull();
});

// A month or a year is offered as soon as part of it lies within the bounds: May stays open
// although its first nine days are refused. In the month picker `disabledDate` does not block the
// months.
test.each([
  ['date', { min: '2024-05-10', max: '2024-06-03' }, ['1', '9'], ['10', '31']],
  ['month', { min: '2024-05-10', max: '2024-06-03' }, ['4月', '7月'], ['5月', '6月']],
  ['month', { disabledDate: () => true }, [], ['4月', '5月']],
  ['year', { max: '2024-06-03' }, ['2025'], ['2023', '2024']],
] as const)('a %s within %j', async (picker, bounds, refused, offered) => {
  const { box, events } = build({ picker, value: '2024-05-31', ...bounds });
  await userEvent.click(box);
  for (const text of refused) cell(text).click();
  // Clicks on refused cells neither choose anything nor close the panel.
  expect(events).toEqual([true]);
  for (const text of offered) expect(cell(text).hasAttribute('aria-disabled')).toBe(false);
});

test('a disabled calendar in the page takes no click', async () => {
  const { picker, events } = build({ open: true, value: '2024-05-17', disabled: true });
  await userEvent.click(cell('18'));
  await userEvent.click(panel().querySelector('.lm-date-picker-next')!);
  // Neither the day nor the arrow to the next month reacts, so the title still shows May.
  expect([events, title()]).toEqual([[], '2024年5月']);
  picker.setDisabled(false);
  await userEvent.click(cell('18'));
  expect(events).toEqual([[new Date(2024, 4, 18), '2024-05-18']]);
});

test.each(['YYYY-MM-DD', 'YYYY-MM-DD HH:mm'])(
  'in a low window all of the panel can be reached (%s)',
  async (format) => {
    await page.viewport(800, 480);
    const holder = document.createElement('div');
    // Places the box in the middle of a window 480px high, where there is little room both above
    // and below it.
    holder.style.cssText = 'position: fixed; top: 220px; left: 20px';
    document.body.append(holder);
    const picker = new LmDatePicker(holder, { format, value: '2024-05-17' });
    picker.rootElement.querySelector<HTMLElement>('.lm-date-picker-input')!.click();
    const { top, bottom } = document.querySelector('.lm-date-picker-panel:not([hidden])')!.getBoundingClientRect();
    expect([top >= 0, bottom <= 480]).toEqual([true, true]);
    // This picker is not in `built`, so the test has to destroy it itself.
    picker.destroy();
    holder.remove();
  },
);
