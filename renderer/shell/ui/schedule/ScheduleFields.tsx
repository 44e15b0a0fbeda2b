/*
 * Lets the user choose how something is scheduled, and shows the fields of the chosen kind: a list
 * of times, an interval in minutes or a cron expression. It keeps no state of its own; each edit
 * hands the page a new draft in which the fields of the other kinds are untouched.
 * `scheduleMistake` judges the same draft for a form and returns a text only for a schedule that
 * can't run.
 */
import { DeleteOutlined, PlusOutlined } from '@ant-design/icons';
import { Button, Radio } from 'antd';
import { useTranslation } from 'react-i18next';
import { comesTrue, stateToCron } from '../../../kernel/cron';
import type { ScheduleDraft } from '../../../kernel/schedule';
import type { Say, TextKey } from '../../../locales/texts';
import { DateControl } from '../form/DateControl';
import { NumberInput } from '../form/NumberInput';
import { CronFields } from './CronFields';
import './schedule.css';

type Kind = ScheduleDraft['kind'];

interface ScheduleFieldsProps {
  value?: ScheduleDraft;
  onChange?(value: ScheduleDraft): void;
  /** The kinds of schedules that are offered. */
  kinds?: readonly Kind[];
}

/**
 * Typed by `Kind`, so a kind without a label doesn't compile.
 */
const LABELS: Record<Kind, TextKey<'components/schedule'>> = {
  0: 'daily',
  1: 'interval',
  2: 'manual',
  3: 'expression',
};
/**
 * The order in which the kinds are offered, which isn't that of their codes: 2 comes last.
 */
const ALL: readonly Kind[] = [0, 1, 3, 2];
/**
 * Stands in for a missing `value`. It is shared by all instances and must not be changed in place;
 * `change` and the lists of times make copies.
 */
const NOTHING: ScheduleDraft = { kind: 0, times: [], minutes: 10, cron: '' };
/**
 * Used only for an empty list. Otherwise a new time starts as a copy of the last one: after 08:00
 * and 18:30 comes another 18:30.
 */
const FIRST_TIME = '08:00';

/** When the server runs something by itself. */
export function ScheduleFields({ value = NOTHING, onChange, kinds = ALL }: ScheduleFieldsProps) {
  const { t } = useTranslation('components/schedule');
  const { kind, times, minutes, cron } = value;
  // Spreading the old draft is what keeps, say, the expression while the user tries an interval.
  // Choosing kind 3 with an empty `cron` also fills in the default expression, so `CronFields`
  // starts with one it can show. An emptied or zero interval isn't passed on, and `minutes` stays
  // as it was.
  const change = (next: Partial<ScheduleDraft>) => onChange?.({ ...value, ...next });
  return (
    <div className="yqt-schedule">
      <Radio.Group
        value={kind}
        options={kinds.map((code) => ({ value: code, label: t(LABELS[code]) }))}
        onChange={({ target }) =>
          change({ kind: target.value, ...(target.value === 3 && !cron && { cron: stateToCron() }) })
        }
      />
      {kind === 1 && (
        <span className="yqt-schedule-interval">
          {t('every')}
          <NumberInput
            min={1}
            precision={0}
            value={minutes}
            aria-label={t('minutes')}
            onChange={(next) => next && change({ minutes: next })}
          />
          {t('minutes')}
        </span>
      )}
      {kind === 3 && <CronFields clock="server" value={cron} onChange={(next) => change({ cron: next })} />}
      {kind === 0 && (
        <ul>
          {times.map((time, place) => (
            <li key={place}>
              <DateControl
                kind="timePicker"
                dateFormat="HH:mm"
                format="HH:mm"
                value={time}
                allowClear={false}
                aria-label={t('time')}
                onChange={(next: unknown) => change({ times: times.with(place, String(next)) })}
              />
              <Button
                type="text"
                icon={<DeleteOutlined />}
                aria-label={t('removeTime', { time })}
                onClick={() => change({ times: times.toSpliced(place, 1) })}
              />
            </li>
          ))}
          <li>
            <Button
              type="dashed"
              icon={<PlusOutlined />}
              onClick={() => change({ times: [...times, times.at(-1) ?? FIRST_TIME] })}
            >
              {t('addTime')}
            </Button>
          </li>
          <li>
            <small>{t('serverClock')}</small>
          </li>
        </ul>
      )}
    </div>
  );
}

/** What keeps a schedule from ever running, in words; for the rules of a form. */
export function scheduleMistake(
  schedule: ScheduleDraft | undefined,
  t: Say<'components/schedule'>,
): string | undefined {
  // A missing schedule passes, as do kinds 1 and 2, which have nothing to check here. Kind 0 needs
  // at least one time, and kind 3 an expression that comes true some day.
  if (schedule?.kind === 0 && !schedule.times.length) return t('components/schedule:noTime');
  return schedule?.kind === 3 && !comesTrue(schedule.cron) ? t('components/schedule:cron.never') : undefined;
}
