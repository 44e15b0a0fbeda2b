/*
 * Edits a text whose fixed beginning and end are shown around the box but stored with the value.
 * The affixes are cut off for display and joined on again at each change, so the form holds the
 * full text. Both the button beside the input and the read-only link open that full text.
 */
import { Button, Input, Space } from 'antd';
import { openAddress, webAddress } from '../../../platform/openAddress';
import { useFormText } from '../context';
import { registerWidget, type WidgetProps } from '../registry';
import { controlProps } from './controlProps';
import { ReadOnlyValue } from './ReadOnlyValue';

interface AffixProps extends WidgetProps<string> {
  prefix?: unknown;
  suffix?: unknown;
  addonText?: unknown;
}

/**
 * Affixes arrive untyped; whatever is no text counts as none.
 */
const textOf = (affix: unknown): string => (typeof affix === 'string' ? affix : '');

const open = (address = '') => openAddress(webAddress(address));

/** What the user sees of a stored text: it without its fixed beginning and end. */
export function withoutAffixes(value: unknown, prefix: string, suffix: string): string {
  const text = typeof value === 'string' ? value : '';
  const inner = text.startsWith(prefix) ? text.slice(prefix.length) : text;
  // Without the check for an empty suffix, slice(0, -0) would return an empty text.
  return suffix && inner.endsWith(suffix) ? inner.slice(0, -suffix.length) : inner;
}

/** A text whose beginning and end are given, such as an address; the button behind it opens that. */
function AffixedInput({ value, onChange, prefix, suffix, addonText, style, ...props }: AffixProps) {
  const t = useFormText();
  const [before, after] = [textOf(prefix), textOf(suffix)];
  // Clearing the box stores an empty text rather than the bare affixes, so the field counts as
  // empty and the button is disabled.
  return (
    <Space.Compact block style={style}>
      <Input
        {...controlProps('input', props)}
        prefix={before || undefined}
        suffix={after || undefined}
        value={withoutAffixes(value, before, after)}
        onChange={({ target }) => onChange?.(target.value && before + target.value + after)}
      />
      <Button disabled={!value} onClick={() => open(value)}>
        {textOf(addonText) || t('open')}
      </Button>
    </Space.Compact>
  );
}

function AddressLink(props: WidgetProps) {
  const { value } = props;
  if (!value || typeof value !== 'string') return <ReadOnlyValue {...props} />;
  return (
    <button type="button" className="fr-link" title={value} onClick={() => open(value)}>
      {value}
    </button>
  );
}

registerWidget({ widget: 'urlInput', component: AffixedInput, readOnlyComponent: AddressLink });
