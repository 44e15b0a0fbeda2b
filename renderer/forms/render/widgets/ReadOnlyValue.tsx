import { displayValue } from '../displayValue';
import { Markup } from '../field/Markup';
import { registerWidget, type WidgetProps } from '../registry';
import { useDisplayNames } from '../useDisplayNames';

/** A value that nobody can change here, as people read it. */
export function ReadOnlyValue({ value, schema }: WidgetProps) {
  const names = useDisplayNames();
  const isMarkup = typeof value === 'string' && value.trimStart().startsWith('<');
  const { text } = displayValue(schema, value, names);
  return <div className="fr-value">{isMarkup ? <Markup html={value} /> : text || '-'}</div>;
}

registerWidget({ widget: 'html', component: ReadOnlyValue });
