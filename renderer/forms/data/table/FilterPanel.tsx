import { DeleteOutlined, FilterOutlined, PlusOutlined } from '@ant-design/icons';
import { Button, DatePicker, Input, Segmented, Select, TimePicker } from 'antd';
import type { Dayjs } from 'dayjs';
import { type ReactNode, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { takesValue } from '../../../kernel/formParameters';
import { listOf } from '../../../kernel/records';
import { NumberInput } from '../../../shell/ui/form/NumberInput';
import { displayValue } from '../../render/displayValue';
import type { FieldOption } from '../../render/schema/options';
import { readStoredDate, storedPattern, writeStoredDate } from '../../render/values/storedDates';
import { pickerSettings } from '../../render/widgets/dateSettings';
import { isYesOrNo, type RecordField } from '../model/fields';
import type { FillCount } from '../model/fillCounts';
import {
  dateFormatOf,
  type FilterCondition,
  fitCondition,
  getFilterMode,
  getFilterOperators,
  isComplete,
  updateFilterCondition,
} from '../model/filters';
import { PanelButton } from './PanelButton';
import { useRecordsTable, useTable } from './RecordsTable';
import { useNames } from './useNames';

interface ConditionsPanelProps {
  counts: ReadonlyMap<string, FillCount>;
}

export function FilterPanel({ counts }: ConditionsPanelProps) {
  const { t } = useTranslation('pages/formRecords');
  const applied = useTable((state) => state.filterState.conditions.length);
  return (
    <PanelButton title={t('filter.title')} icon={<FilterOutlined />} count={applied}>
      {(close) => <Conditions counts={counts} onClose={close} />}
    </PanelButton>
  );
}

/** By the way that leads to it: "联系人.电话". */
export const fullTitle = ({ groups, title }: RecordField): string =>
  [...groups.map((group) => group.title), title].join('.');

function Conditions({ counts, onClose }: ConditionsPanelProps & { onClose(): void }) {
  const { t } = useTranslation('pages/formRecords');
  const table = useRecordsTable();
  const fields = useTable((state) => state.fields);
  const applied = useTable((state) => state.filterState);
  const first = () => fitCondition({ field: fields[0]?.path }, fields);
  const [logic, setLogic] = useState(applied.logic);
  const [conditions, setConditions] = useState(() => (applied.conditions.length ? applied.conditions : [first()]));
  const options = fields.map((field) => {
    const { filled = 0, unfilled = 0 } = counts.get(field.path) ?? {};
    return { value: field.path, label: fullTitle(field), note: t('filter.filled', { filled, unfilled }) };
  });
  const change = (id: string, patch: Partial<FilterCondition>) =>
    setConditions((shown) => shown.map((one) => (one.id === id ? updateFilterCondition(one, patch, fields) : one)));
  const apply = (wanted: FilterCondition[]) => {
    void table.filter({ logic, conditions: wanted });
    onClose();
  };
  return (
    <div className="yqt-records-panel">
      <header>
        <strong>{t('filter.title')}</strong>
        <Segmented
          size="small"
          value={logic}
          onChange={setLogic}
          options={[
            { value: 'and', label: t('filter.and') },
            { value: 'or', label: t('filter.or') },
          ]}
        />
      </header>
      <ul>
        {conditions.map((condition) => {
          const { id, field: path, operator, dataType, filterMode } = condition;
          return (
            <li key={id}>
              <Select
                style={{ width: 200 }}
                aria-label={t('filter.field')}
                showSearch={{ optionFilterProp: 'label' }}
                value={path || undefined}
                options={options}
                popupMatchSelectWidth={300}
                optionRender={({ label, data }) => (
                  <span className="yqt-records-option">
                    <span>{label}</span>
                    <small>{data.note}</small>
                  </span>
                )}
                onChange={(field) => change(id, { field })}
              />
              <Select
                style={{ width: 110 }}
                aria-label={t('filter.operator')}
                value={operator}
                options={getFilterOperators(dataType, filterMode).map((one) => ({
                  value: one,
                  label: t(`operator.${one}`),
                }))}
                onChange={(next) => change(id, { operator: next })}
              />
              {takesValue(operator) ? (
                <ValueInput
                  condition={condition}
                  field={fields.find((one) => one.path === path)}
                  onChange={(value) => change(id, { value })}
                  onEnter={() => apply(conditions.filter(isComplete))}
                />
              ) : (
                <span style={{ width: 160 }} />
              )}
              <Button
                type="text"
                icon={<DeleteOutlined />}
                aria-label={t('common:shanchu')}
                onClick={() => setConditions(conditions.filter((one) => one.id !== id))}
              />
            </li>
          );
        })}
      </ul>
      <footer>
        <Button type="link" icon={<PlusOutlined />} onClick={() => setConditions([...conditions, first()])}>
          {t('filter.add')}
        </Button>
        <Button onClick={() => apply([])}>{t('filter.clear')}</Button>
        <Button type="primary" onClick={() => apply(conditions.filter(isComplete))}>
          {t('filter.apply')}
        </Button>
      </footer>
    </div>
  );
}

interface ValueInputProps {
  condition: FilterCondition;
  field?: RecordField;
  onChange(value: unknown): void;
  onEnter(): void;
}

const WIDTH = { width: 160 };

function ValueInput({ condition, field, onChange, onEnter }: ValueInputProps): ReactNode {
  const { t } = useTranslation('pages/formRecords');
  const { operator, value, dataType, filterMode } = condition;
  const options = useFilterOptions(field);
  const label = t('filter.value');
  if (filterMode === 'option') {
    const isSeveral = operator === 'in';
    return (
      <Select
        style={WIDTH}
        aria-label={label}
        showSearch={{ optionFilterProp: 'label' }}
        mode={isSeveral ? 'multiple' : undefined}
        maxTagCount={1}
        maxTagPlaceholder={(hidden) => `+${hidden.length}`}
        allowClear
        placeholder={t('filter.choose')}
        value={isSeveral ? listOf(value) : (listOf(value)[0] ?? undefined)}
        options={options as { value: string; label: string }[]}
        onChange={(next) => onChange(next ?? null)}
      />
    );
  }
  if (dataType === 'number') {
    return (
      <NumberInput
        style={WIDTH}
        aria-label={label}
        placeholder={t('filter.type')}
        value={typeof value === 'number' ? value : null}
        onChange={onChange}
        onPressEnter={onEnter}
      />
    );
  }
  if (dataType === 'date' && field) return <DateInput {...{ field, value, label, onChange }} />;
  return (
    <Input
      style={WIDTH}
      aria-label={label}
      placeholder={t('filter.type')}
      value={typeof value === 'string' ? value : ''}
      onChange={({ target }) => onChange(target.value)}
      onPressEnter={onEnter}
    />
  );
}

interface DateInputProps extends Pick<ValueInputProps, 'onChange'> {
  field: RecordField;
  value: unknown;
  label: string;
}

function DateInput({ field, value, label, onChange }: DateInputProps) {
  const { t } = useTranslation('pages/formRecords');
  const { locale } = useNames();
  const format = dateFormatOf(field);
  const common = {
    style: WIDTH,
    'aria-label': label,
    placeholder: t('filter.choose'),
    value: readStoredDate(value, format) ?? null,
    onChange: (next: Dayjs | null) => onChange(next && writeStoredDate(next, format)),
  };
  if (field.widget.toLowerCase().startsWith('time')) return <TimePicker {...common} format={storedPattern(format)} />;
  return <DatePicker {...pickerSettings(format, locale)} {...common} />;
}

/** Of a tree every entry, by the way that leads to it. */
const choicesOf = (options: readonly FieldOption[], above = ''): { value: unknown; label: string }[] =>
  options.flatMap(({ value, label, children }) => {
    const path = above + String(label ?? value);
    return [{ value, label: path }, ...choicesOf(listOf(children), `${path} / `)];
  });

/** People and departments are chosen among all that the organisation has. */
function useFilterOptions(field: RecordField | undefined): { value: unknown; label: string }[] {
  const shared = useNames();
  return useMemo(() => {
    if (!field || getFilterMode(field) !== 'option') return [];
    const { userMap = {}, deptNameMap = {} } = shared;
    const widget = field.widget.toLowerCase();
    const names = widget === 'employeepicker' ? userMap : widget === 'departmentpicker' ? deptNameMap : undefined;
    if (names) return Object.entries(names).map(([value, label]) => ({ value, label }));
    if (field.options.length > 0 || !isYesOrNo(field)) return choicesOf(field.options);
    return [true, false].map((value) => ({ value, label: displayValue(field.field, value, shared).text }));
  }, [field, shared]);
}
