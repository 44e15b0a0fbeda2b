import { InputNumber, type InputNumberProps } from 'antd';
import { useRef, useState } from 'react';
import { isLongWhole, typedNumber } from '../../../kernel/numbers';

interface Props<Value extends number | string> extends Omit<InputNumberProps<Value>, 'formatter' | 'parser'> {
  /** 35 is shown as "35%", and both can be typed. */
  isPercent?: boolean;
  /** Numbers beyond `min` and `max` stay as they were typed, and the page marks them; only the arrows end there. */
  keepsOutside?: boolean;
}

const PERCENT = /\s*[%％]\s*$/;

/**
 * The number input of all pages. What can't be read as a number stays in it and is marked; its value is NaN then, which
 * forms refuse to save.
 */
export function NumberInput<Value extends number | string = number>({
  value,
  onChange,
  onInput,
  onStep,
  status,
  isPercent,
  keepsOutside,
  min,
  max,
  ...props
}: Props<Value>) {
  const { stringMode, decimalSeparator } = props;
  const [unread, setUnread] = useState('');
  const isUnread = typeof value === 'number' && Number.isNaN(value);

  const read = (text: string): string | undefined => {
    const bare = isPercent ? text.replace(PERCENT, '') : text;
    const digits = typedNumber(decimalSeparator ? bare.replace(decimalSeparator, '.') : bare);
    const isCut = !stringMode && digits !== undefined && isLongWhole(digits) && !Number.isSafeInteger(Number(digits));
    return isCut ? undefined : digits;
  };
  /** What the library has looked at last: it gives the nearest number for a text that is none. */
  const seen = useRef('');
  const isNone = (text: string) => text.trim() !== '' && read(text) === undefined;

  const withSign = (shown: string) => (shown && !isNone(shown) ? `${shown}%` : shown);

  return (
    <InputNumber<Value>
      {...props}
      {...(!keepsOutside && { min, max })}
      {...(isPercent && {
        formatter: (shown, { userTyping, input }) => (userTyping ? input : withSign(String(shown ?? ''))),
      })}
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
      onStep={(next, step) => {
        seen.current = '';
        const inside = Math.min(Math.max(Number(next), Number(min ?? -Infinity)), Number(max ?? Infinity));
        onChange?.((inside === Number(next) ? next : inside) as Value);
        onStep?.(next, step);
      }}
    />
  );
}
