import { isRecord, type PlainRecord } from '../../../kernel/records';

export const GROUP_PAGING = 3;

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
