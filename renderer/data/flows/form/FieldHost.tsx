import type { TFunction } from 'i18next';
import { createContext, useContext, useSyncExternalStore } from 'react';
import type { FormState } from './formState';
import type { FieldHost } from './types';
import type { ValuePath } from './values';

/** What the parts of a form share. Fields ask for their host only. */
export interface FormContextValue {
  /** The form's texts. Hundreds of fields need them, and a hook of its own would cost each more than all else. */
  t: FormTexts;
  state: FormState;
  host: FieldHost;
  /** Works the dynamic fields out again, once the user pauses. */
  renewDynamicFields(): void;
  /** The names of chosen options, which are shown until the options are there. */
  labels: OptionLabels;
  isDisabled: boolean;
  /** Items stand side by side. */
  hasColumns: boolean;
  /** The page shows descriptions in a panel of its own. */
  hasPanel: boolean;
}

export type FormTexts = TFunction<'pages/flowForm'>;

/** By the field's path and the option's value. They are written as they are learned and saved with the step. */
export type OptionLabels = Record<string, Record<string, string>>;

export const FormContext = createContext<FormContextValue | undefined>(undefined);

export function useFormContext(): FormContextValue {
  const form = useContext(FormContext);
  if (!form) throw new Error('A field stands in a NodeForm');
  return form;
}

export const useFieldHost = (): FieldHost => useFormContext().host;

export function useFieldValue(path: ValuePath): unknown {
  const { state } = useFormContext();
  return useSyncExternalStore(state.subscribe, () => state.get(path));
}
