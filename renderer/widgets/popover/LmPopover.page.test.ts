/*
 * Checks popovers and tooltips in a real browser, mostly on two absolutely placed boxes that the
 * tests share: a host for the cards and a second box away from it. Where positions are compared,
 * the cards get a fixed size, so the expected pixels follow from the host's box by arithmetic.
 * Each test destroys the widgets that it makes, since their listeners would otherwise answer the
 * next test's events.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { expectNoLeaks } from '../base/leakCheck';
import { LmModal } from '../modal/LmModal';
import { LmPopover, type PopoverOptions } from './LmPopover';
import { LmTooltip } from './LmTooltip';

const host = document.createElement('div');
const elsewhere = document.createElement('div');
host.style.cssText = 'position: absolute; left: 300px; top: 200px; width: 100px; height: 40px';
elsewhere.style.cssText = 'position: absolute; left: 0; top: 0; width: 20px; height: 20px';
document.body.append(host, elsewhere);
// A pointer left on the host would give the next hover no new mouseenter, and the tooltip would
// stay closed.
afterEach(() => userEvent.hover(elsewhere));

const size = { width: '200px', height: '60px' };

// The host spans 300 to 400 across and 200 to 240 down. For "top" the card starts at 350 - 100 =
// 250 and at 200 - 60 - 8 = 132, where 8 is the gap for the arrow.
test.each<[PopoverOptions['placement'], number, number]>([
  ['top', 250, 132],
  ['topLeft', 300, 132],
  ['topRight', 200, 132],
  ['bottom', 250, 248],
  ['bottomLeft', 300, 248],
  ['bottomRight', 200, 248],
  ['left', 92, 190],
  ['right', 408, 190],
])('the placement "%s" is kept to the pixel', (placement, left, top) => {
  const popover = new LmPopover(host, { placement, style: size, content: 'text', open: true });
  expect([popover.nativeElement.style.left, popover.nativeElement.style.top]).toEqual([`${left}px`, `${top}px`]);
  popover.destroy();
});

test('without an arrow the card touches its host', () => {
  const popover = new LmPopover(host, { showArrow: false, placement: 'bottom', style: size, open: true });
  // Without the gap the card begins at the host's lower edge, 200 + 40.
  expect(popover.nativeElement.style.top).toBe('240px');
  expect(popover.nativeElement.querySelector('.lm-popover-arrow')).toBeNull();
  popover.destroy();
});

test('a click opens, a click in the card keeps open, a click elsewhere closes', async () => {
  await expectNoLeaks(async () => {
    const onOpenChange = vi.fn();
    const popover = new LmPopover(host, { trigger: 'click', title: '<i>title</i>', content: 'text', onOpenChange });
    await userEvent.click(host);
    const card = popover.nativeElement;
    expect(card.hidden).toBe(false);
    // Markup in a string title shows up as letters, not as an element.
    expect(card.textContent).toBe('<i>title</i>text');
    await userEvent.click(card);
    expect(card.hidden).toBe(false);
    await userEvent.click(elsewhere);
    expect(card.hidden).toBe(true);
    await userEvent.click(host);
    await userEvent.click(host);
    // The click inside the card adds no call.
    expect(onOpenChange.mock.calls.flat()).toEqual([true, false, true, false]);
    expect(popover.nativeElement).toBe(card);
    popover.destroy();
    popover.destroy();
  });
});

test('Escape closes the popover, and then the dialog that it belongs to', async () => {
  const button = document.createElement('button');
  const modal = new LmModal({ content: button, open: true });
  const popover = new LmPopover(button, { trigger: 'click', content: 'text' });
  await userEvent.click(button);
  // The card is null before its first showing, so this may run only after the click.
  const isOpen = () => [!popover.nativeElement.hidden, modal._visible];
  expect(isOpen()).toEqual([true, true]);
  await userEvent.keyboard('{Escape}');
  expect(isOpen()).toEqual([false, true]);
  await userEvent.keyboard('{Escape}');
  expect(isOpen()).toEqual([false, false]);
  popover.destroy();
  modal.destroy();
});

test('a tooltip shows under the pointer and for the keyboard', async () => {
  await expectNoLeaks(async () => {
    // The host is a plain div that Tab skips. The button takes the focus, and its focusin bubbles
    // up to the host.
    const button = document.createElement('button');
    host.append(button);
    const tooltip = new LmTooltip(host, { title: 'Refresh' });
    await userEvent.hover(host);
    expect(document.querySelector('[role=tooltip]:not([hidden])')!.textContent).toBe('Refresh');
    await userEvent.hover(elsewhere);
    expect(document.querySelector('[role=tooltip]:not([hidden])')).toBeNull();
    await userEvent.tab();
    expect(document.querySelector('[role=tooltip]:not([hidden])')).not.toBeNull();
    button.remove();
    tooltip.destroy();
  });
});

// In the first row the card would start at 50 - 100 = -50, so it is clamped to 4; above there is
// no room, so it flips below, to 40 + 8 = 48. Negative numbers count from the window's far edge:
// -308 is 100 + 8 + 200.
test.each([
  ['top', 'left: 0; top: 0', 4, 48],
  ['left', 'left: 0; top: 0', 108, 4],
  ['right', 'right: 0; bottom: 0', -308, -64],
] as const)('a tooltip on the side %s keeps within the window', (placement, place, left, top) => {
  const corner = document.createElement('div');
  corner.style.cssText = `position: fixed; ${place}; width: 100px; height: 40px`;
  document.body.append(corner);
  const tooltip = new LmTooltip(corner, { title: 'text', placement, style: { ...size, maxWidth: 'none' }, open: true });
  const { style } = tooltip.nativeElement;
  const fromStart = (distance: number, length: number) => `${distance < 0 ? length + distance : distance}px`;
  expect([style.left, style.top]).toEqual([fromStart(left, window.innerWidth), fromStart(top, window.innerHeight)]);
  tooltip.destroy();
  corner.remove();
});
