import { displayValue } from '../displayValue';
import { Markup } from '../field/Markup';
import { registerWidget, type WidgetProps } from '../registry';
import { useDisplayNames } from '../useDisplayNames';

/** A value that nobody can change here, as people read it. */
export function ReadOnlyValue({ value, schema }: WidgetProps) {
  return <div className="fr-value">{displayValue(schema, value, useDisplayNames()).text || '-'}</div>;
}

/** Only here a value may be markup. What people have typed shows as they have typed it. */
function HtmlValue(props: WidgetProps) {
  const { value } = props;
  if (typeof value !== 'string' || !value.trimStart().startsWith('<')) return <ReadOnlyValue {...props} />;
  return (
    <div className="fr-value">
      <Markup html={value} />
    </div>
  );
}

registerWidget({ widget: 'html', component: HtmlValue });
