/*
 * Turns each sample of the gallery into a test of its own. The sample is built in a holder in the
 * document, destroyed and removed again, all inside expectNoLeaks, so whatever outlives that
 * counts against it.
 */
import { expect, test } from 'vitest';
import { expectNoLeaks } from '../../renderer/widgets/base/leakCheck';
import { sections } from './sections';

const samples = sections
  .map((section) => section((_zh, en) => en))
  .flatMap(({ title, samples }) => samples.map(({ label, build }) => ({ name: `${title}: ${label}`, build })));

test.each(samples)('$name leaves nothing behind', async ({ build }) => {
  await expectNoLeaks(() => {
    const holder = document.createElement('div');
    document.body.append(holder);
    // A build may return one widget or a list of them; flat makes a list of both.
    const widgets = [build(holder)].flat();
    expect(holder.childElementCount).toBeGreaterThan(0);
    // The widgets go in the opposite order to the one they were returned in, and before their
    // holder does.
    for (const widget of widgets.reverse()) widget.destroy();
    holder.remove();
  });
});
