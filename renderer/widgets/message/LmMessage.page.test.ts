/*
 * Browser tests of how notices go: by time, by number, by their cross and all at once. Notices and
 * settings are shared by the whole page, so each test clears up what it has changed.
 */
import { expect, test } from 'vitest';
import { getContainer, LmMessage, messageSettings } from './LmMessage';

/**
 * A closed notice stays in the document while it fades, so those already leaving are not counted.
 */
const texts = () =>
  [...document.querySelectorAll('.lm-message-notice:not(.lm-message-leave)')].map((n) => n.textContent);

test('a notice goes after its time, and its container is made anew when a page has removed it', async () => {
  LmMessage.success('<b>saved</b>', 0.2);
  // A duration of 0 sets no timer, so this one outlasts the first.
  LmMessage.error('failed', 0);
  expect(texts()).toEqual(['<b>saved</b>', 'failed']);
  await expect.poll(texts).toEqual(['failed']);

  const before = getContainer();
  before.remove();
  LmMessage.info('again');
  expect(getContainer()).not.toBe(before);
  expect(texts()).toEqual(['again']);
  LmMessage.destroy();
});

test('beyond the most notices the oldest goes', () => {
  messageSettings.maxCount = 2;
  for (const text of ['1', '2', '3']) LmMessage.info(text);
  // Reset before the checks, so that a failing one does not pass the limit on.
  messageSettings.maxCount = 0;
  expect(texts()).toEqual(['2', '3']);
  LmMessage.destroy();
  expect(texts()).toEqual([]);
});

test('a notice within a part of the page is sent away by its cross and leaves nothing there', async () => {
  const panel = document.createElement('div');
  document.body.append(panel);
  LmMessage.warning('no region', 0, { container: panel, className: 'mine', closable: true });
  expect(panel.querySelector('.lm-message-notice.mine')!.textContent).toBe('no region');
  panel.querySelector('button')!.click();
  await expect.poll(() => panel.childElementCount).toBe(0);
  panel.remove();
});
