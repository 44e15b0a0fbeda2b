import { execFile } from 'node:child_process';
import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { APP_NAME } from './appName';
import { KeyValueStore } from './keyValueStore';

export interface EncryptionOptions {
  userDataDir: string;
  headless: boolean;
  log(line: string): void;
}

const FIRST_ANSWER_MS = 2000;
/** A key ring that has our key may first ask the user for its password. */
const KNOWN_ANSWER_MS = 60_000;

const CIPHER = 'aes-256-gcm';
const KEY_BYTES = 32;
const IV_BYTES = 12;
const TAG_BYTES = 16;

/**
 * Encrypts with the random key of one user-data folder. The key lies in the system's key ring; where none answers, and without
 * a display, it lies in a file that only the owner can read. The folder remembers which.
 */
export class Encryption {
  /** The first key encrypts. A folder has two when its key ring was out of reach for a while. */
  private constructor(private readonly keys: Buffer[]) {}

  static async open({ userDataDir, headless, log }: EncryptionOptions): Promise<Encryption> {
    const store = new KeyValueStore(join(userDataDir, 'encryption.json'));
    const stored = store.get('key');
    const keys: Buffer[] = typeof stored === 'string' ? [Buffer.from(stored, 'base64')] : [];
    const inRing = store.get('keyRing') === true;
    if (!headless && (inRing || keys.length === 0)) {
      try {
        keys.unshift(await readKeyRing(userDataDir, inRing ? KNOWN_ANSWER_MS : FIRST_ANSWER_MS));
        store.set('keyRing', true);
      } catch {
        log('[Platform] The system has no open key ring: the key of the stored logins lies in the user-data folder');
      }
    }
    if (keys.length === 0) {
      keys.push(randomBytes(KEY_BYTES));
      store.set('key', keys[0]!.toString('base64'));
    }
    return new Encryption(keys);
  }

  encrypt(text: string): string {
    const iv = randomBytes(IV_BYTES);
    const cipher = createCipheriv(CIPHER, this.keys[0]!, iv);
    const content = [cipher.update(text, 'utf8'), cipher.final()];
    return Buffer.concat([iv, cipher.getAuthTag(), ...content]).toString('base64');
  }

  /** Fails when the text was changed, or when its key is gone. */
  decrypt(text: string): string {
    const bytes = Buffer.from(text, 'base64');
    const iv = bytes.subarray(0, IV_BYTES);
    const tag = bytes.subarray(IV_BYTES, IV_BYTES + TAG_BYTES);
    const content = bytes.subarray(IV_BYTES + TAG_BYTES);
    for (const key of this.keys) {
      try {
        const decipher = createDecipheriv(CIPHER, key, iv, { authTagLength: TAG_BYTES }).setAuthTag(tag);
        return Buffer.concat([decipher.update(content), decipher.final()]).toString('utf8');
      } catch {
        // perhaps it was encrypted with the other key
      }
    }
    throw new Error('The text can not be decrypted');
  }
}

/** The key that the system's key ring keeps for this folder. */
function readKeyRing(userDataDir: string, timeout: number): Promise<Buffer> {
  const script = fileURLToPath(new URL('./keyRing.worker.mjs', import.meta.url));
  const options = { timeout, killSignal: 'SIGKILL' } as const;
  return new Promise((resolve, reject) => {
    execFile(process.execPath, [script, APP_NAME, userDataDir, String(KEY_BYTES)], options, (error, key, problem) => {
      if (!error) resolve(Buffer.from(key, 'base64'));
      else reject(new Error(error.killed ? 'It does not answer' : /^\w*Error: (.*)$/m.exec(problem)?.[1]));
    });
  });
}
