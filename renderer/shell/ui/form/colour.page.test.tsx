/*
 * Drives two colour controls in a browser with the keyboard alone, and follows the focus into the
 * text field and back to the button. What React draws later is polled for, so each key is pressed
 * only when its target is there.
 */
import { useState } from 'react';
import { createRoot } from 'react-dom/client';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { ColourTool } from '../richText/tools';
import { show } from '../testUi';
import { ColourPicker } from './ColourPicker';

test('a colour is typed without a mouse', async () => {
  // Holds the colour as a page would, so the button's text changes only if the picker has told of
  // the new one.
  function Field() {
    const [value, setValue] = useState('#ff0000');
    return <ColourPicker showText value={value} onChangeComplete={(colour) => setValue(colour.toHexString())} />;
  }
  const root = createRoot(document.body.appendChild(document.createElement('div')));
  root.render(<Field />);
  await expect.poll(() => document.body.textContent).toContain('#FF0000');
  await userEvent.keyboard('{Tab}{Enter}');
  // Typing has to wait for this: keys pressed before the focus is in the field would go elsewhere.
  await expect.poll(() => (document.activeElement as HTMLInputElement).value).toBe('ff0000');
  // Selecting all first makes the six digits replace the old ones instead of joining them.
  await userEvent.keyboard('{Control>}a{/Control}00ff00{Escape}');
  await expect.poll(() => document.querySelector('[role="button"]')?.textContent).toContain('#00FF00');
  expect(document.activeElement).toBe(document.querySelector('[role="button"]'));
  root.unmount();
});

test('the colours of a tool open and close by keyboard too', async () => {
  show(<ColourTool label="颜色" icon="A" value="" onChange={() => {}} />);
  const tool = page.getByRole('button', { name: '颜色' });
  await expect.element(tool).toBeVisible();
  (tool.element() as HTMLElement).focus();
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => document.activeElement!.tagName).toBe('INPUT');
  await userEvent.keyboard('{Escape}');
  await expect.element(tool).toHaveFocus();
});
