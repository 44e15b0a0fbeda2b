/*
 * Checks that a theme is made whole from incomplete input, and that paths are set and deleted in
 * nested records as the panel's overrides need it.
 */
import { expect, test } from 'vitest';
import type { VisualTheme } from '../../../contracts/widget';
import { createVisualTheme, deletePath, hasPath, setPath } from './draft';

test('a theme has its five modules, whatever was saved', () => {
  // The version 0 becomes 1, the unknown module "foo" is dropped, and the array under "chart"
  // gives way to an empty record.
  const saved = { presetId: 'deep-sea', presetVersion: 0, overrides: { foo: {}, chart: [], table: { a: 1 } } };
  const theme = createVisualTheme(saved as unknown as VisualTheme);
  expect(theme).toEqual({
    ...{ version: 1, presetId: 'deep-sea', presetVersion: 1 },
    overrides: { dashboard: {}, component: {}, chart: {}, table: { a: 1 }, filter: {} },
  });
  expect(createVisualTheme(null).presetId).toBe('classic-light');
});

test.each([
  [{ border: { width: 1 }, a: 1 }, 'border.width', { a: 1 }],
  [{ border: { width: 1, color: 'red' } }, 'border.width', { border: { color: 'red' } }],
  [{ border: 5 }, 'border.width', { border: 5 }],
  [{ border: {} }, 'border.width', { border: {} }],
  [{ a: 1 }, 'a', {}],
])('%j without "%s" is %j', (target, path, left) => {
  // Compared again at the end, to prove that deletePath() left its input alone.
  const before = structuredClone(target);
  expect(deletePath(target, path)).toEqual(left);
  expect(target).toEqual(before);
});

test('a value is set in records that come about on the way', () => {
  // Zero is a value: hasPath() must find it, as only undefined counts as missing.
  const target = setPath({ border: { color: 'red' } }, 'border.width', 0);
  expect([target, hasPath(target, 'border.width')]).toEqual([{ border: { color: 'red', width: 0 } }, true]);
});
