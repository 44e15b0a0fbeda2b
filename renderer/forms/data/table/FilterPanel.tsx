/*
 * Shows a button with the number of filter conditions in force and, behind it, a panel where they
 * are edited. The panel works on a draft in its own state, taken from the table's filter when it
 * mounts, so nothing is searched while the user types. Applying sends the complete conditions with
 * the chosen logic to the table, which stores them, if it remembers filters, and reads page one;
 * clearing sends none. The notes beside the fields come from fill counts handed down by the host.
 */
import { DeleteOutlined, FilterOutlined, PlusOutlined } from '@ant-design/icons';
import { Button, Segmented, Select } from 'antd';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { takesValue } from '../../../kernel/formParameters';
import { ComparedValueInput } from '../../render/values/ComparedValueInput';
import { kindOf } from '../../render/values/kind';
import type { RecordField } from '../model/fields';
import type { FillCount } from '../model/fillCounts';
import {
  type FilterCondition,
  fitCondition,
  getFilterOperators,
  isComplete,
  updateFilterCondition,
} from '../model/filters';
import { PanelButton } from './PanelButton';
import { useRecordsTable, useTable } from './RecordsTable';
import { useNames } from './useNames';

interface ConditionsPanelProps {
  /**
   * Keyed by field path. RenderTable counts these from the rows it has loaded, so they speak of
   * the records at hand and not of all that match.
   */
  counts: ReadonlyMap<string, FillCount>;
}

export function FilterPanel({ counts }: ConditionsPanelProps) {
  const { t } = useTranslation('pages/formRecords');
  // Counts what the table filters by, not the draft. Selecting the bare number means the button is
  // drawn again only when that number changes.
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

/** Before a field is chosen. */
const TEXT = kindOf({ type: 'string', widget: 'input' });

/**
 * Every edit stays in this draft until apply; closing the panel in another way leaves the table's
 * filter as it was.
 */
function Conditions({ counts, onClose }: ConditionsPanelProps & { onClose(): void }) {
  const { t } = useTranslation('pages/formRecords');
  const table = useRecordsTable();
  const fields = useTable((state) => state.fields);
  const applied = useTable((state) => state.filterState);
  const names = useNames();
  // A function, because each added row needs a condition of its own: rows are changed and deleted
  // by id. With no fields yet the path is undefined and the row starts without one.
  const first = () => fitCondition({ field: fields[0]?.path }, fields);
  const [logic, setLogic] = useState(applied.logic);
  // With nothing applied the panel offers one row to fill in. Left unfinished it does no harm,
  // since isComplete drops it on applying.
  const [conditions, setConditions] = useState(() => (applied.conditions.length ? applied.conditions : [first()]));
  const options = fields.map((field) => {
    // A field that has no entry in the counts is noted as 0 filled and 0 unfilled.
    const { filled = 0, unfilled = 0 } = counts.get(field.path) ?? {};
    return { value: field.path, label: fullTitle(field), note: t('filter.filled', { filled, unfilled }) };
  });
  // Builds on the newest draft, so two changes before the next drawing both count. Only the row
  // with this id is worked out again; the others stay the same objects.
  const change = (id: string, patch: Partial<FilterCondition>) =>
    setConditions((shown) => shown.map((one) => (one.id === id ? updateFilterCondition(one, patch, fields) : one)));
  // Takes the list as an argument so that clearing can pass an empty one, for which the table
  // deletes the stored filter. The panel closes without waiting for the records; a failed read
  // shows in the table.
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
          // The data type and mode decide which operators are offered, and the operator decides
          // the input: "in" takes several values, and one that takes no value leaves a gap of the
          // same width, so the delete buttons stay in line.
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
                <ComparedValueInput
                  kind={fields.find((one) => one.path === path) ?? TEXT}
                  value={condition.value}
                  names={names}
                  isSeveral={operator === 'in'}
                  placeholders={{ choose: t('filter.choose'), type: t('filter.type') }}
                  aria-label={t('filter.value')}
                  style={{ width: 160 }}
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
