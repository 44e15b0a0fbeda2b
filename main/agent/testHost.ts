/** The host's side of the agent runtime for tests: real files, real encryption, in a folder of the test's own. */
import { createCipheriv, createDecipheriv } from 'node:crypto';
import { existsSync, mkdtempSync, readFileSync, realpathSync, renameSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import type { KeyValueStore, StringEncryption } from './contracts';

export function makeTestFolder(name: string): string {
  return realpathSync(mkdtempSync(path.join(tmpdir(), `${name}-`)));
}

/** Opens stores as files "<name>.json" in the folder. */
export function storesIn(folder: string): (name: string) => KeyValueStore {
  return (name) => {
    const file = path.join(folder, `${name}.json`);
    const values: Record<string, unknown> = existsSync(file) ? JSON.parse(readFileSync(file, 'utf8')) : {};
    return {
      get: (key) => structuredClone(values[key]),
      set: (key, value) => {
        values[key] = structuredClone(value);
        writeFileSync(`${file}.new`, JSON.stringify(values));
        renameSync(`${file}.new`, file);
      },
    };
  };
}

const key = Buffer.alloc(32, 7);
const iv = Buffer.alloc(16, 9);

export const testEncryption: StringEncryption = {
  encryptString: (text) => {
    const cipher = createCipheriv('aes-256-cbc', key, iv);
    return Buffer.concat([cipher.update(text, 'utf8'), cipher.final()]);
  },
  decryptString: (bytes) => {
    const decipher = createDecipheriv('aes-256-cbc', key, iv);
    return Buffer.concat([decipher.update(bytes), decipher.final()]).toString('utf8');
  },
};
