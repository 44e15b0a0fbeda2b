/** The entry of the host. The browser takes the longest to start: it comes first, and all else loads meanwhile. */
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { readCommandLine } from './host/commandLine';
import { maskValues } from './host/maskValues';
import { SilentClient, startPlatform } from './platform';

export const installation = join(import.meta.dirname, '..', '..');
export const isCheckout = existsSync(join(installation, 'main', 'index.ts'));
export const logo = join(installation, 'dist', 'pages', 'static', 'logo.svg');
const pageServer = process.env.MOVARA_PAGES;

for (const output of [process.stdout, process.stderr]) output.on('error', () => {}); // nobody reads the log any more
if (pageServer) console.log(`[Main] Loading dev URL: ${pageServer}`);

export const flags = readCommandLine(process.argv.slice(2));
export const starting = startPlatform({
  userDataDir: flags.userDataDir,
  browserPath: flags.browserPath,
  pages: pageServer ? { address: pageServer } : { directory: join(installation, 'dist', 'pages') },
  icon: logo,
  headless: flags.headless,
  remoteDebuggingPort: flags.remoteDebuggingPort,
  log: (line) => console.log(maskValues(line)),
}).catch(async (error: Error) => {
  console.error(error.message);
  if (error instanceof SilentClient && !flags.headless) await tellOfSilentClient(error).catch(() => {});
  process.exit(1);
});

void import('./index');

/** Who started the client from the desktop sees no console. */
async function tellOfSilentClient({ processId }: SilentClient): Promise<void> {
  const [{ systemLanguage, translate }, { showMessage }] = await Promise.all([
    import('./host/texts'),
    import('./platform/commandDialogs'),
  ]);
  await showMessage(translate(`正在运行的客户端没有响应，请结束它的进程后再启动: ${processId}`, systemLanguage()));
}
