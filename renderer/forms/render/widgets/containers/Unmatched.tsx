import { useFormText } from '../../context';
import { registerWidget, type WidgetProps } from '../../registry';

/** In place of a widget that this client doesn't know. The field's value stays as it is. */
function Unmatched({ schema, value }: WidgetProps) {
  const t = useFormText();
  return (
    <div className="fr-unmatched">
      <div>{t('schema_not_match')}</div>
      <pre>{JSON.stringify({ schema, value }, null, 2)}</pre>
    </div>
  );
}

registerWidget({ widget: 'unmatched', component: Unmatched });
