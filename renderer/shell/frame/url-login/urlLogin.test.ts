/*
 * Checks the plain functions behind the login by address: which paths may be opened afterwards,
 * how a saved path is used up, what request an address amounts to and what remains of the address.
 * No page is rendered; the functions get their places as plain objects, or read the session
 * storage and the stubbed globals.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import '../../core/testPage';
import { consumePostLoginPath, sanitizePostLoginPath, savePostLoginPath } from './postLoginPath';
import { clearUrlLoginParameters, hasUrlLoginParameters, parseUrlLoginRequest } from './urlLoginRequest';

// A path saved by one test would otherwise be opened in the next.
beforeEach(() => sessionStorage.clear());

// The result is the resolved route, so `/a/../b` becomes `/b`. A backslash is refused because URL
// parsers read it as a slash, which would turn the fourth path into another host.
test.each([
  ['/a/../b?x=1#y', '/b?x=1#y'],
  ['  /report/7 ', '/report/7'],
  ['//evil.example', undefined],
  ['/\\evil.example', undefined],
  ['/x/..//evil.example', undefined],
  ['https://evil.example/', undefined],
  ['javascript:alert(1)', undefined],
  ['report', undefined],
  [7, undefined],
])('after a login, %j opens %j', (path, opened) => {
  expect(sanitizePostLoginPath(path)).toBe(opened);
});

// The first call takes `/reports` out of the storage, the second finds nothing and uses its
// fallback, and the third has its fallback `//x` refused and ends at `/`.
test('a saved page is opened once', () => {
  savePostLoginPath('/reports');
  expect([consumePostLoginPath('/home'), consumePostLoginPath('/home'), consumePostLoginPath('//x')]).toEqual([
    '/reports',
    '/home',
    '/',
  ]);
  // Saving checks nothing; the path is judged when it is taken out.
  savePostLoginPath('//evil.example');
  expect(consumePostLoginPath('/home')).toBe('/home');
});

const page = '/dashboard';
// Tokens, usernames and organisation ids are trimmed, but a password keeps its spaces, and a
// single space counts as one. In the fourth row `hide_header=1` belongs to the address itself and
// is carried over into the redirect.
test.each([
  ['?token=abc&x=1', '', { mode: 'token', token: 'abc', redirect: '/dashboard?x=1' }],
  ['?token= abc ', '#view=2', { mode: 'token', token: 'abc', redirect: '/dashboard#view=2' }],
  ['', '#token=abc&view=2', { mode: 'token', token: 'abc', redirect: '/dashboard#view=2' }],
  ['?token=a&redirect=/r?x=1&hide_header=1', '', { mode: 'token', token: 'a', redirect: '/r?x=1&hide_header=1' }],
  ['?token=a&redirect=https://evil.example', '', { mode: 'token', token: 'a', redirect: '/dashboard' }],
  [
    '?username= lin &password= pw &org_id= 2 ',
    '',
    { mode: 'password', username: 'lin', password: ' pw ', orgId: '2', redirect: '/dashboard' },
  ],
  [
    '?username=lin&password= &org_id= ',
    '',
    { mode: 'password', username: 'lin', password: ' ', redirect: '/dashboard' },
  ],
])('%s%s logs in', (search, hash, request) => {
  expect(parseUrlLoginRequest({ pathname: page, search, hash })).toEqual(request);
});

// Query and fragment are read together, so a token in one clashes with a username in the other.
// `org_id` alone already counts as a login by password, and then lacks both name and password.
test.each([
  ['?token=a', '#username=lin', 'tokenhemimachongtu'],
  ['?token=%20', '', 'tokenweikong'],
  ['?org_id=2', '', 'yonghuminghemimaweikong'],
  ['?username=%20&password=x', '', 'yonghuminghemimaweikong'],
  ['?redirect=/x', '', 'queshaodenglucanshu'],
])('%s%s is refused', (search, hash, text) => {
  expect(() => parseUrlLoginRequest({ pathname: page, search, hash })).toThrow(text);
});

// Presence counts, not content: the empty `#token=` is still a login, which parsing then refuses.
test('"redirect" alone is no login', () => {
  expect([hasUrlLoginParameters({ search: '?redirect=/x' }), hasUrlLoginParameters({ hash: '#token=' })]).toEqual([
    false,
    true,
  ]);
});

// One parameter sits in each of the three places: the query, the query of the hash route and the
// fragment within that route.
test('no login parameter stays in the address', () => {
  const history = { state: null, replaceState: vi.fn() };
  vi.stubGlobal('history', history);
  vi.stubGlobal('location', { href: 'http://app.localhost/?token=a&y=2#/page?password=b&x=1#org_id=3&view=2' });
  clearUrlLoginParameters();
  expect(String(history.replaceState.mock.calls[0]?.[2])).toBe('http://app.localhost/?y=2#/page?x=1#view=2');
});
