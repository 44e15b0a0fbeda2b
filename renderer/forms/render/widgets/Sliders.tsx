/*
 * Registers a slider for a plain number and one for a percentage stored as text. Each can have a
 * number input beside it that works on the same value and the same `onChange`, so a change in one
 * reaches the other through the form. `boundsOf` takes the limits from the schema for both.
 */
import { Slider } from 'antd';
import { recordOf } from '../../../kernel/records';
import { NumberInput } from '../../../shell/ui/form/NumberInput';
import { plainDisplay } from '../displayValue';
import { registerWidget, type WidgetProps } from '../registry';
import { percentText } from '../values/kind';
import { controlProps } from './controlProps';

/** The field's own; a step of 0 would never move. */
function boundsOf({ min, max, step }: WidgetProps['schema']) {
  // Missing and empty bounds must not reach `Number`, which turns null and '' into 0.
  const number = (value: unknown) =>
    value === undefined || value === null || value === '' ? undefined : Number(value);
  const bounds = { min: number(min), max: number(max), step: number(step) || undefined };
  // Leaves out what is not set, so that spreading the result sets real bounds only: min 0, max ''
  // and step 0 give just `{ min: 0 }`.
  return Object.fromEntries(Object.entries(bounds).filter(([, bound]) => bound !== undefined));
}

interface SliderProps extends WidgetProps<number> {
  showInput?: boolean;
  inputProps?: unknown;
}

/**
 * Without a number the slider stands at `min`, or at 0 if there is none. The read-only text shows
 * '-' then, so that this position does not pass for an answer.
 */
function SliderWidget(props: SliderProps) {
  const { value, onChange, showInput, inputProps, readOnly, disabled, style, id, ...settings } = props;
  const bounds = boundsOf(props.schema);
  const isFixed = disabled || readOnly;
  return (
    <div className="fr-slider" style={style}>
      <Slider
        {...bounds}
        {...controlProps('slider', settings)}
        disabled={isFixed}
        value={typeof value === 'number' ? value : (bounds.min ?? 0)}
        onChange={onChange}
      />
      {/* Where nothing moves, nothing else tells the number. */}
      {readOnly && !showInput && <span className="fr-slider-text">{typeof value === 'number' ? value : '-'}</span>}
      {showInput && (
        <NumberInput
          id={id}
          {...bounds}
          {...controlProps('number', recordOf(inputProps))}
          style={{ width: 90 }}
          keepsOutside
          tellsUnread
          disabled={isFixed}
          value={value}
          onChange={onChange}
        />
      )}
    </div>
  );
}

/** "35%" is 35; what is no percentage shows as all. */
export function percentOf(value: unknown): number {
  // '35' without the sign does not match and gives 100. '%' alone captures an empty text, which
  // the next line turns into NaN, since `Number('')` would make it 0.
  const [, number] = /^(.*)%$/s.exec(typeof value === 'string' ? value : '') ?? [];
  const percent = number?.trim() ? Number(number) : Number.NaN;
  return Number.isFinite(percent) ? percent : 100;
}

/** What is stored while the input shows something that is no number. */
const UNREAD = `${Number.NaN}%`;

function PercentSliderWidget(props: WidgetProps<string>) {
  const { value, onChange, readOnly, disabled, style, id, schema, options } = props;
  // The settings of the number lie where other widgets have their choices.
  const { hideNumber, ...settings }: Record<string, unknown> = recordOf(options);
  // This slider ends at 100 whatever the schema says, so `max` is taken out here; the number input
  // still gets it.
  const { max: _max, ...bounds } = boundsOf(schema);
  // An empty value and 'NaN%' both put the slider at 100. The input tells them apart: it gets null
  // for the first and NaN for the second.
  const percent = percentOf(value);
  // An emptied input is stored as 0 percent. `??` does not replace NaN, which goes on to
  // `percentText` as it is.
  const store = (next: number | null) => onChange?.(percentText(next ?? 0));
  const number = readOnly ? (
    <span className="fr-slider-text">{value ? percentText(value) : '-'}</span>
  ) : (
    <NumberInput
      id={id}
      {...boundsOf(schema)}
      {...controlProps('number', settings)}
      style={{ width: 80 }}
      disabled={disabled}
      keepsOutside
      tellsUnread
      isPercent
      // The slider stands somewhere in any case; this tells whether that is the answer.
      value={value ? (value === UNREAD ? Number.NaN : percent) : null}
      onChange={store}
    />
  );
  return (
    <div className="fr-slider" style={style}>
      <Slider
        {...bounds}
        max={100}
        tooltip={{ formatter: (shown) => `${shown}%` }}
        disabled={disabled || readOnly}
        value={percent}
        onChange={store}
      />
      {!hideNumber && number}
    </div>
  );
}

registerWidget({
  widget: 'slider',
  component: SliderWidget,
  // A list shows as a range: [10, 20] gives '10 - 20'.
  display: (value) => plainDisplay(Array.isArray(value) ? value.join(' - ') : String(value)),
});
registerWidget({
  widget: 'percentSlider',
  component: PercentSliderWidget,
  display: (value) => plainDisplay(percentText(value)),
});
