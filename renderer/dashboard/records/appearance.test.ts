/*
 * Checks how the frame and title of a widget pass between the settings panel and its `appearance`,
 * which lies over the theme of the dashboard. The first tests call the two conversions directly,
 * one way and then there and back. The later ones go the way of an editor: openSettings fills a
 * schema from record and theme, `edit` changes items in it, and `store` makes the new record. What
 * they compare is mostly what gets stored, since values that merely come from the theme must not
 * end up in the widget.
 */
import { expect, test } from 'vitest';
import type { SchemaBlock } from '../../charts/core/definition/ChartDefinition';
import { defaultContainerConfig } from '../../charts/core/definition/defaults';
import { DashboardThemeRuntime } from '../../charts/core/theme/DashboardThemeRuntime';
import { createDefaultVisualTheme } from '../../charts/core/theme/dashboardPresets';
import type { ChartOptionV2 } from '../../contracts/widget';
import { fieldStyle } from '../runtime/controls/base/schema';
import { appearanceToGeneralConfig, generalConfigToAppearance, type PanelTheme } from './appearance';
import { openSettings } from './schema/open';
import { echoSettings } from './schema/store';

/**
 * In the order of CSS, where two radii stand for opposite corners: '4 8' gives 4 to top left and
 * bottom right, and 8 to the others.
 */
const corners = (topLeft: number, topRight: number) => ({
  ...{ topLeft, topRight, bottomRight: topLeft, bottomLeft: topRight },
});
const image = { type: 'image', fallbackColor: '#00000000', position: 'center center' };

// The less obvious cases: a picture of size 'auto' is repeated, a gradient with `show` false gives
// way to the plain colour, and a title whose `subStyle` is 'none' gets a transparent ground
// instead of nothing, which would let the theme through. Sizes lose their unit, and 'bold' becomes
// 700.
test.each<[object, object]>([
  [
    { style: { backgroundImage: 'url("/a b.png")', backgroundSize: 'auto' } },
    { background: { ...image, uri: '/a b.png', fit: 'auto', repeat: 'repeat' } },
  ],
  [
    { style: { background: { show: false, value: 'x' }, backgroundColor: '#112233' } },
    { background: { type: 'color', color: '#112233' } },
  ],
  [{ titleStyle: { subStyle: 'none' } }, { titleBackground: { type: 'color', color: '#00000000' } }],
  [{ style: { borderRadius: '4 8' } }, { radius: corners(4, 8) }],
  [{ style: { borderRadius: 6 } }, { radius: corners(6, 6) }],
  [{ style: { boxShadow: 'none' } }, { shadow: { enabled: false } }],
  [
    { title: { textAlign: 'center' }, titleStyle: { textStyle: { fontSize: '18px', fontWeight: 'bold' } } },
    { titleFont: { size: 18, weight: 700, align: 'center' } },
  ],
])('the panel %j says %j', (panel, component) => {
  expect(generalConfigToAppearance(panel as never)).toEqual(component);
});

test('a panel that follows the theme says nothing', () => {
  const auto = { mode: 'auto' };
  // Automatic colours count as not set, and the empty font is pruned with the records around it.
  // Padding is left out by this conversion; storing adds it separately.
  const panel = { style: { backgroundColor: auto, borderColor: auto, padding: '1px' }, titleStyle: { textStyle: {} } };
  expect(generalConfigToAppearance(panel)).toEqual({});
});

test('what the panel shows of an appearance means the same again', () => {
  const component = {
    background: { type: 'gradient', value: 'linear-gradient(red, blue)' },
    border: { width: 2, style: 'dashed', color: '#112233' },
    radius: corners(4, 8),
    shadow: { enabled: true, x: 1, y: 2, blur: 3, spread: 4, color: '#112233' },
    titleBackground: { type: 'style', styleId: 'bar', fallbackColor: '#445566' },
    titleFont: {
      family: 'serif',
      size: 18,
      weight: 600,
      italic: true,
      underline: false,
      color: '#000000',
      align: 'right',
    },
  };
  // Numbers go out as lengths such as '2px' and come back as 2. Italic and underline pass through
  // words of CSS, so even `underline: false` survives, as 'none'. The title keeps its fallback
  // colour as the background colour under the decoration.
  expect(generalConfigToAppearance(appearanceToGeneralConfig(component))).toEqual(component);
});

/**
 * `frame` decides both which part of the theme lies under the widget and under which key of
 * `appearance` its own values are stored.
 */
const themed = (presetId: string, frame: PanelTheme['frame'] = 'component'): PanelTheme => ({
  ...new DashboardThemeRuntime({ ...createDefaultVisualTheme(), presetId }).snapshot,
  frame,
});
const [deepSea, warmPaper] = [themed('deep-sea'), themed('warm-paper')];

/**
 * A record with a frame in its container. Under a theme its '9px' border must give way, while
 * `ofTomorrow`, which no schema knows, has to outlive every edit.
 */
const widget = {
  ...{ version: 2, id: 'a', type: 'Bar', dimensions: [], measures: [] },
  container: { style: { padding: '3px', borderWidth: '9px', ofTomorrow: 1 }, title: { show: true, text: 'A' } },
} as unknown as ChartOptionV2;

/** Edits settings of the container as a panel does. */
function edit(chart: ChartOptionV2, theme: PanelTheme | undefined, values: Record<string, unknown>): ChartOptionV2 {
  const { items, store } = openSettings(defaultContainerConfig(), chart, 'container', { theme });
  for (const [path, value] of Object.entries(values)) {
    // A path has two parts, section and key. A misspelt one throws here instead of leaving the
    // test to pass without an edit.
    const [section, key] = path.split('.');
    const item = items.find((one) => one.key === section)!.children!.find((one) => one.key === key)!;
    // The flag marks the value as the author's. Without it, a width equal to that of the theme
    // would look like one nobody has touched.
    Object.assign(item, { default: value, isOwn: true });
  }
  return store(chart);
}

test('under a theme, only what its author has set of a frame belongs to the widget', () => {
  // Saving without an edit must not copy the theme into the record, nor move the old border from
  // the container into `appearance`.
  const once = edit(widget, deepSea, {});
  expect(once.appearance).toBeUndefined();
  expect(once.container).toMatchObject({ style: { ofTomorrow: 1 }, title: { show: true, text: 'A' } });
  const wide = edit(once, deepSea, { 'style.borderWidth': 3 });
  expect(wide.appearance).toEqual({ component: { border: { width: 3 } } });
  // Opened under another theme, the earlier width stays because it is the widget's own. The bare 4
  // is stored as a length, and padding goes to `appearance` too.
  const later = edit(wide, warmPaper, { 'titleStyle.textStyle': { color: '#ff0000' }, 'style.padding': 4 });
  expect(later.appearance).toEqual({
    component: { border: { width: 3 }, titleFont: { color: '#ff0000' }, padding: '4px' },
  });
  // The very width of the theme, chosen on purpose.
  expect(edit(once, deepSea, { 'style.borderWidth': 1 }).appearance).toEqual({ component: { border: { width: 1 } } });
  // Storing drops the old title font before it adds what the panel says, so an emptied font
  // follows the theme again. An automatic colour likewise says nothing.
  const free = edit(later, warmPaper, { 'titleStyle.textStyle': {}, 'style.backgroundColor': { mode: 'auto' } });
  expect(free.appearance?.component).not.toHaveProperty('titleFont');
});

test('what the panel does not know of an appearance stays', () => {
  // The panel cannot show a ground of type 'style', so storing carries it over as long as no other
  // ground is chosen. `hoverShadow` and the `chart` part are not managed by the panel and pass
  // through.
  const own = {
    component: { background: { type: 'style', styleId: 'component-glow' }, hoverShadow: true },
    chart: { a: 1 },
  };
  const chart = { ...widget, appearance: own } as ChartOptionV2;
  expect(edit(chart, deepSea, { 'style.borderWidth': 3 }).appearance).toEqual({
    component: { ...own.component, border: { width: 3 } },
    chart: { a: 1 },
  });
});

test('without a theme, all of it belongs to the container', () => {
  // The new width replaces '9px' in the container itself, and the padding there stays as it was.
  const { container, appearance } = edit(widget, undefined, { 'style.borderWidth': 3 });
  expect([container.style?.borderWidth, container.style?.padding, appearance]).toEqual(['3px', '3px', undefined]);
});

test('a filter control has a frame of its own in themes, and its fields follow them too', () => {
  const theme = themed('deep-sea', 'filter');
  const control = {
    ...widget,
    type: 'TextDropDown',
    chartConfig: { filterStyle: { color: '#ff0000' } },
    extensions: {},
  };
  // Same edit as for a chart, but stored under `filter`, because the theme was made with that
  // frame.
  expect(edit(control, theme, { 'style.borderWidth': 3 }).appearance).toEqual({ filter: { border: { width: 3 } } });
  const fields = () => [{ key: 'filterStyle', children: fieldStyle().children as SchemaBlock[] }];
  const { items, store } = openSettings(fields(), control, 'chart', { theme });
  const values = Object.fromEntries(items[0]!.children!.map(({ key, default: value }) => [key, value]));
  // The record has only a text colour, so these three values come from the theme.
  expect(values).toMatchObject({ borderWidth: 1, borderColor: '#1C4A7D', backgroundColor: '#0D2747' });
  // No flag is needed here, as 4 differs from the 1 of the theme. Border and background colours,
  // shown but not changed, must stay out of the record.
  items[0]!.children!.find(({ key }) => key === 'borderWidth')!.default = 4;
  expect(store(control).chartConfig.filterStyle).toEqual({
    color: '#ff0000',
    borderWidth: 4,
  });
});

// Tables take the font of the theme's `table` part and other widgets that of its `chart` part,
// hence the two colours.
test.each([
  ['Bar', { fontSize: 12, color: '#E3F1FFCC' }],
  ['BaseTable', { fontSize: 12, color: '#E3F1FF' }],
])('the fonts of a %s tell what the theme gives them', (type, font) => {
  const [item] = echoSettings([{ key: 'textStyle', widget: 'fontStyle', default: {} }], { ...widget, type }, 'chart', {
    theme: deepSea,
  });
  // The theme's font stands beside the value in `themed`, and `default` stays empty, so the panel
  // can show it without making it a setting of the widget.
  expect(item).toMatchObject({ default: {}, themed: font });
});
