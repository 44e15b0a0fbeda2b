/*
 * Checks what `useSaveQueue` does with saves that are asked for while another is under way. A
 * small editor notes each text that it sends and returns a promise, which the test settles by hand
 * through `answer`. Depending on the outcome, the newer text follows in a second write, or nothing
 * does.
 */
import { useState } from 'react';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { show } from '../testUi';
import { useSaveQueue } from './useSaveQueue';

test.each([
  ['succeeds is saved with one more', true, ['a', 'ab']],
  ['fails is saved with one more', undefined, ['a', 'ab']],
  ['its author calls off waits for him', false, ['a']],
])('what is typed and saved during a save that %s', async (_case, outcome, expected) => {
  const sent: string[] = [];
  let answer = (_outcome: boolean | undefined) => {};
  function Editor() {
    const [text, setText] = useState('a');
    const [isSaving, save] = useSaveQueue(() => {
      sent.push(text);
      return new Promise((resolve) => (answer = resolve));
    });
    return (
      <>
        <input value={text} onChange={({ target }) => setText(target.value)} />
        <button type="button" onClick={() => save()}>
          save
        </button>
        <output>{isSaving ? 'saving' : 'at rest'}</output>
      </>
    );
  }
  show(<Editor />);
  const [save, state] = [page.getByRole('button'), page.getByRole('status')];
  await save.click();
  await page.getByRole('textbox').fill('ab');
  await save.click();
  // The same task is already waiting by now, so this click adds nothing: three clicks lead to two
  // writes at most.
  await save.click();
  expect(sent).toEqual(['a']);
  answer(outcome);
  if (outcome !== false) {
    // The second write puts its own `resolve` into `answer`. Answering before it has started would
    // settle the first promise again and leave the second one open.
    await expect.poll(() => sent).toHaveLength(2);
    await expect.element(state).toHaveTextContent('saving');
    answer(true);
  }
  await expect.element(state).toHaveTextContent('at rest');
  expect(sent).toEqual(expected);
});
