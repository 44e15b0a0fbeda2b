import { expect, test, vi } from 'vitest';
import { requestChannels } from '../../bridge/channels';
import { translate } from '../host/texts';
import type { ClientWindow } from '../platform/types';
import { type Host, registerAllIpc } from '.';
import { RequestTable } from './RequestTable';
import type { WindowCallbacks } from './window';

test('every request of the table has a handler, and others fail at once', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const callbacks = { completeLogin: async () => {} } as unknown as WindowCallbacks;
  const requests = registerAllIpc({ agent: {}, say: String } as unknown as Host, callbacks);
  const answer = (channel: string) =>
    requests.answer({} as ClientWindow, channel, []).catch((error: Error) => error.message);
  for (const [group, names] of Object.entries(requestChannels)) {
    for (const name of names) expect(String(await answer(`${group}:${name}`))).not.toMatch('No handler');
  }
  expect(await answer('window:selfDestruct')).toBe('No handler for "window:selfDestruct"');
});

test('a page reads failures in its own language', async () => {
  const requests = new RequestTable((text) => translate(text, 'en-GB'));
  requests.handle('localSpace:listTree', () => Promise.reject(new Error('会话工作区不存在或不可访问: /a: b')));
  requests.handle('agent:readLocalArtifact', () => ({ ok: false, error: '本地文件已不存在' }) as const);
  requests.handle('file:writeFile', () => Promise.reject(new Error('ENOSPC: no space left on device, write')));
  const window = {} as ClientWindow;
  await expect(requests.answer(window, 'file:writeFile', ['/a', ''])).rejects.toThrow(/^The disk is full/);
  await expect(requests.answer(window, 'localSpace:listTree', [])).rejects.toThrow(
    /^The working folder.*reach: \/a: b$/,
  );
  expect(await requests.answer(window, 'agent:readLocalArtifact', [])).toEqual({
    ok: false,
    error: 'This local file is gone',
  });
});
