import { cssUrl, resolveThemeAssetUri } from '../../../charts/core/theme/assets';
import { DASHBOARD_THEME_PRESETS, type DashboardThemePreset } from '../../../charts/core/theme/dashboardPresets';
import { backgroundToCss } from '../../../charts/core/theme/visualTheme';
import type { Background } from '../../../contracts/widget';
import { type ElementWrapper, h } from '../../../widgets/base/h';
import { cssPrefix, getLang, t } from '../toolkit';

const NAME = `${cssPrefix}-visual-theme-preset`;

const BARS = [58, 32, 74, 44, 88, 61];
const ROWS = [72, 92, 58, 80];
const CELLS = [35, 58, 28];
const LETTERS = 7;

const wear = (element: ElementWrapper, background: Background | undefined, size: string): ElementWrapper =>
  element.css({
    backgroundColor: backgroundToCss(background).color,
    ...(background?.uri && {
      backgroundImage: cssUrl(resolveThemeAssetUri(background.uri)),
      backgroundSize: size,
      backgroundPosition: 'center',
      backgroundRepeat: 'no-repeat',
    }),
  });

/** A small dashboard in the looks of a preset. */
export function renderPresetPreview({ dashboard, component, chart, table }: DashboardThemePreset): HTMLElement {
  const palette = chart.palette ?? [];
  const colourAt = (place: number) => palette[place % palette.length];
  const { headerBackground, bodyBackground, font } = table as Record<string, string> & { font?: { color?: string } };
  const panel = (className: string, ...content: ElementWrapper[]) => {
    const marks = Array.from({ length: LETTERS }, () => h('i').css('background', chart.font?.color));
    const box = h('span', `mini-panel ${className}`).children(h('span', 'mini-title').children(...marks), ...content);
    return wear(box, component.background, '100% 100%').css('border-color', component.border?.color);
  };
  const bars = BARS.map((height, place) => h('i').css({ height: `${height}%`, background: colourAt(place) }));
  const rows = ROWS.map((width, place) =>
    h('span', 'mini-row').children(
      h('i').css({ width: '28%', background: colourAt(place) }),
      h('i').css({ width: `${Math.max(24, width - 28)}%`, background: colourAt(place + 1) }),
    ),
  );
  const lines = [headerBackground, bodyBackground, bodyBackground].map((background) =>
    h('span', 'mini-row')
      .css('background', background)
      .children(...CELLS.map((width) => h('i').css({ width: `${width}%`, background: font?.color }))),
  );
  const page = h('span', `${NAME}-preview`).children(
    h('span', 'mini-top').children(
      panel('mini-bar', h('span', 'mini-content').children(...bars)),
      panel('mini-rows', h('span', 'mini-content').children(...rows)),
    ),
    panel('mini-table', h('span', 'mini-content').children(...lines)),
  );
  return wear(page, dashboard.background, 'cover').el;
}

/** All presets, each with its miniature. */
export function renderPresets(presetId: string, select: (presetId: string) => void): HTMLElement {
  const buttons = DASHBOARD_THEME_PRESETS.map((preset) => {
    const { id, label, labelEn, dashboard } = preset;
    const name = getLang() === 'en' ? labelEn : label;
    const button = h('button', NAME)
      .attr({ type: 'button', title: name, 'aria-pressed': id === presetId })
      .active(id === presetId, 'selected')
      .children(renderPresetPreview(preset), h('span', 'label').innerText(name))
      .on('click', () => select(id));
    if (dashboard.background?.assetStatus === 'unavailable') {
      button.child(h('span', 'fallback').innerText(t('themeImageFallback')));
    }
    return button;
  });
  return h('div', `${NAME}s`).children(...buttons).el;
}
