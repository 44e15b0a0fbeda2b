import { spawn } from 'node:child_process';

const START_MS = 3000;

/** Opens an address or a file with the program that the system has chosen for it. */
export function openOutside(target: string): Promise<void> {
  const [program, ...args] = opener();
  return new Promise((resolve, reject) => {
    const child = spawn(program, [...args, target], { stdio: 'ignore', detached: true });
    const fail = () => reject(new Error(`The system has no program that opens ${target}`));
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

function opener(): [string, ...string[]] {
  if (process.platform === 'darwin') return ['open'];
  if (process.platform === 'win32') return ['explorer.exe'];
  return ['xdg-open'];
}
