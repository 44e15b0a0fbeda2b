/*
 * Makes the linked record known to the registry as a widget. The picker is loaded when first
 * rendered, with a skeleton in the meantime, while the display text is worked out at once without
 * it.
 */
import { Skeleton } from 'antd';
import { lazy, Suspense } from 'react';
import { isRecord } from '../../../kernel/records';
import { displayValue, plainDisplay } from '../../render/displayValue';
import { registerWidget, type WidgetProps } from '../../render/registry';
import { knownForm } from '../linkedForm';
import { linkedFormOf, linkedId } from './linkedRecord';

// It holds a whole records table, which few forms need.
const LinkedFormPicker = lazy(() => import('./LinkedFormPicker'));

const Widget = (props: WidgetProps) => (
  <Suspense fallback={<Skeleton.Input size="small" />}>
    <LinkedFormPicker {...props} />
  </Suspense>
);

registerWidget({
  widget: 'linkedFormPicker',
  component: Widget,
  readOnlyComponent: (props: WidgetProps) => <Widget {...props} readOnly />,
  // Falls back from the translated name to the id, and to an empty text without a link.
  display(value, field, names) {
    const { formId, displayField } = linkedFormOf(field);
    const name = isRecord(value) ? value[displayField] : undefined;
    const { text } = displayValue(knownForm(formId)?.properties?.[displayField] ?? {}, name, names);
    return plainDisplay(text || linkedId(value) || '');
  },
});
