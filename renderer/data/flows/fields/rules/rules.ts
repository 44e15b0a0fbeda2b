import type { Json } from '../../../../contracts/widget';
import { recordsIn } from '../../../../kernel/records';

/** One check that the values of a field have to pass. */
export interface Rule extends Json {
  id: string;
  field: string;
  condition: string;
  value: string;
}

/** A field that the user adds to those of an application. */
export interface CustomField extends Json {
  key: string;
  name: string;
  label: string;
  placeholder: string;
  type: string;
  required: boolean;
}

export const newRule = (): Rule => ({ id: crypto.randomUUID(), field: '', condition: 'text_equal', value: '' });

export const readList = <Entry>(value: unknown): Entry[] => recordsIn(value) as Entry[];

/** Rows for a workbook: conditions by their names. The rules themselves keep their codes. */
export const exportedRules = (rules: readonly Rule[], options: readonly { value: unknown; label: string }[]) =>
  rules.map((rule) => ({
    ...rule,
    condition: options.find(({ value }) => value === rule.condition)?.label ?? '',
  }));
