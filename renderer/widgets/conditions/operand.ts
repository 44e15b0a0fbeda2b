import type { Condition } from '../../contracts/condition';
import { FieldType } from '../../contracts/widget';
import { needsOperand } from './operators';

const RELATIVE = 2;
const FIRST_DATE = '2000-01-01';

export const DATE_FIELDS = ['date_type', 'date_value', 'date_dynamic_value', 'date_value_type'] as const;

/** The date that a condition compares with. */
export interface DateOperand {
  isRelative: boolean;
  /** "2024-05-17", or the code of a relative date. */
  value: string;
}

/**
 * Reads and writes what conditions compare with. The designers of charts keep a fixed date and a relative one in fields
 * of their own; everybody else keeps both in `value`.
 */
export class OperandStore {
  constructor(private readonly hasDateFields: boolean) {}

  readDate(condition: Condition): DateOperand {
    const { date_value_type, date_type, date_dynamic_value, date_value, value } = condition;
    const isRelative = (date_value_type || date_type) === RELATIVE;
    return { isRelative, value: String((isRelative ? date_dynamic_value : date_value) ?? value ?? '') };
  }

  writeDate(condition: Condition, { isRelative, value }: DateOperand): void {
    for (const name of [...DATE_FIELDS, 'value'] as const) delete condition[name];
    if (!this.hasDateFields) condition.value = value;
    else if (!isRelative) condition.date_value = value;
    if (isRelative) condition.date_dynamic_value = value;
    condition[this.hasDateFields ? 'date_type' : 'date_value_type'] = isRelative ? RELATIVE : 1;
  }

  /** Begins anew, after the condition reads another kind of value or compares in another way. */
  clear(condition: Condition): void {
    const type = condition.data_type as FieldType;
    for (const name of DATE_FIELDS) delete condition[name];
    condition.value = '';
    if (type !== FieldType.date || !this.hasDateFields) return;
    if (needsOperand(type, Number(condition.type))) this.writeDate(condition, { isRelative: false, value: FIRST_DATE });
    else delete condition.value;
  }
}
