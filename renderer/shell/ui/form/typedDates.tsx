import dayjs, { type Dayjs } from 'dayjs';
import { type ChangeEvent, type ComponentProps, type FocusEvent, type KeyboardEvent, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { type DatePrecision, plainDate, readDate } from '../../../kernel/dates';
import { feedback } from '../../core/feedback';
import { i18n } from '../../core/translations';

/** Patterns that ask for more than a date has that was written so exactly. */
const ASKS_MORE: Readonly<Record<DatePrecision, RegExp>> = {
  year: /[MDHm]/,
  month: /[DHm]/,
  day: /^[^YMD]*$/, // a time of day
  time: /^$/,
};

/** What somebody has typed for a date or a time, in whatever way people write one. "2026-03" is no day yet. */
export function readTyped(text: string, pattern: string): Dayjs | undefined {
  const exact = dayjs(text, pattern, true);
  if (exact.isValid()) return exact;
  const isTime = !/[YMD]/.test(pattern);
  const written = readDate(isTime && /^\d{1,2}:/.test(text) ? `2000-01-01 ${text}` : plainDate(text));
  if (!written) return undefined;
  return ASKS_MORE[written.precision].test(pattern) ? undefined : dayjs(written.date);
}

const EXAMPLE = dayjs('2026-12-31 18:30:00');

export interface Typing {
  /** What the text means, where the library can't read it and forgets it. */
  read?(text: string): Dayjs | undefined;
  /** The date as the field itself has it. */
  write?(date: Dayjs): string;
  /** Tells that a text can't be read; by default a message does. */
  refuse?(message: string): void;
}

/** Says how a date is written, since its field has taken back what somebody typed. */
export function refuseTyped(text: string, { write = String, refuse }: Typing): void {
  const message = i18n.t('common:unreadDate', { text, example: write(EXAMPLE) });
  if (refuse) refuse(message);
  else void feedback?.message.warning(message);
}

/**
 * The two fields of a picker for periods. The library forgets what isn't written in its own format as soon as somebody goes
 * on, so it gets the date as it writes it, just before that: `components={useTypedEnds(…)}`.
 */
export function useTypedEnds(typing: Typing & Required<Pick<Typing, 'read' | 'write'>>) {
  const latest = useRef(typing);
  latest.current = typing;
  const [components] = useState(() => {
    function End({ onChange, onKeyDown, onFocus, onBlur, ...input }: ComponentProps<'input'>) {
      /** What stood there when somebody came or pressed Escape, or was read before. */
      const known = useRef<string>(undefined);
      const goOn = useRef(onKeyDown);
      goOn.current = onKeyDown;
      const settle = ({ currentTarget: { value, ariaInvalid } }: { currentTarget: HTMLInputElement }) => {
        const text = value.trim();
        if (text === '' || text === known.current || ariaInvalid !== 'true') return;
        const { read, write } = latest.current;
        const date = read(text);
        known.current = text; // the Tab key leaves the field, too
        if (!date) return refuseTyped(text, latest.current);
        flushSync(() => onChange?.({ target: { value: write(date) } } as ChangeEvent<HTMLInputElement>));
      };
      return (
        <input
          {...input}
          onChange={onChange}
          onKeyDown={(event: KeyboardEvent<HTMLInputElement>) => {
            if (event.key === 'Escape') known.current = event.currentTarget.value.trim();
            if (event.key === 'Tab' || event.key === 'Enter') settle(event);
            goOn.current?.(event); // as the library has it now: with a date it leads to the other end
          }}
          onFocus={(event: FocusEvent<HTMLInputElement>) => {
            known.current = event.currentTarget.value.trim();
            onFocus?.(event);
          }}
          onBlur={(event: FocusEvent<HTMLInputElement>) => {
            settle(event);
            onBlur?.(event);
          }}
        />
      );
    }
    return { input: End };
  });
  return components;
}
