/*
 * Finds the rows of a sheet that each data group takes up, so that a page can begin with each
 * group. The paging settings are first resolved to one group of the template. Ranges noted by the
 * expansion win; without them the ranges are worked out from the template row behind each row. The
 * result is then sorted and widened so that it leaves no row out.
 */
import type { GroupPagingRange, Rect, SheetPaging } from '../../../../contracts/sheet';
import { parseRange } from '../../../../kernel/cells/addresses';
import { isRecord, listOf } from '../../../../kernel/records';
import { groupKey } from '../../../engine/read/paging';
import type { DataProxy } from '../../../grid/model/DataProxy';
import { getTemplateRowOf } from '../../../grid/reader';
import type { Span } from '../../pages/split';

/** A data group of the template that may begin pages. */
interface GroupPagingCandidate {
  label: string;
  range: string;
  rect: Rect;
}

/** "A1:C3", "A1-C3" or one cell. */
function parseGroupRangeRect(text: unknown): Rect | undefined {
  // A single cell is doubled, so that B2 is parsed as the range B2:B2.
  const key = typeof text === 'string' ? groupKey(text) : '';
  return key ? parseRange(key.includes(':') ? key : `${key}:${key}`) : undefined;
}

/**
 * The first name that is present decides, even if its value is no number: { sri: '2', sr: 3 }
 * gives nothing, not 3.
 */
const firstNumber = (record: unknown, ...names: string[]) => {
  const value = isRecord(record) ? names.map((name) => record[name]).find((entry) => entry !== undefined) : undefined;
  return typeof value === 'number' && Number.isFinite(value) ? value : undefined;
};

/**
 * A range given as text goes before numbers. Without `start` or `end` the group itself is read in
 * their place, so { row: 2, col: 0 } is the single cell in row 2.
 */
function rectFromGroupConfig(group: Record<string, unknown>): Rect | undefined {
  const named = parseGroupRangeRect([group.range, group.label, group.position].find(Boolean));
  if (named) return named;
  const { start = group, end = group } = group;
  const sr = firstNumber(start, 'sri', 'sr', 'startRow', 'row');
  const sc = firstNumber(start, 'sci', 'sc', 'startCol', 'col');
  const er = firstNumber(end, 'eri', 'er', 'endRow', 'row');
  const ec = firstNumber(end, 'eci', 'ec', 'endCol', 'col');
  const isWhole = sr !== undefined && sc !== undefined && er !== undefined && ec !== undefined;
  return isWhole ? { sr, sc, er, ec } : undefined;
}

/**
 * The order counts, as the first candidate is the fallback when no group is named: members of a
 * group come before the group itself, its children after it.
 */
function collectGroupCandidates(source: unknown): GroupPagingCandidate[] {
  return listOf(source).flatMap((group) => {
    if (!isRecord(group)) return [];
    const members = isRecord(group.group) ? (group.group.manger ?? group.group.manager) : undefined;
    const rect = rectFromGroupConfig(group);
    return [
      ...collectGroupCandidates(members ?? []),
      ...(rect ? [{ label: groupKey(group.label), range: groupKey(group.range ?? group.position), rect }] : []),
      ...collectGroupCandidates(group.children ?? []),
      ...collectGroupCandidates(group.groups ?? []),
    ];
  });
}

/**
 * An empty target must not match groups that have an empty label, hence the check in front. A
 * target that names no group may still be a range of its own; failing that, the first candidate is
 * taken.
 */
function resolveGroupPagingCandidate(data: DataProxy, target: string): GroupPagingCandidate | undefined {
  const candidates = [...collectGroupCandidates(data.dataGroupConfig), ...collectGroupCandidates(data.groupConfig)];
  const named = candidates.find(({ label, range }) => target && (label === target || range === target));
  const rect = parseGroupRangeRect(target);
  return named ?? (rect ? { label: target, range: target, rect } : candidates[0]);
}

/** The ranges that the expansion has noted itself. */
function notedRanges(ranges: readonly GroupPagingRange[] = [], names: readonly string[]): Span[] {
  // Without names every range passes. The comparison also drops a `last` that is NaN.
  return ranges
    .filter(
      ({ label, range }) => names.length === 0 || names.includes(groupKey(label)) || names.includes(groupKey(range)),
    )
    .map(({ startRow, endRow }) => ({ first: Number(startRow), last: Number(endRow) }))
    .filter(({ first, last }) => Number.isFinite(first) && last >= first);
}

/** A group begins wherever its first row of the template does. */
function rangesFromRows(data: DataProxy, rowCount: number, { sr, er }: Rect): Span[] {
  // A row without a template row counts as its own number.
  const templateRows = Array.from({ length: rowCount }, (_, row) => getTemplateRowOf(data, row) ?? row);
  // Only the first of several neighbouring rows from `sr` begins a group. With `sr` 1, the
  // template rows 0, 1, 2, 1, 2, 3 give the ranges 1 to 2 and 3 to 5.
  const isBegin = (row: number) => templateRows[row] === sr && (row === 0 || templateRows[row - 1] !== sr);
  const starts = [...templateRows.keys()].filter(isBegin);
  if (starts.length > 0) {
    return starts.map((first, place) => ({ first, last: (starts[place + 1] ?? rowCount) - 1 }));
  }
  // Where no row comes from `sr`, each unbroken run of rows from inside the group begins a range
  // instead.
  const isInside = (row: number) => templateRows[row]! >= sr && templateRows[row]! <= er;
  const inner = [...templateRows.keys()].filter((row) => isInside(row) && !(row > 0 && isInside(row - 1)));
  return inner.map((first, place) => ({ first, last: (inner[place + 1] ?? rowCount) - 1 }));
}

/**
 * The rows of each group. Those between two groups belong to the one before them, and what stands above the first one to
 * that. Nothing when the sheet has no such groups.
 */
export function groupRanges(data: DataProxy, paging: SheetPaging, rowCount: number): Span[] {
  const target = groupKey(paging.targetGroup || paging.groupRange || paging.groupBy);
  const candidate = resolveGroupPagingCandidate(data, target);
  const names = target ? [target] : candidate ? [candidate.label, candidate.range] : [];
  const noted = notedRanges(data.groupPagingRanges, names.filter(Boolean));
  const found = noted.length > 0 || !candidate ? noted : rangesFromRows(data, rowCount, candidate.rect);
  // Each range is closed by the beginning of the next, so they have to be in order first.
  const ranges = found.toSorted((one, other) => one.first - other.first || one.last - other.last);
  // With 27 rows, 1 to 12 and 13 to 25 become 0 to 12 and 13 to 26.
  return ranges.map(({ first, last }, place) => ({
    first: place === 0 ? 0 : first,
    last: Math.max(last, (ranges[place + 1]?.first ?? rowCount) - 1),
  }));
}
