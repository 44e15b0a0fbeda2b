/*
 * Checks in a real browser where the focus goes once its element is removed, disabled or made
 * inert, and when it must stay lost. Each test starts from the same small page, loses the focus by
 * key, mouse or script, and then looks at the active element.
 */
import { beforeEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { ownHtml } from '../../kernel/html/markup';
import { h } from '../../widgets/base/h';
import { keepFocus } from './keepFocus';

// Called once, as its listeners sit on the window and outlive the page content that is replaced
// for each test.
keepFocus();

const PAGE = ownHtml`<main>
  <h1>用户</h1><p id="fields"><input id="name"></p>
  <p id="tools"><button id="save">保存</button><button id="add">新建</button></p>
  <ul><li id="a"><button id="deleteA">删除</button></li><li id="b"><button>删除</button></li></ul>
</main>`;
const byId = (id: string) => document.getElementById(id) as HTMLButtonElement;

beforeEach(() => {
  // The first test leaves the address at another page, and places are only looked for on the page
  // where they were noted.
  history.replaceState(null, '', '#/users');
  document.body.replaceChildren(h('div').html(PAGE).el);
  return () => document.body.replaceChildren();
});

/** Reaches the element and presses Enter, as somebody without a mouse does. */
async function press(id: string, answer: () => void) {
  byId(id).focus();
  byId(id).addEventListener('click', answer, { once: true });
  await userEvent.keyboard('{Enter}');
}
/**
 * Polls, because the focus moves a frame and a timeout after it was lost. The tag name serves for
 * elements without an id.
 */
const focused = () => expect.poll(() => document.activeElement!.id || document.activeElement!.tagName);

test('whoever deletes a row stands at the next one, and whoever leaves a page at the heading of the new one', async () => {
  await press('deleteA', () => byId('a').remove());
  // The deleted row stood at place 0 of the list, where the next row stands now. The row gets the
  // focus, not its button.
  await focused().toBe('b');
  expect(getComputedStyle(byId('b')).outlineStyle).toBe('auto');
  await press('add', () => {
    location.hash = '#/new';
    document.querySelector('main')!.replaceChildren('…');
  });
  // The new page has no heading yet, so the focus stays on the body until one is added.
  await focused().toBe('BODY');
  document.querySelector('main')!.replaceChildren(h('h1').attr('id', 'new').el);
  await focused().toBe('new');
});

test('a dialog leads back to its button, and a button that waits for the server gets the focus back', async () => {
  await press('add', () => {
    document.body.append(h('div').attr('id', 'dialog').child(h('button').attr('id', 'ok')).el);
  });
  await press('ok', () => byId('dialog').remove());
  // The dialog hung directly on the body, which offers no neighbour, so the stop before it is
  // taken.
  await focused().toBe('add');
  await press('save', () => {
    byId('save').disabled = true;
    // With a negative tabIndex, only being disabled keeps the button from being taken as the plain
    // element at its own place.
    byId('save').tabIndex = -1;
  });
  await focused().toBe('tools');
  expect(getComputedStyle(byId('tools')).outlineStyle).toBe('none');
  byId('save').tabIndex = 0;
  byId('save').disabled = false;
  await focused().toBe('save');
});

test('a field that rests while it is saved has the focus again afterwards', async () => {
  await press('name', () => {});
  byId('fields').inert = true;
  // An inert paragraph is neither searched nor focused itself, which leaves the element around it.
  await focused().toBe('MAIN');
  byId('fields').inert = false;
  await focused().toBe('name');
});

test.each([
  ['a field lets go of it on purpose', 'name', 'a', () => byId('name').blur()],
  ['the Tab key leads out of the page', 'save', '{Tab}', () => byId('save').blur()],
  [
    'a mouse has taken its element away',
    'name',
    '',
    () => userEvent.click(byId('deleteA')).then(() => byId('a').remove()),
  ],
])('nobody gets the focus when %s', async (_, id, keys, lose) => {
  // Keeps the browser from moving the focus itself, so that only the blur below takes it away.
  byId(id).addEventListener('keydown', (event) => event.key === 'Tab' && event.preventDefault());
  byId(id).focus();
  if (keys) await userEvent.keyboard(keys);
  await lose();
  // The body is active from the start, so polling would succeed too early; this waits until a
  // wrong move would have happened.
  await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve, 50)));
  expect(document.activeElement).toBe(document.body);
});
