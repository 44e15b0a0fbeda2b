/*
 * Mounts a view in a 600 by 300 host and checks that one call of fit gives a tall canvas the 588
 * pixels beside its scroll bar.
 */
import { expect, test } from 'vitest';
import { CanvasView } from './view';

test('a page that scrolls leaves room for its scroll bar from the start', () => {
  const host = document.createElement('div');
  host.style.cssText = 'position: relative; width: 600px; height: 300px';
  document.body.append(host);
  const view = new CanvasView(host, false);
  const { el } = view.viewport;
  // The browsers of tests hide the bar.
  Object.defineProperty(el, 'clientWidth', { get: () => (el.scrollHeight > el.clientHeight ? 588 : 600) });
  view.fit({ canvas: { width: 1200, height: 2400, singleHeight: 1080 }, isPhone: false });
  // The rectangle includes the scale transform, unlike the styled width.
  expect(view.mainEl.el.getBoundingClientRect().width).toBeCloseTo(588, 0);
  host.remove();
});
