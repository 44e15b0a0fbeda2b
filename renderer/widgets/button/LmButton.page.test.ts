/*
 * Builds buttons in a real page and checks which clicks get through, which classes and attributes
 * the options lead to, and which theme colours the text. Every test makes its buttons, directly or
 * by `build`, and destroys them itself, as no hook cleans up after it.
 */
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { setConfig } from '../base/config';
import { expectNoLeaks } from '../base/leakCheck';
import { type ButtonOptions, LmButton } from './LmButton';

/**
 * The options are spread last, so an `onClick` among them would take the place of the mock.
 */
function build(options: ButtonOptions) {
  const onClick = vi.fn();
  const button = new LmButton(document.body, { onClick, ...options });
  return { button, root: button.rootElement, onClick };
}

test('clicks are reported unless the button is loading or disabled', async () => {
  await expectNoLeaks(async () => {
    const { button, root, onClick } = build({ children: 'Save', icon: '+' });
    await userEvent.click(root);
    expect(onClick).toHaveBeenCalledTimes(1);

    button.setLoading(true);
    expect(root.querySelector('.lm-btn-loading-icon')).not.toBeNull();
    expect(root.querySelector('.lm-btn-icon')).toBeNull();
    // Loading leaves the button enabled, so this click does reach its handler and has to be
    // dropped there.
    root.click();
    button.setLoading(false);
    button.setDisabled(true);
    root.click();
    expect(onClick).toHaveBeenCalledTimes(1);
    expect(root.textContent).toBe('+Save');
    button.destroy();
    // A second `destroy` has to pass without an error.
    button.destroy();
  });
});

test('a disabled link leads nowhere until it is enabled again', () => {
  const { button, root, onClick } = build({ children: 'Open', href: '#there', disabled: true });
  const before = location.href;
  root.click();
  expect(root.matches('a.lm-btn-disabled[aria-disabled="true"][tabindex="-1"]:not([href])')).toBe(true);
  expect([location.href, onClick.mock.calls.length]).toEqual([before, 0]);

  button.setDisabled(false);
  expect(root.matches('a[href="#there"]:not(.lm-btn-disabled, [aria-disabled])')).toBe(true);
  // A loading link keeps its `href`; only the prevented default keeps the address as it was.
  button.setLoading(true);
  root.click();
  expect(location.href).toBe(before);
  button.destroy();
});

// An unknown type falls back to the default look, `danger` changes the colour but not the variant,
// and the child 0 counts as a label, so that button is not icon-only.
test.each<[ButtonOptions, string]>([
  [{}, 'lm-btn lm-btn-color-default lm-btn-variant-outlined'],
  [{ type: 'unknown' as 'text' }, 'lm-btn lm-btn-color-default lm-btn-variant-outlined'],
  [{ type: 'link', danger: true }, 'lm-btn lm-btn-color-dangerous lm-btn-variant-link'],
  [{ color: 'danger', size: 'small' }, 'lm-btn lm-btn-color-dangerous lm-btn-variant-outlined lm-btn-sm'],
  [{ icon: '+' }, 'lm-btn lm-btn-color-default lm-btn-variant-outlined lm-btn-icon-only'],
  [{ icon: '+', children: 0 }, 'lm-btn lm-btn-color-default lm-btn-variant-outlined'],
])('%j looks like %s', (options, classes) => {
  const { button, root } = build(options);
  expect(root.className).toBe(classes);
  button.destroy();
});

test('a label is text, never markup', () => {
  const { button, root } = build({ children: '<b>bold</b>' });
  expect(root.textContent).toBe('<b>bold</b>');
  button.destroy();
});

test('the kit setting "disabled" holds for buttons that say nothing else', () => {
  setConfig({ disabled: true });
  const buttons = [build({}).button, build({ disabled: false }).button];
  // Taken back before the check: each button has read the setting while it was built.
  setConfig({ disabled: undefined });
  expect(buttons.map((button) => (button.rootElement as HTMLButtonElement).disabled)).toEqual([true, false]);
  for (const button of buttons) button.destroy();
});

// The innermost `data-theme` has to win over the two around it.
test('a full button can be read on a dark panel above a light canvas in a dark page', () => {
  const page = document.documentElement;
  page.dataset.theme = 'dark';
  document.body.innerHTML = '<div data-theme="light"><div data-theme="dark"></div></div>';
  const panel = document.querySelector<HTMLElement>('[data-theme=light] > div')!;
  const button = new LmButton(panel, { children: 'Search', type: 'primary' });
  expect(getComputedStyle(button.rootElement).color).toBe('rgb(11, 13, 18)');
  button.destroy();
  document.body.replaceChildren();
  delete page.dataset.theme;
});
