import type { ChartOption } from '../contracts/chartOption';
import { cleanTooltip } from '../kernel/html/cleanTooltip';
import { isRecord, type PlainRecord } from '../kernel/records';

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

/** What the library counts up to in one go, and more than anybody sees: from one large number no page would come back. */
const MOST: Readonly<Record<string, number>> = { splitNumber: 100, layoutIterations: 1000, autoCurveness: 100 };
const MOST_RIPPLES = 20;
/** Names along an axis: more than it has pixels. */
const MOST_NAMES = 1000;
/** Of waves the length counts: the shorter, the more there are. In pixels or percent. */
const SHORTEST_WAVE = 1;
/** Columns, or rows, of a matrix without names. */
const MOST_CELLS = 100;
const MOST_CATEGORIES = 10_000;
/** Of a calendar, which has a place for each day. "9999-12-31" often means that something has no end. */
const MOST_YEARS = 100;
/** Pixels of a dash with its gap. */
const SHORTEST_DASH = 1;
/** Pixels of a side of a word cloud, which looks at each place for its words. */
const WIDEST_CLOUD = 4000;

function withinReach(key: string, value: unknown, owner: PlainRecord): unknown {
  if (Object.hasOwn(MOST, key) && Number(value) > MOST[key]!) return MOST[key];
  if (key === 'waveLength' && Math.abs(Number.parseFloat(String(value))) < SHORTEST_WAVE) return `${SHORTEST_WAVE}%`;
  if (key === 'axisLabel' && isRecord(value) && Array.isArray(owner.data)) {
    // Of an interval of 0 each name shows, of 1 each second one.
    const isEndless = owner.data.length / (Number(value.interval) + 1) > MOST_NAMES;
    return isEndless ? { ...value, interval: 'auto' } : value;
  }
  if (owner.type === 'wordCloud' && (key === 'width' || key === 'height')) {
    const most = String(value).trim().endsWith('%') ? '100%' : WIDEST_CLOUD;
    return Number.parseFloat(String(value)) > Number.parseFloat(String(most)) ? most : value;
  }
  if (typeof value === 'number') {
    // A category axis ends at the place of a category, or far behind the last.
    if ((key !== 'min' && key !== 'max') || owner.type !== 'category') return value;
    const most = Math.max(MOST_CATEGORIES, Array.isArray(owner.data) ? owner.data.length : 0);
    return Math.min(Math.max(value, -most), most);
  }
  if (key === 'calendar') return Array.isArray(value) ? value.map(daysWithinReach) : daysWithinReach(value);
  // Without its filter a series would show other rows, so that it gets none.
  if (key === 'transform' && SLOW_FILTER.test(JSON.stringify(value))) return undefined;
  if (!isRecord(value)) return value;
  if (key === 'lineStyle' && isTooFine(value.type)) return { ...value, type: 'solid' };
  if (key === 'itemStyle' && isTooFine(value.borderType)) return { ...value, borderType: 'solid' };
  if (key === 'rippleEffect' && Number(value.number) > MOST_RIPPLES) return { ...value, number: MOST_RIPPLES };
  const isSide = key === 'x' || key === 'y';
  return isSide && Number(value.length) > MOST_CELLS ? { ...value, length: MOST_CELLS } : value;
}

function isTooFine(dashes: unknown): boolean {
  const lengths = [dashes].flat().filter((length) => typeof length === 'number');
  return lengths.some(Boolean) && lengths.reduce((sum, length) => sum + length, 0) < SHORTEST_DASH;
}

/** Rows that fit a pattern: one that repeats or groups may look at a single text for ever. */
const SLOW_FILTER = /"reg":"(?:[^"\\]|\\.)*?[*+?{(]/;

const yearOf = (day: unknown): number =>
  typeof day === 'number' ? new Date(day).getFullYear() : Number(/^\d{4}(?!\d)/.exec(String(day))?.[0]);

function daysWithinReach(calendar: unknown): unknown {
  if (!isRecord(calendar) || !Array.isArray(calendar.range)) return calendar;
  const { range } = calendar;
  const years = range.map(yearOf);
  const first = Math.min(...years);
  if (!(Math.max(...years) - first > MOST_YEARS)) return calendar;
  return { ...calendar, range: [range[years.indexOf(first)], `${first + MOST_YEARS}-01-01`] };
}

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
