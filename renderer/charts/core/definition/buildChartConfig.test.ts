/*
 * Pins down what buildChartConfig makes of mixins, a type's own blocks and overrides, and how
 * setByPath finds a property. The tests look at keys, titles and counts instead of whole blocks,
 * so a new setting inside a mixin breaks few of them.
 */
import { expect, test } from 'vitest';
import { chartshow } from '../base/chartshow';
import type { Block } from './Block';
import { buildChartConfig, setByPath } from './buildChartConfig';
import type { SchemaBlock } from './ChartDefinition';

// Titles of tabs are translated while a schema is built, so the language has to stand before the
// first build.
chartshow.setLang('zh');
/** A text without a key stays as it is. */
const extensions = (...keys: string[]): Block => ({
  key: 'extensions',
  children: keys.map((key) => ({ key, title: key.toUpperCase() as never })),
});
const tabs = (block: Block) =>
  buildChartConfig({ chartConfig: [block] }).chartConfig.map(({ title, children }) => [
    title,
    children?.map(({ key }) => key),
  ]);

test('extensions become tabs, and the colours of the series join the style of the type', () => {
  expect(tabs(extensions('chartStyle', 'seriesColors', 'legend', 'barBackground'))).toEqual([
    ['扩展配置-CHARTSTYLE', ['chartStyle', 'seriesColors', 'barBackground']],
    ['扩展配置-LEGEND', ['legend']],
  ]);
  // Without a style block to join, seriesColors keeps a tab of its own.
  expect(tabs(extensions('seriesColors', 'legend'))).toHaveLength(2);
  // Only the first style takes them in.
  expect(tabs(extensions('barStyle', 'chartStyle', 'seriesColors')).map(([, keys]) => keys)).toEqual([
    ['barStyle', 'seriesColors'],
    ['chartStyle'],
  ]);
  // Only a block with children is unpacked into tabs; this one passes through as an ordinary
  // block.
  expect(tabs({ key: 'extensions' })).toEqual([[undefined, undefined]]);
  expect(tabs({ key: 'extensions', children: [{ key: 'a' }] })[0]![0]).toBe('扩展配置-');
});

test('a schema shares nothing with the next one', () => {
  const parts = {
    mixins: ['tooltip', 'animation'],
    containerMixins: ['title'],
    chartConfig: [{ key: 'own', children: [{ key: 'a' }] }],
  };
  const first = buildChartConfig(parts);
  expect(first.chartConfig.map(({ key }) => key)).toEqual(['tooltip', 'own']);
  // The path is searched among the children of a node, never on the node itself, hence the
  // wrapping object.
  expect(setByPath({ children: first.chartConfig }, ['tooltip', 'show', 'default'], 'changed')).toBe(true);
  first.chartConfig[1]!.children!.length = 0;
  expect(JSON.stringify(buildChartConfig(parts))).not.toContain('changed');
  expect(buildChartConfig(parts).chartConfig[1]!.children).toHaveLength(1);
  // The title mixin alone gives two blocks, and a list that was not asked for stays undefined, not
  // empty.
  expect([first.containerConfig?.length, first.eventConfig]).toEqual([2, undefined]);
});

test('overrides reach into a mixin', () => {
  const { chartConfig } = buildChartConfig({ mixins: ['tooltip'], overrides: { tooltip: { 'show.default': false } } });
  expect(chartConfig[0]!.children![0]).toMatchObject({ key: 'show', default: false });
});

// A plain object inherits toString, so the lookup must accept own names only. Animation is dropped
// silently from mixins, but not from dynamicMixins.
test.each([
  [{ mixins: ['toString'] }, 'Unknown mixin: "toString"'],
  [{ containerMixins: ['x'] }, 'Unknown mixin: "x"'],
  [{ dynamicMixins: ['animation'] }, 'Unknown dynamic mixin: "animation"'],
  [{ eventMixins: ['x'] }, 'Unknown event mixin: "x"'],
])('%o is refused', (parts, message) => {
  expect(() => buildChartConfig(parts)).toThrow(message);
});

test('a path may leave out one level of grouping, and one that leads nowhere changes nothing', () => {
  const root: SchemaBlock = { children: [{ children: [{ key: 'group', children: [{ key: 'field', default: 1 }] }] }] };
  // The outer child has no key, so group is found one level further down.
  expect(setByPath(root, ['group', 'field', 'default'], 2)).toBe(true);
  expect(setByPath(root, ['other', 'field', 'default'], 3)).toBe(false);
  expect(setByPath(root, [], 3)).toBe(false);
  expect(JSON.stringify(root)).toContain('"default":2');
});
