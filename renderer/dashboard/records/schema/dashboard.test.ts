/*
 * Fills the page and toolbar panels from a config, edits them by writing to `default`, stores them
 * and looks at the resulting record. Some tests store the whole panel, others go through `Edits`,
 * which must be created before the first edit because it remembers the values that the panel
 * opened with. Two configs serve throughout: one with a theme, and one whose toolbar, watermark
 * and theme mode come in older forms.
 */
import { expect, test } from 'vitest';
import { salesOverview } from '../../../../sample-server/data/reports/salesOverview';
import type { SchemaBlock } from '../../../charts/core/definition/ChartDefinition';
import type { DashboardConfig } from '../../../contracts/dashboard';
import { recordOf } from '../../../kernel/records';
import { groundOf } from '../page';
import { readSetting } from '../read';
import { pageSettings, storeDashboardSettings, toolbarSettings } from './dashboard';
import { Edits } from './Edits';

/**
 * Searches depth first. A group that has the key is not an answer but is searched in turn, so
 * `toolbar` or `canvas` as a section never hides a setting.
 */
const settingOf = (schema: readonly SchemaBlock[], key: string): SchemaBlock | undefined => {
  for (const block of schema) {
    const found = block.key === key && block.widget !== undefined ? block : settingOf(block.children ?? [], key);
    if (found) return found;
  }
  return undefined;
};

const overview = readSetting(structuredClone(salesOverview.setting));
const older = readSetting({
  version: 2,
  canvas: { width: 800, scaling: 'fill', themeMode: 'dark', own: 1, style: { background: '#123456' } },
  toolbar: { show: true, items: ['print'], color: '#ff0000' },
  watermark: { text: 'A', rotate: 0 },
});

test.each([
  ['a dashboard with a theme', overview],
  ['one without, in older forms', older],
])('%s shows its own settings, and changing one changes no other', (_, config) => {
  for (const read of [(one: DashboardConfig) => pageSettings(one, 3), toolbarSettings]) {
    const once = storeDashboardSettings(config, read(config));
    expect(storeDashboardSettings(once, read(once))).toEqual(once);
    // The very same array: storing replaces only the parts that the panel has sections for.
    expect(once.charts).toBe(config.charts);
    // Compared through `groundOf`, since storing may move a colour from `background` to
    // `backgroundColor` without changing what is seen.
    expect(groundOf(once.canvas.style)).toEqual(groundOf(config.canvas.style));
    expect(once.data).toBe(config.data);
  }
});

test('a setting is stored where the record has it', () => {
  const page = pageSettings(older, 3);
  const values = ['scaling', 'mode', 'watermark__direction', 'background'].map((key) => settingOf(page, key)?.default);
  // `rotate: 0` has to arrive as 0 and not as the default of 45, and `dark` is found although it
  // stands in the canvas.
  expect(values).toEqual(['fill', 'dark', 0, { show: false, value: '' }]);
  settingOf(page, 'width')!.default = 640;
  const toolbar = toolbarSettings(older);
  settingOf(toolbar, 'full__open')!.default = true;
  // Both panels were filled from `older`, yet the second store keeps the width of 640, because a
  // toolbar schema touches no canvas.
  const changed = storeDashboardSettings(storeDashboardSettings(older, page), toolbar);
  expect(changed).toMatchObject({
    canvas: { width: 640, scaling: 'fill', own: 1 },
    toolbar: { toolbar: { full__open: true, print__open: true, color: '#ff0000' } },
    watermark: { watermark__content: 'A', watermark__open: true },
  });
  expect(changed.toolbar).not.toHaveProperty('toolbar.full__name');
});

test('only what was touched is stored, and one screen stays as high as a page that says nothing of it', () => {
  const low = readSetting({ version: 2, canvas: { width: 800, height: 777 } });
  const panel = pageSettings(low, 1);
  const edits = new Edits(panel);
  settingOf(panel, 'scaling')!.default = 'keepRatio';
  const kept = storeDashboardSettings(low, edits.schemaOf());
  expect(kept).toEqual({ ...low, canvas: { ...low.canvas, scaling: 'keepRatio' } });
  settingOf(panel, 'height')!.default = 900;
  const higher = storeDashboardSettings(kept, edits.schemaOf());
  // The page has no `singleHeight`, so the panel shows its height there: 777 at first, 900 after
  // the edit. `follow` moves the shown value and its opening value together, so the setting still
  // counts as untouched and is not stored below.
  expect(edits.follow(pageSettings(higher, 1)).map(({ key, default: value }) => [key, value])).toEqual([
    ['singleHeight', 900],
  ]);
  expect(storeDashboardSettings(higher, edits.schemaOf()).canvas).not.toHaveProperty('singleHeight');
});

test('how the picture of a page fills it is shown in words, and stays as it was stored', () => {
  const fillOf = (size: object) => {
    const style = { backgroundImage: '/a.png', ...size };
    const page = readSetting({ version: 2, canvas: { width: 800, style } });
    const panel = pageSettings(page, 1);
    const edits = new Edits(panel);
    settingOf(panel, 'width')!.default = 640;
    // The panel shows a size such as 1 in words, but only the width was touched, so the number
    // must stay in the record.
    expect(storeDashboardSettings(page, edits.schemaOf()).canvas.style).toEqual(page.canvas.style);
    return settingOf(panel, 'backgroundSize')?.default;
  };
  const sizes = [
    {},
    { backgroundSize: 1 },
    { backgroundSize: '2' },
    { backgroundSize: 3 },
    { backgroundSize: 'cover' },
  ];
  expect(sizes.map(fillOf)).toEqual(['contain', '100% 100%', 'auto', 'cover', 'cover']);
});

test('a toolbar button that gets a name keeps its icon, and one that gets an icon its name', () => {
  const panel = toolbarSettings(older);
  // Reads `changed` when called, so it may not be called before the first assignment below.
  const buttons = () => recordOf(recordOf(changed.toolbar).toolbar);
  settingOf(panel, 'print__name')!.default = '打印本页';
  settingOf(panel, 'full__icon')!.default = { open: true, icon: 'star' };
  let changed = storeDashboardSettings(older, panel);
  expect(buttons()).toMatchObject({ print__icon: { open: true }, full__name: expect.stringMatching(/./) });
  settingOf(panel, 'color')!.default = '#00ff00';
  // The panel dates from before the first store, so this shows that storing it again does not lose
  // the icon and name added then.
  changed = storeDashboardSettings(changed, panel);
  expect(buttons()).toMatchObject({ print__icon: { open: true }, full__name: expect.stringMatching(/./) });
  // An icon that already stood alone in the record is left alone; no name is made up for it.
  const iconAlone = { ...older, toolbar: { toolbar: { full__open: true, full__icon: { open: true } } } };
  changed = storeDashboardSettings(iconAlone, toolbarSettings(iconAlone));
  expect(buttons().full__name).toBeUndefined();
});

test('a page with a theme takes its ground from there, and only reports for both screens have a phone', () => {
  expect(settingOf(pageSettings(overview, 1), 'backgroundColor')).toBeUndefined();
  expect(settingOf(pageSettings(older, 1), 'backgroundColor')).toBeDefined();
  expect([1, 2, 3].map((type) => Boolean(settingOf(pageSettings(older, type as 1), 'previewWidth')))).toEqual([
    ...[false, false, true],
  ]);
});
