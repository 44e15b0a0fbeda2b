import { userLanguages } from '../main/platform/languages.mjs';
import { buildWhatChanged } from './lib/build.mjs';
import { hasDisplay, startClient, startSampleServer, temporaryUserData } from './lib/client.mjs';
import { stop } from './lib/console.mjs';
import { setUp } from './lib/setup.mjs';

// npm run demo: the client on a small platform server with sample data. It takes the flags of npm start, and two of its own.
const language = takeFlag('--language') ?? systemLanguage();
if (language !== 'zh' && language !== 'en') stop('--language takes "zh" or "en"');
const people = takeFlag('--people');
const part = language === 'en' ? 'sample-server-en' : 'sample-server';
const hasWindows = hasDisplay();

await setUp();
await buildWhatChanged(['main', 'pages', part]);
const server = await startSampleServer({ people, part });
const login = 'Log in as "demo" with the password "movara2026".';
if (hasWindows) {
  console.log(`The demo's server runs at ${server}. ${login}`);
  process.env.LANGUAGE = language; // the client follows the language of the system
  await startClient(['--server', server, '--user-data-dir', temporaryUserData()]);
} else {
  console.log(
    `There is no display for the client. Open ${server} in a browser of this machine. ${login} Ctrl+C ends the demo.`,
  );
}

/**
 * Takes a flag that the client doesn't know out of the command line.
 * @param {string} name
 * @returns {string | undefined}
 */
function takeFlag(name) {
  const place = process.argv.indexOf(name);
  return place < 0 ? undefined : process.argv.splice(place, 2)[1];
}

function systemLanguage() {
  const names =
    process.platform === 'linux' ? userLanguages(process.env) : Intl.DateTimeFormat().resolvedOptions().locale;
  return names.startsWith('zh') ? 'zh' : 'en';
}
