import { notFound, sendUpload } from '../http';
import type { SampleServer } from '../server';

export interface SystemControl {
  /** The newest client that the server knows; absent while it has no version service. */
  clientVersion?: { version: string; download_url: string; release_notes: string };
  /** Uploaded files by their "/media/…" path. */
  media: Map<string, { type: string; content: string | Buffer }>;
}

export function systemRoutes(server: SampleServer): SystemControl {
  const system: SystemControl = { media: new Map() };
  server.get('/api/yqt/system/ping/', () => ({ status: 'ok' }), { open: true });
  server.get('/api/yqt/system/client-version/', () => system.clientVersion ?? notFound(), { open: true });
  const media = (path: string) => {
    const file = system.media.get(path);
    return file ? sendUpload(file) : notFound();
  };
  server.get('/media/:name', ({ path }) => media(path), { open: true });
  server.get('/media/:folder/:name', ({ path }) => media(path), { open: true });
  return system;
}
