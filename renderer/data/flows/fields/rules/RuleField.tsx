/*
 * Edits a list of rules in place, one row each, and writes the same list to a workbook. No draft
 * is held: each keystroke builds a new array from `value` and passes it to `onChange`, and the
 * inputs show what comes back. The operator options serve twice, as the choices of the select and
 * as the names that replace the condition codes in the export. Exporting only reads, so it stays
 * possible in a disabled form and needs just one rule.
 */
import { DeleteOutlined, DownloadOutlined, PlusOutlined } from '@ant-design/icons';
import { Button, Input, Select } from 'antd';
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { getExeclForAntd } from '../../../../platform/workbook';
import { useMessage } from '../../../../shell/ui/feedback/ContextHolderProvier';
import type { FieldProps } from '../../form/types';
import { operatorsOf } from '../conditions/conditions';
import { exportedRules, newRule, type Rule, readList } from './rules';

/** A table of checks, which can be saved as a workbook. */
export function RuleField({ value, onChange, schema, disabled }: FieldProps) {
  const { t } = useTranslation('pages/flowForm');
  const message = useMessage();
  // The entries are cast and not checked for the properties of a rule. The memo keeps the same
  // array until `value` changes.
  const rules = useMemo(() => readList<Rule>(value), [value]);
  // Shared by the select and the export, so both name a condition alike. A code that is not among
  // these options is exported as an empty text, while the rule keeps it.
  const options = useMemo(() => operatorsOf(schema, (operator) => t(`operators.${operator}`)), [schema, t]);
  // The order counts: the cells below are written out by hand and take their labels from places 0,
  // 1 and 2, so a moved column needs its cell moved too. `dataIndex` has to match a property of
  // the exported rows. Those also carry `id`, for which no column is named.
  const columns = [
    { title: t('ruleColumns.field'), dataIndex: 'field' },
    { title: t('ruleColumns.condition'), dataIndex: 'condition' },
    { title: t('ruleColumns.value'), dataIndex: 'value' },
  ] as const;
  // Replaces one rule in a copy of the list and keeps its other properties. `set(1, { value: '5'
  // })` leaves the rule at 0 as the same object and gives the one at 1 a new value. Its `id`
  // stays, and as that is the key of the row, the input being typed in isn't mounted again.
  // `place` has to lie within the list, as `with` throws otherwise.
  const set = (place: number, next: Partial<Rule>) =>
    onChange(rules.with(place, { ...rules[place]!, ...next } as Rule));

  async function save() {
    // Shown before the workbook is made, so it tells that the export has begun and not that it is
    // done.
    message.success(t('exporting'));
    // An empty label counts as none, and the key of the field takes its place.
    const fileName = `${t('customFields')}${schema.label || schema.key}`;
    await getExeclForAntd({ columns, dataSource: exportedRules(rules, options), fileName });
  }

  return (
    <div className="yqt-flow-fields">
      {rules.length > 0 && (
        <table className="yqt-flow-table">
          <thead>
            <tr>
              {columns.map(({ title, dataIndex }) => (
                <th key={dataIndex}>{title}</th>
              ))}
              <th />
            </tr>
          </thead>
          <tbody>
            {rules.map((rule, place) => (
              <tr key={rule.id}>
                <td>
                  <Input
                    value={rule.field}
                    aria-label={columns[0].title}
                    disabled={disabled}
                    onChange={({ target }) => set(place, { field: target.value })}
                  />
                </td>
                <td>
                  <Select
                    className="yqt-flow-select"
                    value={rule.condition}
                    options={options}
                    aria-label={columns[1].title}
                    disabled={disabled}
                    onChange={(condition) => set(place, { condition })}
                  />
                </td>
                <td>
                  <Input
                    value={rule.value}
                    aria-label={columns[2].title}
                    disabled={disabled}
                    onChange={({ target }) => set(place, { value: target.value })}
                  />
                </td>
                <td>
                  <Button
                    type="text"
                    icon={<DeleteOutlined />}
                    aria-label={t('removePair', { number: place + 1 })}
                    disabled={disabled}
                    onClick={() => onChange(rules.toSpliced(place, 1))}
                  />
                </td>
              </tr>
            ))}
          </tbody>
        </table>
      )}
      <div className="yqt-flow-commands">
        <Button
          type="dashed"
          size="small"
          icon={<PlusOutlined />}
          disabled={disabled}
          onClick={() => onChange([...rules, newRule()])}
        >
          {t('addRule')}
        </Button>
        <Button size="small" icon={<DownloadOutlined />} disabled={!rules.length} onClick={() => void save()}>
          {t('export')}
        </Button>
      </div>
    </div>
  );
}
