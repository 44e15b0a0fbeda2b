import { Select, Spin } from 'antd';
import { type ReactNode, useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { Option } from '../../form/types';
import { isEmpty } from '../../form/values';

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
  className?: string;
  onOpenChange?(open: boolean): void;
}

/** A list to choose from. A value that is no longer offered stays chosen and says so. */
export function ChoiceSelect(props: ChoiceSelectProps) {
  const { value, onChange, options, isMultiple, isLoading, isKnown = true, disabled, label, placeholder } = props;
  const { nameOf, footer } = props;
  const { t } = useTranslation('pages/flowForm');
  const chosen = useMemo(() => (Array.isArray(value) ? value : isEmpty(value) ? [] : [value]), [value]);
  // The number 1 and the text "1" are the same choice: it keeps the form in which it is offered.
  const known = useMemo(() => new Map(options.map((option) => [String(option.value), option])), [options]);
  const shown = chosen.map((entry) => {
    const option = known.get(String(entry));
    const name = option?.label ?? nameOf?.(entry) ?? String(entry);
    return {
      value: option?.value ?? (entry as string),
      label: option || isLoading || !isKnown ? name : t('gone', { name }),
    };
  });
  const pick = (picked: { value: unknown } | { value: unknown }[] | undefined) =>
    onChange(isMultiple ? ((picked ?? []) as { value: unknown }[]).map((entry) => entry.value) : pickedValue(picked));
  return (
    <Select
      className={`yqt-flow-select ${props.className ?? ''}`}
      labelInValue
      allowClear
      disabled={disabled}
      mode={isMultiple ? 'multiple' : undefined}
      showSearch={{ optionFilterProp: 'label' }}
      aria-label={label}
      placeholder={placeholder ?? t('choose')}
      loading={isLoading}
      notFoundContent={isLoading ? <Spin size="small" /> : undefined}
      options={options as Option[]}
      value={(isMultiple ? shown : shown[0]) as never}
      onChange={pick as never}
      onOpenChange={props.onOpenChange}
      popupRender={footer ? (list) => [<div key="list">{list}</div>, <div key="footer">{footer}</div>] : undefined}
    />
  );
}

const pickedValue = (picked: unknown) => (picked as { value: unknown } | undefined)?.value ?? '';
