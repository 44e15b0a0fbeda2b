/*
 * Checks how addresses are translated for the page's server: a table goes through both directions,
 * and two stream addresses are compared. The server entry is module state that outlives a test, so
 * each test sets its own before it asks for an address.
 */
import { expect, test } from 'vitest';
import { originalAddress, serverAddress, setPageServer, streamAddress } from './serverAddress';

const proxy = 'http://app.localhost/server/s%201';

test('addresses of the server become loadable, and go back to the server’s own', () => {
  setPageServer({ id: 's 1', url: 'https://bi.example.com/platform' });
  // Addresses outside the server's folder stay as they are: `/other` shares the host but not
  // `/platform`, and the longer host name merely begins with the same text.
  const table: [given: string, loadable: string, outside: string][] = [
    ['/media/a.png?x=1', `${proxy}/media/a.png?x=1`, 'https://bi.example.com/platform/media/a.png?x=1'],
    ['media/a.png', `${proxy}/media/a.png`, 'https://bi.example.com/platform/media/a.png'],
    ['https://bi.example.com/platform/x', `${proxy}/x`, 'https://bi.example.com/platform/x'],
    [`${proxy}/x#y`, `${proxy}/x#y`, 'https://bi.example.com/platform/x#y'],
    ['https://bi.example.com/other', 'https://bi.example.com/other', 'https://bi.example.com/other'],
    [
      'https://bi.example.com.evil.example/',
      'https://bi.example.com.evil.example/',
      'https://bi.example.com.evil.example/',
    ],
    ['data:image/png;base64,AA', 'data:image/png;base64,AA', 'data:image/png;base64,AA'],
    ['//cdn.example/a.js', '//cdn.example/a.js', '//cdn.example/a.js'],
    ['', '', ''],
  ];
  for (const [given, loadable, outside] of table) {
    // The given address stands on both sides, so that a failing row shows which one it was.
    expect([given, serverAddress(given), originalAddress(given)]).toEqual([given, loadable, outside]);
  }
});

test('each stream gets a host name of its own', () => {
  setPageServer({ id: 's1', url: 'http://10.0.0.5' });
  const [one, two] = [streamAddress('/api/agents/chat/stream/'), streamAddress('/api/agents/chat/stream/')];
  expect(one).toMatch(/^http:\/\/s\d+\.app\.localhost\/server\/s1\/api\/agents\/chat\/stream\/$/);
  expect(one).not.toBe(two);
});
