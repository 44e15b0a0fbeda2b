/*
 * Fills the present places of pagination and height settings from older keys. Both exported
 * functions change the settings they are given and return notes on aliases they met. A place that
 * has a value is not overwritten, so present settings win over older ones, and among the older
 * ones the order of the steps decides. They have to see the saved settings alone, before defaults
 * fill the places.
 */
import { isAbsent, isRecord, type PlainRecord } from '../../../kernel/records';
import { createDiagnostic, type TableDiagnostic } from './diagnostics';

/** Settings of older tables, copied to where they stand today. */

/** The record under a key; a new one where there is none. */
function within(parent: PlainRecord, key: string): PlainRecord {
  if (!isRecord(parent[key])) parent[key] = {};
  return parent[key] as PlainRecord;
}

const noteAlias = (path: string, what: string, canonicalPath: string) =>
  createDiagnostic('LEGACY_ALIAS_USED', path, what, { canonicalPath });

const FLAT_PAGINATION: readonly [flat: string, path: readonly string[]][] = [
  ['pagination__show', ['show']],
  ['pagination__valign', ['valign']],
  ['pagination__align', ['align']],
  ['pagination__showSize', ['showSize']],
  ['pagination__size', ['pagination', 'size']],
  ['pagination__showPageCount', ['pagination', 'showPageCount']],
];

export function applyPaginationAliases({ basic }: PlainRecord): TableDiagnostic[] {
  if (!isRecord(basic)) return [];
  const notes: TableDiagnostic[] = [];
  const pagination = within(basic, 'pagination');
  const page = within(pagination, 'pagination');
  const place = 'chartConfig.basic.pagination';
  // An older form has these keys one level higher. They go first, so with `pagination.size` 20 and
  // `pagination__size` 50 the page size becomes 20.
  for (const key of ['size', 'showPageCount']) {
    if (!isAbsent(page[key]) || isAbsent(pagination[key])) continue;
    page[key] = pagination[key];
    notes.push(noteAlias(`${place}.${key}`, `Legacy pagination alias read from ${key}`, `${place}.pagination.${key}`));
  }
  for (const [flat, path] of FLAT_PAGINATION) {
    if (isAbsent(basic[flat])) continue;
    const parent = path.length > 1 ? page : pagination;
    const key = path.at(-1)!;
    // The note below follows even when the place is taken.
    if (isAbsent(parent[key])) parent[key] = basic[flat];
    const message = `Legacy pagination alias read from ${flat}`;
    notes.push(noteAlias(`chartConfig.basic.${flat}`, message, `${place}.${path.join('.')}`));
  }
  return notes;
}

const FIXED = 1;

/** By the keys of the body; the first one that has a value wins. */
const BODY_HEIGHTS: readonly [older: string, key: string][] = [
  ['height', 'fixedRowHeight'],
  ['heightSetting__type', 'type'],
  ['heightSetting__fixedRowHeight', 'fixedRowHeight'],
  ['wrapType', 'warpType'],
];

export function applyHeightAliases({ basic, head, body }: PlainRecord): TableDiagnostic[] {
  if (!isRecord(basic)) return [];
  const notes: TableDiagnostic[] = [];
  const heights = within(basic, 'heightSetting');
  if (isRecord(head)) {
    const own = within(head, 'heightSetting');
    // `height` outranks the flat keys below: a head with `height` 40 and no `fixedRowHeight` of
    // its own gets 40 and, unless it has a type, the fixed one.
    if (!isAbsent(head.height) && isAbsent(own.fixedRowHeight)) {
      own.type ??= FIXED;
      own.fixedRowHeight = head.height;
      const canonicalPath = 'chartConfig.head.heightSetting.fixedRowHeight';
      notes.push(noteAlias('chartConfig.head.height', 'Legacy head height alias used', canonicalPath));
    }
    // The flat keys of the head fill what is still open, without a note.
    for (const key of ['type', 'fixedRowHeight']) own[key] ??= head[`heightSetting__${key}`];
  }
  if (!isRecord(body)) return notes;
  for (const [older, key] of BODY_HEIGHTS) {
    // Heights of the body go to `basic`. As `height` comes before `heightSetting__fixedRowHeight`
    // in the list, it fills the place and the other is skipped.
    if (isAbsent(body[older]) || !isAbsent(heights[key])) continue;
    heights[key] = body[older];
    const path = `chartConfig.body.${older}`;
    notes.push(noteAlias(path, `Legacy height alias read from ${path}`, `chartConfig.basic.heightSetting.${key}`));
  }
  // After the loop, so that a `heightSetting__type` of the body comes first and the fixed type
  // only fills a gap.
  if (!isAbsent(body.height)) heights.type ??= FIXED;
  return notes;
}
