import { buildWhatChanged } from './lib/build.mjs';
import { requireDisplay, startClient } from './lib/client.mjs';
import { setUp } from './lib/setup.mjs';

// npm start: the client. README.md lists its flags.
requireDisplay();
await setUp();
await buildWhatChanged(['main', 'pages']);
await startClient();
