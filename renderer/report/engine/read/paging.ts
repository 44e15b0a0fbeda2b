import { rangeName } from '../../../kernel/cells/addresses';
import { isRecord, type PlainRecord } from '../../../kernel/records';
import type { RegionPlan } from '../records';
import type { SheetModel } from './model';

export const GROUP_PAGING = 3;

/** "A3-E5", "$A$3:$E$5" and "a3:e5" name one group. */
export const groupKey = (name: unknown): string =>
  String(name ?? '')
    .replaceAll(/[\s$]/g, '')
    .replace('-', ':')
    .toUpperCase();

/** Whether each value of a group begins a page. A sheet that names no group means its first one. */
export function beginsPages(
  { paging, groups }: Pick<SheetModel, 'paging' | 'groups'>,
  { label, range }: Pick<RegionPlan, 'label' | 'range'>,
): boolean {
  const { type, targetGroup } = normalizeGroupPaging(paging) ?? {};
  if (Number(type) !== GROUP_PAGING || !range) return false;
  const target = groupKey(targetGroup || groups[0]?.range);
  return [label, rangeName(range)].some((name) => groupKey(name) === target);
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
