import type { Rect, SheetPaging } from '../../../contracts/sheet';
import { rangeName } from '../../../kernel/cells/addresses';
import { isRecord, type PlainRecord } from '../../../kernel/records';

export const GROUP_PAGING = 3;

/** "A3-E5", "$A$3:$E$5" and "a3:e5" name one group. */
export const groupKey = (name: unknown): string =>
  String(name ?? '')
    .replaceAll(/[\s$]/g, '')
    .replace('-', ':')
    .toUpperCase();

/** Whether each of a group's values begins a page. A sheet that names no group means its first one. */
export function beginsPages(paging: SheetPaging | undefined, group: { label?: string; range: Rect | null }): boolean {
  const { type, targetGroup } = normalizeGroupPaging(paging) ?? {};
  if (Number(type) !== GROUP_PAGING || !group.range) return false;
  return !targetGroup || [group.label, rangeName(group.range)].some((name) => groupKey(name) === groupKey(targetGroup));
}

/**
 * Paging by groups in its one form. Older records call it "perGroup", and name the group in one of three members. Any
 * other paging comes back as a copy.
 */
export function normalizeGroupPaging<Paging>(paging: Paging): Paging {
  if (!isRecord(paging)) return paging;
  const target = paging.targetGroup || paging.groupRange;
  const type = paging.type === 'perGroup' && target ? GROUP_PAGING : paging.type;
  const copy: PlainRecord = { ...paging, type };
  if (type === undefined) delete copy.type;
  if (Number(type) === GROUP_PAGING) {
    copy.targetGroup = target || paging.groupBy || '';
    copy.groupRange = paging.groupRange || copy.targetGroup;
    copy.forceNewPage = paging.forceNewPage ?? true;
  }
  return copy as Paging;
}
