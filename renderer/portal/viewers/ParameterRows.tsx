/*
 * Edits the list of parameters that a link passes on, as a controlled form field: rows come in as
 * `value`, and edits go out through `onChange` as a new list. A row's `type` decides which control
 * asks for its value. Suggestions for parameter names come from the chosen target, which
 * `useTargetParameters` follows through the form's `reportId`.
 */
import { DeleteOutlined, PlusOutlined } from '@ant-design/icons';
import { AutoComplete, Button, Form, type FormInstance, Input, Select } from 'antd';
import { useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { PenetrationConfig } from '../../contracts/dashboard';
import { DateTimeType } from '../../kernel/relativeDates';
import { type LinkTargetChoice, loadParameterNames } from './linkChoices';
import './links.css';

type Row = NonNullable<PenetrationConfig['params']>[number];

export interface LinkField {
  name: string;
  value: unknown;
}

interface ParameterRowsProps {
  form: FormInstance;
  targets: readonly LinkTargetChoice[];
  fields: LinkField[];
  controls: LinkField[];
  /** From the form. */
  value?: Row[];
  onChange?(rows: Row[]): void;
}

const TYPES = [1, 2, 3, 4] as const;
const FORMATS = [1, 2, 3] as const;
/**
 * Keeps only the digits of the codes, as strings: a code like "x12" would become "12". The date
 * select below therefore compares strings.
 */
const DATES = Object.values(DateTimeType).map((code) => code.replace(/\D/g, ''));

/** What a link takes along: the names of the target's parameters, and where each gets its value. */
export function ParameterRows({ form, targets, fields, controls, value = [], onChange }: ParameterRowsProps) {
  const { t } = useTranslation('components/penetration');
  const names = useTargetParameters(form, targets);
  // Replaces one row by a merged copy and passes the others on as they are: with three rows,
  // `change(1, { key: 'a' })` alters just the second.
  const change = (place: number, part: Partial<Row>) =>
    onChange?.(value.map((row, own) => (own === place ? { ...row, ...part } : row)));
  // Values become strings to match `text` in `valueControl`; otherwise a stored 5 would not find
  // its option "5".
  const optionsOf = (list: LinkField[]) => list.map((one) => ({ label: one.name, value: String(one.value) }));

  // The defaults for `date` and `dateFormatter` are only displayed. They enter the row once the
  // user picks something.
  function valueControl({ type, value: current, date = 1, dateFormatter = 1 }: Row, place: number) {
    const common = { 'aria-label': t('zhi'), onChange: (next: unknown) => change(place, { value: next }) };
    // Null and undefined stay undefined so that the placeholder shows, while 0 becomes "0" and
    // counts as a value.
    const text = current === undefined || current === null ? undefined : String(current);
    if (type === 1)
      return <AutoComplete {...common} options={optionsOf(fields)} value={text} placeholder={t('ziduan')} />;
    if (type === 3)
      return <Select {...common} options={optionsOf(controls)} value={text} placeholder={t('kongjian')} />;
    // An Input reports an event and not the value itself, so its own `onChange` replaces the one
    // from `common`.
    if (type === 2) {
      return <Input {...common} value={text} onChange={({ target }) => change(place, { value: target.value })} />;
    }
    // Type 4 remains: it writes `date` and `dateFormatter` and leaves `value` alone.
    return (
      <span className="yqt-link-date">
        <Select
          aria-label={t('types.4')}
          options={DATES.map((code) => ({ value: code, label: t(`dates.${code}`) }))}
          value={String(date)}
          onChange={(next) => change(place, { date: next })}
        />
        <Select
          aria-label={t('geshi')}
          options={FORMATS.map((code) => ({ value: code, label: t(`formats.${code}`) }))}
          value={dateFormatter}
          onChange={(next) => change(place, { dateFormatter: next })}
        />
      </span>
    );
  }

  // Choosing another source clears the row's value, because a field name would mean nothing as a
  // control or a fixed text.
  return (
    <div className="yqt-link-rows">
      {value.map((row, place) => (
        <div key={place}>
          <AutoComplete
            aria-label={t('canshuming')}
            placeholder={t('canshuming')}
            options={names.map((name) => ({ value: name }))}
            showSearch={{ filterOption: true }}
            value={row.key}
            onChange={(key) => change(place, { key })}
          />
          <Select
            aria-label={t('laiyuan')}
            options={TYPES.map((type) => ({ value: type, label: t(`types.${type}`) }))}
            value={row.type}
            onChange={(type) => change(place, { type, value: undefined })}
          />
          {valueControl(row, place)}
          <Button
            type="text"
            icon={<DeleteOutlined />}
            aria-label={t('shanchu')}
            onClick={() => onChange?.(value.toSpliced(place, 1))}
          />
        </div>
      ))}
      <Button
        type="dashed"
        icon={<PlusOutlined />}
        onClick={() => onChange?.([...value, { key: '', type: 1, value: undefined }])}
      >
        {t('tianjiacanshu')}
      </Button>
    </div>
  );
}

/** The parameters of the chosen target; the answer for one that was left in the meantime is dropped. */
function useTargetParameters(form: FormInstance, targets: readonly LinkTargetChoice[]): string[] {
  // `preserve` lets the watch report the stored value even while no mounted field holds it.
  const reportId = Form.useWatch('reportId', { form, preserve: true });
  const [read, setRead] = useState<{ of?: unknown; names: string[] }>({ names: [] });
  useEffect(() => {
    // A report and a form are told apart by type as well as id. Ids are compared as strings, so 7
    // matches "7".
    const isForm = form.getFieldValue('reportType') === 'form';
    const target = targets.find((one) => String(one.reportId) === String(reportId) && (one.type === 'form') === isForm);
    // There is no match for an empty choice or before the targets have loaded; the effect runs
    // again when `targets` changes.
    if (!target) return undefined;
    let isCurrent = true;
    loadParameterNames(target).then(
      (names) => isCurrent && setRead({ of: reportId, names }),
      () => {}, // names can be typed too
    );
    return () => {
      isCurrent = false;
    };
  }, [form, reportId, targets]);
  // After a switch from 7 to 8, the names read for 7 are withheld until those of 8 arrive.
  return read.of === reportId ? read.names : [];
}
