import { createHash } from 'node:crypto';
import { linkSync, mkdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import net from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';

// Longer paths are cut by the system, on some without a word. A process number is added to it.
const LONGEST_SOCKET_PATH = 90;
const LOCK_CHECK_MS = 20;
const LOCK_LIFE_MS = 5000;
const ANSWER_PATIENCE_MS = 8000;
const ENDING = 'ending';

export interface Instance {
  /** From now on a second start waits until the folder is free, and gets it. */
  leave(): void;
  release(): void;
}

/** The client that has the folder runs and says nothing. */
export class SilentClient extends Error {
  constructor(readonly processId: string) {
    super(`The client that is running does not answer. End its process, then start again: ${processId}`);
  }
}

/**
 * Makes this process the one client of the user-data folder. When another one is it already, that one is told that it was
 * asked for, and the answer is undefined. Fails with `SilentClient` when it does not answer in time.
 */
export async function claimFolder(
  userDataDir: string,
  onSecondStart: () => void,
  patienceMs = ANSWER_PATIENCE_MS,
): Promise<Instance | undefined> {
  mkdirSync(userDataDir, { recursive: true, mode: 0o700 });
  const address = socketAddress(userDataDir);
  const processFile = join(userDataDir, 'client.pid');
  for (;;) {
    const instance = await listen(address, onSecondStart);
    if (instance) {
      writeFileSync(processFile, String(process.pid));
      return instance;
    }
    const answer = await wake(address, patienceMs);
    if (answer === 'silent') throw new SilentClient(readProcessId(processFile));
    if (answer === 'awake') return undefined;
    await removeStale(address);
  }
}

function readProcessId(file: string): string {
  try {
    return readFileSync(file, 'utf8');
  } catch {
    return '?'; // earlier clients did not leave it
  }
}

function socketAddress(userDataDir: string): string {
  const name = createHash('sha256').update(userDataDir).digest('hex').slice(0, 16);
  if (process.platform === 'win32') return `\\\\.\\pipe\\movara-${name}`;
  const inside = join(userDataDir, 'client.sock');
  return inside.length <= LONGEST_SOCKET_PATH ? inside : join(tmpdir(), `movara-${name}.sock`);
}

/**
 * Listens at the address, unless another process does. The socket gets its name when it already listens: one that were
 * named first would for a moment look like that of a killed client.
 */
async function listen(address: string, onSecondStart: () => void): Promise<Instance | undefined> {
  let leaving = false;
  const waiting: net.Socket[] = [];
  const server = net.createServer((socket) => {
    socket.on('error', () => {});
    if (leaving) {
      socket.write(ENDING);
      waiting.push(socket);
      return;
    }
    socket.end('came forward');
    onSecondStart();
  });
  const isFile = process.platform !== 'win32';
  const own = isFile ? `${address}.${process.pid}` : address;
  try {
    if (isFile) rmSync(own, { force: true });
    await new Promise<void>((resolve, reject) => server.once('error', reject).listen(own, resolve));
    if (isFile) linkSync(own, address);
    const leave = () => {
      leaving = true;
    };
    const release = () => {
      if (isFile) rmSync(address, { force: true });
      server.close();
      for (const socket of waiting) socket.destroy();
    };
    return { leave, release };
  } catch (error) {
    server.close();
    const { code } = error as NodeJS.ErrnoException;
    if (code === 'EADDRINUSE' || code === 'EEXIST') return undefined;
    throw error;
  } finally {
    if (isFile) rmSync(own, { force: true });
  }
}

/** Whether a client has come forward. One that is just ending leaves the question open until it has ended. */
function wake(address: string, patienceMs = ANSWER_PATIENCE_MS): Promise<'awake' | 'gone' | 'silent'> {
  return new Promise((resolve) => {
    const socket = net.connect(address);
    const settle = (answer: 'awake' | 'gone' | 'silent') => {
      clearTimeout(patience);
      resolve(answer);
      socket.destroy();
    };
    const patience = setTimeout(() => settle('silent'), patienceMs);
    socket.on('error', () => {}); // nobody listens
    socket.on('data', (answer) => {
      if (String(answer) === ENDING) clearTimeout(patience);
      else settle('awake');
    });
    socket.once('close', () => settle('gone'));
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
    if ((await wake(address)) === 'gone') rmSync(address, { force: true });
  } finally {
    rmSync(lock, { force: true });
  }
}
