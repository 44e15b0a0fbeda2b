/*
 * Draws options as toggle buttons and hands the whole new selection to `onChange`. It keeps no
 * selection of its own, so a tap shows once the parent passes the new `value`. The search words
 * are its one piece of state; they narrow what is drawn and leave alone what is chosen.
 */
import { Input } from 'antd';
import { type ReactNode, useState } from 'react';
import { usePhoneText } from './usePhoneText';

export interface TapOption {
  label?: ReactNode;
  value: unknown;
  disabled?: boolean;
}

interface TapSelectorProps {
  options: readonly TapOption[];
  /** The chosen values. */
  value: readonly unknown[];
  /** Gets the chosen values in the order of the taps. */
  onChange(value: unknown[]): void;
  multiple?: boolean;
  disabled?: boolean;
  id?: string;
  className?: string;
}

/** Above so many options one can search among them, and sees the first that fit. */
const MANY = 30;

/** Choices as large buttons side by side. */
export function TapSelector({ options, value, onChange, multiple, disabled, id, className = '' }: TapSelectorProps) {
  const { t } = usePhoneText();
  const [words, setWords] = useState('');
  const isLong = options.length > MANY;
  const wanted = words.trim().toLowerCase();
  const isChosen = (option: TapOption) => value.includes(option.value);
  const textOf = (option: TapOption) => option.label ?? String(option.value);
  const found = wanted ? options.filter((option) => String(textOf(option)).toLowerCase().includes(wanted)) : options;
  // Chosen options come first and ignore the search, so they can still be tapped off: with 5000
  // options and two of them chosen, at most 32 buttons appear. A short list is drawn whole,
  // whatever the words.
  const shown = isLong
    ? [...options.filter(isChosen), ...found.filter((one) => !isChosen(one)).slice(0, MANY)]
    : options;
  return (
    <div id={id} className={`fm-choices ${className}`}>
      {isLong && (
        <Input.Search
          allowClear
          disabled={disabled}
          placeholder={t('searchIn', { count: options.length })}
          value={words}
          onChange={({ target }) => setWords(target.value)}
        />
      )}
      {shown.map((option, place) => {
        // What a tap on a chosen option leaves: for a single choice that is an empty array.
        const rest = value.filter((one) => one !== option.value);
        return (
          <button
            key={place}
            type="button"
            aria-pressed={isChosen(option)}
            disabled={disabled || option.disabled}
            onClick={() => onChange(isChosen(option) ? rest : multiple ? [...value, option.value] : [option.value])}
          >
            {textOf(option)}
          </button>
        );
      })}
    </div>
  );
}
