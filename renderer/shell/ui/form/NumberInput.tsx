import { InputNumber, type InputNumberProps } from 'antd';
import { useRef, useState } from 'react';
import { isLongWhole, typedNumber } from '../../../kernel/numbers';

interface Props<Value extends number | string> extends Omit<InputNumberProps<Value>, 'formatter' | 'parser'> {
  /** 35 is shown as "35%", and both can be typed. */
  isPercent?: boolean;
  /** For forms: while it shows what is no number its value is NaN, which they refuse to save. */
  tellsUnread?: boolean;
  /** Numbers beyond `min` and `max` stay as they were typed, and the page marks them; only the arrows end there. */
  keepsOutside?: boolean;
}

const PERCENT = /\s*[%％]\s*$/;

/** The number input of all pages. What can't be read as a number stays in it and is marked, and changes nothing. */
export function NumberInput<Value extends number | string = number>({
  value,
  onChange,
  onInput,
  onStep,
  status,
  isPercent,
  keepsOutside,
  tellsUnread,
  min,
  max,
  ...props
}: Props<Value>) {
  const { stringMode, decimalSeparator } = props;
  const [unread, setUnread] = useState<{ text: string; beside: unknown }>();
  // Another value than that beside which it was typed takes its place.
  const isUnread = tellsUnread ? Number.isNaN(value) : unread !== undefined && Object.is(unread.beside, value);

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
      value={isUnread ? ((unread?.text ?? '') as Value) : value}
      status={isUnread ? 'error' : status}
      parser={(text = '') => {
        seen.current = text;
        return (text.trim() && (read(text) ?? '-')) as Value;
      }}
      onChange={(next) => {
        if (isNone(seen.current)) return;
        setUnread(undefined);
        onChange?.(next);
      }}
      onInput={(text) => {
        onInput?.(text);
        if (isNone(text)) {
          setUnread({ text, beside: value });
          if (tellsUnread) onChange?.(Number.NaN as Value);
        } else if (!tellsUnread) setUnread(undefined); // the number of before may stand there again
      }}
      onStep={(next, step) => {
        seen.current = '';
        setUnread(undefined);
        const inside = Math.min(Math.max(Number(next), Number(min ?? -Infinity)), Number(max ?? Infinity));
        onChange?.((inside === Number(next) ? next : inside) as Value);
        onStep?.(next, step);
      }}
    />
  );
}
