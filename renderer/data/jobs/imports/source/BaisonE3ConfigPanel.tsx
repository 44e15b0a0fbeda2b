/*
 * Lets the user pick a method of the connected application, fill in its filters and discover the
 * fields that it returns. The methods are loaded for the chosen connection, and the schema of the
 * chosen one decides which filter controls appear. Filter values live nested in params.filters:
 * valueAt reads one by its path and withValue writes it back into a copy. Choosing another method
 * empties the filters, since they belong to the schema of the former one.
 */
import { SearchOutlined } from '@ant-design/icons';
import { Button, Form, Input, Select, Switch } from 'antd';
import { useTranslation } from 'react-i18next';
import type { Json } from '../../../../contracts/widget';
import { isRecord, recordOf } from '../../../../kernel/records';
import { executeExternalConnectionCapability } from '../../../../services/externalConnection';
import { useMessage } from '../../../../shell/ui/feedback/ContextHolderProvier';
import { DateControl } from '../../../../shell/ui/form/DateControl';
import { NumberInput } from '../../../../shell/ui/form/NumberInput';
import { useLoaded } from '../../../../shell/ui/hooks/useLoaded';
import { getBaisonE3SchemaFields, type SchemaField } from './baisonE3';
import { useAppParams } from './useAppParams';
import type { Source } from './useSource';

/**
 * The schema is left unknown because it comes from the external application;
 * getBaisonE3SchemaFields turns it into fields.
 */
interface Method {
  key: string;
  label: string;
  schema?: unknown;
}

/** A method of the application and the filters that it takes. */
export function BaisonE3ConfigPanel({ source }: { source: Source }) {
  const { t } = useTranslation('pages/dataGovernance');
  const message = useMessage();
  const { params, app, change } = useAppParams();
  const methods = useLoaded(app, (connection) =>
    executeExternalConnectionCapability<Method[]>(connection, 'methods', {}),
  );
  // Undefined while the methods are loading, and also when the stored method is not among them.
  const method = methods.value?.find(({ key }) => key === params.method);
  const filters = recordOf(params.filters);
  const fields = getBaisonE3SchemaFields(method?.schema);

  // The button is disabled under the same condition; the check here also narrows the type. Just a
  // result of exactly 0 brings the note that there are no fields; any other, undefined included,
  // passes without a message here.
  async function discover(): Promise<void> {
    if (app === undefined || !params.method) return;
    if ((await source.read()) === 0) message.info(t('dataGovernance.baisonE3NoFields'));
  }

  return (
    <>
      <p className="yqt-import-note">{t('dataGovernance.baisonE3Description')}</p>
      <Form.Item label={t('dataGovernance.jiekoufangfa')} htmlFor="e3_method" required>
        <Select
          id="e3_method"
          loading={methods.loading}
          value={params.method as string | undefined}
          options={methods.value?.map(({ key, label }) => ({ value: key, label }))}
          onChange={(next) => change({ method: next, filters: {} })}
        />
      </Form.Item>
      {fields.length > 0 && (
        <section className="yqt-e3-filters">
          <h4>{t('dataGovernance.guolvtiaojian')}</h4>
          {fields.map((field) => (
            <Form.Item
              key={field.path.join('.')}
              label={String(field.schema.title ?? field.name)}
              required={field.required}
              htmlFor={field.path.join('.')}
            >
              <SchemaValue
                field={field}
                value={valueAt(filters, field.path)}
                onChange={(value) => change({ filters: withValue(filters, field.path, value) })}
              />
            </Form.Item>
          ))}
        </section>
      )}
      <Button
        icon={<SearchOutlined />}
        loading={source.isReading}
        disabled={app === undefined || !params.method}
        onClick={() => void discover()}
      >
        {t('dataGovernance.faxianziduan')}
      </Button>
    </>
  );
}

interface SchemaValueProps {
  field: SchemaField;
  value: unknown;
  onChange(value: unknown): void;
}

/**
 * Picks the control from the schema, and the order of the tests matters. An enum wins over the
 * type, so an integer with an enum becomes a choice and not a number input. A date is recognised
 * by its format, before the plain text input that takes whatever is left.
 */
function SchemaValue({ field: { schema, path }, value, onChange }: SchemaValueProps) {
  // Must equal the htmlFor of the Form.Item around it, or the label no longer points at its
  // control.
  const id = path.join('.');
  if (Array.isArray(schema.enum)) {
    const options = schema.enum.map((one) => ({ value: one as string, label: String(one) }));
    return <Select id={id} allowClear value={value as string} options={options} onChange={onChange} />;
  }
  if (schema.type === 'boolean') return <Switch id={id} checked={Boolean(value)} onChange={onChange} />;
  if (schema.type === 'integer' || schema.type === 'number') {
    // Integers get precision 0, which keeps decimals out; other numbers are not limited.
    const precision = schema.type === 'integer' ? 0 : undefined;
    return <NumberInput id={id} precision={precision} value={value as number} onChange={onChange} />;
  }
  if (schema.format === 'date' || schema.format === 'date-time') {
    return (
      <DateControl id={id} kind="datePicker" showTime={schema.format !== 'date'} value={value} onChange={onChange} />
    );
  }
  if (schema.type === 'array') {
    return <Select id={id} mode="tags" value={(value as string[]) ?? []} onChange={onChange} />;
  }
  return <Input id={id} value={value as string} onChange={({ target }) => onChange(target.value)} />;
}

/**
 * Walks down one name at a time and gives undefined as soon as a level is not a record. The path
 * a, b finds 5 in {a: {b: 5}} and undefined in {a: 3}.
 */
const valueAt = (filters: Json, path: readonly string[]): unknown =>
  path.reduce<unknown>((inner, name) => (isRecord(inner) ? inner[name] : undefined), filters);

/**
 * Copies each level along the path and keeps the neighbours, so the old filters are never changed
 * in place. Setting range, from to 1 in {range: {to: 9}} gives {range: {to: 9, from: 1}}. The
 * recursion ends when no names are left below.
 */
function withValue(filters: Json, [name = '', ...below]: readonly string[], value: unknown): Json {
  const inner = filters[name];
  return { ...filters, [name]: below.length ? withValue(recordOf(inner), below, value) : value };
}
