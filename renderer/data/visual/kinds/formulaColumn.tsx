/*
 * Defines the step that adds a column computed by a formula. The form edits the name, the type of
 * the result and the expression. The fields read are taken from the expression itself and stored
 * nowhere else, so they can't fall out of step with it.
 */
import { useTranslation } from 'react-i18next';
import { FieldType } from '../../../contracts/widget';
import { getFormulaFields, validateVisualFormulaExpression } from '../../../kernel/stepFormula';
import { ChoiceSetting, NameSetting, useDataTypes } from './controls';
import { FormulaEditor } from './FormulaEditor';
import { demands, problem, type StepFieldsProps, type StepKind, textIn } from './kind';

/**
 * The type goes through Number because settings may hold it as text, and the select matches its
 * options by strict equality. Where it is missing, number is shown.
 */
function Fields({ config, fields, onChange }: StepFieldsProps) {
  const { t } = useTranslation('pages/visualTable');
  const change = (part: object) => onChange({ ...config, ...part });
  return (
    <>
      <NameSetting value={config.name} onChange={(name) => change({ name })} />
      <ChoiceSetting<FieldType>
        label={t('dataType')}
        value={Number(config.data_type ?? FieldType.number) as FieldType}
        options={useDataTypes()}
        onChange={(data_type) => change({ data_type })}
      />
      <FormulaEditor
        value={textIn(config.expression)}
        fields={fields}
        onChange={(expression) => change({ expression })}
      />
    </>
  );
}

export const formulaColumn: StepKind = {
  ...{ code: 'formula_column', labelKey: 'visualNodeFormula', fallback: '新增公式列', menu: 'common', inDialog: true },
  defaults: () => ({ name: '', expression: '', data_type: FieldType.number }),
  reads: ({ expression }) => getFormulaFields(expression),
  yields: ({ name }) => [textIn(name)],
  check({ name, expression }) {
    // The name comes first, and the formula is validated only once there is one, so the user sees
    // one problem at a time.
    const open = demands([textIn(name).trim(), 'name_required', '请输入列名']);
    if (open.length) return open;
    // Whether the fields exist is tested for all kinds alike.
    const { valid, code, message, names } = validateVisualFormulaExpression(expression, getFormulaFields(expression));
    // The names found by the validator go along with the problem, beside its code and message.
    return valid ? [] : [{ ...problem(code, message), names }];
  },
  Fields,
};
