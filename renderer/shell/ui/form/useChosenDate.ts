import { type Dayjs, isDayjs } from 'dayjs';
import { useRef } from 'react';

/**
 * For a picker of the library, which forgets a time that nobody has confirmed, and tells of a day only after the next click,
 * be that on "Save": what was chosen or typed counts as soon as the field is left.
 */
export function useChosenDate(value: Dayjs | null, tell: (date: Dayjs | null) => void) {
  const chosen = useRef<Dayjs>(undefined);
  const forget = () => {
    chosen.current = undefined;
  };
  return {
    value,
    onFocus: forget,
    onCalendarChange(date: Dayjs | Dayjs[] | null) {
      chosen.current = isDayjs(date) ? date : undefined;
    },
    onChange(date: Dayjs | null) {
      forget();
      tell(date);
    },
    onBlur() {
      if (chosen.current && chosen.current.valueOf() !== value?.valueOf()) tell(chosen.current);
      forget();
    },
  };
}
