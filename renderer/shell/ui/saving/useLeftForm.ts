import type { FormInstance } from 'antd';
import { useEffect, useEffectEvent } from 'react';
import { isRecord, recordOf } from '../../../kernel/records';
import { feedback } from '../../core/feedback';
import { dropLeftWork, leaveOnExpiry, readLeftWork } from '../../core/leftWork';
import { i18n } from '../../core/translations';

/** Names of values that must not lie in the browser's storage. */
export const SECRET = /password|secret|credential|token|api_?key|authorization/i;

const isPlain = (value: unknown): boolean => typeof value !== 'object' || value === null || isRecord(value);

/** As JSON what may lie in the browser's storage: no secrets, and no files, which would be empty there. */
const storable = (value: unknown): string | undefined =>
  JSON.stringify(value, (name, one) => (SECRET.test(name) || !(Array.isArray(one) || isPlain(one)) ? undefined : one));

/**
 * What somebody was typing into a form when his login ended is there again when he opens the same one the next time.
 *
 *   useLeftForm(form, open && `employee ${employee?.id ?? 'new'}`, () => setChanged(true));
 *
 * It stands behind the effect that fills the form. Only the members that he has changed come back: in the others a
 * colleague may have been at work since. Where he was at work in the same, the user is told so. `secrets` are the members
 * that hold passwords under names that don't say so.
 */
export function useLeftForm(
  form: FormInstance,
  place: string | false | undefined,
  onLeft?: () => void,
  secrets: readonly string[] = [],
): void {
  const isSecret = useEffectEvent((name: string) => secrets.includes(name));
  const tell = useEffectEvent((isOutdated: boolean) => {
    onLeft?.();
    if (isOutdated) feedback?.message.warning({ content: i18n.t('common:unsaved.leftOutdated'), duration: 12 });
    else feedback?.message.info({ content: i18n.t('common:unsaved.left'), duration: 8 });
  });
  useEffect(() => {
    if (!place) return undefined;
    const before: Record<string, unknown> = { ...form.getFieldsValue(true) };
    const left = readLeftWork(place);
    dropLeftWork(place);
    if (isRecord(left) && isRecord(left.values)) {
      const known = recordOf(left.before);
      const isOutdated = Object.keys(left.values).some((name) => storable(before[name]) !== storable(known[name]));
      form.setFieldsValue(left.values);
      tell(isOutdated);
    }
    return leaveOnExpiry(place, () => {
      const values: Record<string, unknown> = form.getFieldsValue(true);
      const changed = Object.entries(values).filter(
        ([name, value]) => !isSecret(name) && storable(value) !== storable(before[name]),
      );
      const text = storable(Object.fromEntries(changed)) ?? '{}';
      const known = storable(Object.fromEntries(changed.map(([name]) => [name, before[name]]))) ?? '{}';
      return text === '{}' ? undefined : { values: JSON.parse(text), before: JSON.parse(known) };
    });
  }, [form, place]);
}
