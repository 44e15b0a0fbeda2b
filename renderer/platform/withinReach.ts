import { isRecord, type PlainRecord } from '../kernel/records';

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

/** A member of an option, without what the library would never come to the end of. What is fine stays the same. */
export function withinReach(key: string, value: unknown, owner: PlainRecord): unknown {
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
  if (key === 'transform' && mayHang(value)) return undefined;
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

/** A pattern that repeats something, or has several groups, may look at a single text for ever. */
const SLOW_PATTERN = /[*+?{]|\(.*\(/s;

/** Whether a filter has such a pattern. Signs behind a backslash mean themselves. */
function mayHang(filter: unknown): boolean {
  if (Array.isArray(filter)) return filter.some(mayHang);
  if (!isRecord(filter)) return false;
  return Object.entries(filter).some(([key, value]) =>
    key === 'reg' ? SLOW_PATTERN.test(String(value).replace(/\\./gs, '')) : mayHang(value),
  );
}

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
