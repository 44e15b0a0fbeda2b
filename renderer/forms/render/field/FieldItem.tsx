import { Button, Form } from 'antd';
import isEqual from 'lodash/isEqual';
import { type ReactNode, use, useCallback, useEffect } from 'react';
import { isRecord, recordsIn } from '../../../kernel/records';
import { DrawBoundary } from '../../../shell/ui/page/DrawBoundary';
import { useRenderContext } from '../context';
import { parsePath } from '../schema/paths';
import { CellFrame, FieldPlace } from './FieldPlace';
import { computeLabelFieldCols, getFieldSpan } from './layout';
import type { FieldItemProps } from './RenderCore';
import { buildFieldLabel, buildFieldTooltip, renderFieldExtra } from './texts';
import { safeSettings } from './widgetProps';

/** The frame of a field on the desktop: its place in the grid, its label, its errors. */
export function FieldItem(props: FieldItemProps) {
  const { schema, name, addons, rules, Widget, widgetProps, children } = props;
  const { layout, widgets, validateTrigger } = useRenderContext();
  const place = use(FieldPlace);
  const hasNoValue = schema.type === 'void' || Boolean(children);
  if (place === 'check' && (hasNoValue || rules.length === 0)) return children;
  if (hasNoValue) {
    return (
      <Cell schema={schema} isWide>
        <FieldPlace value="form">
          <Widget {...widgetProps}>{children && <div className="fr-fields">{children}</div>}</Widget>
        </FieldPlace>
      </Cell>
    );
  }
  const control = place !== 'check' && (
    <FieldControl Widget={Widget} widgetProps={widgetProps} dataPath={addons.dataPath} />
  );
  if (place !== 'form') {
    return (
      <Form.Item
        noStyle
        name={[...name]}
        rules={rules}
        messageVariables={labelOf(schema.title)}
        validateDebounce={pauseBefore(schema)}
      >
        {control || <span hidden />}
      </Form.Item>
    );
  }
  // In the rows of lists there is no room beside a control.
  const displayType = addons.dataIndex.length > 0 ? 'column' : layout.displayType;
  const { labelCol, fieldCol } = computeLabelFieldCols(schema, { ...layout, displayType });
  return (
    <Cell schema={schema}>
      <Form.Item
        name={[...name]}
        layout={displayType === 'column' ? 'vertical' : undefined}
        label={buildFieldLabel(schema, widgets, displayType, addons)}
        tooltip={buildFieldTooltip(schema, displayType)}
        extra={renderFieldExtra(schema, widgets, addons)}
        labelCol={labelCol}
        wrapperCol={fieldCol}
        rules={rules}
        required={schema.readOnly === true ? false : undefined}
        messageVariables={labelOf(schema.title)}
        validateDebounce={pauseBefore(schema)}
        validateTrigger={validateTrigger}
      >
        {control}
      </Form.Item>
    </Cell>
  );
}

/** A pattern may take long, and nobody should wait for the answers to all that he has typed over. */
const pauseBefore = ({ rules }: FieldItemProps['schema']) =>
  recordsIn(rules).some(({ pattern }) => pattern) ? TYPING_MS : undefined;

const TYPING_MS = 250;

/** The name of the field in messages, whatever else its label shows. */
const labelOf = (title: unknown) => (typeof title === 'string' && title ? { label: title } : undefined);

function Cell({
  schema,
  isWide,
  children,
}: {
  schema: FieldItemProps['schema'];
  isWide?: boolean;
  children: ReactNode;
}) {
  const { layout } = useRenderContext();
  const fillsRow = isWide && !schema.width && !schema.span && !schema.cellSpan;
  const width = fillsRow ? 100 : (getFieldSpan(layout.column, schema) / 24) * 100;
  return (
    <div className="fr-cell" style={{ width: `${width}%` }}>
      {children}
    </div>
  );
}

interface ControlProps {
  Widget: FieldItemProps['Widget'];
  widgetProps: FieldItemProps['widgetProps'];
  dataPath: string;
  /** From the library's form. */
  id?: string;
  value?: unknown;
  onChange?(value: unknown): void;
}

/** Hands the value to the widget, and what the user makes of it to the form. */
export function FieldControl({ Widget, widgetProps, dataPath, onChange, ...own }: ControlProps) {
  const { engine } = useRenderContext();
  const place = use(FieldPlace);
  const change = useCallback(
    (value: unknown) => {
      if (isEqual(value, engine.form.getValueByPath(dataPath))) return; // some controls tell it twice
      onChange?.(value);
      engine.changed(parsePath(dataPath));
    },
    [onChange, engine, dataPath],
  );
  useEffect(() => engine.tellError(parsePath(dataPath)), [engine, dataPath]);
  const { title, removeBtn, onStatusChange } = widgetProps.schema;
  // The title of the column is no label of the control.
  const name = place === 'cell' && typeof title === 'string' ? { 'aria-label': title } : undefined;
  const draw = (value: unknown) => <Widget {...name} {...widgetProps} {...own} value={value} onChange={change} />;
  // The field may have had another control, whose values this one can't draw: then it is as if it had none.
  const control = (
    <DrawBoundary subject={own.value} fallback={draw(undefined)}>
      {draw(own.value)}
    </DrawBoundary>
  );
  return (
    <>
      {place === 'cell' ? <CellFrame>{control}</CellFrame> : control}
      {isRecord(removeBtn) && <RemoveLink settings={removeBtn} dataPath={dataPath} />}
      {typeof onStatusChange === 'function' && <StatusReport tell={onStatusChange as StatusListener} />}
    </>
  );
}

type StatusListener = (status: unknown, errors: unknown[]) => void;

/** Tells a page about the errors of a field; the page's own schema holds the function. */
function StatusReport({ tell }: { tell: StatusListener }) {
  const { status, errors = [] } = Form.Item.useStatus() as { status?: string; errors?: unknown[] };
  const texts = JSON.stringify(errors);
  useEffect(() => tell(status, JSON.parse(texts)), [tell, status, texts]);
  return null;
}

/** Hides the field, unless the page decides otherwise. */
function RemoveLink({ settings, dataPath }: { settings: Record<string, unknown>; dataPath: string }) {
  const { engine, t } = useRenderContext();
  const { text, onClick } = settings;
  const { href: _href, ...button } = safeSettings(settings);
  const hide = () => engine.hide(parsePath(dataPath));
  return (
    <span className="fr-item-actions">
      <Button type="link" danger {...button} onClick={() => (typeof onClick === 'function' ? onClick(hide) : hide())}>
        {typeof text === 'string' && text ? text : t('delete')}
      </Button>
    </span>
  );
}
