/*
 * Feeds table options of older and present shapes to adaptCurrentTableConfig and checks the
 * settings that come out together with the notes on what was found. All cases go through adapt(),
 * which also makes sure that the option passed in is left unchanged.
 */
import { expect, test } from 'vitest';
import { deepCopy } from '../../../kernel/records';
import { adaptCurrentTableConfig } from './adapt';

const adapt = (option: unknown, type?: 'Crosstabs') => {
  // The notes are flattened to "code path" for short comparisons. A note on the whole option has
  // an empty path, which is why 'invalid-option ' ends in a space.
  const before = deepCopy(option);
  const adapted = adaptCurrentTableConfig({ option, type });
  expect(option).toEqual(before);
  const { chartConfig, diagnostics } = adapted;
  return { ...adapted, chartConfig, notes: diagnostics.map(({ code, path }) => `${code} ${path}`) };
};

test('a record that is none gives a table with all defaults', () => {
  expect(adapt(null).notes).toEqual(['invalid-option ']);
  expect(adapt(5).chartConfig).toEqual({ extensions: {} });
});

test.each([
  ['flat keys', { pagination__size: 20 }, { size: 20 }, ['basic.pagination__size']],
  [
    'newer ones beside them',
    { pagination__size: 20, pagination: { size: 30 } },
    { size: 30 },
    ['basic.pagination.size', 'basic.pagination__size'],
  ],
  ['today’s keys', { pagination: { pagination: { size: 40 } } }, { size: 40 }, []],
])('pages of older tables: %s', (_, basic, page, paths) => {
  const { chartConfig, notes } = adapt({ chartConfig: { basic } });
  // Where both older spellings are present, the nested size 30 wins over the flat 20, yet each of
  // them is noted.
  expect(chartConfig.basic).toMatchObject({ pagination: { pagination: page } });
  expect(notes).toEqual(paths.map((path) => `legacy-alias-used chartConfig.${path}`));
});

test('heights of older tables move to where they stand today', () => {
  // Three values move, the two heights and the wrapping, and each leaves one note. The body's
  // height and wrapping end up under `basic`, the head's height stays with the head.
  const old = { basic: {}, head: { height: 40 }, body: { height: 30, wrapType: 1 } };
  const { chartConfig, notes } = adapt({ option: { chartConfig: old } });
  expect(chartConfig.basic).toMatchObject({ heightSetting: { type: 1, fixedRowHeight: 30, warpType: 1 } });
  expect(chartConfig.head).toMatchObject({ heightSetting: { type: 1, fixedRowHeight: 40 } });
  expect(notes).toHaveLength(3);
  // What was adapted once needs nothing more.
  expect(adapt({ chartConfig }).chartConfig).toEqual(chartConfig);
});

test('numbers that are none give way to the defaults', () => {
  const { chartConfig } = adapt({
    chartConfig: { basic: { freezeCols: 'abc', fixedWidth: '120', heightSetting: {} } },
  });
  // 'abc' becomes the default 1, the text '120' is read as a number, and the empty height setting
  // gets 25.
  expect(chartConfig.basic).toMatchObject({ freezeCols: 1, fixedWidth: 120, heightSetting: { fixedRowHeight: 25 } });
});

test('the axes of a cross table are numbers, and unknown ones are noted', () => {
  const { dimensions, notes } = adapt({ dimensions: [{ axis: '2' }, { axis: 3 }, {}] }, 'Crosstabs');
  expect(dimensions).toEqual([{ axis: 2 }, { axis: 3 }, {}]);
  // The text '2' is converted without a note. Axis 3 is reported but stays in place, and a
  // dimension without an axis is accepted.
  expect(notes).toEqual(['invalid-axis dimensions.1.axis']);
});

test.each([
  [{ profile: 'default' }, 'default', []],
  [{}, undefined, ['unknown-theme-profile extensions.tableTheme.profile']],
  [{ version: 2, profile: 'default' }, undefined, ['unknown-theme-version extensions.tableTheme.version']],
])('a table names its look: %o', (tableTheme, profile, expected) => {
  const { theme, notes } = adapt({ extensions: { tableTheme } });
  // With an unknown version even the known profile 'default' is not taken over, and the version
  // alone is noted.
  expect([theme.profile, notes]).toEqual([profile, expected]);
});
