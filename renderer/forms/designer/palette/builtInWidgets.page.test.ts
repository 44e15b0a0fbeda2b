/*
 * Checks that the built-in palette offers more than twenty widgets and that each has a definition
 * in the render registry, with an identity function as translator.
 */
import { expect, test } from 'vitest';
import '../../render/widgets';
import '../../routes';
import { widgetDefinition } from '../../render/registry';
import { defaultPaletteGroups } from './builtInWidgets';

test('forms know each widget that their designer offers', () => {
  const offered = defaultPaletteGroups(((key: string) => key) as never).flatMap(({ items }) => items);
  expect(offered.length).toBeGreaterThan(20);
  expect(offered.map(({ widget }) => widget).filter((name) => !widgetDefinition(name))).toEqual([]);
});
