/*
 * Defines the step that adds a column whose value is looked up from a field by a list of rules,
 * with a text for the other rows. The form edits name, field, rules and that text in one config.
 * The remaining members read the same config to report the column used, the column added and what
 * is missing.
 */
import { Input } from 'antd';
import { useTranslation } from 'react-i18next';
import { RowList, Setting } from '../../parts/Setting';
import { FieldSetting, NameSetting, ValueSelect } from './controls';
import { demands, recordsIn, type StepFieldsProps, type StepKind, textIn } from './kind';

interface Rule {
  value?: string;
  /**
   * May stay empty, as the check looks at value alone.
   */
  result?: string;
}

function Fields({ config, fields, onChange }: StepFieldsProps) {
  const { t } = useTranslation('pages/visualTable');
  // Each control sends its own part, laid over the config, so the other settings survive the edit.
  const change = (part: object) => onChange({ ...config, ...part });
  return (
    <>
      <NameSetting value={config.name} onChange={(name) => change({ name })} />
      <FieldSetting label={t('byField')} fields={fields} value={config.field} onChange={(field) => change({ field })} />
      <Setting label={t('assignments')}>
        <RowList<Rule>
          rows={recordsIn<Rule>(config.rules)}
          newRow={() => ({ value: '', result: '' })}
          addText={t('addAssignment')}
          onChange={(rules) => change({ rules })}
        >
          {(rule, changeRule) => (
            <>
              <ValueSelect field={config.field} value={rule.value} onChange={(value) => changeRule({ value })} />
              <Input
                aria-label={t('result')}
                placeholder={t('result')}
                value={rule.result}
                onChange={({ target }) => changeRule({ result: target.value })}
              />
            </>
          )}
        </RowList>
      </Setting>
      <Setting label={t('other')}>
        {(id) => (
          <Input id={id} value={textIn(config.other)} onChange={({ target }) => change({ other: target.value })} />
        )}
      </Setting>
    </>
  );
}

/** The result whose value equals the field. */
export const assignColumn: StepKind = {
  ...{ code: 'assign_column', labelKey: 'visualNodeAssign', fallback: '新增赋值列', menu: 'common', inDialog: true },
  // Starts with one blank rule so that the form has a row to fill in; it does not yet satisfy the
  // check.
  defaults: () => ({ name: '', field: undefined, rules: [{ value: '', result: '' }], other: '' }),
  reads: ({ field }) => [textIn(field)],
  yields: ({ name }) => [textIn(name)],
  // One rule with a value is enough. The blank starting rule gives rules_required, while value A
  // with an empty result passes.
  check: ({ name, field, rules }) =>
    demands(
      [textIn(name).trim(), 'name_required', '请输入列名'],
      [field, 'field_required', '请选择字段'],
      [recordsIn<Rule>(rules).some(({ value }) => value), 'rules_required', '请至少添加一条赋值规则'],
    ),
  Fields,
};
