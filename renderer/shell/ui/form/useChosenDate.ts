import { type Dayjs, isDayjs } from 'dayjs';
import { type FocusEvent, type SyntheticEvent, useRef } from 'react';

interface Typing {
  /** As pickers take it: false for a date that must not go. */
  allowClear?: unknown;
  /** Knows what people mean where they don't write in the format of the library, which forgets that. */
  read?(text: string): Dayjs | undefined;
}

/**
 * For a picker of the library, which forgets a time that nobody has confirmed, and tells of a day only after the next click,
 * be that on "Save": what was chosen or typed counts as soon as the field is left, also that there is nothing in it.
 */
export function useChosenDate(
  value: Dayjs | null,
  tell: (date: Dayjs | null) => void,
  { allowClear, read }: Typing = {},
) {
  const isOptional = allowClear !== false;
  const chosen = useRef<Dayjs>(undefined);
  /** What was typed before somebody pressed Escape. */
  const calledOff = useRef<string>(undefined);
  const forget = () => {
    chosen.current = undefined;
  };
  /** Nothing where the date stays as it is. */
  const typedIn = ({ target, relatedTarget }: FocusEvent): Dayjs | null | undefined => {
    if (!(target instanceof HTMLInputElement)) return undefined;
    const text = target.value.trim();
    if (text === calledOff.current) return undefined;
    if (text !== '') return target.ariaInvalid === 'true' ? read?.(text) : undefined;
    const isChoosing = relatedTarget?.closest('.ant-picker-dropdown');
    return isOptional && !isChoosing ? null : undefined;
  };
  return {
    value,
    // From the button that empties the field the library doesn't notice that it is left: it would show for ever what was typed.
    allowClear: isOptional && { tabIndex: -1 },
    onFocus() {
      forget();
      calledOff.current = undefined;
    },
    onKeyDown({ key, target }: { key: string; target: EventTarget }) {
      if (key === 'Escape') calledOff.current = (target as HTMLInputElement).value.trim();
    },
    onCalendarChange(date: Dayjs | Dayjs[] | null) {
      chosen.current = isDayjs(date) ? date : undefined;
    },
    onChange(date: Dayjs | null) {
      forget();
      tell(date);
    },
    onBlur(event: SyntheticEvent) {
      const typed = typedIn(event as FocusEvent);
      const date = typed === undefined ? chosen.current : typed;
      if (date !== undefined && date?.valueOf() !== value?.valueOf()) tell(date);
      forget();
    },
  };
}
