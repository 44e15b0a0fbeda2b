/*
 * Checks that every registered chart or widget type has an SVG in the static folder.
 */
import { expect, test } from 'vitest';
import { ChartMetaRegistry, pictureOf } from '../../charts/types/catalogue';
import { widgetTypes } from './types';

test('every widget type has its picture', () => {
  // '../../static/widgets/a.svg' becomes '/static/widgets/a.svg'.
  const drawn = Object.keys(import.meta.glob('../../static/widgets/*.svg')).map((path) => path.split('..').at(-1));
  const missing = [...ChartMetaRegistry, ...widgetTypes].filter(({ type }) => !drawn.includes(pictureOf(type)));
  expect(missing.map(({ type }) => type)).toEqual([]);
});
