import dayjs from 'dayjs';
import { originalAddress } from '../../../shell/core/serverAddress';

/** A public link as its owner sees it. */
export interface ShareRecord {
  sid: string;
  expire_time?: string | null;
  protected?: boolean;
  password?: string;
  /** As it was copied, when an older client has stored that. */
  shareAddress?: string;
  submit_config?: { ad_hoc_page_id?: string; ad_hoc_page_name?: string } | null;
}

/** Where anybody can open the link, on the server itself. */
export const shareAddressOf = ({ sid, shareAddress }: ShareRecord): string =>
  shareAddress || originalAddress(`/#/share?sid=${encodeURIComponent(sid)}`);

/** "1" is a date that the author picks; numbers of days count from now. */
export const VALIDITIES = ['0', 'days1', 'days7', 'days30', '1'] as const;
export type Validity = (typeof VALIDITIES)[number];

export interface LinkForm {
  validity: Validity;
  expire_time?: string | null;
  protected: boolean;
  password?: string;
  page?: string;
}

export const NEW_LINK: LinkForm = { validity: '0', protected: false, page: '' };

export const formOf = ({ expire_time, protected: isProtected = false, password }: ShareRecord): LinkForm => ({
  validity: expire_time ? '1' : '0',
  expire_time,
  protected: isProtected,
  password,
});

export function expiryOf({ validity, expire_time }: LinkForm, now = dayjs()): string | null {
  if (validity === '1') return expire_time ?? null;
  const days = Number(validity.replace('days', ''));
  return days > 0 ? now.add(days, 'day').format() : null;
}

export const isExpired = ({ expire_time }: ShareRecord): boolean =>
  Boolean(expire_time) && dayjs(expire_time).isBefore(dayjs());

/** What its owner decides: until when the link opens, and for whom. He may have it open in two windows. */
export const partsOf = ({ expire_time, protected: isProtected = false, password }: Omit<ShareRecord, 'sid'>) => ({
  expire_time: expire_time ?? null,
  access: { protected: isProtected, password: (isProtected && password) || '' },
});

/** What outsiders may do with what the link opens. */
export const NEW_SHARE = {
  ...{ task_refresh: false, task_param_state: false, task_excel: false, refresh: true },
  ...{ customize: false, export: true, report_print: true },
};
