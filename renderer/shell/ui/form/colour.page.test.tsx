import { useState } from 'react';
import { createRoot } from 'react-dom/client';
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { ColourPicker } from './ColourPicker';

test('a colour is typed without a mouse', async () => {
  function Field() {
    const [value, setValue] = useState('#ff0000');
    return <ColourPicker showText value={value} onChangeComplete={(colour) => setValue(colour.toHexString())} />;
  }
  const root = createRoot(document.body.appendChild(document.createElement('div')));
  root.render(<Field />);
  await expect.poll(() => document.body.textContent).toContain('#FF0000');
  await userEvent.keyboard('{Tab}{Enter}');
  await expect.poll(() => (document.activeElement as HTMLInputElement).value).toBe('ff0000');
  await userEvent.keyboard('{Control>}a{/Control}00ff00{Escape}');
  await expect.poll(() => document.querySelector('[role="button"]')?.textContent).toContain('#00FF00');
  expect(document.activeElement).toBe(document.querySelector('[role="button"]'));
  root.unmount();
});
