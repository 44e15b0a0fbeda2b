/*
 * Checks where values of the page's storage end up: in session storage, in local storage or only
 * in memory, and which of them the host is told. `fakeHost` puts a recording host around the page,
 * and its request list is compared with what each test stored. The choice to stay logged in and
 * the values in memory belong to the storage module and outlive a test, so the tests that need
 * them set them first.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { adoptToken, setAuthPersistence, storage } from './storage';
import { fakeHost } from './testPage';

beforeEach(() => {
  localStorage.clear();
  sessionStorage.clear();
});

test('the identity follows the choice to stay logged in, and the host hears of it', () => {
  const requests = fakeHost();
  setAuthPersistence(true);
  storage.set('token', 'old');
  storage.set('user', '1');
  expect([localStorage.getItem('user'), sessionStorage.getItem('user')]).toEqual(['1', null]);
  setAuthPersistence(false);
  storage.set('token', 'new');
  storage.set('user', '2');
  expect([localStorage.getItem('user'), sessionStorage.getItem('user')]).toEqual([null, '2']);
  expect([storage.get('token'), JSON.stringify([localStorage, sessionStorage])]).toEqual([
    'new',
    expect.not.stringMatching(/"(?:old|new)"/),
  ]);
  // Of the two settings only `theme_dark` is mirrored, with the text 'true' converted to a
  // boolean. Removing it tells the host nothing; removing the token does.
  storage.set('theme_dark', 'true');
  storage.set('theme_skin', 'red');
  storage.remove('theme_dark');
  storage.remove('token');
  expect(storage.get('token')).toBeNull();
  expect(requests).toEqual([
    ['auth:setToken', 'old', true],
    ['auth:setToken', 'new', false],
    ['settings:set', 'theme_dark', true],
    ['auth:removeToken'],
  ]);
});

// 'fresh' matches neither the stored token nor a `tokenMark`, so all login keys go. The second
// adoption finds the same token and keeps the user; adopting undefined never counts as known and
// drops everything again.
test('a token taken over from the host drops what belonged to another one, and is not sent back', () => {
  const requests = fakeHost();
  localStorage.setItem('token', 'stale');
  localStorage.setItem('user', '{"id":1}');
  adoptToken('fresh', false);
  expect([storage.get('token'), storage.get('user'), localStorage.getItem('token')]).toEqual(['fresh', null, null]);
  storage.setJSON('user', { id: 2 });
  adoptToken('fresh', false);
  expect(storage.getJSON('user')).toEqual({ id: 2 });
  adoptToken(undefined, false);
  expect([storage.get('token'), storage.get('user')]).toEqual([null, null]);
  expect(requests).toEqual([]);
});

test('pages work on although the browser has no room left to store anything', () => {
  const requests = fakeHost();
  setAuthPersistence(false);
  storage.set('token', 'old');
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  // Only local storage is full, which is why the login is made persistent next: its keys then go
  // there too and meet the error.
  const full = vi.spyOn(localStorage, 'setItem').mockImplementation(() => {
    throw new DOMException('The quota has been exceeded', 'QuotaExceededError');
  });
  setAuthPersistence(true);
  storage.set('token', 'new');
  expect(storage.get('token')).toBe('new');
  expect(requests.at(-1)).toEqual(['auth:setToken', 'new', true]);
  storage.setJSON('columns', ['name']);
  expect(storage.getJSON('columns')).toEqual(['name']);
  storage.remove('token');
  expect(storage.get('token')).toBeNull();
  full.mockRestore();
  // A write that succeeds also deletes the copy in memory. Without it, the old `columns` would
  // hide what the cases below put into local storage.
  storage.setJSON('columns', []);
  expect([storage.get('columns'), localStorage.getItem('columns')]).toEqual(['[]', '[]']);
});

// A missing entry and an empty text both read as null; undefined is kept for text that does not
// parse.
test.each([
  [null, null],
  ['', null],
  ['plain', undefined],
  ['[1]', [1]],
])('JSON of %j reads as %j', (text, value) => {
  if (text !== null) localStorage.setItem('columns', text);
  expect(storage.getJSON('columns')).toEqual(value);
});
