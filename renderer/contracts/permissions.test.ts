import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { PERMISSIONS } from './permissions';

const root = join(import.meta.dirname, '../..');
const textOf = (folder: string) =>
  readdirSync(join(root, folder), { recursive: true, encoding: 'utf8' })
    .filter(
      (name) => /\.tsx?$/.test(name) && !/\.(test|bench)\./.test(name) && !name.endsWith('contracts/permissions.ts'),
    )
    .map((name) => readFileSync(join(root, folder, name), 'utf8'))
    .join('\n');
const missingIn = (text: string, codes: string[]) => {
  const named = new Set(text.match(/\b[mf]_[a-z_]+\b/g));
  return codes.filter((code) => !named.has(code));
};
const actions = Object.values(PERMISSIONS).flatMap((module) => Object.keys(module));

test('a right that can be denied is asked for by some page', () => {
  const text = textOf('renderer');
  expect(missingIn(text, actions)).toEqual([]);
  // A page that asks for an action names its module too.
  expect(Object.keys(PERMISSIONS).filter((module) => !text.includes(`'${module}'`))).toEqual([]);
});

/** Done by pages alone, with what the server has sent already, or judged there by the rights to a form's records. */
const IN_PAGES = ['f_report_print', 'f_form_import', 'f_form_export'];

test('the sample server refuses each action to those without its right', () => {
  const asked = textOf('sample-server') + textOf('renderer/contracts').match(/REPORT_RIGHTS[\s\S]+/)?.[0];
  expect(missingIn(asked, actions)).toEqual(IN_PAGES);
});
