import { homedir } from 'node:os';
import { join, resolve } from 'node:path';
import { parseArgs } from 'node:util';

export interface CommandLine {
  headless: boolean;
  userDataDir: string;
  /** The user-data folder was named, so nothing may be kept outside it. */
  ownUserDataDir: boolean;
  server: string | undefined;
  remoteDebuggingPort: number | undefined;
}

export function readCommandLine(args: string[]): CommandLine {
  const { values } = parseArgs({
    args,
    options: {
      headless: { type: 'boolean', default: false },
      'user-data-dir': { type: 'string' },
      server: { type: 'string' },
      'remote-debugging-port': { type: 'string' },
    },
  });
  const folder = values['user-data-dir'];
  const port = values['remote-debugging-port'];
  if (port !== undefined && !/^\d{1,5}$/.test(port)) throw new Error(`--remote-debugging-port takes a number: ${port}`);
  return {
    headless: values.headless,
    userDataDir: folder ? resolve(folder) : join(settingsFolder(), 'movara'),
    ownUserDataDir: Boolean(folder),
    server: values.server,
    remoteDebuggingPort: port === undefined ? undefined : Number(port),
  };
}

/** Where this system keeps the settings of applications. */
function settingsFolder(): string {
  if (process.platform === 'win32') return process.env.APPDATA ?? join(homedir(), 'AppData', 'Roaming');
  if (process.platform === 'darwin') return join(homedir(), 'Library', 'Application Support');
  return process.env.XDG_CONFIG_HOME || join(homedir(), '.config');
}
