import type { ReactNode } from 'react';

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

/** Choices as large buttons side by side. */
export function TapSelector({ options, value, onChange, multiple, disabled, id, className = '' }: TapSelectorProps) {
  return (
    <div id={id} className={`fm-choices ${className}`}>
      {options.map((option, place) => {
        const isChosen = value.includes(option.value);
        const rest = value.filter((one) => one !== option.value);
        return (
          <button
            key={place}
            type="button"
            aria-pressed={isChosen}
            disabled={disabled || option.disabled}
            onClick={() => onChange(isChosen ? rest : multiple ? [...value, option.value] : [option.value])}
          >
            {option.label ?? String(option.value)}
          </button>
        );
      })}
    </div>
  );
}
