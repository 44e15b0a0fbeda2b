import { Select, Spin } from 'antd';
import { type ReactNode, useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { Option } from '../../form/types';
import { chosenValues, withChosen } from './options';

interface ChoiceSelectProps {
  value: unknown;
  onChange(value: unknown): void;
  options: readonly Option[];
  isMultiple?: boolean;
  isLoading?: boolean;
  /** The options are there; before, a chosen value can't be said to be gone. */
  isKnown?: boolean;
  disabled?: boolean;
  label?: string;
  placeholder?: string;
  /** The name of a chosen value that is not among the options. */
  nameOf?(value: unknown): string | undefined;
  /** What stands below the options. */
  footer?: ReactNode;
  onOpenChange?(open: boolean): void;
}

/** A list to choose from. A value that is no longer offered stays chosen and says so. */
export function ChoiceSelect(props: ChoiceSelectProps) {
  const { value, onChange, options, isMultiple, isLoading, isKnown = true, disabled, label, placeholder } = props;
  const { nameOf, footer, onOpenChange } = props;
  const { t } = useTranslation('pages/flowForm');
  const isSure = isKnown && !isLoading;
  const all = useMemo(() => {
    const nameOfChosen = (entry: unknown) => {
      const name = nameOf?.(entry) ?? String(entry);
      return isSure ? t('gone', { name }) : name;
    };
    return withChosen(options, value, nameOfChosen);
  }, [options, value, isSure, t]);
  // The number 1 and the text "1" are the same choice: it keeps the form in which it is offered.
  const chosen = chosenValues(value).map(
    (entry) => all.find((option) => String(option.value) === String(entry))?.value,
  );
  return (
    <Select
      className="yqt-flow-select"
      allowClear
      disabled={disabled}
      mode={isMultiple ? 'multiple' : undefined}
      showSearch={{ optionFilterProp: 'label' }}
      aria-label={label}
      placeholder={placeholder ?? t('choose')}
      loading={isLoading}
      notFoundContent={isLoading ? <Spin size="small" /> : undefined}
      options={all}
      value={isMultiple ? chosen : chosen[0]}
      onChange={(picked: unknown) => onChange(picked ?? '')}
      onOpenChange={onOpenChange}
      popupRender={footer ? (list) => [<div key="list">{list}</div>, <div key="footer">{footer}</div>] : undefined}
    />
  );
}
