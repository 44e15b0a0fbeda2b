import { type Dayjs, isDayjs } from 'dayjs';
import { type FocusEvent, type SyntheticEvent, useRef } from 'react';
import { refuseTyped, type Typing } from './typedDates';

interface Settings extends Typing {
  /** As pickers take it: false for a date that must not go. */
  allowClear?: unknown;
}

/**
 * The button that empties a picker is no stop for the Tab key: from there the library doesn't notice that the field is left,
 * and would show for ever what was typed.
 */
export const KEPT_OUT = { tabIndex: -1 };

/**
 * For a picker of the library, which forgets a time that nobody has confirmed, and tells of a day only after the next click,
 * be that on "Save": what was chosen or typed counts as soon as the field is left, also that there is nothing in it.
 */
export function useChosenDate(
  value: Dayjs | null,
  tell: (date: Dayjs | null) => void,
  { allowClear, ...typing }: Settings = {},
) {
  const isOptional = allowClear !== false;
  /** What the field showed when somebody came to it. */
  const shown = useRef('');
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
    const isChoosing = relatedTarget?.closest('.ant-picker-dropdown');
    if (text === '') return isOptional && !isChoosing ? null : undefined;
    const isUnread = target.ariaInvalid === 'true' && text !== shown.current;
    const date = isUnread ? typing.read?.(text) : undefined;
    if (isUnread && !date && !isChoosing) refuseTyped(text, typing);
    return date;
  };
  return {
    value,
    allowClear: isOptional && KEPT_OUT,
    onFocus({ target }: SyntheticEvent) {
      forget();
      shown.current = target instanceof HTMLInputElement ? target.value.trim() : '';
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
