import { spawn } from 'node:child_process';
import { dirname } from 'node:path';
import { pathToFileURL } from 'node:url';
import { callBus, connectSessionBus } from './sessionBus';

const START_MS = 3000;

/** Opens an address or a file with the program that the system has chosen for it. */
export function openOutside(target: string): Promise<void> {
  const [program, ...args] = opener();
  return start(program, [...args, target], `The system has no program that opens ${target}`);
}

/** Opens the folder of a file, and marks the file in it where the system's file manager can do that. */
export async function showInFolder(file: string): Promise<void> {
  const failure = `The system has no program that shows ${file}`;
  if (process.platform === 'darwin') return start('open', ['-R', file], failure);
  if (process.platform === 'win32') return start('explorer.exe', [`/select,"${file}"`], failure);
  await askFileManager(file).catch(() => openOutside(dirname(file)));
}

function start(program: string, args: string[], failure: string): Promise<void> {
  return new Promise((resolve, reject) => {
    // The file manager of Windows reads its arguments in a way of its own, which usual quotes would spoil.
    const windowsVerbatimArguments = args[0]?.startsWith('/select,');
    const child = spawn(program, args, { stdio: 'ignore', detached: true, windowsVerbatimArguments });
    const fail = () => reject(new Error(failure));
    // On a bare desktop the call lasts as long as the program that it has started.
    const timer = setTimeout(resolve, START_MS).unref();
    child.once('error', fail);
    child.once('exit', (code) => {
      clearTimeout(timer);
      // Windows answers with 1 when all went well.
      if (code === 0 || process.platform === 'win32') resolve();
      else fail();
    });
    child.unref();
  });
}

async function askFileManager(file: string): Promise<void> {
  const bus = await connectSessionBus();
  try {
    await callBus(bus, {
      destination: 'org.freedesktop.FileManager1',
      path: '/org/freedesktop/FileManager1',
      interface: 'org.freedesktop.FileManager1',
      member: 'ShowItems',
      signature: 'ass',
      body: [[pathToFileURL(file).href], ''],
    });
  } finally {
    bus.connection.end();
  }
}

function opener(): [string, ...string[]] {
  if (process.platform === 'darwin') return ['open'];
  if (process.platform === 'win32') return ['explorer.exe'];
  return ['xdg-open'];
}
