/*
 * Checks which of three ways an address takes: a window beside the page, another place for the
 * page itself, or a route behind its "#". Stubs of `window` and `location` note what `openAddress`
 * calls or sets. The module remembers the address it last opened from one test to the next, so
 * consecutive cases that open a window use different addresses.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { openAddress } from './openAddress';

afterEach(() => vi.unstubAllGlobals());

/**
 * Its origin has to equal `PAGE_ORIGIN`: the rows below expect outside pages beside this one even
 * for "_self".
 */
const CLIENT = 'http://app.localhost/index.html#/workspace/analysis';
const WEB = 'https://bi.example.com/index.html#/workspace/analysis';

// An empty object means that nothing opens. On the web "/messages#token=x" loses its login,
// becomes the route "/messages" and opens behind the "#" of index.html.
test.each<[page: string, address: string, target: string | undefined, opened: object]>([
  [CLIENT, 'https://example.com/a?b=1', undefined, { beside: 'https://example.com/a?b=1' }],
  [CLIENT, '/report-preview?id=9001', '_blank', { beside: 'http://app.localhost/report-preview?id=9001' }],
  [CLIENT, '/report-preview?id=9001', '_self', { route: '/report-preview?id=9001' }],
  [CLIENT, '#/report-preview?id=9001', '_self', { route: '/report-preview?id=9001' }],
  [CLIENT, '#/messages?token=x&id=1', '_self', { route: '/messages?id=1' }],
  [WEB, '/messages#token=x', undefined, { beside: 'https://bi.example.com/index.html#/messages' }],
  [CLIENT, 'https://example.com/?token=x', '_self', { beside: 'https://example.com/?token=x' }],
  [CLIENT, 'https://example.com/', '_self', { beside: 'https://example.com/' }],
  [WEB, '/report-preview?id=9001', undefined, { beside: 'https://bi.example.com/index.html#/report-preview?id=9001' }],
  [WEB, 'https://example.com/', '_self', { place: 'https://example.com/' }],
  [CLIENT, 'javascript:alert(1)', '_blank', {}],
  [CLIENT, ' JavaScript:alert(1)', '_self', {}],
  [CLIENT, 'data:text/html,<script>alert(1)</script>', undefined, {}],
  [CLIENT, 'file:///etc/passwd', undefined, {}],
  [CLIENT, '', undefined, {}],
])('on %s the address "%s" in "%s" opens %j', (page, address, target, expected) => {
  const opened: Record<string, string> = {};
  const { href, origin } = new URL(page);
  vi.stubGlobal('window', { open: (to: string) => Object.assign(opened, { beside: to }) });
  vi.stubGlobal('location', {
    href,
    origin,
    assign: (to: string) => Object.assign(opened, { place: to }),
    // A route is assigned, not called, so it takes a setter to note it.
    set hash(to: string) {
      opened.route = to;
    },
  });
  openAddress(address, target);
  expect(opened).toEqual(expected);
});

test('a double click opens one window, and a later click another one', () => {
  const open = vi.fn();
  const click = (timeStamp: number) => {
    vi.stubGlobal('window', { open, event: { timeStamp } });
    openAddress('/chart-designer?id=9001');
  };
  vi.stubGlobal('location', new URL(CLIENT));
  // The second click comes 200 ms after the first, under the limit of 500 ms, and opens nothing;
  // the third comes 1,800 ms later.
  for (const time of [10_000, 10_200, 12_000]) click(time);
  expect(open).toHaveBeenCalledTimes(2);
});

test('a page for phones opens in a window of their size', () => {
  const open = vi.fn();
  vi.stubGlobal('window', { open });
  vi.stubGlobal('location', new URL(CLIENT));
  openAddress('/pcAppShow?id=9001&mode=app', '_blank', { width: 400, height: 860 });
  expect(open.mock.calls[0]![2]).toBe('noopener,width=400,height=860');
});
