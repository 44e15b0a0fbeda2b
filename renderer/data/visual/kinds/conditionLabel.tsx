/*
 * Defines the step that adds a column of labels, each label having its own group of conditions,
 * plus one further text kept under "other". The form holds no state: it draws the step's config
 * and passes up a merged copy at each edit. The step object reads the same config to tell which
 * fields the conditions use, which column is added and what is still missing.
 */
import { Input } from 'antd';
import { useTranslation } from 'react-i18next';
import { RowList, Setting } from '../../parts/Setting';
import { Conditions, conditionFields, isOpenCondition, NameSetting, type StepCondition } from './controls';
import { demands, recordsIn, type StepFieldsProps, type StepKind, textIn } from './kind';

interface Label {
  label?: string;
  logic?: string;
  conditions?: StepCondition[];
}

/**
 * Builds new objects at each call, so no two labels share a condition list. The one condition has
 * no field yet, so a label fresh from here doesn't pass the check.
 */
const newLabel = (): Label => ({ label: '', logic: 'and', conditions: [{ operator: 1 }] });

function Fields({ config, fields, onChange }: StepFieldsProps) {
  const { t } = useTranslation('pages/visualTable');
  const change = (part: object) => onChange({ ...config, ...part });
  return (
    <>
      <NameSetting value={config.name} onChange={(name) => change({ name })} />
      <Setting label={t('labels')} note={t('labelsHint')}>
        <RowList<Label>
          rows={recordsIn<Label>(config.labels)}
          newRow={newLabel}
          addText={t('addLabel')}
          onChange={(labels) => change({ labels })}
        >
          {(row, changeRow) => (
            <div className="yqt-visual-label">
              <Input
                aria-label={t('label')}
                placeholder={t('label')}
                value={row.label}
                onChange={({ target }) => changeRow({ label: target.value })}
              />
              <Conditions logic={row.logic} conditions={row.conditions} fields={fields} onChange={changeRow} />
            </div>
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

/**
 * Puts the conditions of all labels into one flat list. A label without conditions leaves no trace
 * in it, which is why the check tests their length label by label as well.
 */
const conditionsIn = (labels: unknown) =>
  recordsIn<Label>(labels).flatMap(({ conditions }) => recordsIn<StepCondition>(conditions));

/** The first label that holds. */
export const conditionLabel: StepKind = {
  code: 'condition_label',
  ...{ labelKey: 'visualNodeConditionLabel', fallback: '条件标签列', menu: 'common', inDialog: true },
  defaults: () => ({ name: '', labels: [newLabel()], other: '' }),
  reads: ({ labels }) => conditionsIn(labels).flatMap(conditionFields),
  yields: ({ name }) => [textIn(name)],
  // Only the first unmet demand is reported, so their order is the order in which the user is led
  // through the form. The text for "other" isn't demanded and may stay empty.
  check: ({ name, labels }, fields) =>
    demands(
      [textIn(name).trim(), 'name_required', '请输入列名'],
      [recordsIn<Label>(labels).length, 'labels_required', '请至少添加一个标签'],
      [!recordsIn<Label>(labels).some(({ label }) => !label), 'label_required', '请输入标签名称'],
      [
        recordsIn<Label>(labels).every(({ conditions }) => conditions?.length) &&
          !conditionsIn(labels).some((condition) => isOpenCondition(condition, fields)),
        'condition_required',
        '请完善条件',
      ],
    ),
  Fields,
};
