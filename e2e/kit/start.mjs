import { startClient } from '../../scripts/lib/client.mjs';

// The built client as `npm start` runs it, without the set-up: a walk has done that once.
await startClient();
