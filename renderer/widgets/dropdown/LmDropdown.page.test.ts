/*
 * Drives the dropdown in a real page with real pointer and keyboard events and checks what its
 * owner and its user get: reported choices, open states, focus, places and sizes. `build` mounts a
 * widget in a shared stage and hands back its parts with two spies, and `entry` finds menu entries
 * by their text. Both look through the whole document, so a test has to destroy its dropdown
 * before the next one builds another.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { expectNoLeaks } from '../base/leakCheck';
import { type DropdownOptions, LmDropdown } from './LmDropdown';

/**
 * The number keys show that choices come back as text. "Copy" has an empty `children`, which must
 * still make it a plain entry and not a submenu.
 */
const items = [
  { key: 1, label: 'Copy', children: [] },
  { key: 2, label: 'Delete', disabled: true },
  { key: 'more', label: 'More', children: [{ key: 3, label: 'Rename', id: 'record' }] },
];

const stage = document.createElement('div');
document.body.append(stage);
// This only takes the containers away. It does not destroy a widget, so the tests call `destroy`
// themselves.
afterEach(() => stage.replaceChildren());

/**
 * Puts a dropdown with an 80 by 20 px container at a known place. `options` is spread last, so a
 * test can replace the items or the trigger's content.
 */
function build(options: DropdownOptions, position = 'left: 100px; top: 40px') {
  const container = document.createElement('div');
  container.style.cssText = `position: absolute; ${position}; width: 80px; height: 20px; font-size: 10px`;
  stage.append(container);
  const onClick = vi.fn();
  const onOpenChange = vi.fn();
  const dropdown = new LmDropdown(container, { items, children: 'Edit', onClick, onOpenChange, ...options });
  const overlay = document.querySelector<HTMLElement>('.lm-dropdown')!;
  // Without this, a box could be measured in the middle of a transition.
  overlay.style.transition = 'none';
  // A context menu leaves its trigger out of the root, so that test works with `container` instead
  // of `trigger`.
  return { dropdown, container, trigger: dropdown.rootElement.firstElementChild!, overlay, onClick, onOpenChange };
}

/**
 * Entries of a submenu are found only while it is open, because its list is built on opening. The
 * text has to match as a whole.
 */
const entry = (label: string) =>
  [...document.querySelectorAll<HTMLElement>('.lm-dropdown-menu-item')].find((item) => item.textContent === label)!;

test('a choice reports its key as text and the caller’s own record, also from a submenu', async () => {
  await expectNoLeaks(async () => {
    const { dropdown, container, trigger, onClick, onOpenChange } = build({ trigger: 'click' });
    await userEvent.click(trigger);
    // `click()` sends no mouseover, so these two calls test the click alone: neither a disabled
    // entry nor one with a submenu counts as a choice.
    entry('Delete').click();
    entry('More').click();
    expect(onClick).not.toHaveBeenCalled();
    await userEvent.hover(entry('More'));
    await userEvent.click(entry('Rename'));
    const item = { key: 3, label: 'Rename', id: 'record' };
    expect(onClick).toHaveBeenCalledExactlyOnceWith({ key: '3', item, domEvent: expect.any(Event) });
    // One opening and one closing. The submenu's own opening is not reported.
    expect(onOpenChange.mock.calls.flat()).toEqual([true, false]);
    dropdown.destroy();
    dropdown.destroy();
    container.remove();
  });
});

test('the keyboard opens, skips what is disabled, enters a submenu and chooses', async () => {
  const { dropdown, trigger, onClick } = build({ trigger: 'click' });
  (trigger as HTMLElement).focus();
  // Enter opens the menu and focuses "Copy" at place 0. ArrowDown tries place 1, finds "Delete"
  // disabled and lands on "More" at place 2.
  await userEvent.keyboard('{Enter}{ArrowDown}');
  expect(document.activeElement).toBe(entry('More'));
  // Right enters the submenu, Left returns to "More", Right enters again, and Enter chooses
  // "Rename" with the key 3.
  await userEvent.keyboard('{ArrowRight}{ArrowLeft}{ArrowRight}{Enter}');
  expect(onClick.mock.calls[0]![0].key).toBe('3');
  expect(document.activeElement).toBe(trigger);
  dropdown.destroy();
});

test('hovering opens, the way to the menu keeps it open, leaving both closes it', async () => {
  const { dropdown, trigger, overlay, onOpenChange } = build({ trigger: 'hover' });
  await userEvent.hover(trigger);
  await userEvent.hover(entry('Copy'));
  // Leaves time for a delayed closing, which must not come while the pointer is on the menu.
  await new Promise((resolve) => setTimeout(resolve, 250));
  expect(overlay.matches('.lm-dropdown-show')).toBe(true);
  await userEvent.hover(document.documentElement, { position: { x: 1, y: 1 } });
  await expect.poll(() => onOpenChange.mock.calls.flat()).toEqual([true, false]);
  dropdown.destroy();
});

test('a context menu opens at the pointer, and a second one moves it', async () => {
  const { dropdown, container, overlay } = build({ trigger: 'contextMenu' });
  let pointer: number[] = [];
  container.addEventListener('contextmenu', (event) => {
    pointer = [event.clientX, event.clientY];
  });
  // The second spot lies to the left of the first, where the menu opened at 60 does not cover it.
  for (const x of [60, 10]) {
    await userEvent.click(container, { button: 'right', position: { x, y: 5 } });
    const { left, top } = overlay.getBoundingClientRect();
    expect([left, top]).toEqual(pointer);
  }
  dropdown.destroy();
});

test('without room below, the menu opens above', () => {
  const { dropdown, trigger, overlay } = build({ trigger: 'click' }, 'left: 0; bottom: 10px');
  dropdown.setOpen(true);
  // The 4 px are the gap between the menu and its trigger.
  expect(overlay.getBoundingClientRect().bottom).toBeCloseTo(trigger.getBoundingClientRect().top - 4, 0);
  dropdown.destroy();
});

test('a long menu scrolls within the room below, and never in less than 80 px', () => {
  const many = Array.from({ length: 60 }, (_, key) => ({ key, label: `Font ${key}` }));
  // First case: the trigger ends at 100 + 20, the gap adds 4, so the menu starts at 124 and keeps
  // 8 px from the edge. Second case: 70 - 20 - 4 - 8 leaves 38 px, so the least height of 80
  // applies.
  for (const [position, height] of [
    ['top: 100px', window.innerHeight - 124 - 8],
    ['top: calc(100vh - 70px)', 80],
  ] as const) {
    const { dropdown, overlay, trigger } = build({ items: many, menuMaxHeight: 'auto' }, `left: 0; ${position}`);
    (trigger as HTMLElement).style.height = '20px';
    dropdown.setOpen(true);
    expect(overlay.offsetHeight).toBe(height);
    dropdown.destroy();
  }
});

test('a button inside says that it opens a menu, and whether it has', async () => {
  const button = document.createElement('button');
  const { dropdown } = build({ trigger: 'click', children: button });
  // The attributes belong on the focusable button, not on the element that the widget wraps round
  // it.
  const says = () => ['aria-haspopup', 'aria-expanded'].map((name) => button.getAttribute(name));
  expect(says()).toEqual(['menu', 'false']);
  await userEvent.click(button);
  expect(says()).toEqual(['menu', 'true']);
  dropdown.destroy();
});

test('what the container already holds becomes the trigger', async () => {
  const container = document.createElement('div');
  container.innerHTML = '<button>Layers</button>';
  stage.append(container);
  const dropdown = new LmDropdown(container, { trigger: 'click', items, disabled: true });
  await userEvent.click(container.querySelector('.lm-dropdown-trigger > button')!);
  expect(document.querySelector('.lm-dropdown-show')).toBeNull();
  dropdown.destroy();
});
