/*
 * Lists the widgets a filter control may act on, one row per target, and reports edits as patches
 * with the target's id. It holds no state: the rows are drawn from the targets passed in, and the
 * caller applies each patch. In a row, the checkbox takes the widget in, the first select decides
 * between field and parameter, and the second picks which one from choicesOf.
 */
import { Checkbox, Empty, Select } from 'antd';
import { useTranslation } from 'react-i18next';
import { choicesOf, FIELD, type FilterTarget, PARAMETER, type patchTarget } from '../../../filters/targets';

interface TargetRowsProps {
  targets: readonly FilterTarget[];
  hasField: boolean;
  onChange(id: string, patch: Parameters<typeof patchTarget>[1]): void;
}

/** The widgets that a control can filter, each with the field or parameter through which it does. */
export function TargetRows({ targets, hasField, onChange }: TargetRowsProps) {
  const { t } = useTranslation('pages/adHocDashboard');
  if (targets.length === 0) {
    // An empty list has two reasons: the control has a field but no widget fits, or no field has
    // been chosen yet.
    return <Empty image={Empty.PRESENTED_IMAGE_SIMPLE} description={t(hasField ? 'noTargets' : 'fieldFirst')} />;
  }
  return (
    <div className="yqt-adhoc-filter-targets">
      {targets.map((target) => {
        // An empty targetValue means nothing is chosen. It is handed to the select as undefined so
        // that the placeholder shows, and clearing the select turns undefined back into an empty
        // string.
        const { id, name, isuse, mappingType, params, targetValue } = target;
        return (
          <div key={id}>
            <Checkbox checked={isuse} onChange={({ target: box }) => onChange(id, { isuse: box.checked })}>
              <span title={name}>{name}</span>
            </Checkbox>
            <Select
              size="small"
              aria-label={t('targetKind', { name })}
              value={mappingType}
              options={[
                { value: FIELD, label: t('field') },
                { value: PARAMETER, label: t('parameter'), disabled: params.length === 0 },
              ]}
              onChange={(kind) => onChange(id, { mappingType: kind as typeof FIELD })}
            />
            <Select
              size="small"
              allowClear
              showSearch={{ optionFilterProp: 'label' }}
              disabled={!isuse}
              aria-label={t('targetOf', { name })}
              placeholder={t('pleaseSelect')}
              value={targetValue || undefined}
              options={[...choicesOf(target)]}
              onChange={(value?: string) => onChange(id, { targetValue: value ?? '' })}
            />
          </div>
        );
      })}
    </div>
  );
}
