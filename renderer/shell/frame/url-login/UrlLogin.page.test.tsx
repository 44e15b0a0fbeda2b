/*
 * Runs the login by address in a browser, against a fake server and behind the gate that surrounds
 * the routes. `open` starts a session and then shows an address that carries a token. The tests
 * answer the question, or expect none, and check which account is left in `auth`.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { auth } from '../../core/auth';
import { fakeServer, showRoutes } from '../../ui/testUi';
import { UrlLoginGate } from './UrlLoginGate';

const MINE = { id: 1, name: '林清', username: 'linqing' };
/** He has given himself the name of his reader. */
const THEIRS = { id: 2, name: '林清', username: 'mallory' };
/**
 * The keys are tokens, so the token in an address picks the account that the server answers with.
 */
const ACCOUNTS: Record<string, object> = { mine: MINE, theirs: THEIRS, nameless: { ...THEIRS, name: '' } };

async function open(token: string, isKnown = true) {
  // Without `isKnown` the session is authenticated but has no user, so the page must fetch its own
  // account before it can compare the two.
  auth.set({ token: 'mine', isAuthenticated: true, user: isKnown ? MINE : undefined });
  let asked = 'mine';
  fakeServer({
    // The page asks first for the account of the address, and then for its own where it doesn't know it.
    'GET /api/kr/account/me/': () => {
      const account = ACCOUNTS[asked === 'mine' ? token : 'mine'];
      asked = 'next';
      return account;
    },
    'GET /api/kr/account/orgs/': () => [],
  });
  const routes = [{ element: <UrlLoginGate />, children: [{ path: '*', element: <p>报表</p> }] }];
  showRoutes(routes, { at: `/reports?id=7&token=${token}`, byHash: true });
}

test.each([true, false])(
  'the login of an address replaces somebody else’s only when he agrees (known: %s)',
  async (known) => {
    await open('theirs', known);
    await page.getByRole('button', { name: '继续使用 林清 (linqing)' }).click();
    await expect.element(page.getByText('报表')).toBeVisible();
    // The old token stays, and the address loses its token but keeps `id=7`.
    expect([auth.get().token, location.hash]).toEqual([
      'mine',
      expect.stringMatching(/^#\/reports\?(?!.*token).*id=7$/),
    ]);
  },
);

// The empty name of `nameless` leaves just the username on the button.
test.each([
  ['theirs', '林清 (mallory)'],
  ['nameless', 'mallory'],
])('who agrees goes on with the other account (%s)', async (token, name) => {
  await open(token);
  await page.getByRole('button', { name: `换成 ${name}` }).click();
  await expect.element(page.getByText('报表')).toBeVisible();
  expect([auth.get().token, auth.get().user?.username]).toEqual([token, 'mallory']);
});

test('a new login of the same account asks nothing', async () => {
  await open('mine');
  await expect.element(page.getByText('报表')).toBeVisible();
});
