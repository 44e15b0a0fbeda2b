import { createReadStream, existsSync } from 'node:fs';
import { readFile, stat } from 'node:fs/promises';
import type { ServerResponse } from 'node:http';
import { extname, join, normalize, sep } from 'node:path';
import { fileURLToPath } from 'node:url';
import { AUTHOR_PAGE, CONTENT_TYPES, POLICY_FILE } from '../bridge/pagePolicy';

/** The built pages stand beside the built server in dist/; a server run from its source finds them there too. */
const folder = ['../pages', '../dist/pages']
  .map((path) => fileURLToPath(new URL(path, import.meta.url)))
  .reduce((built, fromSource) => (existsSync(built) ? built : fromSource));

/** In the client the host has one; a browser takes the logo. */
const ICON = '/favicon.ico';

/** Mobile, shared and embedded pages open in a plain browser from here, without the desktop bridge. */
export async function servePage(path: string, response: ServerResponse): Promise<void> {
  if (path === AUTHOR_PAGE.path) {
    const { type, policy, content } = AUTHOR_PAGE;
    response.writeHead(200, { 'content-type': type, 'content-security-policy': policy }).end(content);
    return;
  }
  const wanted = normalize(join(folder, path === ICON ? 'static/logo.svg' : decodeURIComponent(path)));
  const inside = wanted === folder || wanted.startsWith(folder + sep);
  const isFile = inside && (await stat(wanted).catch(() => undefined))?.isFile();
  const file = isFile ? wanted : extname(path) ? undefined : join(folder, 'index.html');
  if (!file || !(await stat(file).catch(() => undefined))) {
    response.writeHead(404).end();
    return;
  }
  response.writeHead(200, {
    'content-type': CONTENT_TYPES[extname(file)] ?? 'application/octet-stream',
    'content-security-policy': await readFile(join(folder, POLICY_FILE), 'utf8'),
  });
  createReadStream(file).pipe(response);
}
