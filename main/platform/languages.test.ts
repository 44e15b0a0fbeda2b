/*
 * Checks which locale variable wins and how its names become a language list.
 */
import { expect, test } from 'vitest';
import { userLanguages } from './languages.mjs';

// `C` is no two-letter code, so its row falls back like the empty environment.
test.each([
  [{ LANG: 'zh_CN.UTF-8' }, 'zh-CN,zh'],
  [{ LANG: 'en_US.UTF-8', LC_ALL: 'de_DE@euro' }, 'de-DE,de'],
  [{ LANGUAGE: 'en_GB:zh', LANG: 'fr_FR' }, 'en-GB,en,zh'],
  [{ LANG: 'C.UTF-8' }, 'zh-CN,zh'],
  [{}, 'zh-CN,zh'],
])('%j', (environment, languages) => expect(userLanguages(environment)).toBe(languages));
