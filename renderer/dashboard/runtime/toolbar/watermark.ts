/*
 * Draws the author's watermark as an SVG layer over a dashboard's canvas. Saved settings pass
 * through normalizeWatermarkConfig, which brings the stored forms to one set of names, and then
 * through dealWatermarkSet, which fills the gaps from the defaults; drawWatermark turns the result
 * into a layer, or into nothing where there is nothing to show. The class remembers its layer and
 * the settings it last handled as JSON, so repeated calls of update() with equal settings leave
 * the page alone.
 */
import { cssPrefix } from '../../../charts/core/base/cssPrefix';
import type { Dashboard, WatermarkSettings } from '../../../contracts/dashboard';
import type { Json } from '../../../contracts/widget';
import { deepCopy, isRecord, recordOf } from '../../../kernel/records';
import { replacePlaceholders, watermarkLayer } from '../../../platform/output/watermarkTile';
import type { Overlay } from '../types';
import { chosenColour } from './chosenColour';

const DEFAULTS: WatermarkSettings = {
  open: false,
  widthHeight: [400, 200, '#fff'],
  type: 2,
  content: 'main text',
  contentStyle: {
    fontFamily: 'sans-serif',
    fontSize: 12,
    fontWeight: 'normal',
    fontStyle: 'normal',
    textDecoration: 'none',
    color: '#000000',
  },
  backgroundImage: '',
  size: 100,
  direction: 45,
  transparency: 50,
};

const PREFIX = 'watermark__';
const TEXT = 1;

/** The settings of a dashboard's watermark from any form in which they are saved. */
export function normalizeWatermarkConfig(record: unknown): Partial<WatermarkSettings> | null {
  if (!isRecord(record)) return null;
  // One of these two keys is enough to recognise the prefixed form. Keys without the prefix are
  // then dropped, and `watermark__size` becomes `size`.
  if (`${PREFIX}open` in record || `${PREFIX}content` in record) {
    const own = Object.entries(record).filter(([key]) => key.startsWith(PREFIX));
    return Object.fromEntries(own.map(([key, value]) => [key.slice(PREFIX.length), value]));
  }
  const isShort = 'show' in record || ('text' in record && !('content' in record));
  if (!isShort) return record;
  // Entries of `style` win over those of the record itself, so `rotate` is found in either place.
  // A rotation of 0 is kept further down, because `??` passes over null and undefined only.
  const style = { ...record, ...recordOf(record.style) };
  const { widthHeight, backgroundImage, size, transparency } = record as Partial<WatermarkSettings>;
  return {
    widthHeight,
    backgroundImage,
    size,
    transparency,
    open: Boolean(record.show ?? record.open ?? true),
    type: Number(record.type ?? TEXT),
    content: String(record.text ?? record.content ?? ''),
    contentStyle: Object.fromEntries(
      Object.entries(DEFAULTS.contentStyle).map(([key, usual]) => [key, style[key] || usual]),
    ) as WatermarkSettings['contentStyle'],
    direction: Number(style.rotate ?? record.direction ?? DEFAULTS.direction),
  };
}

/** Complete settings; those that were given stay as they are. */
export function dealWatermarkSet(settings?: Partial<WatermarkSettings> | null): WatermarkSettings {
  // Null and undefined are taken out first, as spreading them would overwrite the defaults; 0,
  // false and empty text count as given. The merge is shallow: a given `contentStyle` replaces the
  // default one whole, and drawWatermark fills its gaps later.
  const given = Object.entries(deepCopy(settings ?? {})).filter(([, value]) => value !== null && value !== undefined);
  return { ...deepCopy(DEFAULTS), ...Object.fromEntries(given) };
}

/**
 * Reads "400px" as 400; zero and what is no number give way to the fallback.
 */
const sizeOf = (size: unknown, fallback: unknown) => Number.parseFloat(String(size)) || Number(fallback);

/** The watermark that its author put over a dashboard. */
export class Watermark implements Overlay {
  #layer?: SVGSVGElement;
  #shown = '';

  constructor(private readonly dashboard: Dashboard) {
    this.update();
  }

  update(): void {
    const { mainEl, options, watermarkConfig } = this.dashboard;
    const settings = dealWatermarkSet(normalizeWatermarkConfig(watermarkConfig));
    const state = JSON.stringify(settings);
    if (state === this.#shown) return;
    this.#shown = state;
    // The old layer goes before the new one is drawn, so switching the watermark off leaves none
    // behind.
    this.#layer?.remove();
    this.#layer = undefined;
    const layer = settings.open && drawWatermark(settings, options.user);
    if (!layer) return;
    layer.classList.add(`${cssPrefix}-watermark`);
    mainEl.el.style.isolation = 'isolate'; // over all widgets, and under the page's dialogs
    mainEl.el.append(layer);
    this.#layer = layer;
  }

  destroy(): void {
    this.#layer?.remove();
  }
}

function drawWatermark(settings: WatermarkSettings, user: Json | undefined): SVGSVGElement | undefined {
  const { widthHeight, type, content, contentStyle, backgroundImage, size, direction, transparency } = settings;
  const isText = Number(type) === TEXT;
  // A watermark of another type shows words only if they differ from the default content;
  // otherwise "main text" would appear beside every image.
  const text = isText || content !== DEFAULTS.content ? replacePlaceholders(String(content), user) : '';
  if (!text && !backgroundImage) return undefined;
  const { color, ...style } = { ...DEFAULTS.contentStyle, ...contentStyle };
  // Transparency is a percentage held between 0 and 100 and turned round into opacity: 80 gives
  // about 0.2, and 150 counts as 100 and gives 0.
  return watermarkLayer({
    width: sizeOf(widthHeight[0], DEFAULTS.widthHeight[0]),
    height: sizeOf(widthHeight[1], DEFAULTS.widthHeight[1]),
    angle: Number(direction) || 0,
    opacity: 1 - Math.min(Math.max(Number(transparency) || 0, 0), 100) / 100,
    text,
    textStyle: {
      'font-family': style.fontFamily,
      'font-size': style.fontSize,
      'font-weight': style.fontWeight,
      'font-style': style.fontStyle,
      'text-decoration': style.textDecoration,
      fill: chosenColour(color) ?? 'currentColor',
    },
    ...(!isText && backgroundImage && { image: backgroundImage, imageSize: Number(size) }),
  });
}
