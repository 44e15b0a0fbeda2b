import { Form } from 'antd';
import { useCallback } from 'react';
import { useRenderContext } from '../context';
import { parsePath } from '../schema/paths';
import { computeLabelFieldCols, getFieldSpan } from './layout';
import type { FieldItemProps } from './RenderCore';
import { buildFieldLabel, buildFieldTooltip, renderFieldExtra } from './texts';

/** The frame of a field on the desktop: its place in the grid, its label, its errors. */
export function FieldItem({ schema, name, addons, rules, Widget, widgetProps, children }: FieldItemProps) {
  const { layout, widgets, validateTrigger } = useRenderContext();
  const isVoid = schema.type === 'void';
  const isGroup = Boolean(children);
  const span = isGroup && !schema.width ? 24 : getFieldSpan(layout.column, schema);
  const width = `${(span / 24) * 100}%`;
  if (isVoid || isGroup) {
    return (
      <div className="fr-cell" style={{ width }}>
        <Widget {...widgetProps} title={schema.title} description={schema.description}>
          {children && <div className="fr-fields">{children}</div>}
        </Widget>
      </div>
    );
  }
  // In the rows of lists there is no room beside a control.
  const displayType = addons.dataIndex.length > 0 ? 'column' : layout.displayType;
  const { labelCol, fieldCol } = computeLabelFieldCols(schema, { ...layout, displayType });
  return (
    <div className="fr-cell" style={{ width }}>
      <Form.Item
        name={[...name]}
        layout={displayType === 'column' ? 'vertical' : undefined}
        label={buildFieldLabel(schema, widgets, addons)}
        tooltip={buildFieldTooltip(schema, displayType)}
        extra={renderFieldExtra(schema, widgets, addons)}
        labelCol={labelCol}
        wrapperCol={fieldCol}
        rules={rules}
        validateTrigger={validateTrigger}
      >
        <FieldControl Widget={Widget} widgetProps={widgetProps} dataPath={addons.dataPath} />
      </Form.Item>
    </div>
  );
}

interface ControlProps {
  Widget: FieldItemProps['Widget'];
  widgetProps: Record<string, unknown>;
  dataPath: string;
  /** From the library's form. */
  id?: string;
  value?: unknown;
  onChange?(value: unknown): void;
}

/** Hands the value to the widget, and what the user makes of it to the form. */
export function FieldControl({ Widget, widgetProps, dataPath, onChange, ...own }: ControlProps) {
  const { engine } = useRenderContext();
  const change = useCallback(
    (value: unknown) => {
      onChange?.(value);
      engine.changed(parsePath(dataPath));
    },
    [onChange, engine, dataPath],
  );
  return <Widget {...widgetProps} {...own} onChange={change} />;
}
