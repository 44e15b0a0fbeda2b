/*
 * Turns descriptions of settings into controls: the lines look up the value of each item by its
 * key, and one control, chosen by the item's type, shows it. Nothing is held here. An edit goes up
 * with the key of its setting, and the control shows it once the parent passes the new value down.
 */
import { Input, Select, Switch } from 'antd';
import { useTranslation } from 'react-i18next';
import { ColourPicker } from '../../../../../shell/ui/form/ColourPicker';
import { NumberInput } from '../../../../../shell/ui/form/NumberInput';

/** One setting of a component, as its panel shows it. */
export interface PropertyItem {
  key: string;
  label: string;
  type: 'switch' | 'select' | 'text' | 'number' | 'color';
  options?: readonly { value: string | number; label: string }[];
  min?: number;
  max?: number;
  precision?: number;
  suffix?: string;
  defaultValue?: unknown;
}

interface PropertyControlProps {
  item: PropertyItem;
  value: unknown;
  onChange(value: unknown): void;
}

/** The control of a setting. While nothing is stored it shows the default. */
export function PropertyControl({ item, value, onChange }: PropertyControlProps) {
  const { t } = useTranslation('pages/adHocDesigner');
  const { type, options = [], min, max, precision, suffix, defaultValue } = item;
  // Only null and undefined give way to the default. A stored false, 0 or empty text counts: 0
  // with a default of 12 shows 0.
  const shown = value ?? defaultValue;
  const common = { size: 'small', 'aria-label': item.label } as const;
  switch (type) {
    case 'switch':
      return <Switch {...common} checked={Boolean(shown)} onChange={onChange} />;
    case 'select':
      return <Select {...common} value={shown} options={[...options]} onChange={onChange} />;
    case 'text':
      return (
        <Input
          {...common}
          value={String(shown ?? '')}
          placeholder={t('typeHere')}
          onChange={({ target }) => onChange(target.value)}
        />
      );
    case 'number':
      return (
        <NumberInput
          {...common}
          {...{ min, max, precision, suffix }}
          value={shown === '' || shown === undefined ? null : Number(shown)}
          onChange={onChange}
        />
      );
    // The colour goes up as hex text, not as the picker's own object, so it can come back as the
    // value.
    case 'color':
      return (
        <ColourPicker
          {...common}
          showText
          value={String(shown ?? '')}
          onChangeComplete={(colour) => onChange(colour.toHexString())}
        />
      );
    default:
      return null;
  }
}

/** Settings under each other, each with its name. */
export function PropertyLines({
  items,
  values,
  onChange,
}: {
  items: readonly PropertyItem[];
  values: Readonly<Record<string, unknown>>;
  onChange(key: string, value: unknown): void;
}) {
  // The item's key is also React's key, so it must occur once in a list.
  return items.map((item) => (
    <div key={item.key} className="yqt-adhoc-line">
      <span>{item.label}</span>
      <PropertyControl item={item} value={values[item.key]} onChange={(value) => onChange(item.key, value)} />
    </div>
  ));
}
