/*
 * Checks the way between schemas and records without drawing anything: `sortOutData` collects a
 * record from blocks, and `echoConfig` puts one back into them. Further tables cover the colours
 * of series, the corners and the backgrounds of older records.
 */
import { expect, test } from 'vitest';
import type { SchemaBlock } from '../../../charts/core/definition/ChartDefinition';
import { _parseRadiusValue } from '../../../charts/core/options/corners';
import { lightTokens } from '../../../charts/core/theme/tokens';
import { sortOutData } from './collect';
import { normalizeColorConfigTree, serializeExplicitSeriesColors } from './colours';
import { echoConfig } from './echo';

const auto = { mode: 'auto' };

// Each row gives a name, what is special about one block, and the value expected in the record.
// Controls are named by word or by code: 6 is a slider, 5 a colour picker and 20 a font style.
test.each<[string, Partial<SchemaBlock>, unknown]>([
  ['a number gets its unit', { widget: 6, styleUnit: 'px', default: 3 }, '3px'],
  ['a default has its unit already', { widget: 'slider', styleUnit: 'px', default: '12px' }, '12px'],
  ['a colour that may follow the theme does so', { widget: 'colorPicker', allowAuto: true, default: auto }, auto],
  ['another one is fixed', { widget: 5, default: auto }, lightTokens.textColorPrimary],
  ['a colour of a page is fixed too', { widget: 5, default: 'var(--x)' }, lightTokens.textColorPrimary],
  ['texts follow the theme until an author says more', { widget: 20, default: { color: auto } }, { color: auto }],
  [
    'a scale of colours stays whole',
    { widget: 'rangeColors', default: { colorGroup: ['#111'] } },
    { colorGroup: ['#111'] },
  ],
])('%s', (_, item, value) => {
  expect(sortOutData([{ key: 'section', children: [{ key: 'own', ...item }] }])).toEqual({ section: { own: value } });
});

test('groups nest, what lies below a control stands beside it, and sections of one name are joined', () => {
  // The default equals the key, so the expected record can be read off the schema.
  const own = (key: string, over: Partial<SchemaBlock> = {}) => ({ key, widget: 'input', default: key, ...over });
  const schema: SchemaBlock[] = [
    {
      key: 'extensions',
      children: [{ key: 'a', children: [own('b', { children: [own('c')] }), own('gone', { default: null })] }],
    },
    {
      key: 'extensions',
      children: [
        { key: 'd', children: [own('e')] },
        { key: 'empty', children: [] },
      ],
    },
  ];
  // `c` lies below the control `b` in the schema but beside it in the record. `gone`, which is
  // null, and the group without children leave no trace.
  const record = { extensions: { a: { b: 'b', c: 'c' }, d: { e: 'e' } } };
  expect(sortOutData(schema)).toEqual(record);
  const changed = { extensions: { a: { b: 1, c: 2 } } };
  // Both sections read the same `extensions`. The second finds no `d` there and keeps its default.
  // The schema is filled in place, so this must follow the check of its defaults.
  expect(sortOutData(echoConfig(schema, changed))).toEqual({ extensions: { ...changed.extensions, d: { e: 'e' } } });
});

test('colours of series keep their places, and all others what they were fixed to', () => {
  const newColor = [{ color: '#111111' }, { color: auto }, { color: { mode: 'manual' } }];
  const tree = { seriesColors: { newColor }, border: { mode: 'fixed', dark: '#222222' }, colorStopsDark: 1 };
  const plain = normalizeColorConfigTree(tree);
  // The third colour is manual but names none, so it gets the palette colour of its own place,
  // index 2.
  expect(plain).toEqual({
    seriesColors: { newColor: [{ color: '#111111' }, { color: auto }, { color: lightTokens.colorPalette10[2] }] },
    border: '#222222',
  });
  // The series in the middle follows the theme and is left out, yet the one after it keeps index 2
  // and doesn't move up to 1.
  expect(serializeExplicitSeriesColors(plain.seriesColors.newColor).map(({ seriesIndex }) => seriesIndex)).toEqual([
    0, 2,
  ]);
});

// Corners run clockwise from the top left, and missing ones are filled as in CSS: `8 4` repeats
// both, and `[1, 2, 3]` takes its fourth from the second. In an object, a corner that isn't named
// is 0.
test.each([
  ['8 4', [8, 4, 8, 4]],
  [
    [1, 2, 3],
    [1, 2, 3, 2],
  ],
  [6, [6, 6, 6, 6]],
  [{ enable: { topLeft: '5' } }, [5, 0, 0, 0]],
  [{ enable: 7 }, [7, 7, 7, 7]],
  [null, [0, 0, 0, 0]],
])('the corners of %j', (radius, corners) => {
  expect(Object.values(_parseRadiusValue(radius))).toEqual(corners);
});

// `#123` replaces the white beside it. `var(--own)` counts as a colour too, but is shown as the
// fallback of the picker. `none` consists of letters like a colour name and is excluded by a list,
// so white stays.
test.each([
  ['#123', '#123', { show: false, value: '' }],
  ['var(--own)', '#1F2430', { show: false, value: '' }],
  ['linear-gradient(red, blue)', '#ffffff', { show: true, value: 'linear-gradient(red, blue)' }],
  ['none', '#ffffff', { show: false, value: '' }],
])('the background "%s" of an older record shows where its colour is edited', (background, color, gradient) => {
  const schema: SchemaBlock[] = [
    {
      key: 'style',
      children: [
        { key: 'backgroundColor', widget: 'colorPicker', fallbackColor: '#1F2430' },
        { key: 'background', widget: 'gradient' },
      ],
    },
  ];
  const [section] = echoConfig(schema, { style: { background, backgroundColor: '#ffffff' } });
  expect(section!.children!.map((item) => item.default)).toEqual([color, gradient]);
});
