/*
 * Checks that a lazy part whose code has already arrived is drawn at once, without its fallback.
 */
import { Suspense } from 'react';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { expect, test } from 'vitest';
import { lazyPart } from './lazyPart';

test('a part that was prepared never shows its placeholder', async () => {
  const Part = lazyPart(async () => ({ default: () => 'part' }));
  const draw = () => {
    const place = document.createElement('div');
    const root = createRoot(place);
    // Draws synchronously, so the text read next would still show a placeholder.
    flushSync(() =>
      root.render(
        <Suspense fallback="placeholder">
          <Part />
        </Suspense>,
      ),
    );
    const text = place.textContent;
    root.unmount();
    return text;
  };
  Part.prepare();
  // Gives the loaded code its turn to be stored.
  await Promise.resolve();
  expect(draw()).toBe('part');
});
