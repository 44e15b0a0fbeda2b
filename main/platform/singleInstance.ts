import { createHash } from 'node:crypto';
import { linkSync, mkdirSync, rmSync, statSync } from 'node:fs';
import net from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';

// Longer paths are cut by the system, on some without a word.
const LONGEST_SOCKET_PATH = 100;
const LOCK_CHECK_MS = 20;
const LOCK_LIFE_MS = 5000;

export interface Instance {
  release(): void;
}

/**
 * Makes this process the one client of the user-data folder. When another one is it already, that one is told that it was
 * asked for, and the answer is undefined.
 */
export async function claimFolder(userDataDir: string, onSecondStart: () => void): Promise<Instance | undefined> {
  mkdirSync(userDataDir, { recursive: true, mode: 0o700 });
  const address = socketAddress(userDataDir);
  for (;;) {
    const server = await listen(address, onSecondStart);
    if (server) return { release: () => server.close() };
    if (await wake(address)) return undefined;
    await removeStale(address);
  }
}

function socketAddress(userDataDir: string): string {
  const name = createHash('sha256').update(userDataDir).digest('hex').slice(0, 16);
  if (process.platform === 'win32') return `\\\\.\\pipe\\movara-${name}`;
  const inside = join(userDataDir, 'client.sock');
  return inside.length <= LONGEST_SOCKET_PATH ? inside : join(tmpdir(), `movara-${name}.sock`);
}

function listen(address: string, onConnection: () => void): Promise<net.Server | undefined> {
  return new Promise((resolve, reject) => {
    const server = net.createServer((socket) => {
      socket.on('error', () => {}).end();
      onConnection();
    });
    server.once('error', (error: NodeJS.ErrnoException) => {
      if (error.code === 'EADDRINUSE') resolve(undefined);
      else reject(error);
    });
    server.listen(address, () => resolve(server));
  });
}

function wake(address: string): Promise<boolean> {
  return new Promise((resolve) => {
    const socket = net.connect(address);
    socket.once('connect', () => {
      socket.end();
      resolve(true);
    });
    socket.once('error', () => resolve(false));
  });
}

/**
 * A client that was killed leaves its socket. Of several that start now only one may remove it, or it might remove that of
 * the first to take its place: a second link to the socket says who.
 */
async function removeStale(address: string): Promise<void> {
  const lock = `${address}.stale`;
  try {
    linkSync(address, lock);
  } catch (error) {
    const { code } = error as NodeJS.ErrnoException;
    if (code === 'ENOENT') return; // it is gone
    if (code !== 'EEXIST') throw error;
    if (Date.now() - (statSync(lock, { throwIfNoEntry: false })?.ctimeMs ?? Infinity) > LOCK_LIFE_MS) rmSync(lock);
    return sleep(LOCK_CHECK_MS);
  }
  try {
    if (!(await wake(address))) rmSync(address, { force: true });
  } finally {
    rmSync(lock, { force: true });
  }
}
