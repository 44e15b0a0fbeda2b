import { DatePicker, TimePicker } from 'antd';
import dayjs, { type Dayjs, isDayjs } from 'dayjs';
import { useMemo, useState } from 'react';
import { readDate } from '../../../kernel/dates';
import { readTyped } from './typedDates';
import { useChosenDate } from './useChosenDate';

interface DateControlProps extends Record<string, unknown> {
  kind: 'datePicker' | 'timePicker';
  /** How the value is written; its default follows from what the picker asks for. */
  dateFormat?: string;
  value?: unknown;
  onChange?(value: unknown): void;
}

const PICKER_FORMATS: Record<string, string | undefined> = { year: 'YYYY', month: 'YYYY-MM' };

/** Nobody has to type seconds. What is shown stays the usual form, however the value is written. */
const SHORTER: Record<string, string[] | undefined> = {
  'HH:mm:ss': ['HH:mm:ss', 'HH:mm'],
  'YYYY-MM-DD HH:mm:ss': ['YYYY-MM-DD HH:mm:ss', 'YYYY-MM-DD HH:mm'],
};

function defaultFormat({ kind, picker, showTime }: DateControlProps): string {
  if (kind === 'timePicker') return 'HH:mm:ss';
  return showTime ? 'YYYY-MM-DD HH:mm:ss' : (PICKER_FORMATS[String(picker)] ?? 'YYYY-MM-DD');
}

/** A picker of a date or time whose value is a text, as servers send and take it. */
export function DateControl(props: DateControlProps) {
  const usual = defaultFormat(props);
  const { kind, dateFormat = usual, value, onChange, ...picker } = props;
  const Picker = kind === 'timePicker' ? TimePicker : DatePicker;
  const [isOpen, setOpen] = useState(false);
  const day = useMemo(() => readDay(value, dateFormat), [value, dateFormat]); // a new one would undo what is being typed
  const chosen = useChosenDate(day, (date) => onChange?.(date ? date.format(dateFormat) : null), {
    allowClear: picker.allowClear,
    write: (date) => date.format(usual),
    read: (text) => readTyped(text, usual),
  });
  return (
    <Picker
      format={SHORTER[usual]}
      {...picker}
      {...chosen}
      onOpenChange={setOpen}
      onKeyDown={(event, keepClosed) => {
        chosen.onKeyDown(event);
        if (event.key !== 'Enter') return;
        if (isOpen) {
          event.preventDefault(); // it takes the day, and another one saves the form
        } else {
          keepClosed();
        }
      }}
    />
  );
}

/** What can't be read shows as empty; it stays in the form until another day is chosen. */
function readDay(value: unknown, format: string): Dayjs | null {
  if (isDayjs(value)) return value.isValid() ? value : null;
  if (value === '') return null;
  if (typeof value === 'string') {
    const exact = dayjs(value, format, true);
    if (exact.isValid()) return exact;
  }
  const date = readDate(value) ?? readDate(`2000-01-01 ${value}`);
  return date ? dayjs(date.date) : null;
}
