/*
 * Checks how colours and theme tokens are worked out, from single colour strings up to whole
 * dashboard themes. Small pure functions are tried with tables of input and result; ThemeManager
 * and DashboardThemeRuntime are made anew where a test changes them. Some functions read the
 * shared `themeManager`, so expectations about automatic colours compare with its current tokens
 * instead of fixed values. Towards the end, the presets are measured for readable contrast, and
 * chart options are filled with the texts of a theme.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { LmColor } from '../../../kernel/colour/LmColor';
import type { ChartOption } from '../../../platform/drawing';
import type { WidgetAppearance } from '../../contracts';
import { resolveThemeAssetUri } from './assets';
import { DashboardThemeRuntime } from './DashboardThemeRuntime';
import { createDefaultVisualTheme, DASHBOARD_THEME_PRESETS, getDashboardThemePreset } from './dashboardPresets';
import { normalizeFixedColor, withFixedAlpha } from './fixedColours';
import { hasExplicitSeriesColor, resolveAdaptiveColors, resolveColor, resolveContainerColor } from './resolveColor';
import { mergeTokens, ThemeManager, themeManager } from './ThemeManager';
import { applyChartTextDefaults } from './textDefaults';
import { backgroundToCss, mergeThemeValues, resolveFilterAppearance } from './visualTheme';
import { withAlpha } from './withAlpha';

// The shared manager and stubbed globals outlive a test. Without this, a stubbed `location` or
// another mode would reach the tests that follow.
afterEach(() => {
  themeManager.setMode('light');
  vi.unstubAllGlobals();
});

// The new alpha replaces one that the colour already has: '#11223344' loses its last pair and
// gives 17, 34, 51. Short hex digits are doubled, so 'a' counts as 'aa', which is 170. What cannot
// be parsed comes back unchanged.
test.each([
  ['#1890ff', 0.2, 'rgba(24, 144, 255, 0.2)'],
  ['#abc', 0.5, 'rgba(170, 187, 204, 0.5)'],
  ['#11223344', 1, 'rgba(17, 34, 51, 1)'],
  ['rgba(1, 2,3, 0.9)', 0.3, 'rgba(1, 2, 3, 0.3)'],
  ['red', 0.3, 'red'],
  [undefined, 0.3, undefined],
])('%s at %d', (colour, alpha, expected) => {
  expect(withAlpha(colour, alpha)).toBe(expected);
});

// The fixed form is upper-case hex, with an alpha pair only below full opacity: 0.5 becomes 80. A
// channel of 256 or an alpha of 1.5 is refused with null, not clamped.
test.each([
  ['transparent', '#00000000'],
  ['#abc', '#AABBCC'],
  ['rgba(0, 128, 255, 1)', '#0080FF'],
  ['rgba(0,0,0,0.5)', '#00000080'],
  ['rgb(256,0,0)', null],
  ['rgba(0,0,0,1.5)', null],
  [7, null],
])('%s as a fixed colour', (colour, expected) => {
  expect(normalizeFixedColor(colour)).toBe(expected);
});

test('a preset gives what follows from its colours, unless it sets that itself', () => {
  // Values for the asked mode join the common ones, so the dark primary colour must not show up
  // here. '#3366ff' is 51, 102, 255 and comes back in the hover and row grounds, while
  // `mapAreaColor` is set by the preset itself and stays.
  const tokens = mergeTokens('light', {
    common: { textColorPrimary: '#102030' },
    light: { primaryColor: '#3366ff', colorPalette: ['#ff0000', '#00ff00'], mapAreaColor: '#111111' },
    dark: { primaryColor: '#000000' },
  });
  expect(tokens).toMatchObject({
    activeColor: '#3366ff',
    mapAreaColor: '#111111',
    hoverBgColor: 'rgba(51, 102, 255, 0.1)',
    tableOddRowBg: 'rgba(51, 102, 255, 0.06)',
    textColorSecondary: 'rgba(16, 32, 48, 0.65)',
    textColorTertiary: 'rgba(16, 32, 48, 0.45)',
    bidirectionalNegativeColor: '#00ff00',
    calendarHeatmapMinColor: 'rgba(255, 0, 0, 0.15)',
  });
  // The negative colour above came from the second palette entry. A palette of one entry has none
  // to give, and the positive colour then stays at its default too.
  expect(mergeTokens('light', { light: { colorPalette: ['#ff0000'] } }).bidirectionalPositiveColor).toBe(
    mergeTokens('light').bidirectionalPositiveColor,
  );
});

test('the tokens of a widget hold while it works, also around another one and after a failure', () => {
  const manager = new ThemeManager();
  // The names 'outer' and 'inner' stand in for colours, as they are only compared, never parsed.
  const tokens = (primaryColor: string) => ({ ...manager.tokens, primaryColor });
  const seen: string[] = [];
  const see = () => seen.push(manager.tokens.primaryColor);
  const fail = () => {
    throw new Error('broken');
  };
  manager.withTokens(tokens('outer'), () => {
    manager.withTokens(tokens('inner'), see);
    // The error has to reach the caller, yet the outer tokens must be back afterwards. The `see()`
    // that follows records this.
    expect(() => manager.withTokens(tokens('inner'), fail)).toThrow('broken');
    see();
  });
  expect([...seen, manager.tokens.primaryColor]).toEqual(['inner', 'outer', mergeTokens('light').primaryColor]);
});

test('who ends a subscription during a change hears no more of it', () => {
  const manager = new ThemeManager();
  const heard: string[] = [];
  // The callback uses `endFirst` and `endSecond` before their lines have run, which works because
  // listeners are first called by `setMode`, when both are set.
  const endFirst = manager.onChange(() => {
    heard.push(`first ${manager.mode}`);
    endFirst();
    endSecond();
  });
  const endSecond = manager.onChange(() => heard.push('second'));
  manager.onChange(() => heard.push('third'));
  manager.setMode('dark');
  // The second listener was removed before its turn and stays silent, while the third is not
  // skipped although the list shrank during the round.
  expect(heard).toEqual(['first dark', 'third']);
});

test('colour settings follow the theme or name a colour', () => {
  const manual = { mode: 'manual', light: '#111111', dark: '#222222' };
  // The stored light colour wins even when 'dark' is passed, since the mode argument has no
  // influence. An automatic setting yields the fallback although it carries a colour.
  expect([resolveColor(manual, 'dark'), resolveColor({ mode: 'auto', light: '#111111' }, 'dark', 'theme')]).toEqual([
    '#111111',
    'theme',
  ]);
  expect([resolveColor('red'), resolveColor(5), resolveColor({ color: '' }, 'dark', 'theme')]).toEqual([
    'red',
    null,
    'theme',
  ]);
  const auto = { mode: 'auto' };
  expect([resolveContainerColor(auto, 'rootBg'), resolveContainerColor(auto), resolveContainerColor(null)]).toEqual([
    'transparent',
    themeManager.tokens.surfaceBg,
    '',
  ]);
  // `{ color: auto }` is unwrapped first and so counts as automatic. An empty `colorStops` list
  // still counts as a choice, because being a list is enough.
  expect([auto, '', '#f00', { color: auto }, { from: '#f00' }, { colorStops: [] }].map(hasExplicitSeriesColor)).toEqual(
    [false, false, true, false, true, true],
  );
  // The outer `mode: 'auto'` must survive: the option itself is the root and is never replaced,
  // and a plain string is no colour setting. List entries are replaced in place, and those without
  // a mode are searched further down.
  const option = {
    a: { color: auto },
    list: [manual, { deep: { c: { mode: 'fixed', color: '#333333' } } }],
    mode: 'auto',
  };
  resolveAdaptiveColors(option);
  expect(option).toEqual({
    a: { color: themeManager.tokens.textColorPrimary },
    list: ['#111111', { deep: { c: '#333333' } }],
    mode: 'auto',
  });
});

test('an override never takes a value away', () => {
  const base = { border: { width: 1, color: '#DDDDDD' }, palette: ['a', 'b'] };
  expect(mergeThemeValues(base, { border: { width: 2, color: null }, palette: ['x'] })).toEqual({
    border: { width: 2, color: '#DDDDDD' },
    palette: ['x'],
  });
  // `JSON.parse` makes "__proto__" an ordinary own key, which an object literal would not. Nothing
  // of it may arrive in the result.
  expect(mergeThemeValues({}, JSON.parse('{"__proto__":{"a":1}}'))).toEqual({});
});

test('filter controls take the colours of their frame', () => {
  const base = { background: { type: 'image', fallbackColor: '#1A2B3C' }, themeColor: '#3366FF' } as const;
  // A picture is represented by its fallback colour. The selected ground is the theme colour at
  // 0.12, and 0.12 × 255 rounds to 31, or 1F. Without a title font the default text colour steps
  // in, except where the override names its own.
  expect(resolveFilterAppearance(base, { inputTextColor: '#FF0000' })).toMatchObject({
    inputBackground: '#1A2B3C',
    inputTextColor: '#FF0000',
    selectedBackground: '#3366FF1F',
    selectedTextColor: '#091E40',
  });
  expect(withFixedAlpha('#70A5EF', 0.25)).toBe('#70A5EF40');
});

test('pictures of themes lie elsewhere for pages below "/chart/"', () => {
  const uris = ['/bi/static/a.png', ' static/a.png', '/static/a.png', ' '];
  // On ordinary pages a leading '/bi' is dropped and a relative path stays relative. Below
  // "/chart/", in any letter case, each of these paths ends up under '/bi/static'. Blank text
  // gives an empty string both times.
  expect(uris.map((uri) => resolveThemeAssetUri(uri, '/main'))).toEqual([
    '/static/a.png',
    'static/a.png',
    '/static/a.png',
    '',
  ]);
  expect(uris.map((uri) => resolveThemeAssetUri(uri, '/x/CHART/y'))).toEqual([
    '/bi/static/a.png',
    '/bi/static/a.png',
    '/bi/static/a.png',
    '',
  ]);
});

test('a dashboard theme resolves preset, overrides and the widget', () => {
  const theme = createDefaultVisualTheme();
  theme.overrides.chart = { palette: ['#101010'] };
  const runtime = new DashboardThemeRuntime({ ...theme, presetId: 'classic-dark' });
  // Three layers meet here: the ground comes from the preset, the palette from the theme's
  // overrides and the text colour from the widget.
  expect(runtime.resolveWidgetTokens({ chart: { font: { color: '#ABCDEF' } } })).toMatchObject({
    colorPalette: ['#101010'],
    textColorPrimary: '#ABCDEF',
    surfaceBg: getDashboardThemePreset('classic-dark').component.background!.color,
  });
  const listener = vi.fn();
  runtime.onChange(listener);
  runtime.setVisualTheme({ ...theme, presetId: 'nobody has it' }, { notify: false });
  expect(listener).not.toHaveBeenCalled();
  // An unknown preset falls back to the first one. Just the component is compared, since `theme`
  // still carries the palette override.
  expect(runtime.snapshot.component).toEqual(DASHBOARD_THEME_PRESETS[0]!.component);
  // Presets are shared between runtimes, so they are frozen, and `Object.assign` throws on a
  // frozen target.
  expect(() => Object.assign(DASHBOARD_THEME_PRESETS[0]!.chart, { palette: [] })).toThrow();
});

test('figures don’t take the colour of their title, unless theirs could not be read on a ground of the widget’s own', () => {
  const runtime = new DashboardThemeRuntime(createDefaultVisualTheme());
  const figures = (component: WidgetAppearance['component']) =>
    runtime.resolveWidgetTokens({ component }).textColorPrimary;
  const background = { type: 'color', color: '#101828' } as const;
  expect(figures({ titleFont: { color: '#FF0000' } })).toBe(figures({}));
  expect(figures({ titleFont: { color: '#FFFFFF' }, background })).toBe('#FFFFFF');
  // Neither ground has a colour against which the usual text could be judged, so the title's
  // colour is taken here as well.
  for (const unknown of [{ type: 'image' }, { type: 'color', color: 'transparent' }] as const) {
    expect(figures({ titleFont: { color: '#FFFFFF' }, background: unknown })).toBe('#FFFFFF');
  }
});

/** How well a text can be read on grounds that lie over each other, the lowest first; 21 is black on white. */
function contrast(text: string | undefined, ...grounds: (string | undefined)[]): number {
  // A missing colour becomes a loud magenta, so that it is measured like any other. The text goes
  // last, as the topmost layer.
  const layers = [...grounds, text].map((colour) => new LmColor(colour ?? '#FF00FF').toRgb());
  const over = (below: number[], { r, g, b, a }: (typeof layers)[number]) =>
    [r, g, b].map((channel, place) => channel * a + below[place]! * (1 - a));
  // Blending starts on black, which an opaque lowest ground covers completely.
  const ground = layers.slice(0, -1).reduce(over, [0, 0, 0]);
  // Relative luminance as WCAG defines it. The divisor 3294.6 is 255 × 12.92 in one step. The
  // added 0.05 makes white 1.05 and black 0.05, hence the ratio of 21.
  const light = (colour: number[]) => {
    const [r, g, b] = colour.map((channel) =>
      channel / 255 <= 0.04045 ? channel / 3294.6 : ((channel / 255 + 0.055) / 1.055) ** 2.4,
    );
    return 0.2126 * r! + 0.7152 * g! + 0.0722 * b! + 0.05;
  };
  // A translucent text is blended with its ground before it is measured, as it would appear on
  // screen.
  const [one, other] = [light(ground), light(over(ground, layers.at(-1)!))];
  return Math.max(one, other) / Math.min(one, other);
}

test.each(DASHBOARD_THEME_PRESETS.map((preset) => [preset.label, preset] as const))(
  'every text of the theme %s can be read',
  (_label, { id, dashboard, component, chart, filter, table }) => {
    vi.stubGlobal('location', { pathname: '/' });
    const runtime = new DashboardThemeRuntime({ ...createDefaultVisualTheme(), presetId: id });
    const tokens = runtime.resolveWidgetTokens();
    const page = backgroundToCss(dashboard.background).color;
    const card = backgroundToCss(component.background).color;
    const own = runtime.resolveWidgetAppearance().filter;
    const text = String((table.font as { color: string }).color);
    // Row grounds may be translucent, so the card is put beneath each of them when they are
    // measured.
    const rows = ['bodyBackground', 'evenRowBackground', 'hoverBackground', 'selectedRowBackground'];
    const readable = {
      title: contrast(component.titleFont!.color, card),
      chart: contrast(chart.font!.color, card),
      note: contrast(tokens.textColorTertiary, card),
      'note on the page': contrast(tokens.textColorTertiary, page),
      header: contrast(text, card, String(table.headerBackground)),
      ...Object.fromEntries(rows.map((row) => [row, contrast(text, card, String(table[row]))])),
      control: contrast(own.inputTextColor, own.inputBackground),
      choice: contrast(own.selectedTextColor, own.inputBackground, own.selectedBackground),
      accent: contrast(filter.themeColor, card),
    };
    // 4.5 is the WCAG AA minimum for normal text. Keeping the failing entries lets the message
    // name each poor text with its ratio.
    const poor = Object.entries(readable).filter(([, ratio]) => ratio < 4.5);
    expect(poor).toEqual([]);
  },
);

test('texts take the look of the theme where the author chose none', () => {
  const tokens = { ...mergeTokens('dark'), chartTextColor: '#ABABAB', chartTextSize: 15 };
  const option: ChartOption = {
    xAxis: { axisLabel: { color: '#000000', fontSize: 9 } },
    yAxis: [{ axisLabel: { color: '#000000' } }],
    legend: {},
    series: [
      { type: 'pie', label: { color: '#000' } },
      { type: 'pie', label: { color: '#00ff00' } },
      { type: 'sankey' },
    ],
  };
  // The x axis is automatic in colour, so the stored black gives way, and its nested size 20 beats
  // the stored 9. The single y axis record serves the first axis of the list. The first pie's
  // '#000' counts as stored black because no label colour is configured; the green one is left
  // alone.
  applyChartTextDefaults(option, tokens, {
    xAxis: { axisLabel: { color: { mode: 'auto' }, textStyle: { fontSize: 20 } } },
    yAxis: { axisLabel: { color: '#ff0000' } },
  });
  expect(option).toMatchObject({
    xAxis: { axisLabel: { color: '#ABABAB', fontSize: 20 } },
    yAxis: [{ axisLabel: { color: '#ff0000', fontSize: 15 } }],
    legend: { textStyle: { color: '#ABABAB' } },
    series: [{ label: { color: '#ABABAB' } }, { label: { color: '#00ff00' } }, { label: { color: '#ABABAB' } }],
  });
});
