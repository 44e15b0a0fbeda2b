/*
 * Draws one condition as a line of controls and hands every edit to `onChange` as a whole new
 * condition, leaving the given one as it is. The condition decides which controls appear: a value
 * only where the operator compares with something, a connector only where another condition
 * follows. With `attributes` the author chooses between a fixed value and an attribute, without
 * them the data type. An edit that changes what the value means also drops the value, so that no
 * stale one is saved.
 */
import { DeleteOutlined, PlusOutlined } from '@ant-design/icons';
import { Button, Select } from 'antd';
import { useTranslation } from 'react-i18next';
import type { ConditionParam } from '../../../contracts/grants';
import type { FieldType } from '../../../contracts/widget';
import { kindsOf, needsOperand, operatorsOf } from '../../../widgets/conditions/operators';
import { FieldSelect } from '../data/FieldSelect';
import { type ColumnValues, ConditionValue } from './ConditionValue';
import { ATTRIBUTE, type ConditionColumn, FIXED, isComplete, onColumn } from './rule';
import type { UserAttribute } from './userAttributes';

interface ConditionRowProps {
  condition: ConditionParam;
  columns: readonly ConditionColumn[];
  columnValues?: ColumnValues;
  attributes?: readonly UserAttribute[];
  /** Whether another condition follows, which this one joins. */
  isJoined: boolean;
  /** Shows what is missing. */
  isMarked: boolean;
  onChange(condition: ConditionParam): void;
  onAdd(): void;
  onDelete(): void;
}

/**
 * Kinds and operators come with a `name`, while the options of a Select need a `label`.
 */
const named = <Value,>({ name, value }: { name: string; value: Value }) => ({ label: name, value });

export function ConditionRow(props: ConditionRowProps) {
  const { condition, columns, columnValues, attributes, isJoined, isMarked, onChange, onAdd, onDelete } = props;
  const { t } = useTranslation('components/conditions');
  const { t: nameOf } = useTranslation('chartshow');
  // A stored condition may lack `logic`; it then counts as 1, as it does in the description.
  const { column, data_type, type, value_type, logic = 1 } = condition;
  // Nothing is marked before the first `validate()`. After that the mark goes away by itself once
  // the condition is complete, because this is worked out at each render.
  const isWrong = isMarked && !isComplete(condition);
  // Depends on both codes: a text column with operator 3, for example, compares with nothing and
  // gets no value control.
  const hasValue = needsOperand(data_type, type);
  // A stored condition can name a column that is not in `columns`. An empty key means that none is
  // chosen yet, which is not the same.
  const isGone = Boolean(column) && !columns.some(({ o_name }) => o_name === column);
  // The absent column joins the choices under its stored name, or else its key, so that the select
  // can show it. The host's own list is not changed.
  const fields = isGone ? [...columns, { o_name: column, name: condition.cname || column, data_type }] : columns;
  return (
    <li className="yqt-condition">
      <FieldSelect
        className="yqt-condition-column"
        aria-label={t('column')}
        status={isWrong && !column ? 'error' : undefined}
        allowClear={false}
        fields={fields}
        value={column}
        onChange={(key: string) => {
          // Searches `fields` rather than `columns`, so that the added column is found as well.
          const chosen = fields.find(({ o_name }) => o_name === key);
          // Starts the condition over but keeps its connector: operator 3 with `logic` 2 becomes
          // operator 1 with no value and still `logic` 2.
          if (chosen) onChange(onColumn(condition, chosen));
        }}
      />
      {!attributes && (
        <Select<FieldType>
          className="yqt-condition-kind"
          aria-label={t('dataType')}
          options={kindsOf(nameOf).map(named)}
          value={data_type}
          onChange={(kind) => onChange({ ...condition, data_type: kind, type: 1, value: undefined })}
        />
      )}
      <Select<number>
        className="yqt-condition-operator"
        aria-label={t('operator')}
        options={operatorsOf(data_type, nameOf).map(named)}
        value={type}
        onChange={(code) =>
          onChange({ ...condition, type: code, ...(!needsOperand(data_type, code) && { value: undefined }) })
        }
      />
      {hasValue && attributes && (
        <Select<1 | 2>
          className="yqt-condition-kind"
          aria-label={t('valueKind')}
          options={([FIXED, ATTRIBUTE] as const).map((code) => ({ value: code, label: t(`kinds.${code}`) }))}
          value={value_type ?? FIXED}
          onChange={(kind) => onChange({ ...condition, value_type: kind, value: undefined })}
        />
      )}
      {hasValue && (
        <ConditionValue
          {...{ condition, columnValues, attributes }}
          status={isWrong ? 'error' : undefined}
          onChange={(value) => onChange({ ...condition, value })}
        />
      )}
      {isJoined && (
        <Select<1 | 2>
          className="yqt-condition-connector"
          aria-label={t('connector')}
          options={connectorsOf(t)}
          value={logic}
          onChange={(code) => onChange({ ...condition, logic: code })}
        />
      )}
      <Button
        type="text"
        icon={<PlusOutlined />}
        aria-label={t('addCondition')}
        title={t('addCondition')}
        onClick={onAdd}
      />
      <Button
        type="text"
        icon={<DeleteOutlined />}
        aria-label={t('deleteCondition')}
        title={t('deleteCondition')}
        onClick={onDelete}
      />
    </li>
  );
}

/**
 * These codes are what `logic` stores, for conditions and groups alike. `as const` keeps them
 * literal, so the template yields exactly the two text keys that `t` accepts.
 */
export const connectorsOf = (t: (key: 'connectors.1' | 'connectors.2') => string) =>
  ([1, 2] as const).map((value) => ({ value, label: t(`connectors.${value}`) }));
