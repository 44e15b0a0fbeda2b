/*
 * Checks the final tokens of a table after its own settings, the dashboard theme and the page
 * tokens are merged. Cases go through `resolve`, which first turns the theme into appearance
 * tokens and then hands everything to `resolveTableTheme`. The page tokens come from the shared
 * `themeManager`, so the defaults expected here are constants such as `transparent` and 12, not
 * colours of the page.
 */
import { expect, test } from 'vitest';
import { DashboardThemeRuntime } from '../../../charts/core/theme/DashboardThemeRuntime';
import { DASHBOARD_THEME_PRESETS } from '../../../charts/core/theme/dashboardPresets';
import { themeManager } from '../../../charts/core/theme/ThemeManager';
import type { VisualTheme } from '../../../contracts/widget';
import type { PlainRecord } from '../../../kernel/records';
import { getBodyCellStyle } from '../export/looks';
import type { ExportSnapshot } from '../export/snapshot';
import { resolveTableAppearanceTokens, resolveTableTheme } from './tokens';

/**
 * The table type matters only for stored defaults, so most cases leave it at `BaseTable`.
 */
const resolve = (chartConfig: PlainRecord, theme?: PlainRecord, tableType = 'BaseTable') =>
  resolveTableTheme({
    chartConfig,
    tableType,
    appearanceTokens: resolveTableAppearanceTokens(theme),
    pageTokens: themeManager.tokens,
  });

test.each(DASHBOARD_THEME_PRESETS)(
  'tables take the font and the ground that an author gives them in $label',
  ({ id }) => {
    const table = { font: { family: 'Georgia', size: 18, color: '#102030' }, bodyBackground: '#F0E0D0' };
    const theme = { version: 1, presetId: id, overrides: { table } };
    // The chart settings are empty, so nothing of the table itself can hide what the author put
    // into the theme.
    const tokens = resolve({}, new DashboardThemeRuntime(theme as unknown as VisualTheme).snapshot.table);
    // The odd rows have to be transparent, or the surface would be covered by them. The one font
    // colour serves both body and header.
    expect(tokens).toMatchObject({
      ...{ surface: '#F0E0D0', oddRowBackground: 'transparent', text: '#102030', headerText: '#102030' },
      ...{ fontFamily: 'Georgia', fontSize: 18 },
    });
  },
);

test.each([1, 2, 3])(
  'the rows of style %i are as bold, slanted and underlined as the theme, unless their author says no',
  (style) => {
    const basicStyle = { style, theme: { mode: 'auto' } };
    const theme = { themeColor: '#3366FF', font: { weight: 700, italic: true, underline: true } };
    // These values equal the plain look but are given explicitly, which is what lets them win over
    // the theme.
    const plain = { textStyle: { fontWeight: 'normal', fontStyle: 'normal', textDecoration: 'none' } };
    const looks = [{}, plain].map((body) => {
      const snapshot = { tokens: resolve({ basicStyle, body }, theme) } as ExportSnapshot;
      const { fontWeight, fontStyle, textDecoration } = getBodyCellStyle({ style: {} }, 0, snapshot);
      return [fontWeight, fontStyle, textDecoration];
    });
    // An empty body leaves no font tokens of its own, so the theme's 700 comes through as the
    // string `700`.
    expect(looks).toEqual([
      ['700', 'italic', 'underline'],
      ['normal', 'normal', 'none'],
    ]);
  },
);

/**
 * Equal to `LEGACY_THEME_COLOR`: it is used as it stands while the theme has no colour, and gives
 * way once there is one.
 */
const old = '#70A5EF';
const auto = { mode: 'auto' };
// The last two digits are the transparency: 0.25 of 255 rounds to 64, hex 40, and 0.1 to 26, hex
// 1A. A stored header ending in 40 therefore counts as derived and is tinted anew, while `#FF0000`
// is kept. An even row in the same colour as the odd one doesn't count as chosen and turns clear.
test.each([
  [
    'tints header and rows',
    { basicStyle: { style: 1, theme: old } },
    undefined,
    {
      headerBackground: '#70A5EF40',
      oddRowBackground: '#70A5EF1A',
      evenRowBackground: '#ffffff00',
      borderColor: '#6489D226',
      headerFontWeight: '700',
    },
  ],
  [
    'tints the header alone',
    { basicStyle: { style: 2, theme: old } },
    undefined,
    { headerBackground: '#70A5EF40', oddRowBackground: 'transparent', borderColor: '#6489D226' },
  ],
  [
    'tints nothing',
    { basicStyle: { style: 3, theme: old } },
    undefined,
    { oddRowBackground: 'transparent', headerFontWeight: '400' },
  ],
  [
    'follows the theme of the dashboard',
    { basicStyle: { style: 1, theme: auto }, head: { bgcolor: '#70A5EF40' } },
    { themeColor: '#3366FF' },
    { headerBackground: '#3366FF40' },
  ],
  [
    'keeps a colour of the author',
    { basicStyle: { style: 1, theme: old }, head: { bgcolor: '#FF0000' } },
    undefined,
    { headerBackground: '#FF0000' },
  ],
  [
    'leaves every second row clear',
    { basicStyle: { style: 1, theme: old }, body: { oddRowsBgcolor: '#eeeeee', evenRowsBgcolor: '#eeeeee' } },
    undefined,
    { oddRowBackground: '#eeeeee', evenRowBackground: '#ffffff00' },
  ],
  [
    'keeps the weight of the author',
    { basicStyle: { style: 1, theme: old }, head: { textStyle: { fontWeight: '300' } } },
    undefined,
    { headerFontWeight: '300' },
  ],
  [
    'reads older borders and fonts',
    { head: { borderStyle: '2px dashed' }, body: { borderStyle: 'thick', fontSize: 0, fontName: 'Serif' } },
    undefined,
    {
      headerBorderStyle: 'dashed',
      headerBorderWidth: 2,
      bodyBorderStyle: 'solid',
      bodyBorderWidth: 3,
      fontSize: 12,
      fontFamily: 'Serif',
    },
  ],
])('a style %s', (_, chartConfig, theme, expected) => {
  expect(resolve(chartConfig, theme)).toMatchObject(expected);
});

test('the stored default of grouped and cross tables gives way to the theme', () => {
  const chartConfig = {
    basicStyle: { style: 1, theme: auto },
    head: { bgcolor: old },
    body: { oddRowsBgcolor: '#ffffff' },
  };
  const theme = { themeColor: '#3366FF' };
  // In a grouped table of style 1 that follows the theme, the old blue and white count as stored
  // defaults and are tinted.
  expect(resolve(chartConfig, theme, 'GroupTable')).toMatchObject({
    headerBackground: '#3366FF40',
    oddRowBackground: '#3366FF1A',
  });
  // In a `BaseTable` the same two colours count as the author's own and stay.
  expect(resolve(chartConfig, theme)).toMatchObject({ headerBackground: old, oddRowBackground: '#ffffff' });
});

test('texts that follow a dark theme can be read on grounds of its author', () => {
  // The author fixes light grounds for the header and the odd rows only; the even rows keep the
  // dark one of the theme.
  const chartConfig = { head: { bgcolor: '#D6E4FF' }, body: { oddRowsBgcolor: '#FFFFFF' } };
  const theme = { textColor: '#E6F0FF', evenRowBackground: '#0C2443' };
  // The light text of the theme is replaced just where it lies on a light ground. `text` itself
  // stays, and the odd rows get their own colour.
  expect(resolve(chartConfig, theme)).toMatchObject({ headerText: '#1F2430', oddRowText: '#1F2430', text: '#E6F0FF' });
  // Light text on the dark even row is readable, so no replacement is set.
  expect(resolve(chartConfig, theme).evenRowText).toBeUndefined();
  // `textStyle.color` is the one that `resolveLegacyProfile` reads for the header, and its
  // presence switches the correction off.
  const white = {
    ...chartConfig,
    head: { ...chartConfig.head, fontColor: '#FFFFFF', textStyle: { color: '#FFFFFF' } },
  };
  // White is hard to read on this ground, yet a text colour that the author chose isn't corrected.
  expect(resolve(white, theme).headerText).toBe('#FFFFFF');
});
