import { networkInterfaces } from 'node:os';
import { userLanguages } from '../main/platform/languages.mjs';
import { buildWhatChanged } from './lib/build.mjs';
import { hasDisplay, startClient, startSampleServer, temporaryUserData } from './lib/client.mjs';
import { stop } from './lib/console.mjs';
import { setUp } from './lib/setup.mjs';

// npm run demo: the client on a small platform server with sample data. It takes the flags of npm start, and three of its own.
const language = takeFlag('--language') ?? systemLanguage();
if (language !== 'zh' && language !== 'en') stop('--language takes "zh" or "en"');
const people = takeFlag('--people');
const host = takeSwitch('--network') ? networkAddress() : undefined;
const part = language === 'en' ? 'sample-server-en' : 'sample-server';
const hasWindows = hasDisplay();

await setUp();
await buildWhatChanged(['main', 'pages', part]);
const server = await startSampleServer({ people, part, host });
const login = 'Log in as "demo" with the password "movara2026".';
if (host) console.log(`Phones and colleagues in your network can open ${server}, too.`);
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

/** @param {string} name */
function takeSwitch(name) {
  const place = process.argv.indexOf(name);
  if (place >= 0) process.argv.splice(place, 1);
  return place >= 0;
}

/** By which others in the same network reach this machine. */
function networkAddress() {
  const places = Object.values(networkInterfaces()).flatMap((one) => one ?? []);
  return places.find(({ family, internal }) => family === 'IPv4' && !internal)?.address ?? stop('No network was found');
}

function systemLanguage() {
  const names =
    process.platform === 'linux' ? userLanguages(process.env) : Intl.DateTimeFormat().resolvedOptions().locale;
  return names.startsWith('zh') ? 'zh' : 'en';
}
