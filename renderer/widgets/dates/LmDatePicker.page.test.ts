import { afterEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { setConfig } from '../base/config';
import { expectNoLeaks } from '../base/leakCheck';
import { type DatePickerOptions, LmDatePicker } from './LmDatePicker';

const built: LmDatePicker[] = [];
afterEach(() => {
  for (const picker of built.splice(0)) picker.destroy();
});

function build(options: DatePickerOptions) {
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

const panel = () => document.querySelector<HTMLElement>('.lm-date-picker-panel:not([hidden])')!;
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
    expect(events).toEqual([true, false, [new Date(2024, 2, 1), '2024-03']]);
    expect(root.querySelector('input')!.value).toBe('2024-03');
    await userEvent.click(root.querySelector('.lm-date-picker-clear')!);
    expect([events.at(-1), panel()]).toEqual([[null, ''], null]);
    picker.destroy();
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

test('in the page itself the calendar stays and shows the new choice', () => {
  const { events } = build({ open: true, value: '2024-05-17' });
  cell('20').click();
  expect(events).toEqual([[new Date(2024, 4, 20), '2024-05-20']]);
  expect(texts('.lm-date-picker-cell-selected')).toEqual(['20']);
});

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
  await userEvent.keyboard('{Enter}{ArrowDown}{ArrowDown}{ArrowRight}{PageDown}{ArrowUp}{Enter}');
  expect(popup.events).toEqual([true, false, [new Date(2024, 5, 15), '2024-06-15']]);
  expect(document.activeElement).toBe(popup.root.querySelector('input'));

  const { events } = build({ open: true, value: '2024-05-17', picker: 'month' });
  await userEvent.tab();
  await userEvent.keyboard('{ArrowLeft}{ArrowLeft}{Enter}');
  expect(events).toEqual([[new Date(2024, 3, 1), '2024-04']]);
});

test('an English reader finds an English calendar', () => {
  setConfig({ language: 'en' });
  const { root } = build({ value: '2024-05-17', open: true });
  setConfig({ language: undefined });
  expect([title(), texts('.lm-date-picker-weekday').join(' ')]).toEqual(['May2024', 'Mo Tu We Th Fr Sa Su']);
  expect(root.textContent).not.toMatch(/\p{Script=Han}/u);
});
