/*
 * Opens a file dialog of the desktop over the session bus and gives the chosen paths, or an empty
 * list when nothing was chosen. Each call has a bus connection of its own: it subscribes to the
 * answer, sends the request, waits and hangs up, also after a failure.
 */
import { randomUUID } from 'node:crypto';
import { fileURLToPath } from 'node:url';
import { APP_NAME } from './appName';
import type { FileDialog } from './dialogs';
import { callBus, connectSessionBus, listenOnBus } from './sessionBus';

const PORTAL = 'org.freedesktop.portal.Desktop';
const PORTAL_PATH = '/org/freedesktop/portal/desktop';
const REQUEST = 'org.freedesktop.portal.Request';

const CHOSEN = 0;

/** Linux: asks the desktop itself, so that the dialog looks like those of all its programs. */
export async function chooseWithPortal(dialog: FileDialog): Promise<string[]> {
  const bus = await connectSessionBus();
  try {
    // Object paths allow only letters, digits and underscores, so the dashes go.
    const token = `movara_${randomUUID().replaceAll('-', '')}`;
    // The answer comes as a signal of an object whose name we choose, so that we can listen before we ask.
    const sender = (bus.name ?? '').slice(1).replaceAll('.', '_');
    // With the bus name ":1.42" this ends in "/request/1_42/" and the token.
    const request = `${PORTAL_PATH}/request/${sender}/${token}`;
    // The executor runs at once, so the subscription is sent before the call below.
    const answer = new Promise<unknown[]>((resolve, reject) => {
      listenOnBus(bus, [request, REQUEST, 'Response'], resolve).catch(reject);
    });
    const save = dialog.kind === 'save';
    await callBus(bus, {
      destination: PORTAL,
      path: PORTAL_PATH,
      interface: 'org.freedesktop.portal.FileChooser',
      member: save ? 'SaveFile' : 'OpenFile',
      signature: 'ssa{sv}',
      body: [
        dialog.parent ? `x11:${dialog.parent.toString(16)}` : '',
        APP_NAME,
        [['handle_token', ['s', token]], ...options(dialog)],
      ],
    });
    const [response, results] = (await answer) as [number, [string, [unknown, [string[]]]][]];
    // Each result is a name with a variant, and a variant is its type followed by a list holding
    // the value.
    const uris = results.find(([name]) => name === 'uris')?.[1][1][0];
    return response === CHOSEN && uris ? uris.map((uri) => fileURLToPath(uri)) : [];
  } finally {
    bus.connection.end();
  }
}

function options({ kind, multiple, filters, folder, name }: FileDialog): unknown[] {
  // A filter "Text" with "*.txt" becomes ['Text', [[0, '*.txt']]].
  const globs = filters.map((filter) => [filter.name, filter.patterns.map((pattern) => [0, pattern])]);
  return [
    ['modal', ['b', true]],
    ['current_folder', ['ay', Buffer.from(`${folder}\0`)]],
    ...(kind === 'save' ? [['current_name', ['s', name]]] : []),
    ...(kind === 'folder' ? [['directory', ['b', true]]] : []),
    ...(multiple ? [['multiple', ['b', true]]] : []),
    ...(globs.length > 0 ? [['filters', ['a(sa(us))', globs]]] : []),
  ];
}
