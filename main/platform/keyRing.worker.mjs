import { randomBytes } from 'node:crypto';
import { Entry } from '@napi-rs/keyring';

// Prints the key that the system's key ring keeps under two names, and makes it when there is none. A process of its own: a
// key ring that waits for the user's password holds its caller, and nothing else could end that.
const [service = '', account = '', length] = process.argv.slice(2);
// Left to itself, the package would fall back to a store that forgets everything when the machine is shut down.
const entry = new Entry(service, account, { linux: { store: 'secret-service' } });
let key = entry.getPassword();
if (!key) {
  key = randomBytes(Number(length)).toString('base64');
  entry.setPassword(key);
}
process.stdout.write(key);
