import { buildWhatChanged } from './lib/build.mjs';
import { requireDisplay, startClient } from './lib/client.mjs';
import { setUp } from './lib/setup.mjs';

// npm start [-- --headless --user-data-dir DIR --server URL --remote-debugging-port N]
requireDisplay();
await setUp();
await buildWhatChanged(['main', 'pages']);
await startClient();
