import { useSharedDeptNameMap, useSharedUserMap } from '../../../shell/ui/organisation/SharedDataProvider';
import { useRenderContext } from '../context';
import { displayValue } from '../displayValue';
import { Markup } from '../field/Markup';
import { registerWidget, type WidgetProps } from '../registry';

/** A value that nobody can change here, as people read it. */
export function ReadOnlyValue({ value, schema }: WidgetProps) {
  const { locale } = useRenderContext();
  const userMap = useSharedUserMap();
  const deptNameMap = useSharedDeptNameMap();
  const isMarkup = typeof value === 'string' && value.trimStart().startsWith('<');
  const { text } = displayValue(schema, value, { locale, userMap, deptNameMap });
  return <div className="fr-value">{isMarkup ? <Markup html={value} /> : text || '-'}</div>;
}

registerWidget({ widget: 'html', component: ReadOnlyValue });
