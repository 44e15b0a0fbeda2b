import { InputNumber, type InputNumberProps } from 'antd';
import { useRef, useState } from 'react';
import { isLongWhole, typedNumber } from '../../../kernel/numbers';

/**
 * The number input of all pages. What can't be read as a number stays in it and is marked; its value is NaN then, which
 * forms refuse to save.
 */
export function NumberInput<Value extends number | string = number>({
  value,
  onChange,
  onInput,
  status,
  ...props
}: InputNumberProps<Value>) {
  const { stringMode, decimalSeparator } = props;
  const [unread, setUnread] = useState('');
  const isUnread = typeof value === 'number' && Number.isNaN(value);

  const read = (text: string): string | undefined => {
    const digits = typedNumber(decimalSeparator ? text.replace(decimalSeparator, '.') : text);
    const isCut = !stringMode && digits !== undefined && isLongWhole(digits) && !Number.isSafeInteger(Number(digits));
    return isCut ? undefined : digits;
  };
  /** What the library has looked at last: it gives the nearest number for a text that is none. */
  const seen = useRef('');
  const isNone = (text: string) => text.trim() !== '' && read(text) === undefined;

  return (
    <InputNumber<Value>
      {...props}
      value={isUnread ? (unread as Value) : value}
      status={isUnread ? 'error' : status}
      parser={(text = '') => {
        seen.current = text;
        return (text.trim() && (read(text) ?? '-')) as Value;
      }}
      onChange={(next) => {
        if (!isNone(seen.current)) onChange?.(next);
      }}
      onInput={(text) => {
        onInput?.(text);
        if (!isNone(text)) return;
        setUnread(text);
        onChange?.(Number.NaN as Value);
      }}
    />
  );
}
