/** The entry of the host. The browser takes the longest to start: it comes first, and all else loads meanwhile. */
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { readCommandLine } from './host/commandLine';
import { maskValues } from './host/maskValues';
import { startPlatform } from './platform';

export const installation = join(import.meta.dirname, '..', '..');
export const isCheckout = existsSync(join(installation, 'main', 'index.ts'));
export const logo = join(installation, 'dist', 'pages', 'static', 'logo.svg');
const pageServer = process.env.MOVARA_PAGES;

for (const output of [process.stdout, process.stderr]) output.on('error', () => {}); // nobody reads the log any more

export const flags = readCommandLine(process.argv.slice(2));
export const starting = startPlatform({
  userDataDir: flags.userDataDir,
  browserPath: flags.browserPath,
  pages: pageServer ? { address: pageServer } : { directory: join(installation, 'dist', 'pages') },
  icon: logo,
  headless: flags.headless,
  remoteDebuggingPort: flags.remoteDebuggingPort,
  log: (line) => console.log(maskValues(line)),
}).catch((error: Error) => {
  console.error(error.message);
  process.exit(1);
});

void import('./index');
