/*
 * Pins the names and units that tokens get as variables, and holds the style sheets to them.
 * Tokens made up for the test go through themeVariables first; then the real ones do, for a few
 * fixed sizes and for the qn variables that the sheets use. The last test feeds stored settings to
 * the functions that read them.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { expect, test } from 'vitest';
import { isThemeAppearance } from './appearanceVersion';
import { themeVariables } from './publish';
import { getQNThemeVars, normalizeDensity, normalizeRowHeightMode } from './tokens';

test('tokens become variables under both names, with the right unit', () => {
  const variables = themeVariables(
    { qnBodyFontSize: 13, qnZSticky: 10, qnH1FontWeight: 600, qnColorNeutral1: '#111' },
    {
      lineHeight: 1.5,
      lineHeightLG: 1.6,
      fontSize: 14,
      zIndexPopupBase: 1000,
      _key: 'x',
      gone: undefined,
      qnBodyFontSize: 13,
    },
  );
  // _key and gone are absent because names with a leading underscore and undefined values are
  // dropped. qnZSticky gives qn-zsticky, since a run of capitals isn't split.
  expect(Object.fromEntries(variables)).toEqual({
    '--ant-line-height': '1.5',
    '--ant-line-height-lg': '1.6',
    '--ant-font-size': '14px',
    '--ant-z-index-popup-base': '1000',
    '--ant-qn-body-font-size': '13px',
    '--qn-body-font-size': '13px',
    '--ant-qn-zsticky': '10',
    '--qn-zsticky': '10',
    '--ant-qn-h1-font-weight': '600',
    '--qn-h1-font-weight': '600',
    '--ant-qn-color-neutral-1': '#111',
    '--qn-color-neutral-1': '#111',
  });
});

test('the sizes that style sheets count on are there', () => {
  const variables = themeVariables(getQNThemeVars(false), {});
  const expected = {
    '--qn-h1-font-size': '20px',
    '--qn-h1-line-height': '28px',
    '--qn-h1-font-weight': '600',
    '--qn-caption-line-height': '20px',
    '--qn-type-h3-line-height': '22px',
    '--qn-radius-lg': '8px',
    '--qn-space-3': '12px',
    '--qn-table-row-height': '40px',
    '--ant-qn-medium-font-weight': '500',
  };
  // The name is compared along with the value, so a failure tells which variable is wrong.
  for (const [name, value] of Object.entries(expected)) expect([name, variables.get(name)]).toEqual([name, value]);
});

test('every variable in the style sheets is one of the theme', () => {
  const folder = fileURLToPath(new URL('../../../', import.meta.url));
  const sheets = readdirSync(folder, { recursive: true, encoding: 'utf8' }).filter((file) => file.endsWith('.css'));
  // The light tokens will do, as the dark ones have the same names.
  const known = themeVariables(getQNThemeVars(false), {});
  const used = sheets.flatMap((file) =>
    [...readFileSync(join(folder, file), 'utf8').matchAll(/var\((--(?:ant-)?qn-[\w-]+)/g)].map(([, name]) => [
      name,
      file,
    ]),
  );
  // Without this, a search that finds nothing would pass the next check.
  expect(used.length).toBeGreaterThan(100);
  expect(used.filter(([name = '']) => !known.has(name))).toEqual([]);
});

test('what was stored by another version reads as something valid', () => {
  expect(['loose', 'tiny', null].map(normalizeDensity)).toEqual(['loose', 'standard', 'standard']);
  expect(['auto', 'compact', 7].map(normalizeRowHeightMode)).toEqual(['auto', 'compact', 'standard']);
  // The comparison is strict: the text '2' is not the number 2 and counts as legacy.
  expect([2, '2', undefined].map((appearanceVersion) => isThemeAppearance({ appearanceVersion }))).toEqual([
    true,
    false,
    false,
  ]);
});
