/*
 * Describes the filters above the log list and turns their values into the query that is sent. The
 * date filters fill two keys each, while the duration stays one value with two ends until logQuery
 * splits it.
 */
import { Space } from 'antd';
import { useTranslation } from 'react-i18next';
import type { Say } from '../../../locales/texts';
import type { Query } from '../../../shell/core/service';
import { NumberInput } from '../../../shell/ui/form/NumberInput';
import type { FieldProps, QueryCondition } from '../../../shell/ui/list/queryCondition';
import { withoutEmpty } from '../parts/query';

/**
 * An end may be missing or null, and either way it sets no limit.
 */
interface Range {
  start?: number | null;
  end?: number | null;
}

/** Days are asked for without their time, and a range of seconds by its two ends. */
export function logQuery({ duration, ...query }: Query): Query {
  // Takes duration out of the query, as only duration_s and duration_e are sent. With { start:
  // null, end: 60 } just duration_e: 60 is left.
  const { start, end } = (duration ?? {}) as Range;
  // Matches the four keys that the two date filters below write.
  const isDay = (name: string) => /^(start|end)_time_[se]$/.test(name);
  const given = Object.entries(withoutEmpty({ ...query, duration_s: start, duration_e: end }));
  // Cuts at the first "T" or space: "2024-05-31 23:59:59" becomes "2024-05-31".
  return Object.fromEntries(given.map(([name, value]) => [name, isDay(name) ? String(value).split(/[T ]/)[0] : value]));
}

interface LogFilters {
  t: Say<'common'>;
  states: Record<string, string>;
  triggers: Record<string, string>;
}

/**
 * Object keys are texts, so a state 1 is offered as "1". Keys that are whole numbers come first,
 * in rising order, wherever they were written.
 */
const optionsOf = (texts: Record<string, string>) => Object.entries(texts).map(([value, label]) => ({ value, label }));

export const logFilters = ({ t, states, triggers }: LogFilters): QueryCondition[] => [
  { key: 'search', label: t('common:job.task') },
  { key: 'status', label: t('common:job.status'), type: 'select', width: 160, options: optionsOf(states) },
  {
    key: 'start_time',
    label: t('common:job.start'),
    type: 'dateRange',
    width: 300,
    dateKey: ['start_time_s', 'start_time_e'],
  },
  {
    key: 'end_time',
    label: t('common:job.end'),
    type: 'dateRange',
    width: 300,
    dateKey: ['end_time_s', 'end_time_e'],
  },
  { key: 'type', label: t('common:job.trigger'), type: 'select', width: 160, options: optionsOf(triggers) },
  {
    key: 'duration',
    label: t('common:job.seconds'),
    type: 'custom',
    width: 260,
    // Rendered as an element and not called as a function, because SecondsRange uses a hook.
    render: (field) => <SecondsRange {...field} />,
  },
];

function SecondsRange({ value, onChange }: FieldProps) {
  const { t } = useTranslation('common');
  const range = (value ?? {}) as Range;
  // Changing one end copies the other along, since the filter holds both as one value. The two
  // ends are not compared here.
  const end = (key: keyof Range, label: string) => (
    <NumberInput
      min={0}
      value={range[key]}
      placeholder={label}
      aria-label={label}
      onChange={(next) => onChange?.({ ...range, [key]: next })}
    />
  );
  return (
    <Space.Compact block>
      {end('start', t('job.least'))}
      {end('end', t('job.most'))}
    </Space.Compact>
  );
}
