import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { show } from '../testUi';
import { DateControl } from './DateControl';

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
