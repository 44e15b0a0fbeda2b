import type { FormInstance } from 'antd';
import { useEffect, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { isRecord } from '../../../kernel/records';
import { useMessage } from '../feedback/ContextHolderProvier';

type Values = Record<string, unknown>;
type FailedValidation = { errorFields?: { errors: string[] }[] };

/** What the form holds, laid over what it doesn't: nested records keep the fields that have no control. */
export function mergeValues(target: Values, source: Values): Values {
  const merged = { ...target };
  for (const [key, value] of Object.entries(source)) {
    const before = merged[key];
    merged[key] = isRecord(before) && isRecord(value) ? { ...before, ...value } : value;
  }
  return merged;
}

/** Puts `formData` into the form, and hands the edited whole to `onOk`. */
export function useFormSync(
  form: FormInstance,
  formData: Values | undefined,
  onOk: ((values: Values, activeTab: string) => unknown) | undefined,
  activeTab: string,
) {
  const { t } = useTranslation('common');
  const message = useMessage();
  // By content: a page that is drawn again with an equal record must not undo what the user has typed.
  const content = JSON.stringify(formData);
  const initial = useRef<Values>(undefined);
  useEffect(() => {
    const shown: Values = form.getFieldsValue(true);
    initial.current ??= shown; // what the fields themselves begin with
    if (!formData) return;
    // Nothing of the record before may get into this one, also where this one has no value.
    form.setFieldsValue(Object.fromEntries(Object.keys(shown).map((name) => [name, undefined])));
    form.setFieldsValue({ ...initial.current, ...formData });
  }, [form, content]);

  /** Gives false when the form has mistakes, or when `onOk` fails; whoever fails there tells the user why. */
  async function handleOk(): Promise<boolean> {
    try {
      const validated: Values = await form.validateFields();
      const values = mergeValues(mergeValues(formData ?? {}, form.getFieldsValue(true)), validated);
      return (await onOk?.(values, activeTab)) !== false;
    } catch (failure) {
      const [failed] = (failure as FailedValidation | undefined)?.errorFields ?? [];
      if (failed) message.warning(failed.errors[0] || t('qingwanshanbiaodan'));
      return false;
    }
  }
  return { handleOk };
}
