import { Skeleton } from 'antd';
import { lazy, Suspense } from 'react';
import { isRecord } from '../../../kernel/records';
import { plainDisplay } from '../../render/displayValue';
import { registerWidget, type WidgetProps } from '../../render/registry';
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
  display: (value, field) => {
    const name = isRecord(value) ? value[linkedFormOf(field).displayField] : undefined;
    return plainDisplay(String(name ?? linkedId(value) ?? ''));
  },
});
