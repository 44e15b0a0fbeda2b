import { isRecord } from '../../../kernel/records';
import { cookieManager, get_urlParams } from '../base/page';
import { getters } from './registry';

/** The id of the shared view that the page shows; empty for a page of one's own. */
export function shareUid(): string {
  const readShareUid = getters('readShareUid');
  if (readShareUid) return readShareUid();
  const { uid, sid, __code } = get_urlParams();
  const shared = __code ? cookieManager.getCookie(__code) : null;
  return isRecord(shared) ? String(shared.uid || shared.sid || '') : uid || sid || '';
}

export function withShareUid(address: string): string {
  const uid = address.includes('share_uid') ? '' : shareUid();
  if (!uid) return address;
  return `${address}${address.includes('?') ? '&' : '?'}share_uid=${encodeURIComponent(uid)}`;
}
