/*
 * Tests the theme panel of a dashboard through its own buttons and inputs. Each test gets a new
 * panel on the light theme, and its 'preview' and 'apply' events are collected in `shown` and
 * `applied`. Previews come with the animation frame, so the tests wait for one before reading
 * `shown`, while applied themes are read right after the click.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { DASHBOARD_THEME_PRESETS } from '../../../charts/core/theme/dashboardPresets';
import type { VisualTheme } from '../../../contracts/widget';
import { setLang } from '../toolkit';
import { createVisualTheme } from './draft';
import { VisualThemePanel } from './VisualThemePanel';

const light = createVisualTheme(null);
/**
 * Each entry holds the two arguments of a 'preview' event: the theme, and whether it is still a
 * draft.
 */
const shown: [VisualTheme, boolean][] = [];
const applied: VisualTheme[] = [];
let panel: VisualThemePanel;

beforeEach(() => {
  setLang('zh');
  // Empties both arrays in place, since they are constants that the listeners below push into.
  shown.length = applied.length = 0;
  panel = new VisualThemePanel();
  panel
    .on('preview', (...shows) => void shown.push(shows))
    .on('apply', (theme) => void applied.push(theme))
    .update({ appearanceVersion: 2, visualTheme: light });
  document.body.append(panel.el);
});
afterEach(() => panel.destroy());

const buttonOf = (text: string) =>
  [...panel.el.querySelectorAll<HTMLElement>('button, label')].find((one) => one.textContent!.trim() === text)!;
const click = (...texts: string[]) => {
  for (const text of texts) buttonOf(text).click();
};
/**
 * Resolves at the next animation frame, after callbacks that were requested earlier for the same
 * frame.
 */
const frame = () => new Promise(requestAnimationFrame);

/** The row of a setting of the custom tab. */
const rowOf = (title: string) =>
  [...panel.el.querySelectorAll<HTMLElement>('.lmchart-row')].find(
    (row) => row.querySelector('.lmchart-row_label')?.textContent === title,
  )!;
const resetOf = (title: string) => rowOf(title).querySelector<HTMLButtonElement>('[title="恢复预设值"]')!;

test('a preset is shown once a frame, kept by "apply" and dropped by "cancel"', async () => {
  // Two presets are clicked within one frame, so only the second is previewed.
  click('深海蓝幕', '暖阳米白');
  await frame();
  expect(shown.map(([{ presetId }, isDraft]) => [presetId, isDraft])).toEqual([['warm-paper', true]]);
  expect(panel.el.textContent).toContain('预览中');
  click('取消');
  await frame();
  expect(shown.at(-1)).toEqual([light, false]);
  expect(panel.el.querySelector('.selected')!.textContent).toBe('经典浅色');
  click('深海蓝幕', '应用');
  expect([applied.length, applied[0]!.presetId, panel.isDraft]).toEqual([1, 'deep-sea', false]);
  await frame();
  panel.apply();
  // Two previews in all: the draft and the return to the light theme. Applying before a frame has
  // passed adds none, and a second `apply` without a draft does nothing.
  expect([shown.length, applied.length]).toEqual([2, 1]);
});

test('one changed size of a font stays under the next preset, and nothing else does', async () => {
  click('自定义', '组件');
  const size = rowOf('标题文字').querySelector<HTMLInputElement>('.lmchart-font_size input')!;
  // With no size set, the input is empty and the preset's size stands as its placeholder.
  expect(size.placeholder).toBe('14');
  size.value = '24';
  // Setting `value` from a script fires no events, so both are sent by hand.
  size.dispatchEvent(new Event('input', { bubbles: true }));
  size.dispatchEvent(new Event('change', { bubbles: true }));
  expect(resetOf('标题文字').disabled).toBe(false);
  panel.changeBasePreset('deep-sea');
  await frame();
  expect(shown.at(-1)![0]).toMatchObject({
    presetId: 'deep-sea',
    overrides: { component: { titleFont: { size: 24 } } },
  });
  // `toMatchObject` lets further keys pass, so the keys are checked apart: the size alone may be
  // stored.
  expect(Object.keys(shown.at(-1)![0].overrides.component!.titleFont!)).toEqual(['size']);
  resetOf('标题文字').click();
  click('应用');
  // After the reset no trace of the override is left, and the theme differs from the light one
  // only by its preset.
  expect(applied).toEqual([{ ...light, presetId: 'deep-sea' }]);
});

test('texts of tables can be underlined, those of charts, which are painted, can not', () => {
  click('自定义', '图表');
  const signs = () => [...rowOf('文字').querySelectorAll('.lmchart-toggle')].map(({ textContent }) => textContent);
  expect(signs()).toEqual(['B', 'I']);
  click('表格');
  expect(signs()).toEqual(['B', 'I', 'U']);
});

test('a ground keeps its colour on the way to a picture and back', () => {
  click('自定义');
  panel.updateOverride('dashboard', { key: 'background' }, { type: 'color', color: '#112233' });
  panel.changeBasePreset('classic-dark');
  click('图片');
  expect(rowOf('背景').querySelector('.lmchart-uploadPictures')).not.toBeNull();
  // The picture mode is left again without a picture, and the colour set before comes back.
  click('颜色', '应用');
  expect(applied[0]!.overrides.dashboard).toEqual({ background: { type: 'color', color: '#112233' } });
});

test('a theme with members of the wrong kind can be mended in the panel', () => {
  const error = vi.spyOn(console, 'error');
  // Wrong kinds on purpose: a string for a list, a number for a font, an array for a border. The
  // cast gets them past the type check.
  const overrides = {
    chart: { palette: 'red', font: 5 },
    component: { background: '#112233', border: [], radius: {} },
  };
  panel.update({ visualTheme: { ...light, overrides } as unknown as VisualTheme });
  // Opens each tab once, so that every one has to draw itself from the broken members.
  click('自定义', '图表', '组件', '表格', '筛选');
  expect(error).not.toHaveBeenCalled();
  click('组件');
  resetOf('背景').click();
  click('应用');
  expect(applied[0]!.overrides.component).not.toHaveProperty('background');
});

test('a dashboard without a theme has no panel, and a later theme takes the place of a draft', async () => {
  click('深海蓝幕');
  // Version 1 has no theme panel: the element hides and its presets are gone.
  panel.update({ appearanceVersion: 1 });
  expect([panel.el.hidden, panel.el.querySelectorAll('.lmchart-visual-theme-preset').length]).toEqual([true, 0]);
  panel.update({ appearanceVersion: 2, visualTheme: { ...light, presetId: 'graphite-gold' } });
  expect([panel.el.hidden, panel.isDraft]).toEqual([false, false]);
  await frame();
  // The draft picked at the start is never previewed, since the update replaced it before its
  // frame came.
  expect(shown.map(([{ presetId }, isDraft]) => [presetId, isDraft])).toEqual([['graphite-gold', false]]);
});

test('the panel stays where it was scrolled to, in both languages', async () => {
  // The panel is made small so that its body overflows; otherwise `scrollTop` could not be set to
  // 120.
  Object.assign(panel.el.style, { height: '300px', width: '300px' });
  const body = panel.el.querySelector<HTMLElement>('.lmchart-visual-theme-body')!;
  body.scrollTop = 120;
  click('暮色紫调');
  expect(body.scrollTop).toBe(120);
  const error = vi.spyOn(console, 'error');
  setLang('en');
  const english = new VisualThemePanel();
  english.update({ appearanceVersion: 2 });
  const labels = [...english.el.querySelectorAll('.label')].map(({ textContent }) => textContent);
  expect(labels).toEqual(DASHBOARD_THEME_PRESETS.map(({ labelEn }) => labelEn));
  // No Chinese character may be left in the English panel, which would point to a text without a
  // translation.
  expect(english.el.textContent).not.toMatch(/[一-鿿]/);
  expect(error).not.toHaveBeenCalled();
  english.destroy();
});
