import { FieldType } from '../../contracts/widget';
import { LmDatePicker } from '../dates/LmDatePicker';
import { LmInput } from '../input/LmInput';
import { LmInputNumber } from '../input/LmInputNumber';
import type { Translate } from './operators';

interface ValueCellOptions {
  type: FieldType;
  value: unknown;
  t: Translate;
  placeholder?: string;
  /** Hears of every edit: of a date as "2024-05-17", of a number, or of a text. An emptied cell is an empty text. */
  onChange: (value: string | number) => void;
}

const numberOf = (value: unknown): number | null => {
  const number = value === null || value === undefined || value === '' ? Number.NaN : Number(value);
  return Number.isFinite(number) ? number : null;
};

/** The field for a value to compare with. Who builds one destroys it. */
export function createValueCell(holder: HTMLElement, { type, value, t, placeholder, onChange }: ValueCellOptions) {
  const hint = placeholder ?? t(type === FieldType.date ? 'qingxuanzeriqi' : 'qingshuruneirong');
  if (type === FieldType.date) {
    return new LmDatePicker(holder, {
      value: value ? String(value) : null,
      format: 'YYYY-MM-DD',
      size: 'small',
      placeholder: hint,
      allowClear: true,
      onChange: (_date, text) => onChange(text),
    });
  }
  if (type === FieldType.number) {
    return new LmInputNumber(holder, {
      value: numberOf(value),
      size: 'small',
      controls: false,
      placeholder: hint,
      style: { width: '100%' },
      onChange: (number) => onChange(number ?? ''),
    });
  }
  return new LmInput(holder, {
    value: String(value ?? ''),
    size: 'small',
    allowClear: true,
    placeholder: hint,
    onInput: onChange,
  });
}
