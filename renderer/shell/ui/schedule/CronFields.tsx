/*
 * Turns choices of mode, days and time into a cron expression, and an expression back into
 * choices. The page owns the text through `value` and `onChange`; the draft beside it remembers
 * the choices and whether the text is being typed. Every change by the user passes through
 * `apply`, which updates the draft and tells the page the same text. A text that differs from the
 * draft's must come from outside, and is read anew. The line below the fields is worked out from
 * `value` at each render.
 */
import { Checkbox, Input, Segmented, Select } from 'antd';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import {
  type CronMode,
  type CronState,
  comesTrue,
  newCronState,
  nextRun,
  readCron,
  stateToCron,
} from '../../../kernel/cron';
import { DateControl } from '../form/DateControl';
import { formatTime } from '../list/formatTime';
import './schedule.css';

interface CronFieldsProps {
  id?: string;
  value?: string;
  onChange?(value: string): void;
  /** Whose clock counts: only that of this machine is known here. */
  clock: 'server' | 'machine';
  /** When the server will run the stored expression. */
  stored?: { text?: string; nextRunAt?: string | null };
}

interface Draft {
  /** The expression that the choices give, and the page has been told. */
  text: string;
  /**
   * True for a text that the choices can't say, and also when the user has picked the expression
   * tab himself, even if they could say it.
   */
  isExpression: boolean;
  /**
   * Kept while an expression is typed, so that going back to a mode starts from the last choices.
   */
  state: CronState;
}

const MODES: CronMode[] = ['daily', 'weekly', 'monthly', 'yearly'];
const WEEKDAYS = [1, 2, 3, 4, 5, 6, 7] as const;
const numbersTo = (most: number) => Array.from({ length: most }, (_, place) => place + 1);
const two = (value: number) => String(value).padStart(2, '0');

/**
 * `state` is what the choices fall back to when `readCron` can't read the text; a readable text
 * replaces them.
 */
function draftOf(text: string, state = newCronState()): Draft {
  const read = readCron(text);
  return { text, isExpression: !read, state: read ?? state };
}

/** A cron expression, made of choices; one that they can't say is typed. Shows when it comes true next. */
export function CronFields({ id, value = '', onChange, clock, stored }: CronFieldsProps) {
  const { t } = useTranslation('components/schedule');
  const [draft, setDraft] = useState(() => draftOf(value));
  // Setting state while rendering makes React render again before anything is drawn, and the new
  // draft carries `value`, so this ends after one round. Changes made here don't get this far,
  // since `apply` has put the same text into the draft. Otherwise typing `0 8 * * *` would throw
  // the user out of the expression tab, because the choices can say it.
  if (draft.text !== value) setDraft(draftOf(value, draft.state)); // the page has another record
  const { isExpression, state } = draft;
  const { mode, time, weekdays, days, months } = state;

  function apply(next: Draft): void {
    setDraft(next);
    onChange?.(next.text);
  }
  // `part` replaces whole members of the state, so a new time has to bring both hour and minute.
  // The expression is built from all the choices together.
  const change = (part: Partial<CronState>) => {
    const next = { ...state, ...part };
    apply({ text: stateToCron(next), isExpression: false, state: next });
  };

  // Undefined for an expression that never comes true, such as `0 0 31 2 *`, the 31st of February.
  // That marks the input and the line below as wrong.
  const next = comesTrue(value) ? nextRun(value) : undefined;
  // Days after the 28th are missing in some months. With 28 and 31 chosen the hint appears; with
  // 31 and `L` it doesn't, as the last day exists in each month. `Number('L')` is NaN and can't
  // pass the comparison.
  const isShortOfMonths =
    !isExpression && mode === 'monthly' && !days.includes('L') && days.some((day) => Number(day) > 28);
  // The run worked out here follows this machine's clock, so it isn't shown for the server. There
  // the stored time counts, and only while the text is still the stored one: after an edit `known`
  // is undefined and the hint about the server's clock takes its place.
  const known = clock === 'machine' ? next?.toISOString() : stored?.text === value ? stored.nextRunAt : undefined;
  return (
    <div className="yqt-cron" id={id}>
      <Segmented
        value={isExpression ? 'expression' : mode}
        options={[
          ...MODES.map((one) => ({ value: one, label: t(`cron.${one}`) })),
          { value: 'expression', label: t('cron.expression') },
        ]}
        onChange={(chosen) =>
          chosen === 'expression' ? apply({ ...draft, isExpression: true }) : change({ mode: chosen as CronMode })
        }
      />
      {isExpression ? (
        <Input
          value={value}
          status={next ? undefined : 'error'}
          placeholder="*/15 8-18 * * 1-5"
          aria-label={t('cron.expression')}
          onChange={({ target }) => apply({ ...draft, text: target.value })}
        />
      ) : (
        <div className="yqt-cron-choices">
          {mode === 'yearly' && (
            <Select
              mode="multiple"
              showSearch={{ optionFilterProp: 'label' }}
              value={months}
              placeholder={t('cron.months')}
              aria-label={t('cron.months')}
              options={numbersTo(12).map((month) => ({ value: month, label: t('cron.month', { month }) }))}
              onChange={(chosen) => change({ months: chosen })}
            />
          )}
          {(mode === 'monthly' || mode === 'yearly') && (
            <Select
              mode="multiple"
              showSearch={{ optionFilterProp: 'label' }}
              value={days}
              placeholder={t('cron.days')}
              aria-label={t('cron.days')}
              options={[
                ...numbersTo(31).map((day) => ({ value: day, label: t('cron.day', { day }) })),
                { value: 'L', label: t('cron.lastDay') },
              ]}
              onChange={(chosen) => change({ days: chosen })}
            />
          )}
          {mode === 'weekly' && (
            <Checkbox.Group
              value={weekdays}
              options={WEEKDAYS.map((day) => ({ value: day, label: t(`cron.weekday.${day}`) }))}
              onChange={(chosen) => change({ weekdays: chosen })}
            />
          )}
          <DateControl
            kind="timePicker"
            dateFormat="HH:mm"
            format="HH:mm"
            allowClear={false}
            needConfirm={false}
            aria-label={t('time')}
            value={`${two(time.hour)}:${two(time.minute)}`}
            onChange={(chosen) => {
              // "08:30" becomes 8 and 30; a part that is missing counts as 0.
              const [hour = 0, minute = 0] = String(chosen).split(':').map(Number);
              change({ time: { hour, minute } });
            }}
          />
        </div>
      )}
      <small data-wrong={!next || undefined}>
        {next
          ? known
            ? t('cron.next', { time: formatTime(known) })
            : t('serverClock')
          : t(isExpression ? 'cron.never' : 'cron.noDay')}
        {next && !isExpression && <code>{value}</code>}
      </small>
      {isShortOfMonths && <small>{t('cron.shortMonths', { last: t('cron.lastDay') })}</small>}
    </div>
  );
}
