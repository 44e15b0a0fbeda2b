/*
 * Works `DateControl` in a real browser as a user would, by typing, clicking, pressing Escape or
 * leaving the field, and checks which text reaches `onChange`, or that none does. The component
 * gets a fixed `value` or none, and no change is fed back to it, so what the field shows
 * afterwards is its own doing.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { show } from '../testUi';
import { DateControl } from './DateControl';

// The rows without seconds are read by the shorter format and written by the usual one, so 08:30
// arrives as 08:30:00.
test.each([
  ['datePicker', '2027-03-05 08:30', '2027-03-05 08:30:00'],
  ['datePicker', '2027-03-05 08:30:15', '2027-03-05 08:30:15'],
  ['timePicker', '08:30', '08:30:00'],
] as const)('in a %s "%s" is typed for %s', async (kind, typed, expected) => {
  const onChange = vi.fn();
  show(<DateControl kind={kind} showTime aria-label="when" onChange={onChange} />);
  await userEvent.fill(page.getByRole('textbox', { name: 'when' }), typed);
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => onChange.mock.lastCall).toEqual([expected]);
});

test.each([
  ['a time that was typed', '{Control>}a{/Control}08:30', ['08:30:00']],
  ['a time as one writes it', '{Control>}a{/Control}8:30', ['08:30:00']],
  ['nothing after Escape', '{Control>}a{/Control}08:30{Escape}', undefined],
])('the button that saves gets %s, without "OK"', async (_, keys, expected) => {
  const onChange = vi.fn();
  // Hands back what `onChange` had last got at the moment of the click, so a change told only
  // after the click fails the test. In the row with Escape it is undefined, as no change was told.
  const save = vi.fn(() => onChange.mock.lastCall);
  show(
    <>
      <DateControl kind="timePicker" aria-label="when" value="07:00:00" onChange={onChange} />
      <button type="button" style={{ marginLeft: 400 }} onClick={save}>
        保存
      </button>
    </>,
  );
  await page.getByRole('textbox', { name: 'when' }).click();
  await userEvent.keyboard(keys);
  await page.getByRole('button', { name: '保存' }).click();
  expect(save).toHaveLastReturnedWith(expected);
});

test('whoever types what is no date hears how one is written', async () => {
  show(<DateControl kind="datePicker" />);
  await page.getByRole('textbox').click();
  await userEvent.keyboard('3/4/2026');
  await userEvent.click(document.body, { position: { x: 900, y: 500 } });
  await expect.element(page.getByText('无法识别“3/4/2026”，请写成“2026-12-31”这样的形式')).toBeVisible();
});

test('a day that was called off with Escape is not stored when the field is left', async () => {
  const onChange = vi.fn();
  show(<DateControl kind="datePicker" showTime aria-label="when" value="2027-03-05 08:30:00" onChange={onChange} />);
  await page.getByRole('textbox', { name: 'when' }).click();
  await page.getByTitle('2027-03-12').click();
  await userEvent.keyboard('{Escape}');
  await userEvent.click(document.body, { position: { x: 900, y: 500 } });
  // The 12th was clicked but not confirmed, so the field returns to the text of its `value`, the
  // 5th.
  await expect.element(page.getByRole('textbox', { name: 'when' })).toHaveValue('2027-03-05 08:30:00');
  expect(onChange.mock.calls).toEqual([]);
});

test('a day that must not go comes back when its text was deleted', async () => {
  const onChange = vi.fn();
  show(<DateControl kind="datePicker" allowClear={false} value="2027-03-05" onChange={onChange} />);
  await page.getByRole('textbox').click();
  await userEvent.keyboard('{Control>}a{/Control}{Delete}');
  await userEvent.click(document.body, { position: { x: 900, y: 500 } });
  await expect.element(page.getByRole('textbox')).toHaveValue('2027-03-05');
  // With `allowClear` false, an emptied field is not even told as null.
  expect(onChange).not.toHaveBeenCalled();
});
