/*
 * Builds the input for each type of theme field, looked up by type in the table at the end. A
 * control gets the value in force and the author's own part, and returns its element with a way to
 * destroy it. It reports through change when it can stay as it is, and through choose when its
 * look depends on the value and the caller must build it anew. Controls keep no copy of the theme:
 * what they show is fixed when they are built, apart from what their widgets do themselves.
 */
import { cssUrl, resolveThemeAssetUri } from '../../../charts/core/theme/assets';
import {
  COMPONENT_BACKGROUND_PRESETS,
  COMPONENT_BACKGROUND_STYLE_PRESETS,
} from '../../../charts/core/theme/dashboardPresets';
import { normalizeFixedColor } from '../../../charts/core/theme/fixedColours';
import { CHART_PALETTES } from '../../../charts/core/theme/palettes';
import type { DesignerOptions } from '../../../contracts/designer';
import type { Background, ThemeFont } from '../../../contracts/widget';
import { listOf, recordOf } from '../../../kernel/records';
import { type ElementWrapper, h } from '../../../widgets/base/h';
import { LmRadioGroup } from '../../../widgets/choice/LmRadioGroup';
import { LmSwitch } from '../../../widgets/choice/LmSwitch';
import { LmInputNumber } from '../../../widgets/input/LmInputNumber';
import { LmSelect } from '../../../widgets/select/LmSelect';
import { AdaptiveColorSelect } from '../controls/AdaptiveColorSelect';
import { builtInUploadPictures } from '../pictures/uploadPictures';
import { cssPrefix, type TextKey, t } from '../toolkit';
import type { FieldType, ThemeField } from './fields';
import { VisualThemeTitleTextControl } from './TitleText';

/** What a control of the theme panel knows. */
export interface ControlRequest {
  field: ThemeField;
  /** What is in force: the preset with the author's changes. */
  value: unknown;
  /** The author's part of it. */
  own: unknown;
  options: Pick<DesignerOptions, 'uploadImage'>;
  /**
   * Leaves the control standing, as typing and dragging need. Undefined removes the author's
   * value.
   */
  change(value: unknown): void;
  /** Changes the value and shows its settings anew. */
  choose(value: unknown): void;
}

export interface ThemeControl {
  el: HTMLElement;
  /** Below its name, not beside it. */
  isWide?: boolean;
  /**
   * The caller must call it before it lets go of the control; it ends the widgets inside.
   */
  destroy(): void;
}

const NAME = `${cssPrefix}-visual-theme`;
const TRANSPARENT = '#00000000';

const holder = (name: string): ElementWrapper => h('div', `${NAME}-${name}`);

/**
 * Bundles an element with the widgets in it, so that one destroy() ends them all. Plain elements
 * need no entry in parts.
 */
const ended = (el: HTMLElement, parts: readonly { destroy(): void }[], isWide = false): ThemeControl => ({
  el,
  isWide,
  destroy() {
    for (const part of parts) part.destroy();
  },
});

/** A colour that themes can't keep, such as that of a variable, changes nothing. */
function colourPicker(key: string, value: unknown, change: (colour: string) => void): AdaptiveColorSelect {
  // The picker starts with a normalized colour, and what it reports is normalized again before it
  // goes into the theme.
  const picker = new AdaptiveColorSelect({ key, default: normalizeFixedColor(value) ?? '' });
  picker.on('config_update', ({ value: chosen }) => {
    const colour = normalizeFixedColor(chosen);
    if (colour) change(colour);
  });
  return picker;
}

function colourControl({ field, value, change }: ControlRequest): ThemeControl {
  const picker = colourPicker(field.key, value, change);
  return ended(holder('color').child(picker.el).el, [picker]);
}

/** The first number of a length, or of four of them. */
const pixelsOf = (value: unknown): number => {
  const first = Object.values(recordOf(value))[0] ?? value;
  // parseFloat reads the leading number, so "12px" gives 12. Text without one gives NaN, which
  // becomes 0.
  return Number.parseFloat(String(first)) || 0;
};

/**
 * Serves numbers and paddings; write turns the pixels into the form that the theme keeps, such as
 * 12 or "12px".
 */
function numberControl({ field, value, change }: ControlRequest, max: number, write: (pixels: number) => unknown) {
  const el = holder(field.type === 'padding' ? 'padding' : 'number').el;
  const input = new LmInputNumber(el, {
    label: t(field.title),
    size: 'small',
    min: 0,
    max,
    value: pixelsOf(value),
    // An emptied input has no finite number, so the theme keeps its last value instead of taking
    // undefined, which would remove the override.
    onInput: (pixels) => Number.isFinite(pixels) && change(write(pixels!)),
    onChange: (pixels) => Number.isFinite(pixels) && change(write(pixels!)),
  });
  el.append(h('span').innerText('px').el);
  return ended(el, [input]);
}

const BORDER_WIDTHS = [0, 1, 2, 3, 4, 5, 6];

function borderWidthControl({ field, value, change }: ControlRequest): ThemeControl {
  const el = holder('border').el;
  const line = (width: unknown) =>
    h('span', 'component-border-width-option')
      .attr('aria-label', `${width}px`)
      .children(
        h('span').innerText(`${width}px`),
        h('i', 'component-border-width-option-line').css({
          height: `${Math.max(Number(width), 1)}px`,
          opacity: width ? 1 : 0.25,
        }),
      ).el;
  const select = new LmSelect<number>(el, {
    label: t(field.title),
    size: 'small',
    value: pixelsOf(value),
    options: BORDER_WIDTHS.map((width) => ({ value: width, label: `${width}px` })),
    optionRender: ({ value: width }) => line(width),
    onChange: (width) => change(width),
  });
  return ended(el, [select]);
}

function switchControl({ field, value, change }: ControlRequest): ThemeControl {
  const el = holder('switch').el;
  const label = t(field.title);
  // Only true itself switches it on; a missing value or the text "true" shows as off.
  return ended(el, [new LmSwitch(el, { label, size: 'small', checked: value === true, onChange: change })]);
}

/**
 * The field type decides what can be set: alignment for "titleFont" alone, underlining for all but
 * "chartFont".
 */
function fontControl({ field, value, own, change }: ControlRequest): ThemeControl {
  const control = new VisualThemeTitleTextControl({
    key: field.key,
    value: recordOf(own) as ThemeFont,
    themed: recordOf(value) as ThemeFont,
    showAlign: field.type === 'titleFont',
    // Charts draw their texts on a canvas, which has no lines below them.
    allowUnderline: field.type !== 'chartFont',
    // Without a member of its own, the font is that of the preset.
    onChange: (font) => change(Object.keys(font).length > 0 ? font : undefined),
  });
  return ended(control.el, [control], true);
}

interface Tile {
  title: string;
  isChosen: boolean;
  picture: ElementWrapper;
  choose(): void;
}

/**
 * Tiles are plain buttons whose pressed state is worked out once. Their choose must therefore lead
 * to a rebuild, or the old tile would stay marked.
 */
const tilesOf = (className: string, tiles: readonly Tile[]): HTMLElement =>
  holder(className).children(
    ...tiles.map(({ title, isChosen, picture, choose }) =>
      h('button', `${NAME}-tile`)
        .attr({ type: 'button', title, 'aria-label': title, 'aria-pressed': isChosen })
        .active(isChosen, 'selected')
        .child(picture)
        .on('click', choose),
    ),
  ).el;

const strip = (colours: readonly string[]) =>
  h('span', `${NAME}-strip`).children(...colours.map((colour) => h('i').css('background', colour)));

function paletteControl({ value, own, choose }: ControlRequest): ThemeControl {
  // Palettes are compared as joined text in upper case, so ["#abc", "#def"] matches ["#ABC",
  // "#DEF"]. The theme keeps colours and no palette id, so this is how the chosen tile is found.
  const chosen = String(own ?? '').toUpperCase();
  const tiles = CHART_PALETTES.map(({ labelKey, colors }) => ({
    title: t(labelKey as TextKey),
    isChosen: String(colors).toUpperCase() === chosen,
    picture: strip(colors),
    // Copies the colours, so the draft doesn't share an array with the list of palettes.
    choose: () => choose([...colors]),
  }));
  const themed: Tile = {
    title: t('gensuizhuti'),
    isChosen: own === undefined,
    // Nothing is shown here that isn't in force.
    picture: own === undefined ? strip(listOf(value as string[])) : h('span').innerText(t('gensuizhuti')),
    // Removes the author's palette, so that of the preset is in force again.
    choose: () => choose(undefined),
  };
  return ended(tilesOf('palettes', [themed, ...tiles]), [], true);
}

const TITLE_STYLES: readonly [styleId: string, title: TextKey][] = [
  ['none', 'wu'],
  ['bar', 'shutiao'],
  ['underline', 'xiahuaxian'],
  ['block', 'sekuai'],
  ['ribbon', 'sidai'],
  ['technology', 'keji'],
];

/**
 * A title background that isn't a style shows as "none". Choosing "bar" keeps a style with that
 * id; choosing "none" keeps a fully transparent colour. That is still an override, so a decoration
 * from the preset stays away until the field is reset.
 */
function titleBackgroundControl({ field, value, change }: ControlRequest): ThemeControl {
  const { type, styleId = 'none' } = recordOf(value) as Background;
  const el = holder('decoration').el;
  const select = new LmSelect<string>(el, {
    label: t(field.title),
    size: 'small',
    value: type === 'style' ? styleId : 'none',
    options: TITLE_STYLES.map(([id, title]) => ({ value: id, label: t(title) })),
    onChange: (id) => change(id === 'none' ? { type: 'color', color: TRANSPARENT } : { type: 'style', styleId: id }),
  });
  return ended(el, [select]);
}

/**
 * The colour to go on with when the kind of background changes. A picture with fallbackColor
 * "#112233" gives "#112233"; a background without a colour gives white.
 */
const plainColourOf = ({ type, color, fallbackColor }: Background): string =>
  (type === 'color' || !type ? color : fallbackColor) || '#FFFFFF';

/** A colour or a picture; for frames also a decoration in the colours of the theme. */
function backgroundControl(request: ControlRequest): ThemeControl {
  const { field, value, options, change, choose } = request;
  // Accepts a bare colour text as well as a record.
  const background: Background = typeof value === 'string' ? { type: 'color', color: value } : recordOf(value);
  const isFrame = field.type === 'frameBackground';
  const colour = plainColourOf(background);
  // Frames stretch a picture to their exact size, which may distort it; pages fill their area and
  // crop what is left over.
  const place = { fit: isFrame ? '100% 100%' : 'cover', position: 'center center', repeat: 'no-repeat' };
  const isPicture = background.type === 'image';
  const el = holder('background');
  // A decoration counts as a colour here, since its editor is the colour picker.
  const modes = new LmRadioGroup<string>(el.el, {
    className: 'background-mode',
    label: t(field.title),
    optionType: 'button',
    size: 'small',
    value: isPicture ? 'image' : 'color',
    options: [
      { value: 'color', label: t('yanse') },
      { value: 'image', label: t('tupian') },
    ],
    // Goes through choose because the editor below is a different one for each mode. The colour
    // survives the way there and back: "#112233" becomes the picture's fallbackColor and then the
    // colour again.
    onChange: (mode) =>
      choose(
        mode === 'image'
          ? { type: 'image', uri: background.uri ?? '', fallbackColor: colour, ...place, styleId: 'custom-image' }
          : { type: 'color', color: colour },
      ),
  });
  // With a decoration in force, a picked colour changes only its fallbackColor and keeps its
  // styleId, so the decoration is recoloured and not lost.
  const editor = isPicture
    ? new builtInUploadPictures(
        { key: field.key, pkey: isFrame ? 'style' : undefined, default: background.uri },
        options,
      )
    : colourPicker(field.key, colour, (chosen) =>
        change(
          background.type === 'style'
            ? { type: 'style', styleId: background.styleId, fallbackColor: chosen }
            : { type: 'color', color: chosen },
        ),
      );
  // The colour picker already reports through its callback; only the upload needs a listener. It
  // keeps the other members, such as fit and fallbackColor, and replaces the address.
  if (editor instanceof builtInUploadPictures) {
    editor.on('config_update', ({ value: uri }) => change({ ...background, type: 'image', uri: uri.trim() }));
  }
  el.child(editor.el);
  // These tiles offer ready-made backgrounds, which pages don't have.
  if (isFrame) el.child(decorations(background, colour, place, choose));
  return ended(el.el, [modes, editor], true);
}

/**
 * One plain tile, then the drawn styles, then the pictures. Each carries the current colour along,
 * so moving between them doesn't lose it.
 */
function decorations(current: Background, colour: string, place: Background, choose: (value: Background) => void) {
  const plain: Tile = {
    title: t('wu'),
    isChosen: current.type === 'color' || !current.type,
    picture: h('span', `${NAME}-decoration`).css('background', colour),
    choose: () => choose({ type: 'color', color: colour }),
  };
  const drawn = COMPONENT_BACKGROUND_STYLE_PRESETS.map(({ id }, position) => ({
    title: `${t('zhuangshi')} ${position + 1}`,
    isChosen: current.type === 'style' && current.styleId === id,
    picture: h('span', `${NAME}-decoration ${NAME}-${id}`).css('background-color', colour),
    choose: () => choose({ type: 'style', styleId: id, fallbackColor: colour }),
  }));
  // The theme keeps the uri as the preset states it; it is resolved here just for the tile's own
  // picture.
  const pictures = COMPONENT_BACKGROUND_PRESETS.map(({ id, uri }, position) => ({
    title: `${t('tupian')} ${position + 1}`,
    isChosen: current.type === 'image' && current.styleId === id,
    picture: h('span', `${NAME}-decoration`).css({
      backgroundColor: colour,
      backgroundImage: cssUrl(resolveThemeAssetUri(uri)),
      backgroundSize: '100% 100%',
    }),
    choose: () =>
      choose({
        type: 'image',
        assetId: id,
        styleId: id,
        assetStatus: 'available',
        uri,
        fallbackColor: colour,
        ...place,
      }),
  }));
  return tilesOf('decorations', [plain, ...drawn, ...pictures]);
}

/**
 * Typed by FieldType, so a new field type without a control doesn't compile.
 */
export const themeControls: Readonly<Record<FieldType, (request: ControlRequest) => ThemeControl>> = {
  pageBackground: backgroundControl,
  frameBackground: backgroundControl,
  titleBackground: titleBackgroundControl,
  color: colourControl,
  // Kept as a bare number. A field without a maximum of its own stops at 80.
  number: (request) => numberControl(request, request.field.max ?? 80, (pixels) => pixels),
  // Kept as text with its unit: 12 becomes "12px". The limit is fixed, so a max on a padding field
  // has no effect.
  padding: (request) => numberControl(request, 80, (pixels) => `${pixels}px`),
  borderWidth: borderWidthControl,
  switch: switchControl,
  font: fontControl,
  chartFont: fontControl,
  titleFont: fontControl,
  palette: paletteControl,
};
