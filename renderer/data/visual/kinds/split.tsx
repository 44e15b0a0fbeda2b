/*
 * Sets up how the text of one field is divided, into rows or into named columns. The choice of
 * direction steers the rest: names are asked for, and demanded by check, unless it is "rows". A
 * missing direction is treated as columns by both the form and the check.
 */
import { Input, Select } from 'antd';
import { useTranslation } from 'react-i18next';
import { keysIn } from '../../../kernel/processing/records';
import { Setting } from '../../parts/Setting';
import { ChoiceSetting, FieldSetting } from './controls';
import { demands, type StepFieldsProps, type StepKind, textIn } from './kind';

function Fields({ config, fields, onChange }: StepFieldsProps) {
  const { t } = useTranslation('pages/visualTable');
  // Takes several members at once because two calls in a row would both start from the same
  // config, and the second would undo the first. Switching to rows relies on this: it sets into
  // and empties output_names together.
  const change = (part: object) => onChange({ ...config, ...part });
  return (
    <>
      <FieldSetting
        label={t('splitField')}
        fields={fields}
        value={config.field}
        onChange={(field) => change({ field })}
      />
      <Setting label={t('separator')}>
        {(id) => (
          <Input
            id={id}
            value={textIn(config.separator)}
            onChange={({ target }) => change({ separator: target.value })}
          />
        )}
      </Setting>
      <ChoiceSetting
        label={t('splitInto')}
        value={config.into === 'rows' ? 'rows' : 'columns'}
        options={(['rows', 'columns'] as const).map((value) => ({ value, label: t(`splitKinds.${value}`) }))}
        onChange={(into) => change({ into, ...(into === 'rows' && { output_names: [] }) })}
      />
      {config.into !== 'rows' && (
        <Setting label={t('splitNames')} note={t('splitNamesHint')}>
          {(id) => (
            <Select
              id={id}
              mode="tags"
              open={false}
              suffix={null}
              tokenSeparators={[',', '，']}
              value={keysIn(config.output_names)}
              onChange={(output_names: string[]) => change({ output_names })}
            />
          )}
        </Setting>
      )}
    </>
  );
}

/** The parts of a text as rows or as columns. */
export const split: StepKind = {
  ...{ code: 'split', labelKey: 'visualNodeSplit', fallback: '拆分行列', menu: 'more', inDialog: false },
  defaults: () => ({ field: undefined, separator: ',', into: 'columns', output_names: [] }),
  reads: ({ field }) => [textIn(field)],
  // Empty after a switch to rows, so names given earlier for columns are no longer announced.
  yields: ({ output_names }) => keysIn(output_names),
  // The separator is tested untrimmed, so a single space is accepted. With rows the last demand is
  // met without looking at names.
  check: ({ field, separator, into, output_names }) =>
    demands(
      [field, 'field_required', '请选择要拆分的字段'],
      [separator, 'separator_required', '请输入分隔符'],
      [into === 'rows' || keysIn(output_names).length, 'name_required', '请输入列名'],
    ),
  Fields,
};
