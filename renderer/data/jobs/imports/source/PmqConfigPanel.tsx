/*
 * Edits the parameters of a business application's import: the object type, its fields, an
 * optional basis with a range, and a list of typed parameters. The panel holds no state of its own
 * for these. It derives what it shows from the params of useAppParams on each render and writes
 * every edit back through change. The chosen type decides which sections appear, by way of
 * PMQ_TYPES, and together with the connection it decides which field names are loaded. Books are
 * loaded once a parameter row needs them.
 */
import { DeleteOutlined, PlusOutlined } from '@ant-design/icons';
import { Button, Form, Input, Select } from 'antd';
import { useTranslation } from 'react-i18next';
import { isRecord } from '../../../../kernel/records';
import { previewApp } from '../../../../services/etlTask';
import { executeExternalConnectionCapability } from '../../../../services/externalConnection';
import { useLoaded } from '../../../../shell/ui/hooks/useLoaded';
import { PMQ_TYPES, type PmqParam, paramType, RANGES, readParams, writeParams } from './pmqTypes';
import { useAppParams } from './useAppParams';

/** One object type of a business application: its fields, and which of its records are read. */
export function PmqConfigPanel() {
  const { t } = useTranslation('pages/dataGovernance');
  const { params, app, change } = useAppParams();
  const type = params.type as string | undefined;
  // A type that PMQ_TYPES doesn't list gives undefined here, which hides the basis, range and
  // parameter sections. The type itself can still be shown, because the select adds a stored type
  // to its options.
  const known = PMQ_TYPES[type ?? ''];
  // The key names both the connection and the type, as the field names depend on both. The
  // loader's assertions hold because the key is undefined when either is absent.
  const read = useLoaded(app !== undefined && type ? `${app} ${type}` : undefined, () => previewApp(app!, type!));
  const names = read.value ?? {};
  // The rows are parsed from params_model on each render, so an edit has to go through setRows to
  // be seen.
  const rows = readParams(params.params_model);
  const wantsBooks = rows.some((row) => row.type === 2);
  // Without a row of type 2 the key is undefined, since no select on the panel would then use the
  // books.
  const books = useLoaded(wantsBooks ? app : undefined, async (connection) => {
    const answer = await executeExternalConnectionCapability<{ books?: unknown }>(
      connection,
      'pmq_books',
      {},
      { skipErrorMessage: true },
    );
    // An answer whose books are not a list gives no options instead of failing in map.
    return Array.isArray(answer.books) ? answer.books.map(bookChoice) : [];
  });

  const setRows = (next: PmqParam[]) => change({ params_model: writeParams(next) });
  // Copies the list with one row replaced and the given part laid over the old row. Array.with
  // throws a RangeError for a place outside the list, so place must be the index of a current row.
  const setRow = (place: number, row: Partial<PmqParam>) => setRows(rows.with(place, { ...rows[place]!, ...row }));
  // The chosen fields are stored twice: field holds records of key and label, fields the bare
  // keys. A filled field list wins, so [{ code: 'Code' }] gives ['code']; an empty or missing one
  // falls back to fields.
  const chosen = Array.isArray(params.field) && params.field.length ? params.field.flatMap(keysOf) : params.fields;
  const fields = Array.isArray(chosen) ? chosen.map(String) : [];

  // A new type clears the fields, basis, range and parameters, since they were picked for the
  // former type. Choosing fields writes both stored forms: key 'code' with the name 'Code' gives
  // fields ['code'] and field [{ code: 'Code' }], and a key without a name serves as its own
  // label.
  return (
    <>
      <Form.Item label={t('dataGovernance.duixiangleixing')} htmlFor="pmq_type" required>
        <Select
          id="pmq_type"
          showSearch
          value={type}
          options={[...new Set([...Object.keys(PMQ_TYPES), ...(type ? [type] : [])])].map((value) => ({
            value,
            label: value,
          }))}
          onChange={(next) =>
            change({ type: next, fields: [], field: [], filterKeys: undefined, rangeType: undefined, params_model: [] })
          }
        />
      </Form.Item>
      <Form.Item label={t('dataGovernance.ziduan')} htmlFor="pmq_fields">
        <Select
          id="pmq_fields"
          mode="multiple"
          loading={read.loading}
          showSearch={{ optionFilterProp: 'label' }}
          value={fields}
          options={Object.entries(names).map(([value, label]) => ({ value, label: label || value }))}
          onChange={(keys: string[]) =>
            change({ fields: keys, field: keys.map((key) => ({ [key]: names[key] || key })) })
          }
        />
      </Form.Item>
      {known?.basis && (
        <>
          <Form.Item label={t('dataGovernance.yijuziduan')} htmlFor="pmq_basis">
            <Select
              id="pmq_basis"
              allowClear
              value={params.filterKeys as string | undefined}
              options={Object.entries(known.basis).map(([value, label]) => ({ value, label }))}
              onChange={(filterKeys) => change({ filterKeys })}
            />
          </Form.Item>
          <Form.Item label={t('dataGovernance.fanwei')} htmlFor="pmq_range">
            <Select
              id="pmq_range"
              allowClear
              value={params.rangeType as string | undefined}
              options={RANGES.map((value) => ({ value, label: t(`dataGovernance.range.${value}`) }))}
              onChange={(rangeType) => change({ rangeType })}
            />
          </Form.Item>
        </>
      )}
      {known?.params && (
        <Form.Item label={t('dataGovernance.canshu')}>
          <div className="yqt-pmq-params">
            {rows.map((row, place) => (
              <div key={place}>
                <Select
                  aria-label={t('dataGovernance.canshu')}
                  value={row.name || undefined}
                  options={Object.entries(known.params ?? {}).map(([value, label]) => ({ value, label }))}
                  onChange={(name) => {
                    const next = paramType(name);
                    // The value starts anew with the name, because its shape follows the type: a
                    // list for the multiple select of type 2, a string for the text input of the
                    // others.
                    setRow(place, { name, type: next, value: next === 2 ? [] : '' });
                  }}
                />
                {row.type === 2 ? (
                  <Select
                    mode="multiple"
                    aria-label={row.name}
                    loading={books.loading}
                    value={row.value as string[]}
                    options={books.value}
                    onChange={(value) => setRow(place, { value })}
                  />
                ) : (
                  <Input
                    aria-label={row.name || t('dataGovernance.morenzhi')}
                    inputMode={row.type === 1 ? 'numeric' : undefined}
                    value={row.value}
                    onChange={({ target }) => setRow(place, { value: target.value })}
                  />
                )}
                <Button
                  type="text"
                  icon={<DeleteOutlined />}
                  aria-label={t('common:shanchu')}
                  onClick={() => setRows(rows.toSpliced(place, 1))}
                />
              </div>
            ))}
            <Button
              type="dashed"
              icon={<PlusOutlined />}
              onClick={() => setRows([...rows, { name: '', type: 1, value: '' }])}
            >
              {t('dataGovernance.tianjiacanshu')}
            </Button>
          </div>
        </Form.Item>
      )}
    </>
  );
}

/**
 * An entry that is no record adds nothing to the chosen keys, and one with several keys adds each
 * of them.
 */
const keysOf = (field: unknown): string[] => (isRecord(field) ? Object.keys(field) : []);

function bookChoice(book: unknown) {
  if (!isRecord(book)) return { value: String(book), label: String(book) };
  // The first of id, code and name that is present identifies the book. { code: 'A1', name: 'Main'
  // } gives the value 'A1' with the label 'Main'; without a name the value is the label too.
  const value = String(book.id ?? book.code ?? book.name);
  return { value, label: String(book.name ?? value) };
}
