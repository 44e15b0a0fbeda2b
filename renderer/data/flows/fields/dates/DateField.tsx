/*
 * Renders a date field of a flow form as one picker or, for the type "date_range", as two pickers
 * with a button that ends the range now. Each control is fed from the stored value and reports
 * through onChange, so no state is kept here. For a range, readInterval turns the stored value
 * into two texts, and changeInterval builds the next pair from them.
 */
import { Button } from 'antd';
import { useTranslation } from 'react-i18next';
import { DateControl } from '../../../../shell/ui/form/DateControl';
import { propsOf } from '../../form/factory';
import type { FieldProps } from '../../form/types';
import { changeInterval, type DateInterval, intervalText, readInterval } from './interval';

/** A day, a time, or the days between two. */
export function DateField({ value, onChange, schema, disabled }: FieldProps) {
  const { t } = useTranslation('pages/flowForm');
  // A "date_range" gets its time part only through the showTime prop, as its type is never
  // "datetime".
  const showTime = schema.type === 'datetime' || Boolean(propsOf(schema).showTime);
  const label = schema.label || schema.key;
  if (schema.type === 'date_range') {
    return <IntervalField {...{ value, onChange, disabled, showTime, label }} />;
  }
  return (
    <DateControl
      kind="datePicker"
      showTime={showTime}
      style={{ width: '100%' }}
      aria-label={label}
      placeholder={t('chooseDate')}
      disabled={disabled}
      value={value || undefined}
      onChange={(next) => onChange(next ?? '')}
    />
  );
}

interface IntervalFieldProps extends Pick<FieldProps, 'value' | 'onChange' | 'disabled'> {
  showTime: boolean;
  label: string;
}

function IntervalField({ value, onChange, disabled, showTime, label }: IntervalFieldProps) {
  const { t } = useTranslation('pages/flowForm');
  const interval = readInterval(value);
  // Starts from the interval of this render, so setting one end keeps the other: ["2026-03-01",
  // "2026-03-05"] with an end of "2026-03-09" gives ["2026-03-01", "2026-03-09"].
  const change = (next: Parameters<typeof changeInterval>[2]) => onChange(changeInterval(interval, showTime, next));
  const control = (type: 'start' | 'end', place: keyof DateInterval & (0 | 1)) => (
    <DateControl
      kind="datePicker"
      showTime={showTime}
      aria-label={`${label} · ${t(type)}`}
      placeholder={t(type)}
      disabled={disabled}
      value={interval[place] || undefined}
      onChange={(time) => change({ type, time: String(time ?? '') })}
    />
  );
  // intervalText pads a missing date with blanks, which trim takes off at the outer ends of the
  // tooltip.
  return (
    <div className="yqt-flow-interval" title={intervalText(value, showTime).trim()}>
      {control('start', 0)}
      <span>–</span>
      {control('end', 1)}
      <Button type="link" size="small" disabled={disabled} onClick={() => change({ type: 'datas', time: interval[0] })}>
        {t('untilNow')}
      </Button>
    </div>
  );
}
