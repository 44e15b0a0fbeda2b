/*
 * Shows a colour picker and stores the finished choice as a hex string; an empty value or one that
 * is no string shows as white, without being stored.
 */
import { ColourPicker } from '../../../shell/ui/form/ColourPicker';
import { registerWidget, type WidgetProps } from '../registry';
import { controlProps } from './controlProps';

const NONE = '#ffffff';

function ColorWidget({ value, onChange, readOnly, disabled, style, ...props }: WidgetProps<string>) {
  const isFixed = disabled || readOnly;
  return (
    <div className="fr-color-picker" style={style}>
      <ColourPicker
        {...controlProps('colour', props)}
        showText={Boolean(props.schema.showText)}
        value={typeof value === 'string' && value ? value : NONE}
        disabled={isFixed}
        onChangeComplete={(colour) => {
          // A fixed field stores nothing, even if the picker reports a colour.
          if (!isFixed) onChange?.(colour.toHexString());
        }}
      />
    </div>
  );
}

registerWidget({ widget: 'color', component: ColorWidget });
