/*
 * Checks that encrypted records, their order and even unreadable ones outlast a restart. Each test
 * gets its own folder, and each new store on it reads the records anew, which stands for the
 * restart. Some tests reach below the store and prepare or inspect the file itself.
 */
import { readFileSync, rmSync } from 'node:fs';
import path from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { makeTestFolder, storesIn, testEncryption } from '../testHost';
import { DEFAULT_OBSCURING_TEXT, EncryptedRecordStore } from './EncryptedRecordStore';
import { obscure, reveal } from './obscure';

let folder: string;
beforeEach(() => {
  folder = makeTestFolder('records');
});
afterEach(() => rmSync(folder, { recursive: true }));

/**
 * A store reads its file only when it is made, so a later change through another one stays unseen
 * by it.
 */
const open = <T = unknown>(encryption = testEncryption, obscuringText?: string) =>
  new EncryptedRecordStore<T>({ name: 'outbox', openStore: storesIn(folder), encryption, obscuringText });

// A plain object would list 9 before 10, so these ids prove that the order is stored separately.
// Setting "10" again keeps its first place.
test('records survive a restart in the order in which their ids came, and the file shows none of them', () => {
  const store = open();
  for (const id of ['10', '9', 'a', '__proto__']) store.set(id, { secret: `密码-${id}` });
  store.set('10', { secret: 'replaced' });
  store.delete('absent');

  expect(open().entries()).toEqual([
    ['10', { secret: 'replaced' }],
    ['9', { secret: '密码-9' }],
    ['a', { secret: '密码-a' }],
    ['__proto__', { secret: '密码-__proto__' }],
  ]);
  const file = readFileSync(path.join(folder, 'outbox.json'), 'utf8');
  expect(file).not.toMatch(/secret|密码|replaced|safe:|__proto__/);

  open().clear();
  expect(open().entries()).toEqual([]);
});

// Each record is decrypted by itself, so one failure leaves the others readable. Setting "new"
// writes the whole map back, with the text of "lost" unchanged, and the first account can still
// read it.
test('a record that the system no longer decrypts hides only itself and stays in the file', () => {
  const store = open<string>();
  store.set('lost', 'made under another account');
  store.set('kept', 'readable');
  const otherAccount = {
    ...testEncryption,
    decrypt: (stored: string) => {
      const text = testEncryption.decrypt(stored);
      if (text.includes('another account')) throw new Error('cannot decrypt');
      return text;
    },
  };
  const later = open<string>(otherAccount);
  expect(later.get('lost')).toBeUndefined();
  later.set('new', 'one more');
  expect(later.entries().map(([id]) => id)).toEqual(['kept', 'new']);
  expect(open<string>().get('lost')).toBe('made under another account');
});

// The second store can't make sense of the records and starts empty. It must copy them to
// "unreadable" before its set replaces "records", or the first record would be lost.
test('a file under another obscuring text is set aside and not destroyed', () => {
  open().set('first', 1);
  open(testEncryption, 'another-one').set('second', 2);
  expect(storesIn(folder)('outbox').get('unreadable')).toBeTypeOf('string');
});

// The secret has to be the obscuring text followed by the store's name, just as the constructor
// joins them. "broken" holds cut JSON and is skipped by entries, but setting "new" encrypts it
// too, because the old text is taken over without parsing.
test('a record from a time without encryption is read, and encrypted with the next change', () => {
  const secret = `${DEFAULT_OBSCURING_TEXT}outbox`;
  const file = storesIn(folder)('outbox');
  const records = { old: 'store:{"a":1}', broken: 'store:{' };
  file.set('records', obscure(JSON.stringify({ order: ['old', 'broken'], records }), secret));

  const store = open();
  expect(store.entries()).toEqual([['old', { a: 1 }]]);
  store.set('new', 2);
  expect(open().get('old')).toEqual({ a: 1 });
  expect(reveal(String(storesIn(folder)('outbox').get('records')), secret)).not.toContain('store:');
});
