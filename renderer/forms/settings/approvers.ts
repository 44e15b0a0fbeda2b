import { isRecord } from '../../kernel/records';
import { getUserDisplayName } from '../../shell/ui/userName';

export interface ApproverOption {
  label: string;
  value: string;
}

const firstOf = (...candidates: unknown[]) =>
  candidates.find((candidate) => candidate !== undefined && candidate !== null && candidate !== '');

/** An approver as choices show it. Older records, and those of other pages, name the id in several ways. */
export function toApproverOption(item: unknown, approverType: string): ApproverOption | undefined {
  const { id, value, key, uid, name, label, title, code, ...rest } = isRecord(item) ? item : { id: item };
  const own = firstOf(id, value, key, uid);
  const named = approverType === 'member' ? getUserDisplayName({ ...rest, name }) : undefined;
  const shown = firstOf(named, name, label, title, code, own);
  return shown === undefined ? undefined : { label: String(shown), value: String(own ?? shown) };
}
