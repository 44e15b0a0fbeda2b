/*
 * Builds the settings panels for a dashboard's page and toolbar, and puts edited panels back into
 * its config. Blocks describe the sections; `filled` translates them and enters the values, after
 * `withForms` has brought older forms of theme, toolbar, watermark and ground into one.
 * `storeDashboardSettings` starts from those same forms, so that keys in a panel and in the record
 * agree. The keys of sections and groups are therefore paths into the record, and changing one
 * changes where values are read and stored.
 */
import { chartshow } from '../../../charts/core/base/chartshow';
import { type Block, type Choice, type TextKey, translateBlock } from '../../../charts/core/definition/Block';
import {
  choice,
  colour,
  font,
  grounds,
  number,
  pixels,
  shown,
  size,
} from '../../../charts/core/definition/blocks/settings';
import type { SchemaBlock } from '../../../charts/core/definition/ChartDefinition';
import { APPEARANCE_VERSION_THEME, type DashboardConfig, type ToolbarButton } from '../../../contracts/dashboard';
import { deepCopy, isRecord, type PlainRecord, recordOf } from '../../../kernel/records';
import { withFill } from '../frame';
import { normalizeDashboardToolbar, normalizeDashboardWatermark } from '../panelForms';
import { echoConfig } from './echo';
import { layOver } from './layOver';

/** What authors can set of a whole dashboard. The values stand where its record has them. */

/** In pixels: a wall of screens has room. */
const LARGEST_PAGE = 20_000;

/**
 * `max` comes after the spread so that it replaces whatever limit `number` sets.
 */
const length = (...[title, key, own]: Parameters<typeof number>): Block => ({
  ...number(title, key, own),
  max: LARGEST_PAGE,
});

const canvasBlock = ({ scaling }: DashboardConfig['canvas']): Block => ({
  title: 'huabushezhi',
  key: 'canvas',
  children: [
    length('kuandu', 'width', 1920),
    length('gaodu', 'height', 1080),
    choice('suofangfangshi', 'scaling', [
      { name: 'shiyingkuandu', value: 'adaptScreen' },
      { name: 'baochibili', value: 'keepRatio' },
      // Kept in the records that have it: readers see no difference.
      ...(scaling === 'fill' ? [{ name: 'baochibili' as const, value: 'fill' }] : []),
    ]),
    length('danpinggaodu', 'singleHeight', 1080),
  ],
});

/**
 * Several sections share the key `canvas`; each one adds its settings to the same part of the
 * record. With a theme, the ground is not offered here.
 */
const pageBlock = (isThemed: boolean): Block => ({
  title: 'yemianyangshi',
  key: 'canvas',
  children: [{ key: 'style', children: [...(isThemed ? [] : grounds()), pixels('neibianju', 'padding', [0, 100], 0)] }],
});

/** Most presets go by a name of their own, which is the same in every language. */
const PRESETS: readonly Choice[] = [
  { name: 'moren', value: 'default' },
  { name: 'shangwu', value: 'business' },
  { name: 'keji', value: 'tech' },
  { name: 'qingxin', value: 'fresh' },
  ...Object.entries({
    nord: 'Nord',
    catppuccin: 'Catppuccin',
    github: 'GitHub',
    material3: 'Material',
    solarized: 'Solarized',
  }).map(([value, name]) => ({ name: name as TextKey, value })),
];

const themeBlock = (): Block => ({
  title: 'zhutishezhi',
  key: 'theme',
  children: [
    choice('moshi', 'mode', [
      { name: 'suiyemian', value: '' },
      { name: 'qianse', value: 'light' },
      { name: 'shense', value: 'dark' },
    ]),
    choice('peise', 'preset', [...PRESETS]),
  ],
});

const phoneBlock = (): Block => ({
  title: 'yidongduanyulan',
  key: 'canvas',
  children: [number('kuandu', 'previewWidth', 375)],
});

const loadingBlock = (): Block => ({
  title: 'kongjianshujujiazai',
  key: 'canvas',
  children: [{ title: 'jiazaidonghua', key: 'controlLoadingAnimation', widget: 'switch', default: false }],
});

/**
 * These numbers are stored as `watermark__type` and also decide, through `show`, which settings
 * appear below it.
 */
const TEXT = 1;
const PICTURE = 2;

/**
 * The nesting is for display: `show: true` brings settings into view once the watermark is on, and
 * the type then chooses between text and picture. In the record they all stand side by side,
 * `watermark__content` next to `watermark__open`.
 */
const watermarkBlock = (): Block => ({
  title: 'shuiyin',
  key: 'watermark',
  children: [
    {
      ...shown(false),
      key: 'watermark__open',
      children: [
        {
          ...choice('leixing', 'watermark__type', [
            { name: 'wenben', value: TEXT },
            { name: 'tupian', value: PICTURE },
          ]),
          show: true,
          children: [
            { title: 'neirong', key: 'watermark__content', widget: 'userText', default: '', show: TEXT },
            { ...font('watermark__contentStyle'), show: TEXT },
            { title: 'tupian', key: 'watermark__backgroundImage', widget: 'picture', default: '', show: PICTURE },
            { ...size('daxiao', 'watermark__size', [10, 400], 100), show: PICTURE },
          ],
        },
        { title: 'jianju', key: 'watermark__widthHeight', widget: 'sizePair', default: [400, 200, '#fff'], show: true },
        { ...size('xuanzhuanjiaodu', 'watermark__direction', [-90, 90], 45), show: true },
        { ...size('toumingchengdu', 'watermark__transparency', [0, 100], 50), show: true },
      ],
    },
  ],
});

/**
 * The keys are also the prefixes of stored members, as in `print__open`, `print__name` and
 * `print__icon`, so renaming one would cut off the values in existing records.
 */
const BUTTONS: Readonly<Record<ToolbarButton, TextKey>> = {
  full: 'quanping',
  refresh: 'shuaxin',
  print: 'dayin',
  download: 'daochutupian',
  downloadPdf: 'daochupdf',
  downloadExcel: 'daochuexcel',
};

/**
 * The group repeats the key of its section because the values stand one level down, at
 * `toolbar.toolbar`.
 */
const toolbarBlock = (): Block => ({
  title: 'gongjulan',
  key: 'toolbar',
  children: [
    {
      key: 'toolbar',
      children: [
        ...Object.entries(BUTTONS).map(
          ([key, title]): Block => ({
            title,
            key: `${key}__open`,
            widget: 'switch',
            default: false,
            children: [
              // Without a value, the button looks as usual and speaks the language of its reader.
              { title: 'mingcheng', key: `${key}__name`, widget: 'input', show: true },
              { title: 'tubiao', key: `${key}__icon`, widget: 'iconSetting', show: true },
            ],
          }),
        ),
        { title: 'zidingyianniu', key: 'customButton', widget: 'customButtons', default: [] },
        colour('yanse', 'color'),
      ],
    },
  ],
});

/** A colour that follows the theme may stand in the place of a gradient, too. */
function withGround({ style, ...canvas }: DashboardConfig['canvas']): DashboardConfig['canvas'] {
  const ground = style?.background;
  // `{ mode: 'manual', light: '#112233' }` moves to `backgroundColor` and leaves `background`
  // empty. A string, or a record without a mode, stays where it is.
  const isColour = isRecord(ground) && 'mode' in ground;
  return {
    ...canvas,
    ...(style && { style: isColour ? { ...style, background: '', backgroundColor: ground } : style }),
  };
}

const withForms = (config: DashboardConfig): PlainRecord & Pick<DashboardConfig, 'canvas'> => {
  const { canvas, theme, toolbar, toolbarConfig, watermark } = config;
  const isEmpty = Object.keys(recordOf(toolbar)).length === 0;
  // Later spreads win: a mode in `theme` counts before one in `canvas.theme`, and that before
  // `canvas.themeMode`.
  return {
    ...config,
    canvas: withGround(canvas ?? {}),
    theme: { mode: canvas?.themeMode, preset: canvas?.themePreset, ...canvas?.theme, ...theme },
    toolbar: normalizeDashboardToolbar(isEmpty ? toolbarConfig : toolbar),
    watermark: normalizeDashboardWatermark(watermark),
  };
};

function filled(blocks: readonly Block[], config: DashboardConfig): SchemaBlock[] {
  const forms = withForms(config);
  const { singleHeight, height, style } = forms.canvas;
  // For display only. A `singleHeight` that is missing or 0 shows the page height, and the picture
  // size is put into words; storing starts from `withForms` without either, so untouched settings
  // do not write them into the record.
  const canvas = { ...forms.canvas, singleHeight: singleHeight || height, style: withFill(style ?? {}, 'contain') };
  return echoConfig(
    blocks.map((block) => deepCopy(translateBlock(block))),
    { ...forms, canvas },
  );
}

/** The settings of the page with their values. `type` is that of the report: 1 for computers, 2 for phones, 3 for both. */
export function pageSettings(config: DashboardConfig, type: 1 | 2 | 3): SchemaBlock[] {
  const isThemed = config.appearanceVersion === APPEARANCE_VERSION_THEME;
  const blocks = [
    canvasBlock(config.canvas ?? {}),
    pageBlock(isThemed),
    ...(isThemed ? [] : [themeBlock()]),
    ...(type === 3 ? [phoneBlock()] : []),
    loadingBlock(),
    watermarkBlock(),
  ];
  return filled(blocks, config);
}

export const toolbarSettings = (config: DashboardConfig): SchemaBlock[] => filled([toolbarBlock()], config);

/**
 * A standard button that has a name has no icon of its own accord, and the other way round: whoever changes one of them
 * keeps the other as it was seen.
 */
function withWholeButtons(next: PlainRecord, before: unknown): PlainRecord {
  const [own, old] = [next.toolbar, before].map((toolbar) => recordOf(recordOf(toolbar).toolbar)) as [
    PlainRecord,
    PlainRecord,
  ];
  const added: PlainRecord = {};
  for (const [key, title] of Object.entries(BUTTONS)) {
    const [name, icon] = [`${key}__name`, `${key}__icon`];
    // True where the record already had the one without the other. That was how the button looked,
    // so nothing is added.
    const hadOnly = (one: string, other: string) => old[one] !== undefined && old[other] === undefined;
    // Naming `print` when the record had neither name nor icon adds `{ open: true }`, or else the
    // usual icon would vanish. An empty name does not count as one.
    if (own[name] && own[icon] === undefined && !hadOnly(name, icon)) added[icon] = old[icon] ?? { open: true };
    if (own[icon] !== undefined && own[name] === undefined && !hadOnly(icon, name)) {
      // The title is stored in the language in use at that moment, and no longer follows the
      // reader.
      added[name] = old[name] ?? chartshow.t(title);
    }
  }
  if (Object.keys(added).length === 0) return next;
  return { ...next, toolbar: { ...recordOf(next.toolbar), toolbar: { ...own, ...added } } };
}

/** The record with the settings that a schema of these holds. */
export function storeDashboardSettings(config: DashboardConfig, schema: readonly SchemaBlock[]): DashboardConfig {
  const forms = withForms(config);
  // A section without a key adds nothing, and the repeated `canvas` counts once.
  const keys = new Set(schema.flatMap(({ key }) => key ?? []));
  // The parts alone: a record may hold many rows.
  const parts = Object.fromEntries([...keys].map((key) => [key, forms[key]]));
  // Members outside these parts, such as charts and data, stay the same objects. For a page schema
  // both toolbars are undefined, so no button is completed.
  return { ...config, ...withWholeButtons(layOver(parts, schema), parts.toolbar) };
}
