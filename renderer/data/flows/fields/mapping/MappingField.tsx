/*
 * Edits a result that is either fixed or looked up in a table by the values of chosen columns.
 * readMapping turns the stored value into one shape and writeMapping turns it back. The fixed
 * result is changed right in the form, while the table is edited in a dialog on a draft that is
 * written on OK. MappingEditor keeps no state: each change builds a whole new mapping and passes
 * it up to the draft. The same Result control serves the fixed value, the output of a row and the
 * default, with one set of options from here.
 */
import { DeleteOutlined, EditOutlined, PlusOutlined } from '@ant-design/icons';
import { Button, Input, Select, Switch } from 'antd';
import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { listText } from '../../../../shell/core/translations';
import { BasicModal } from '../../../../shell/ui/dialog/BasicModal';
import { propsOf } from '../../form/factory';
import type { FieldProps, Option } from '../../form/types';
import { ReferenceText } from '../../references/ReferenceText';
import { ChoiceSelect } from '../choice/ChoiceSelect';
import { readChoices } from '../choice/options';
import { useChoices } from '../choice/useChoices';
import { changeRow, type MappingRow, type MappingValue, newRow, readMapping, writeMapping } from './mapping';
import './mapping.css';

/** A text or choice that is fixed, or found in a table by the values of some columns. */
export function MappingField({ value, onChange, schema, disabled }: FieldProps) {
  const { t } = useTranslation('pages/flowForm');
  const stored = useMemo(() => readMapping(value), [value]);
  const [draft, setDraft] = useState<MappingValue>();
  // The flag is true while the dialog is open or a fixed value is there to be shown by its label.
  // With the value '' and the dialog closed it is false.
  const loaded = useChoices(schema, draft !== undefined || Boolean(stored.value));
  // Dynamic choices win over those written in the schema. With neither, this stays without a list,
  // and Result draws a text input instead of a select.
  const options = useMemo(() => {
    if (schema.dynamic_choices) return loaded.options;
    return schema.choices && readChoices(schema.choices);
  }, [schema, loaded.options]);
  // Choices from the schema are complete from the start; only dynamic ones have to wait for an
  // answer.
  const isKnown = loaded.hasAnswer || !schema.dynamic_choices;
  // Only rows read from the saved value carry stored. readMapping gives an empty table one blank
  // row to type in, and that one has none, so the summary says 0 there and not 1.
  const count = stored.rows.filter((row) => row.stored).length;
  return (
    <div className="yqt-flow-summary">
      {stored.value_map_enable ? (
        <span>{t('mapping.summary', { columns: listText(stored.m_value), count })}</span>
      ) : (
        <div className="yqt-flow-mapping-value">
          <Result
            value={stored.value}
            {...{ options, isKnown }}
            label={schema.label || schema.key}
            disabled={disabled}
            onChange={(next) => onChange(writeMapping({ ...stored, value: String(next ?? '') }))}
          />
        </div>
      )}
      <Button size="small" icon={<EditOutlined />} disabled={disabled} onClick={() => setDraft(stored)}>
        {t('mapping.table')}
      </Button>
      <BasicModal
        open={draft !== undefined}
        title={schema.label || t('mapping.table')}
        width={820}
        onCancel={() => setDraft(undefined)}
        onOk={() => {
          // The blank row that readMapping adds is dropped again by writeMapping, so pressing OK
          // on an untouched empty table saves no row.
          if (draft) onChange(writeMapping(draft));
          setDraft(undefined);
        }}
      >
        {draft && (
          <MappingEditor
            mapping={draft}
            onChange={setDraft}
            {...{ options, isKnown }}
            columns={columnsOf(propsOf(schema))}
          />
        )}
      </BasicModal>
    </div>
  );
}

/**
 * Anything but an array counts as no known columns. Names can still be typed then, because the
 * select in the editor is in tags mode.
 */
const columnsOf = ({ columns }: { columns?: unknown }) => (Array.isArray(columns) ? columns.map(String) : []);

interface ResultProps {
  value: unknown;
  /** Without any the result is a text. */
  options: Option[] | undefined;
  isKnown: boolean;
  label: string;
  disabled?: boolean;
  onChange(value: unknown): void;
}

/**
 * An empty list still gives a select; only the absence of a list leads to the text input. isKnown
 * is of use to the select alone, so it isn't passed on to the text.
 */
function Result({ options, isKnown, ...field }: ResultProps) {
  return options ? <ChoiceSelect {...field} {...{ options, isKnown }} /> : <ReferenceText {...field} />;
}

interface MappingEditorProps {
  mapping: MappingValue;
  onChange(mapping: MappingValue): void;
  options: Option[] | undefined;
  isKnown: boolean;
  /** The columns that the input is known to have. */
  columns: string[];
}

function MappingEditor({ mapping, onChange, options, isKnown, columns }: MappingEditorProps) {
  const { t } = useTranslation('pages/flowForm');
  // Choosing columns changes m_value and leaves the rows alone. A row shows '' for a column it has
  // no entry for, and keeps its entry for a column that is taken out.
  const { m_value: chosen, rows, value_map_enable: isOn } = mapping;
  // Merges into the mapping of this render, so of two calls in one event the second would undo the
  // first. A handler that changes two members has to pass both in one call.
  const change = (next: Partial<MappingValue>) => onChange({ ...mapping, ...next });
  // changeRow clears stored, so an edited row is written in the newer form while the others go
  // back as they were read. A flat row { city: 'Oslo', id: 4 } whose city becomes 'Bergen' is
  // saved as INPUT { city: 'Bergen' }, OUTPUT 4 and OUTPUT_TYPE 'value'. The array is copied by
  // with(), which leaves the draft's own rows unchanged and throws if place is out of range.
  const setRow = (place: number, next: Partial<MappingRow>) =>
    change({ rows: rows.with(place, changeRow(rows[place]!, next)) });
  return (
    <div className="yqt-flow-mapping">
      <div className="yqt-flow-mapping-switch">
        <Switch
          checked={isOn}
          aria-label={t('mapping.enable')}
          onChange={(value_map_enable) => change({ value_map_enable })}
        />
        {t('mapping.enable')}
      </div>
      {isOn ? (
        <>
          <div>
            <div className="yqt-flow-field-label">{t('mapping.columns')}</div>
            <Select
              mode="tags"
              className="yqt-flow-select"
              aria-label={t('mapping.columns')}
              value={chosen}
              options={columns.map((name) => ({ value: name, label: name }))}
              onChange={(m_value: string[]) => change({ m_value })}
            />
          </div>
          <table className="yqt-flow-table">
            <thead>
              <tr>
                {chosen.map((name) => (
                  <th key={name}>{name}</th>
                ))}
                <th>{t('mapping.result')}</th>
                <th aria-label={t('removePair', { number: '' })} />
              </tr>
            </thead>
            <tbody>
              {rows.map((row, place) => (
                <tr key={place}>
                  {chosen.map((name) => (
                    <td key={name}>
                      <Input
                        value={String(row.input[name] ?? '')}
                        aria-label={`${name} ${place + 1}`}
                        onChange={({ target }) => setRow(place, { input: { ...row.input, [name]: target.value } })}
                      />
                    </td>
                  ))}
                  <td>
                    <Result
                      value={row.output}
                      {...{ options, isKnown }}
                      label={`${t('mapping.result')} ${place + 1}`}
                      onChange={(output) => setRow(place, { output })}
                    />
                  </td>
                  <td>
                    <Button
                      type="text"
                      icon={<DeleteOutlined />}
                      aria-label={t('removePair', { number: place + 1 })}
                      onClick={() => change({ rows: rows.filter((_, index) => index !== place) })}
                    />
                  </td>
                </tr>
              ))}
            </tbody>
          </table>
          <Button
            type="dashed"
            size="small"
            icon={<PlusOutlined />}
            onClick={() => change({ rows: [...rows, newRow(chosen)] })}
          >
            {t('addPair')}
          </Button>
          <div>
            <div className="yqt-flow-field-label">{t('mapping.otherwise')}</div>
            <Result
              value={mapping.value_map_default}
              {...{ options, isKnown }}
              label={t('mapping.otherwise')}
              onChange={(next) => change({ value_map_default: next })}
            />
          </div>
        </>
      ) : (
        <Result
          value={mapping.value}
          {...{ options, isKnown }}
          label={t('value')}
          onChange={(next) => change({ value: String(next ?? '') })}
        />
      )}
    </div>
  );
}
