import { displayValue } from '../displayValue';
import { cleanLabel, Markup } from '../field/Markup';
import { registerWidget, type WidgetProps } from '../registry';
import { useDisplayNames } from '../useDisplayNames';
import { plainText } from './RichText';

/** A value that nobody can change here, as people read it. */
export function ReadOnlyValue({ value, schema }: WidgetProps) {
  return <div className="fr-value">{displayValue(schema, value, useDisplayNames()).text || '-'}</div>;
}

const isMarkup = (value: unknown): value is string => typeof value === 'string' && value.trimStart().startsWith('<');

/** Only here a value may be markup. What people have typed shows as they have typed it. */
function HtmlValue(props: WidgetProps) {
  const { value } = props;
  if (!isMarkup(value)) return <ReadOnlyValue {...props} />;
  return (
    <div className="fr-value">
      <Markup html={value} />
    </div>
  );
}

registerWidget({
  widget: 'html',
  component: HtmlValue,
  display: (value, field, names) =>
    isMarkup(value)
      ? { text: plainText(cleanLabel(value)), html: cleanLabel(value) }
      : displayValue({ ...field, widget: undefined, 'ui:widget': undefined }, value, names),
});
