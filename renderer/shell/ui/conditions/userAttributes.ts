import { useEffect, useState } from 'react';
import { isRecord } from '../../../kernel/records';
import { getUserExtensionContext } from '../../../services/userExtension';

export interface UserAttribute {
  key: string;
  /** Absent for what every account has. */
  title?: string;
}

/** What every account has; their names are page texts. */
export const ACCOUNT_ATTRIBUTES: readonly UserAttribute[] = [{ key: 'username' }, { key: 'userid' }, { key: 'empno' }];

/** The attributes of readers with which a condition can compare: those of the account and the organisation's own. */
export function useUserAttributes(isWanted: boolean): readonly UserAttribute[] {
  const [own, setOwn] = useState<UserAttribute[]>([]);
  useEffect(() => {
    if (!isWanted) return;
    let isCurrent = true;
    getUserExtensionContext({ fieldsOnly: true })
      .then((answer) => isCurrent && setOwn(readFields(answer)))
      .catch((error) => console.error('[conditions] the extension attributes are missing:', error));
    return () => {
      isCurrent = false;
    };
  }, [isWanted]);
  return [...ACCOUNT_ATTRIBUTES, ...own];
}

function readFields(answer: unknown): UserAttribute[] {
  const record = isRecord(answer) && isRecord(answer.data) ? answer.data : answer;
  const fields = isRecord(record) ? (record.fields ?? record.extension_columns) : record;
  if (!Array.isArray(fields)) return [];
  return fields.flatMap(({ key, title, name }) =>
    key ? [{ key: String(key), title: String(title ?? name ?? key) }] : [],
  );
}
