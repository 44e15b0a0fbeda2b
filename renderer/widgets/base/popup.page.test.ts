/*
 * Runs popups in a real browser, because layout, scrolling, focus and hit testing decide the
 * results. The tests put anchors on a shared stage, open a `Popup` through `build` or a whole
 * widget, act as a user would and then measure the page. Where a popup reacts to an event of the
 * browser, the test waits for the result instead of reading it at once. A popup may hang outside
 * the stage, so each test destroys what it opened.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { LmColorPicker } from '../colour-picker/LmColorPicker';
import { LmDropdown } from '../dropdown/LmDropdown';
import { LmInput } from '../input/LmInput';
import { LmSelect } from '../select/LmSelect';
import { expectNoLeaks } from './leakCheck';
import { Popup, type PopupOptions } from './popup';

/**
 * Stays in the page for the whole run; only its content goes after each test.
 */
const stage = document.createElement('div');
document.body.append(stage);
afterEach(() => stage.replaceChildren());

function block(parent: HTMLElement, style: string): HTMLElement {
  const element = document.createElement('div');
  element.style.cssText = style;
  parent.append(element);
  return element;
}

/**
 * `options` replaces `rules` as a whole, so a test that adds a rule has to repeat the gap. Without
 * a transition the element can be measured as soon as it is open.
 */
function build(anchor: HTMLElement, options: Partial<PopupOptions> = {}) {
  const element = document.createElement('div');
  element.style.cssText = 'width: 80px; height: 40px; transition: none';
  return { element, popup: new Popup({ anchor, element, owner: anchor, rules: { gap: 4 }, ...options }) };
}

/**
 * Rounded, because scaling and scrolling can give fractions of a pixel.
 */
const corner = (element: HTMLElement) => {
  const { left, top } = element.getBoundingClientRect();
  return [Math.round(left), Math.round(top)];
};

/**
 * The lower edge is at 60 + 20 = 80, so with a gap of 4 an unscaled popup starts 84 below the top
 * of the anchor's container.
 */
const ANCHOR = 'position: absolute; left: 100px; top: 60px; width: 120px; height: 20px';

test('a popup follows its anchor when the page scrolls, and leaves nothing behind', async () => {
  const scroller = block(stage, 'position: absolute; left: 0; top: 0; width: 300px; height: 200px; overflow: auto');
  block(scroller, 'height: 1000px');
  const anchor = block(scroller, ANCHOR);
  await expectNoLeaks(async () => {
    const { popup, element } = build(anchor, { portalClass: 'lm-x-portal', rules: { gap: 4, minWidth: 0 } });
    popup.open();
    expect(corner(element)).toEqual([100, 84]);
    // The element asks for 80 pixels, but `minWidth` stretches it to the 120 of its anchor.
    expect([element.offsetWidth, element.className]).toEqual([120, 'lm-popup lm-x-portal']);
    // The anchor moves up by 30, and the popup has to follow from 84 to 54.
    scroller.scrollTop = 30;
    await vi.waitFor(() => expect(corner(element)).toEqual([100, 54]));
    popup.destroy();
    // A second `destroy` must do no harm.
    popup.destroy();
  });
});

test('a popup goes when its anchor is scrolled out of sight or hidden', async () => {
  const scroller = block(stage, 'position: absolute; left: 0; top: 100px; width: 300px; height: 100px; overflow: auto');
  block(scroller, 'height: 1000px');
  const anchor = block(scroller, ANCHOR);
  // `popup` is declared only on the next line, which works because the callback runs later. It
  // closes the popup, so the test has to open it again before the second dismissal.
  const onDismiss = vi.fn(() => popup.close());
  const { popup, element } = build(anchor, { onDismiss });
  popup.open();
  // The scroller shows 100 to 200 of the page. The anchor now spans 90 to 110, so a part is still
  // in sight and the popup stands at 110 + 4 = 114.
  scroller.scrollTop = 70;
  await vi.waitFor(() => expect(corner(element)).toEqual([100, 114]));
  expect(onDismiss).not.toHaveBeenCalled();
  // Now the anchor spans 70 to 90, wholly above the scroller's edge.
  scroller.scrollTop = 90;
  await vi.waitFor(() => expect(onDismiss).toHaveBeenCalledTimes(1));
  scroller.scrollTop = 0;
  popup.open();
  // Hiding is not a scroll by the user, yet the popup has to notice that its anchor has no place
  // any more.
  scroller.hidden = true;
  await vi.waitFor(() => expect(onDismiss).toHaveBeenCalledTimes(2));
  popup.destroy();
});

test('inside a scaled canvas that cuts off and is covered, a popup is seen beside its anchor in its own size', () => {
  const canvas = block(
    stage,
    'position: absolute; inset: 10px auto auto 20px; height: 90px; overflow: hidden; transform: scale(0.5); transform-origin: 0 0',
  );
  // Covers the canvas, so a popup that stayed in the canvas's own layer could not be hit below.
  block(stage, 'position: fixed; z-index: 1; inset: 0');
  const anchor = block(canvas, ANCHOR);
  // The place and the size must be the same whether or not the caller names the canvas as the
  // container.
  for (const getPopupContainer of [undefined, () => canvas]) {
    const { popup, element } = build(anchor, { getPopupContainer, rules: { gap: 4, minWidth: 0 } });
    popup.open();
    // At half scale the anchor starts at 20 + 50 = 70 and ends at 10 + 40 = 50, and the gap of 4
    // is not scaled: 54.
    expect(corner(element)).toEqual([70, 54]);
    expect(element.getBoundingClientRect().width).toBe(80);
    // The point lies in the popup, which spans 70 to 150 and 54 to 94, but below the canvas, which
    // is cut off at 10 + 45 = 55.
    expect(document.elementFromPoint(140, 90)).toBe(element);
    popup.destroy();
  }
});

test('a press outside dismisses a popup, but not one in it or in a popup opened from it', async () => {
  const anchor = block(stage, ANCHOR);
  const elsewhere = block(stage, 'position: absolute; left: 300px; top: 300px; width: 20px; height: 20px');
  const onDismiss = vi.fn();
  const outer = build(anchor, { onDismiss });
  outer.popup.open();
  // The outer popup is anchor and owner of the inner one, so a press in the inner one has to count
  // as inside both.
  const inner = build(outer.element, { rules: { placement: 'right' } });
  inner.popup.open();

  for (const element of [anchor, outer.element, inner.element]) await userEvent.click(element);
  expect(onDismiss).not.toHaveBeenCalled();
  await userEvent.click(elsewhere);
  expect(onDismiss).toHaveBeenCalledOnce();

  // A closed popup must not listen any longer, so the count stays at one.
  outer.popup.close();
  await userEvent.click(elsewhere);
  expect(onDismiss).toHaveBeenCalledOnce();
  inner.popup.destroy();
  outer.popup.destroy();
});

test('Escape dismisses the popup on top, and nobody else hears of it', async () => {
  const anchor = block(stage, ANCHOR);
  const onKey = vi.fn();
  document.addEventListener('keydown', onKey);
  const [below, above] = [vi.fn(), vi.fn()];
  // Opened in this order, the second popup is the one on top. The callbacks do not close anything,
  // so the test does it itself after each key.
  const popups = [below, above].map((onDismiss) => build(anchor, { onDismiss }).popup);
  for (const popup of popups) popup.open();
  await userEvent.keyboard('{Escape}');
  expect([below.mock.calls.length, above.mock.calls.length]).toEqual([0, 1]);
  popups[1]!.close();
  await userEvent.keyboard('{Escape}');
  expect([below.mock.calls.length, onKey.mock.calls.length]).toEqual([1, 0]);
  // With no popup open the key reaches the document, which shows that the popups held it back
  // before.
  popups[0]!.close();
  await userEvent.keyboard('{Escape}');
  expect(onKey).toHaveBeenCalledOnce();
  for (const popup of popups) popup.destroy();
  document.removeEventListener('keydown', onKey);
});

test('a popup opened from a dialog lies above it', () => {
  // This layer is higher than `POPUP_LAYER`, so the popup cannot keep its usual one and has to go
  // one above the dialog.
  const dialog = block(stage, 'position: fixed; z-index: 2000; inset: 0');
  const { popup, element } = build(block(dialog, ANCHOR));
  popup.open();
  expect(getComputedStyle(element).zIndex).toBe('2001');
  popup.destroy();
});

test('on an enlarged dark canvas a popup takes its theme and its size, as far as the window has room', async () => {
  const canvas = block(stage, 'position: absolute; inset: 0 auto auto 0; transform: scale(2.5); transform-origin: 0 0');
  canvas.dataset.theme = 'dark';
  const anchor = block(canvas, 'position: absolute; left: 20px; top: 10px; width: 60px; height: 12px');
  const { popup, element } = build(anchor, { getPopupContainer: () => document.body, rules: { gap: 4, minWidth: 0 } });
  popup.open();
  // The anchor starts at 20 * 2.5 = 50 and ends at 22 * 2.5 = 55, and the gap of 4 makes 59. The
  // popup grows by the same factor, from 80 by 40 to 200 by 100.
  await vi.waitFor(() => expect(corner(element)).toEqual([50, 59]));
  expect([element.getBoundingClientRect().width, element.getBoundingClientRect().height]).toEqual([200, 100]);
  expect(getComputedStyle(element).colorScheme).toBe('dark');
  // As high as the window already, the popup has no room to grow and must end up at exactly that
  // height.
  element.style.height = `${window.innerHeight}px`;
  popup.update();
  expect(element.getBoundingClientRect().height).toBe(window.innerHeight);
  // A row of cells as wide as the half window: cut off, it would seem to have room.
  element.style.cssText += 'height: 40px; width: auto';
  const row = block(element, `width: ${window.innerWidth / 2}px; height: 10px`);
  popup.update();
  // At 2.5 the row would take 1.25 windows. The scale has to drop to nearly 2, so that the row
  // fits and the popup still uses almost the whole width.
  expect(row.getBoundingClientRect().right).toBeLessThanOrEqual(window.innerWidth);
  expect(element.getBoundingClientRect().width).toBeGreaterThan(window.innerWidth - 20);

  // What happens in the popup is not the canvas's business.
  const onPress = vi.fn();
  canvas.addEventListener('click', onPress);
  await userEvent.click(element);
  expect(onPress).not.toHaveBeenCalled();
  popup.destroy();
});

test('a press in an embedded page or on what hides its presses dismisses a popup too', async () => {
  const anchor = block(stage, ANCHOR);
  const shy = block(stage, 'position: absolute; left: 300px; top: 300px; width: 20px; height: 20px');
  // Cancelling `pointerdown` keeps the browser from sending the `mousedown` that would follow, so
  // a popup that waited for that one would stay open.
  shy.addEventListener('pointerdown', (event) => event.preventDefault());
  const frame = document.createElement('iframe');
  frame.style.cssText = 'position: absolute; left: 300px; top: 100px; width: 100px; height: 100px';
  stage.append(frame);
  const onDismiss = vi.fn(() => popup.close());
  const { popup } = build(anchor, { onDismiss });
  // Each dismissal closes the popup, so it is opened anew for each target and the count goes to 1,
  // then 2.
  for (const [times, target] of [shy, frame].entries()) {
    popup.open();
    await userEvent.click(target);
    await vi.waitFor(() => expect(onDismiss).toHaveBeenCalledTimes(times + 1));
  }
  popup.destroy();
});

test('the keyboard returns to the cell that it came from, but stays among the fields of a form', async () => {
  const cell = block(stage, 'position: absolute; left: 300px; top: 200px; width: 100px; height: 20px');
  cell.contentEditable = 'true';
  cell.textContent = 'ab';
  const toolbar = block(stage, 'position: absolute; left: 20px; top: 20px; width: 300px');
  // One list serves both widgets: the select takes `value`, the dropdown takes `key`.
  const options = [{ value: 'Arial', label: 'Arial', key: 'Arial' }];
  const font = new LmSelect(toolbar, { options, showSearch: true, style: { width: '100px' } });
  const size = new LmDropdown(toolbar, { items: options, children: 'Size' });
  await userEvent.click(cell);
  // Puts the caret between "a" and "b", so the text shows whether the caret's place came back and
  // not just the focus.
  await userEvent.keyboard('{Home}{ArrowRight}');
  for (const [opener, choice] of [
    [font.rootElement, '.lm-select-item'],
    [size.rootElement, '.lm-dropdown-menu-item'],
  ] as const) {
    await userEvent.click(opener);
    await userEvent.click(document.querySelector(choice)!);
    await userEvent.keyboard('x');
  }
  const colour = new LmColorPicker(toolbar);
  await userEvent.click(colour.rootElement.firstElementChild!);
  await userEvent.click(document.querySelector('.lm-color-picker-palette')!);
  await userEvent.keyboard(' x');
  await userEvent.click(size.rootElement);
  // A press on an empty place closes the menu without a choice, and the keyboard has to return to
  // the cell all the same.
  await userEvent.click(block(stage, 'position: absolute; left: 300px; top: 20px; width: 50px; height: 50px'));
  await userEvent.keyboard('x');
  // From "ab": two choices add "x" each, the colour adds " x" and the dismissed menu the last "x",
  // all at the same caret.
  expect(cell.textContent).toBe('axx xxb');

  // Coming from a field and not from editable text, the focus has to stay with the select after
  // Escape.
  const name = new LmInput(toolbar);
  name.focus();
  await userEvent.click(font.rootElement);
  await userEvent.keyboard('{Escape}');
  expect(font.rootElement.contains(document.activeElement)).toBe(true);
  for (const widget of [font, size, colour, name]) widget.destroy();
});
