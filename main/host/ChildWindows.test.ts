/*
 * Checks what becomes of a page's request for a new window: a popup left to the browser, a window
 * of the client, an address handed to another program, or nothing. A fake platform records what
 * was opened, so the outcome can be read right after decideOpen. A second platform, whose windows
 * stay open, shows when an existing window is used again. The last test covers the masking of
 * addresses in the log.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { ServerEntry } from '../../bridge/records';
import type { ClientWindow } from '../platform/types';
import { ChildWindows } from './ChildWindows';
import { maskValues } from './maskValues';

/**
 * The first server is the active one. Its path shows that files without a server in their address
 * are looked up below "/base", while "/server/b/" leads to the second.
 */
const servers = [
  { id: 'a', url: 'https://bi.example.com/base' },
  { id: 'b', url: 'http://other.example.com' },
] as ServerEntry[];

/**
 * Requests come from a page of the client or from one of another site, which may not open the
 * client's routes.
 */
const PAGE = 'http://app.localhost/index.html#/reports';
const POPUP = 'https://login.example.com/oauth';

/**
 * Replaced before each test. The fake platform looks the variable up at each call, so the one
 * shared instance always writes to the current list.
 */
let happened: string[];

beforeEach(() => {
  happened = [];
  vi.spyOn(console, 'log').mockImplementation(() => {});
});

const windows = new ChildWindows(
  {
    openExternal: async (address) => void happened.push(`outside ${address}`),
    createWindow: ({ width, height, frame }) =>
      ({
        on: () => () => {},
        load: async (address: string) => void happened.push(`${width}x${height} ${frame ? 'framed ' : ''}${address}`),
        // A window that counts as destroyed is neither shown nor used again, so each row starts
        // without windows from the rows before.
        isDestroyed: () => true,
      }) as unknown as ClientWindow,
  },
  { getActive: () => servers[0], getList: () => servers },
);

// Each row gives the opener's address, the requested address, the window features and the outcome.
// Sizes missing from the features fall back to 1200x800, so "popup,width=900" gives 900x800. Login
// values disappear from routes even when the name is partly encoded, as in "%74oken". A "blob:"
// page and a subdomain do not count as the client's own pages when they are the opener.
test.each([
  [PAGE, 'http://app.localhost/table-designer?id=1', '', '1200x800 /index.html#/table-designer?id=1'],
  [PAGE, 'http://app.localhost/config/2', 'popup,width=900', '900x800 /index.html#/config/2'],
  [PAGE, 'http://app.localhost/index.html#/messages?token=x&a=1', '', '1200x800 /index.html#/messages?a=1'],
  [PAGE, 'https://bi.example.com/bi/3?%74oken=x#username=y&password=z', '', '1200x800 /index.html#/bi/3'],
  [PAGE, 'https://bi.example.com/bi/3', 'width=500,height=600', 'popup'],
  [PAGE, 'https://bi.example.com/bi/3', '', '1200x800 /index.html#/bi/3'],
  [PAGE, 'blob:http://app.localhost/4', '', '1200x800 framed blob:http://app.localhost/4'],
  [PAGE, `${POPUP}?state=5`, 'popup', 'popup'],
  [PAGE, `${POPUP}?state=5`, '', `outside ${POPUP}?state=5`],
  [PAGE, 'http://app.localhost/media/a.pdf?v=1', '', 'outside https://bi.example.com/base/media/a.pdf?v=1'],
  [PAGE, 'http://app.localhost/server/b/files/6', '', 'outside http://other.example.com/files/6'],
  [PAGE, 'http://app.localhost/server/gone/files/6', '', 'nothing'],
  [PAGE, 'mailto:someone@example.com', '', 'nothing'],
  [PAGE, 'file:///C:/Windows/notepad.exe', '', 'nothing'],
  [PAGE, 'about:blank', '', 'nothing'],
  [POPUP, 'https://login.example.com/help', '', 'outside https://login.example.com/help'],
  [POPUP, 'http://app.localhost/table-designer?id=1', '', 'nothing'],
  ['blob:http://app.localhost/4', 'http://app.localhost/table-designer?id=1', '', 'nothing'],
  ['http://document-4.app.localhost/', 'http://app.localhost/table-designer?id=1', '', 'nothing'],
])('from %s the address %s with "%s" opens: %s', async (from, address, features, outcome) => {
  const opener = { getAddress: () => from } as ClientWindow;
  const answer = windows.decideOpen({ opener, address, features });
  // A popup reaches no platform call, so the answer itself is compared. In the other cases the
  // answer is "deny" and the recorded calls tell what happened.
  expect(answer === 'popup' ? [answer] : happened).toEqual(outcome === 'nothing' ? [] : [outcome]);
});

test('a record has one preview and one designer; forms to fill in, and reports with values, have as many windows as their readers open', () => {
  const made: { address: string; shown: number }[] = [];
  const platform = {
    openExternal: async () => {},
    createWindow: () => {
      const window = { address: '', shown: 0 };
      made.push(window);
      return {
        on: () => () => {},
        load: async (address: string) => {
          window.address = address;
        },
        // Follows the address that was loaded last, because a window is used again just while it
        // still shows its route.
        getAddress: () => `http://app.localhost${window.address}`,
        isDestroyed: () => false,
        show: async () => void window.shown++,
        run: async () => {},
      } as unknown as ClientWindow;
    },
  };
  const children = new ChildWindows(platform, { getActive: () => servers[0], getList: () => servers });
  const opener = { getAddress: () => PAGE } as ClientWindow;
  const open = (route: string) =>
    children.decideOpen({ opener, address: `http://app.localhost/index.html#${route}`, features: '' });
  const shared = ['/table-designer?id=1', '/table-designer?id=2', '/report-preview?id=1'];
  // The first is no shared route. The second would be one without "region", the value it brings
  // along.
  const own = ['/form-preview?id=1', '/report-preview?id=1&region=east'];
  for (const route of [...shared, ...own]) {
    open(route);
    open(route);
  }
  // Three shared routes give one window each and two others give two each: seven windows for ten
  // requests.
  expect(made.map(({ address }) => address.split('#')[1])).toEqual([...shared, ...own.flatMap((one) => [one, one])]);
  // The page has moved on by itself, so its route needs an eighth window.
  made[0]!.address = '/index.html#/elsewhere';
  open('/table-designer?id=1');
  expect(made).toHaveLength(8);
});

// Values after "=" are masked in the query and in the fragment, while names, paths and the words
// around an address stay readable.
test.each([
  ['a/b?token=secret&x=1#/login?password=p%20q', 'a/b?token=***&x=***#/login?password=***'],
  [
    'GET http://h/p?state=abc (404), see "http://h/#access_token=abc"',
    'GET http://h/p?state=*** (404), see "http://h/#access_token=***"',
  ],
  ['/reports#/view', '/reports#/view'],
])('the log shows %s without values', (text, masked) => expect(maskValues(text)).toBe(masked));
