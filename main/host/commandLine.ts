import { homedir } from 'node:os';
import { join, resolve } from 'node:path';
import { parseArgs } from 'node:util';
import { normaliseServerUrl } from './ServerManager';

export interface CommandLine {
  /** The program file of a Chromium, Chrome or Edge. */
  browserPath: string;
  headless: boolean;
  userDataDir: string;
  /** The user-data folder was named, so nothing may be kept outside it. */
  ownUserDataDir: boolean;
  /** The address of a server, as the list keeps it. */
  server: string | undefined;
  remoteDebuggingPort: number | undefined;
}

/** The flags and the browser that the client starts with. Ends the process when they make no sense. */
export function readCommandLine(args: string[]): CommandLine {
  try {
    return parseFlags(args);
  } catch (error) {
    console.error((error as Error).message);
    process.exit(1);
  }
}

function parseFlags(args: string[]): CommandLine {
  const { values } = parseArgs({
    args,
    options: {
      headless: { type: 'boolean', default: false },
      'user-data-dir': { type: 'string' },
      server: { type: 'string' },
      'remote-debugging-port': { type: 'string' },
    },
  });
  const browserPath = process.env.CHROMIUM;
  if (!browserPath) throw new Error('The setting CHROMIUM must name a Chromium, Chrome or Edge; npm start finds one');
  const folder = values['user-data-dir'];
  const port = values['remote-debugging-port'];
  if (port !== undefined && !/^\d{1,5}$/.test(port)) throw new Error(`--remote-debugging-port takes a number: ${port}`);
  return {
    browserPath,
    headless: values.headless,
    userDataDir: folder ? resolve(folder) : join(settingsFolder(), 'movara'),
    ownUserDataDir: Boolean(folder),
    server: values.server && normaliseServerUrl(values.server),
    remoteDebuggingPort: port === undefined ? undefined : Number(port),
  };
}

/** Where this system keeps the settings of applications. */
function settingsFolder(): string {
  if (process.platform === 'win32') return process.env.APPDATA ?? join(homedir(), 'AppData', 'Roaming');
  if (process.platform === 'darwin') return join(homedir(), 'Library', 'Application Support');
  return process.env.XDG_CONFIG_HOME || join(homedir(), '.config');
}
