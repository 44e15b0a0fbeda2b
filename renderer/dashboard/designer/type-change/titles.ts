import type { ChartOptionV2 } from '../../../contracts/widget';
import { isAbsent, isRecord, type PlainRecord, recordOf } from '../../../kernel/records';

/*
 * Widgets that come from outside have their title in many forms: below its switch, at the root of the record, under other
 * names. Here it gets the one place and form in which authors edit it.
 */

/** Other names of a title's settings, from the one that counts least to the one that counts most. */
const ALIASES = ['show', 'text', 'content', 'link', 'hyperlink', 'textAlign', 'align', 'labelPosition'];
const SIZES = ['titleHeight', 'titleWidth'];

/** Filter controls of a single row, in which title and field can stand side by side. */
const COMPACT_FILTERS = [
  ...['InputFilter', 'NumberRange', 'numberSilder', 'TextDropDown', 'textMultiple', 'TreeFilter', 'CascaderFilter'],
  ...['YearList', 'YearMonthList', 'YearMonthDayList', 'YearMonthRange', 'YearMonthDayRange', 'QuickDate'],
];

/** It shows the time, and a title would stand in its place. */
const CLOCK = 'DataTime';

/** Takes over, in place, what `source` says of a title. Answers whether that was anything. */
export function mergeTitleAliasSource(target: PlainRecord, source: unknown): boolean {
  if (!isRecord(source)) return false;
  let hasChanged = false;
  const set = (key: string, value: unknown, isWanted = true) => {
    if (value === undefined || !isWanted) return;
    target[key] = value;
    hasChanged = true;
  };
  const { show, text, content, link, hyperlink, textAlign, align, labelPosition } = source;
  set('show', show, !isRecord(show));
  set('text', text);
  set('text', content, isAbsent(target.text));
  set('link', link);
  set('link', hyperlink);
  set('textAlign', textAlign);
  set('textAlign', align, isAbsent(target.textAlign));
  if (isRecord(labelPosition)) {
    set('labelPosition', labelPosition.value);
    for (const size of SIZES) set(size, labelPosition[size]);
  } else set('labelPosition', labelPosition);
  for (const size of SIZES) set(size, source[size]);
  return hasChanged;
}

const WIDEST = 96;

/** How much room a title beside its field needs. */
export function getCompactFilterTitleWidth(text: string, titleStyle: unknown): string {
  const given = Number.parseFloat(String(recordOf(titleStyle).fontSize));
  const size = Number.isFinite(given) && given > 0 ? given : 12;
  const letters = Array.from(text, (letter) => size * (letter.charCodeAt(0) > 255 ? 1 : 0.58));
  const width = Math.ceil(letters.reduce((sum, letter) => sum + letter, 0) + Math.max(4, size * 0.25));
  return `${Math.max(Math.min(width, WIDEST), Math.ceil(size + 8))}px`;
}

const pixelsOf = (width: unknown): number =>
  /^\s*\d+(px)?\s*$/.test(String(width)) ? Number.parseInt(String(width), 10) : -1;

/** Puts, in place, the title of a single-row control beside its field, as wide as it needs to be. */
export function normalizeCompactFilterTitle(
  { type }: { type?: unknown },
  title: unknown,
  titleStyle: unknown,
): boolean {
  if (!COMPACT_FILTERS.includes(String(type)) || !isRecord(title)) return false;
  const before = JSON.stringify(title);
  const width = getCompactFilterTitleWidth(String(title.text || title.content || ''), titleStyle);
  title.labelPosition ||= 'left';
  if (pixelsOf(title.titleWidth) < Number.parseInt(width, 10)) title.titleWidth = width;
  if (title.text) title.content ||= title.text;
  if (title.content) title.text ||= title.content;
  return JSON.stringify(title) !== before;
}

/** The widget with its title in the one form of today, and a clock without one. The given record stays as it is. */
export function normalizeIncomingChartTitleConfig<Widget>(widget: Widget): Widget {
  return withOneTitle(widget, (own, title, titleStyle) => {
    if (own.type === CLOCK && isRecord(title)) Object.assign(title, { text: '', content: '' });
    return normalizeCompactFilterTitle(own, title, titleStyle);
  });
}

/**
 * The same for a widget that somebody has saved. Where its author has left the title above the field, it stays there:
 * opening a dashboard changes nothing that readers see.
 */
export const normalizeStoredChartTitle = (widget: ChartOptionV2): ChartOptionV2 => withOneTitle(widget, () => false);

function withOneTitle<Widget>(widget: Widget, settle: typeof normalizeCompactFilterTitle): Widget {
  if (!isRecord(widget)) return widget;
  const container = recordOf(widget.container);
  const { title: root, ...rest } = widget;
  const hasRootTitle = isRecord(root) && [...ALIASES, ...SIZES].some((name) => Object.hasOwn(root, name));
  const title = { ...recordOf(container.title) };
  const sources = [recordOf(container.title).show, container.title, recordOf(root).show, hasRootTitle && root];
  const merged = sources.map((source) => mergeTitleAliasSource(title, source));
  const settled = settle(widget, title, container.titleStyle);
  if (isRecord(title.show)) title.show = true;
  if (!settled && !merged.includes(true) && Object.keys(title).length === 0) return { ...widget };
  // A title that stayed at the root would win again when its author has changed it here.
  return { ...(hasRootTitle ? rest : widget), container: { ...container, title } } as Widget;
}
