/*
 * Lets the user choose the fields to convert and gives each chosen one a select for its target
 * type. Both controls read the step's config and answer with a whole new config through onChange,
 * so the panel keeps no state of its own.
 */
import { Select } from 'antd';
import { useTranslation } from 'react-i18next';
import { castTypeOf } from '../../../kernel/processing/fieldKinds';
import { keysIn } from '../../../kernel/processing/records';
import { recordOf } from '../../../kernel/records';
import { FieldSelect } from '../../../shell/ui/data/FieldSelect';
import { Setting } from '../../parts/Setting';
import type { NodePanelProps } from '../FineNodeEditor';

/**
 * The order here is the order in the list, and each number also ends a translation key, as 4 does
 * in processingTypes.4.
 */
const TYPES = [1, 2, 4, 3] as const;

/** Converts the types of chosen fields. */
export function CastPanel({ node: { config }, fields, onChange }: NodePanelProps) {
  const { t } = useTranslation('pages/dataApplication');
  const options = TYPES.map((value) => ({ value: value as number, label: t(`processingTypes.${value}`) }));
  // Dropping a field from the choice changes only config.fields, so its entry in castTypes stays
  // behind.
  const castTypes = recordOf(config.castTypes);
  const keys = keysIn(config.fields);
  return (
    <>
      <Setting label={t('processingCastChoice')}>
        {(id) => (
          <FieldSelect
            id={id}
            mode="multiple"
            fields={fields}
            value={keys}
            onChange={(next: string[]) => onChange({ ...config, fields: next })}
          />
        )}
      </Setting>
      {keys.map((key) => (
        <Setting key={key} label={fields.find(({ o_name }) => o_name === key)?.name ?? key}>
          {(id) => (
            <Select
              id={id}
              options={options}
              value={castTypeOf(config, key)}
              onChange={(type) => onChange({ ...config, castTypes: { ...castTypes, [key]: type } })}
            />
          )}
        </Setting>
      ))}
    </>
  );
}
