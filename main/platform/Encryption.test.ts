/*
 * Checks with real temporary folders that a key outlives the instance that made it and serves its
 * own folder only, and that damaged text is refused rather than read wrongly.
 */
import { mkdtempSync, rmSync, statSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { Encryption } from './Encryption';

const folders: string[] = [];
afterAll(() => {
  for (const folder of folders) rmSync(folder, { recursive: true });
});

function newFolder(): string {
  const folder = mkdtempSync(join(tmpdir(), 'encryption-'));
  folders.push(folder);
  return folder;
}

/**
 * Headless passes over the key ring, so the key comes from the folder's own encryption.json and
 * opening the folder again finds it there.
 */
const open = (userDataDir: string) => Encryption.open({ userDataDir, headless: true, log: () => {} });

test('a folder reads its secrets after a restart, and no other folder does', async () => {
  const folder = newFolder();
  const secret = (await open(folder)).encrypt('令牌 token');
  expect(secret).not.toContain('token');
  expect((await open(folder)).decrypt(secret)).toBe('令牌 token');
  const other = await open(newFolder());
  expect(() => other.decrypt(secret)).toThrow('can not be decrypted');
  expect(statSync(join(folder, 'encryption.json')).mode & 0o077).toBe(0);
});

test('a changed or cut secret is refused', async () => {
  const encryption = await open(newFolder());
  const bytes = Buffer.from(encryption.encrypt('token'), 'base64');
  // The 5 bytes of 'token' follow 12 of IV and 16 of tag, so index 32 is ciphertext, and one
  // flipped bit there no longer fits the tag.
  bytes[bytes.length - 1]! ^= 1;
  expect(() => encryption.decrypt(bytes.toString('base64'))).toThrow();
  expect(() => encryption.decrypt('')).toThrow();
});
