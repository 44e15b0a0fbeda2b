/*
 * Brings a saved toolbar or watermark into the flat form, filling in defaults for what it doesn't
 * say. Both functions give {} for anything but a record, then look for signs of the flat form, and
 * only convert what is recognizably short. Converted input is a new object; all other records come
 * back as the same one.
 */
import type { DashboardConfig, ToolbarFlat, ToolbarShort, WatermarkFlat } from '../../contracts/dashboard';
import { isAbsent, isRecord, type PlainRecord, recordOf } from '../../kernel/records';

/*
 * Toolbar and watermark of a dashboard in the form that the page settings edit, with keys such as "full__open". What has
 * it already comes back as it is, and so does what says nothing.
 */

const firstOf = (...values: unknown[]): unknown => values.find((value) => !isAbsent(value));

export function normalizeDashboardToolbar(toolbar: unknown): DashboardConfig['toolbar'] {
  if (!isRecord(toolbar)) return {};
  const isShort = Object.hasOwn(toolbar, 'show') || Array.isArray(toolbar.items);
  // A nested toolbar record marks the flat form and goes before show and items, so a second pass
  // changes nothing.
  if (isRecord(toolbar.toolbar) || !isShort) return toolbar;
  const { show, items, color } = toolbar as ToolbarShort;
  // A missing show counts as shown: items ['export'] alone sets download__open to true. Without a
  // list of items every button is off.
  const has = (item: string) => show !== false && Array.isArray(items) && (items as string[]).includes(item);
  return {
    toolbar: {
      color: color || { mode: 'auto' },
      full__open: has('fullscreen'),
      download__open: has('export'),
      refresh__open: has('refresh'),
      print__open: has('print'),
    },
  } satisfies ToolbarFlat;
}

export function normalizeDashboardWatermark(watermark: unknown): DashboardConfig['watermark'] {
  if (!isRecord(watermark)) return {};
  const isFlat = Object.hasOwn(watermark, 'watermark__open') || Object.hasOwn(watermark, 'watermark__content');
  // Empty text is still a text and leads to a conversion; only when both keys are absent does the
  // watermark say nothing.
  const text = firstOf(watermark.text, watermark.content);
  if (isFlat || text === undefined) return watermark;
  const style = recordOf(watermark.style);
  // Values where 0 has a meaning go through firstOf or ??, so a rotate of 0 stays 0 instead of
  // becoming 45. Those with || also replace empty text. Where several keys are listed, the one in
  // style goes first.
  return {
    watermark__open: firstOf(watermark.show, watermark.open, true),
    watermark__type: watermark.type ?? 1,
    watermark__widthHeight: watermark.widthHeight || [400, 200, '#fff'],
    watermark__content: String(text),
    watermark__contentStyle: {
      fontFamily: style.fontFamily || 'sans-serif',
      fontSize: firstOf(style.fontSize, watermark.fontSize, 12),
      fontWeight: style.fontWeight || 'normal',
      fontStyle: style.fontStyle || 'normal',
      textDecoration: style.textDecoration || 'none',
      color: firstOf(style.color, watermark.color, { mode: 'auto' }),
    },
    watermark__backgroundImage: watermark.backgroundImage || '',
    watermark__size: watermark.size ?? 100,
    watermark__direction: firstOf(style.rotate, watermark.rotate, watermark.direction, 45),
    watermark__transparency: watermark.transparency ?? 50,
  } satisfies Record<keyof WatermarkFlat, unknown> as PlainRecord;
}
