import type { FormInstance } from 'antd';
import { useEffect, useEffectEvent, useRef } from 'react';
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

interface LeftForm {
  /** Of an editor that stays open after a save: what is saved is not left. */
  isChanged?: boolean;
  /** Something is there again. */
  onLeft?(): void;
  /** The members that hold passwords under names that don't say so. */
  secrets?: readonly string[];
}

interface LeftValues extends LeftForm {
  /** As they are now. */
  read(): Record<string, unknown>;
  fill(values: Record<string, unknown>): void;
}

/**
 * What somebody was typing into a form when his login or the client ended is there again when he opens the same one the next
 * time.
 *
 *   useLeftForm(form, open && `employee ${employee?.id ?? 'new'}`, { isChanged, onLeft: () => setChanged(true) });
 *
 * It stands behind the effect that fills the form. Only the members that he has changed come back: in the others a
 * colleague may have been at work since. Where he was at work in the same, the user is told so.
 */
export const useLeftForm = (form: FormInstance, place: string | false | undefined, options?: LeftForm): void =>
  useLeftValues(place, {
    ...options,
    read: () => form.getFieldsValue(true),
    fill: (values) => form.setFieldsValue(values),
  });

/** `useLeftForm` for values that the page keeps itself. */
export function useLeftValues(place: string | false | undefined, options: LeftValues): void {
  const { isChanged, secrets = [] } = options;
  /** As they were read or saved last. */
  const before = useRef<Record<string, unknown>>({});
  const note = useEffectEvent(() => {
    before.current = { ...options.read() };
  });
  const tell = useEffectEvent((isOutdated: boolean) => {
    options.onLeft?.();
    if (isOutdated) feedback?.message.warning({ content: i18n.t('common:unsaved.leftOutdated'), duration: 12 });
    else feedback?.message.info({ content: i18n.t('common:unsaved.left'), duration: 8 });
  });
  const takeUp = useEffectEvent((left: unknown) => {
    if (!isRecord(left) || !isRecord(left.values)) return;
    const known = recordOf(left.before);
    const isOutdated = Object.keys(left.values).some(
      (name) => storable(before.current[name]) !== storable(known[name]),
    );
    options.fill(left.values);
    tell(isOutdated);
  });
  const now = useEffectEvent(() => {
    if (isChanged === false) return undefined;
    const changed = Object.entries(options.read()).filter(
      ([name, value]) => !secrets.includes(name) && storable(value) !== storable(before.current[name]),
    );
    const text = storable(Object.fromEntries(changed)) ?? '{}';
    const known = storable(Object.fromEntries(changed.map(([name]) => [name, before.current[name]]))) ?? '{}';
    return text === '{}' ? undefined : { values: JSON.parse(text), before: JSON.parse(known) };
  });
  useEffect(() => {
    if (isChanged === false) note();
  }, [isChanged]);
  useEffect(() => {
    if (!place) return undefined;
    note();
    const left = readLeftWork(place);
    dropLeftWork(place);
    takeUp(left);
    return leaveOnExpiry(place, () => now());
  }, [place]);
}
