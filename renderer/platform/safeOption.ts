import type { ChartOption } from '../contracts/chartOption';
import { cleanTooltip } from '../kernel/html/cleanTooltip';
import { isRecord, type PlainRecord } from '../kernel/records';
import { withinReach } from './withinReach';

/** The class of tooltips that show an author's text. */
export const TOOLTIP_CLASS = 'lmdashboard-chart_tooltip';

/** What opens addresses, or lets the tooltip leave its drawing. Of the links between pointers the library makes a list. */
const isRefused = (key: string, value: unknown) =>
  ['toolbox', 'sublink', 'extraCssText', 'appendTo', 'appendToBody'].includes(key) ||
  (key === 'link' && typeof value === 'string') ||
  (key === 'className' && value !== TOOLTIP_CLASS);

/** The library writes colours, and all looks of a tooltip, into style sheets and markup as they stand. */
const LEADS_OUT = /[;{}<>]/;
const isColour = /color$/i;

/** The library keeps marks by their names, and asks its record with this one whether it knows them. */
const OVERLAID = 'hasOwnProperty';

/**
 * An option whose texts can't act for their author: much of it is what people have saved, and the library takes markup,
 * styles and addresses from everywhere in it. What is fine stays the same object, and nothing is changed in place.
 */
export const safeOption = (option: ChartOption): ChartOption => safeRecord(option, false) as ChartOption;

/** A theme may hold an author's fonts and colours. The styles of its tooltip are our own. */
export function safeTheme(theme: PlainRecord): PlainRecord {
  const { tooltip } = theme;
  const safe = safeRecord(theme, false);
  if (!isRecord(tooltip) || !isRecord(safe.tooltip)) return safe;
  return { ...safe, tooltip: { ...safe.tooltip, extraCssText: tooltip.extraCssText } };
}

function safeRecord(record: PlainRecord, isTooltip: boolean): PlainRecord {
  let safe = record;
  for (const key in record) {
    const value = record[key];
    const next = isRefused(key, value) ? undefined : safeValue(key, withinReach(key, value, record), isTooltip);
    if (next === value) continue;
    if (safe === record) safe = { ...record };
    if (next === undefined) delete safe[key];
    else safe[key] = next;
  }
  return safe;
}

function safeValue(key: string, value: unknown, isTooltip: boolean): unknown {
  if (typeof value === 'string') {
    if (value === OVERLAID) return `${value}\u200b`;
    if (key === 'tooltip' || (isTooltip && (key === 'formatter' || key === 'content'))) return cleanTooltip(value);
    const isStyle = isTooltip || isColour.test(key);
    const leadsOut = isStyle && (LEADS_OUT.test(value) || (key !== 'fontFamily' && value.includes('"')));
    return leadsOut ? undefined : value;
  }
  if (Array.isArray(value)) {
    // Shown as a list of elements, where there are none.
    return isTooltip && key === 'formatter' ? undefined : safeList(key, value, isTooltip);
  }
  if (!isRecord(value)) return value;
  // Only a tooltip inside its drawing has no arrow, whose markup the library makes of colours.
  return key === 'tooltip' ? { ...safeRecord(value, true), confine: true } : safeRecord(value, isTooltip);
}

function safeList(key: string, list: readonly unknown[], isTooltip: boolean): readonly unknown[] {
  // Points are mostly numbers or lists of numbers, and there may be very many.
  let safe: unknown[] | undefined;
  for (let place = 0; place < list.length; place += 1) {
    const value = list[place];
    if (typeof value === 'number' || value === null) continue;
    const next = safeValue(key, value, isTooltip);
    if (next === value) continue;
    safe ??= [...list];
    safe[place] = next;
  }
  return safe ?? list;
}
