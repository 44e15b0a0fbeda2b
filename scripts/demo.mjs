import { buildWhatChanged } from './lib/build.mjs';
import { requireDisplay, startClient, startSampleServer, temporaryUserData } from './lib/client.mjs';
import { setUp } from './lib/setup.mjs';

// npm run demo: the client on a small platform server with sample data. It takes the flags of npm start.
requireDisplay();
await setUp();
await buildWhatChanged();
const place = process.argv.indexOf('--people');
const [, people] = place < 0 ? [] : process.argv.splice(place, 2); // the client doesn't know this flag
const server = await startSampleServer(people);
console.log(`The demo's server runs at ${server}. Log in as "demo" with the password "movara2026".`);
await startClient(['--server', server, '--user-data-dir', temporaryUserData()]);
