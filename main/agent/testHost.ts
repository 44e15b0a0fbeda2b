/** The host's side of the agent runtime for tests: real stores and real encryption, in a folder of the test's own. */
import { createCipheriv, createDecipheriv } from 'node:crypto';
import { mkdtempSync, realpathSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { KeyValueStore } from '../platform/keyValueStore';
import { UserFiles } from '../platform/UserFiles';
import type { StringEncryption } from './contracts';

export function makeTestFolder(name: string): string {
  return realpathSync(mkdtempSync(path.join(tmpdir(), `${name}-`)));
}

/** Opens stores as files "<name>.json" in the folder. */
export function storesIn(folder: string): (name: string) => KeyValueStore {
  return (name) => new KeyValueStore(path.join(folder, `${name}.json`));
}

/** Reads folders as the client does, with more patience for a busy machine; each test's are apart. */
export function testFiles(): UserFiles {
  return new UserFiles({ roots: () => [], patienceMs: 60_000, silenceText: (folder) => `No answer: ${folder}` });
}

const key = Buffer.alloc(32, 7);
const iv = Buffer.alloc(16, 9);

export const testEncryption: StringEncryption = {
  encrypt: (text) => {
    const cipher = createCipheriv('aes-256-cbc', key, iv);
    return cipher.update(text, 'utf8', 'base64') + cipher.final('base64');
  },
  decrypt: (text) => {
    const decipher = createDecipheriv('aes-256-cbc', key, iv);
    return decipher.update(text, 'base64', 'utf8') + decipher.final('utf8');
  },
};
