/*
 * Puts small pieces of markup in the page and checks for which keys `areKeysAtRest` returns true
 * there. The table of places sends key presses through `heard`, which collects those that gave
 * false; the other tests pass events they built themselves. All share one document body, which is
 * emptied after each test.
 */
import { afterEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { areKeysAtRest } from './keysAtRest';

afterEach(() => document.body.replaceChildren());

/** Which of the keys a page would hear, with the focus on `[data-focus]`. */
async function heard(html: string, keys: readonly string[]): Promise<string[]> {
  document.body.innerHTML = html;
  const found: string[] = [];
  const listener = (event: KeyboardEvent) => {
    // Holding a modifier sends a keydown of its own: `{Control>}z{/Control}` shall add only "z".
    if (['Control', 'Alt'].includes(event.key)) return;
    if (!areKeysAtRest(event, '.panel')) found.push(event.key);
    // Keeps the browser from acting on the key, as on Ctrl+S. It has to follow the question above,
    // since a prevented Ctrl+Z counts as at rest.
    event.preventDefault();
  };
  window.addEventListener('keydown', listener);
  document.querySelector<HTMLElement>('[data-focus]')?.focus();
  for (const key of keys) await userEvent.keyboard(key);
  window.removeEventListener('keydown', listener);
  return found;
}

const KEYS = ['{Delete}', '{Enter}', '{Control>}z{/Control}', '{Control>}s{/Control}', '{Alt>}p{/Alt}'];
const dialog = (style: string) => `<div role="dialog" aria-modal="true" style="${style}">Sure?</div>`;

test.each<[string, string, string[]]>([
  ['the page itself', '<p>Text</p>', ['Delete', 'Enter', 'z', 's', 'p']],
  ['a text field', '<input data-focus>', ['s']],
  ['a text that is edited in place', '<p contenteditable="true" data-focus>Text</p>', ['s']],
  ['a check box', '<input type="checkbox" data-focus>', ['z', 's', 'p']],
  ['a button that was pressed', '<button data-focus>New</button>', ['Delete', 'z', 's', 'p']],
  ['a panel with keys of its own', '<div class="panel"><button data-focus>A</button></div>', ['z', 's', 'p']],
  ['an open dialog', dialog(''), []],
  ['a dialog that was closed', dialog('display: none'), ['Delete', 'Enter', 'z', 's', 'p']],
])('keys that a page hears beside %s', async (_, html, keys) => {
  expect(await heard(html, KEYS)).toEqual(keys);
});

test('Ctrl+S saves though the client has kept it from the browser', () => {
  const rests = (key: string) => {
    // Without `cancelable`, `preventDefault` would do nothing and both keys would be asked about
    // as untouched events.
    const event = new KeyboardEvent('keydown', { key, ctrlKey: true, cancelable: true });
    event.preventDefault();
    return areKeysAtRest(event);
  };
  expect([rests('s'), rests('z')]).toEqual([false, true]);
});

test.each([
  ['a menu', true, '<ul role="menu">Menu</ul>'],
  ['a picker', true, '<div role="tooltip"><input></div>'],
  ['a hint', false, '<div role="tooltip">Hint</div>'],
])('Escape closes %s alone: %s', (_, isOwn, popup) => {
  // The menu inside `#root` is there in all three cases; as the hint still expects false, that
  // menu alone doesn't claim Escape.
  document.body.innerHTML = `<div id="root"><ul role="menu">Pages</ul></div><div>${popup}</div>`;
  expect(areKeysAtRest(new KeyboardEvent('keydown', { key: 'Escape' }))).toBe(isOwn);
});

test('marked text is copied as text', () => {
  const copy = new KeyboardEvent('keydown', { key: 'c', ctrlKey: true });
  document.body.innerHTML = '<p>Text</p>';
  expect(areKeysAtRest(copy)).toBe(false);
  // The same event is asked about twice, so only the selection can change the answer.
  getSelection()!.selectAllChildren(document.body);
  expect(areKeysAtRest(copy)).toBe(true);
});

test('an editor in a dialog hears its keys, the page below it none', () => {
  document.body.innerHTML = '<main></main><div role="dialog" aria-modal="true"><section></section></div>';
  const undo = new KeyboardEvent('keydown', { key: 'z', ctrlKey: true });
  const [page, editor] = ['main', 'section'].map((name) => document.querySelector(name)!);
  // The third argument names the element that asks: one event rests for `main`, outside the
  // dialog, but not for `section` within it.
  expect([page, editor].map((element) => areKeysAtRest(undo, undefined, element))).toEqual([true, false]);
});
