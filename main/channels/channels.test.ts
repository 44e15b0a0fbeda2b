import { expect, test, vi } from 'vitest';
import { requestChannels } from '../../bridge/channels';
import type { ClientWindow } from '../platform/types';
import { type Host, registerAllIpc } from '.';
import type { WindowCallbacks } from './window';

test('every request of the table has a handler, and others fail at once', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const callbacks = { completeLogin: async () => {} } as unknown as WindowCallbacks;
  const requests = registerAllIpc({ agent: {} } as Host, callbacks);
  const answer = (channel: string) =>
    requests.answer({} as ClientWindow, channel, []).catch((error: Error) => error.message);
  for (const [group, names] of Object.entries(requestChannels)) {
    for (const name of names) expect(String(await answer(`${group}:${name}`))).not.toMatch('No handler');
  }
  expect(await answer('window:selfDestruct')).toBe('No handler for "window:selfDestruct"');
});
