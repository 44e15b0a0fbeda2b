/*
 * Drives the text field in a real browser, with typing, clicks and an input method, and checks
 * which callbacks hear of it and which classes the elements carry. Each test builds its own field
 * in the body through build and destroys it at the end, since some checks search the whole
 * document.
 */
import { expect, test, vi } from 'vitest';
import { cdp, userEvent } from 'vitest/browser';
import { expectNoLeaks } from '../base/leakCheck';
import { type InputOptions, LmInput } from './LmInput';

/**
 * The given options are spread last, so a test can replace either mock.
 */
function build(options: InputOptions = {}) {
  const onInput = vi.fn();
  const onChange = vi.fn();
  const input = new LmInput(document.body, { onInput, onChange, ...options });
  return { input, root: input.rootElement, field: input.nativeElement, onInput, onChange };
}

/**
 * Keeps the first argument of each call, the text, and drops the event that onChange gets as well.
 */
const texts = (callback: ReturnType<typeof vi.fn>) => callback.mock.calls.map(([text]) => text);
/**
 * This is also true when there is no clear icon at all, so it says something only for a field with
 * allowClear.
 */
const clearIsShown = (root: HTMLElement) => !root.querySelector('.lm-input-clear-icon-hidden');

test('typing, the clear icon and an input method report each text once', async () => {
  await expectNoLeaks(async () => {
    const { input, root, field, onInput, onChange } = build({ allowClear: true });
    await userEvent.type(field, 'ab');
    expect(texts(onInput)).toEqual(['a', 'ab']);
    expect(onChange).not.toHaveBeenCalled();

    await userEvent.click(root.querySelector('.lm-input-clear-icon')!);
    expect(texts(onInput)).toEqual(['a', 'ab', '']);
    expect(document.activeElement).toBe(field);
    // The press on the icon has already reported the empty text. Leaving the field must not report
    // it a second time.
    field.blur();
    expect(texts(onChange)).toEqual(['']);
    field.focus();

    onInput.mockClear();
    const session = cdp() as unknown as { send(method: string, values: object): Promise<void> };
    // The half-written "zhong" must not reach onInput; the inserted text ends the composition and
    // is reported once.
    await session.send('Input.imeSetComposition', { text: 'zhong', selectionStart: 5, selectionEnd: 5 });
    await session.send('Input.insertText', { text: '中' });
    expect(texts(onInput)).toEqual(['中']);

    input.setValue('set');
    // The count stays at 1 because setValue reports nothing to the owner that called it.
    expect([input.getValue(), onInput.mock.calls.length]).toEqual(['set', 1]);
    input.destroy();
    // A second destroy has to be harmless.
    input.destroy();
  });
});

test('a finished edit and Enter are reported on their own', async () => {
  const onPressEnter = vi.fn();
  const { input, field, onChange } = build({ onPressEnter });
  await userEvent.type(field, 'name{Enter}');
  expect(onChange).toHaveBeenCalledExactlyOnceWith('name', expect.any(Event));
  expect(onPressEnter).toHaveBeenCalledOnce();
  input.destroy();
});

test('the clear icon shows only where it would work', () => {
  const { input, root } = build({ allowClear: true, defaultValue: 'text', readOnly: true });
  expect(clearIsShown(root)).toBe(false);
  input.destroy();

  const other = build({ allowClear: true, defaultValue: 'text', disabled: true });
  expect(clearIsShown(other.root)).toBe(false);
  other.input.setDisabled(false);
  expect(clearIsShown(other.root)).toBe(true);
  other.input.setValue('');
  expect(clearIsShown(other.root)).toBe(false);
  other.input.destroy();
});

test('a text over the maximum is marked and counted', () => {
  const { input, root } = build({ showCount: true, maxLength: 5, defaultValue: '123456' });
  // The value of an input is not part of textContent, so the count is the only text found here.
  expect(root.textContent).toBe('6 / 5');
  expect(root.matches('.lm-input-affix-wrapper.lm-input-out-of-range')).toBe(true);
  input.setValue('12345');
  expect(root.matches('.lm-input-out-of-range')).toBe(false);
  input.destroy();
});

test('a status goes on the input and its wrappers, and any other value clears it', () => {
  const { input, root } = build({ prefix: '#', addonAfter: 'px' });
  input.setStatus('error');
  expect(root.matches('.lm-input-group-wrapper-status-error')).toBe(true);
  // The prefix brings the affix wrapper and the addon the group wrapper, which makes three
  // elements with the input itself.
  expect(document.querySelectorAll('.lm-input-status-error')).toHaveLength(3);
  input.setStatus('success');
  expect(document.querySelector('[class*="-status-"]')).toBeNull();
  input.destroy();
});

test('a password can be shown and hidden again', async () => {
  const { input, root, field } = build({ type: 'password', defaultValue: 'secret' });
  // One reference serves both clicks, because the toggle changes its drawing and stays the same
  // element.
  const toggle = root.querySelector('.lm-input-password-icon')!;
  await userEvent.click(toggle);
  expect(field.type).toBe('text');
  await userEvent.click(toggle);
  expect(field.type).toBe('password');
  input.destroy();
});
