/*
 * Browser tests that put a number field into the page, type, press keys and click, then compare
 * the shown text, the value and the calls of the callbacks. A shared builder supplies spies for
 * changes and steps and gives out the parts that tests act on. Each test destroys its widget at
 * the end, since all of them use the same document body.
 */
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { expectNoLeaks } from '../base/leakCheck';
import { type InputNumberOptions, LmInputNumber } from './LmInputNumber';

function build(options: InputNumberOptions = {}) {
  const onChange = vi.fn();
  const onStep = vi.fn();
  // The options come last, so a test's own `onChange` replaces the spy, and the returned
  // `onChange` then records nothing.
  const input = new LmInputNumber(document.body, { onChange, onStep, ...options });
  const handler = (name: 'up' | 'down') =>
    input.rootElement.querySelector<HTMLElement>(`.lm-input-number-handler-${name}`)!;
  return { input, field: input.nativeElement, handler, onChange, onStep };
}

const values = (callback: ReturnType<typeof vi.fn>) => callback.mock.calls.map(([value]) => value);

test('at the maximum a step changes and reports nothing', async () => {
  await expectNoLeaks(async () => {
    // The first click goes from 9 to 10. The second reckons 11, is clamped back to 10 and ends
    // before either callback.
    const { input, handler, onChange, onStep } = build({ value: 9, max: 10 });
    await userEvent.click(handler('up'));
    await userEvent.click(handler('up'));
    expect(values(onChange)).toEqual([10]);
    expect(onStep.mock.calls).toEqual([[10, { offset: 1, type: 'up' }]]);
    expect(handler('up').matches('.lm-input-number-handler-disabled')).toBe(true);
    input.destroy();
  });
});

// An empty field counts as 0: 0 + 5 is 5, while 0 - 5 is raised to the minimum 1. The plain sum
// 0.1 + 0.2 would be 0.30000000000000004.
test.each<[string, InputNumberOptions, 'up' | 'down', number]>([
  ['an empty field steps up from 0', { step: 5, min: 1 }, 'up', 5],
  ['an empty field steps down to the minimum', { step: 5, min: 1 }, 'down', 1],
  ['a sum has the places of its parts', { step: 0.2, value: 0.1 }, 'up', 0.3],
  ['a sum is rounded to the precision', { step: 0.2, value: 0.1, precision: 1 }, 'up', 0.3],
])('%s', (_case, options, direction, expected) => {
  const { input, handler } = build(options);
  handler(direction).click();
  expect(input.getValue()).toBe(expected);
  input.destroy();
});

test('a number may be typed through values that the bounds forbid', async () => {
  const { input, field, onChange } = build({ min: 10, max: 99 });
  // The "5" on the way is below 10 and is held back, so only 50 is reported.
  await userEvent.type(field, '50');
  expect([field.value, values(onChange)]).toEqual(['50', [50]]);
  // The text is now "500", which clamps to 99. It waits for the blur, and the value stays 50.
  await userEvent.type(field, '0');
  expect(input.getValue()).toBe(50);
  await userEvent.tab();
  expect([field.value, values(onChange)]).toEqual(['99', [50, 99]]);
  input.destroy();
});

test('a negative decimal can be typed while the owner gives back each number', async () => {
  // Writing the value -0 back into the field would show "0" and lose the minus sign.
  const { input, field } = build({ onChange: (value) => input.setValue(value) });
  await userEvent.type(field, '-0.5');
  expect([field.value, input.getValue()]).toEqual(['-0.5', -0.5]);
  input.destroy();
});

test('a step counts from what was just typed', async () => {
  const { input, field, handler, onChange } = build({ value: 20, lazy: true });
  // With `lazy` the 30 is only text until the click commits it, hence two reports.
  await userEvent.fill(field, '30');
  await userEvent.click(handler('up'));
  expect(values(onChange)).toEqual([30, 31]);
  input.destroy();
});

test('text that is no number stays, is marked and changes nothing, and an emptied field reports null', async () => {
  const { input, field, onChange } = build({ value: 7 });
  await userEvent.fill(field, '12,5');
  // Leaving the field marks the text but keeps it, and the value remains 7.
  await userEvent.tab();
  expect([field.value, field.ariaInvalid, input.getValue(), values(onChange)]).toEqual(['12,5', 'true', 7, []]);
  await userEvent.clear(field);
  await userEvent.tab();
  expect(field.ariaInvalid).toBeNull();
  expect(values(onChange)).toEqual([null]);
  expect(field.hasAttribute('aria-valuenow')).toBe(false);
  input.destroy();
});

test('numbers count as a Chinese input method writes them', async () => {
  const { input, field } = build({ value: 7 });
  await userEvent.fill(field, '－１２，０００。５');
  expect(input.getValue()).toBe(-12_000.5);
  input.destroy();
});

test('shown text and value are turned into each other', async () => {
  const { input, field, onChange } = build({
    value: 50,
    formatter: (value) => `${value}%`,
    parser: (text) => text.replace('%', ''),
  });
  expect(field.value).toBe('50%');
  // The full-width digits are made plain before the parser sees them, so it only has to drop the
  // percent sign.
  await userEvent.fill(field, '６０%');
  await userEvent.keyboard('{ArrowUp}');
  expect([field.value, values(onChange)]).toEqual(['61%', [60, 61]]);
  // A value set from outside is formatted but not reported, so the count stays at 2.
  input.setValue('2.36');
  expect([field.value, onChange.mock.calls.length]).toEqual(['2.36%', 2]);
  input.destroy();
});
