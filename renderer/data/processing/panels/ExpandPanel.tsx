/*
 * Edits a step that spreads the values of one index field over columns. The values found in the
 * incoming rows are offered for choice, further ones can be typed, and two more selects name the
 * row fields and the value fields. Edits are merged into the step's config and go out through
 * onChange, which is the only way the panel changes anything.
 */
import { Button, Select } from 'antd';
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { keysIn } from '../../../kernel/processing/records';
import { getUniqueFieldValues } from '../../../kernel/processing/values';
import { FieldSelect } from '../../../shell/ui/data/FieldSelect';
import { Setting } from '../../parts/Setting';
import type { NodePanelProps } from '../FineNodeEditor';

/** Turns the values of a field into columns. */
export function ExpandPanel({ node: { config }, rows, fields, isSample, onChange }: NodePanelProps) {
  const { t } = useTranslation('pages/dataApplication');
  const index = config.indexField as string | undefined;
  // Read from the rows that reach this step, so on a sample the list may lack values that occur
  // further down; the note under the label appears in that case.
  const values = useMemo(() => getUniqueFieldValues(rows, index), [rows, index]);
  // Takes several members at once because a new index field must clear rowValues in the same call.
  // Two calls in a row would both start from this render's config, and the second would bring the
  // old values back.
  const change = (part: object) => onChange({ ...config, ...part });
  return (
    <>
      <Setting label={t('processingIndexField')}>
        {(id) => (
          <FieldSelect
            id={id}
            fields={fields}
            value={index}
            onChange={(indexField: string) => change({ indexField, rowValues: [] })}
          />
        )}
      </Setting>
      <Setting label={t('processingRowValues')} note={isSample ? t('processingSampleValues') : undefined}>
        {(id) => (
          <>
            <Select
              id={id}
              mode="tags"
              maxTagCount="responsive"
              options={values}
              value={keysIn(config.rowValues)}
              onChange={(rowValues: string[]) => change({ rowValues })}
            />
            {values.length > 0 && (
              <Button size="small" onClick={() => change({ rowValues: values.map(({ value }) => value) })}>
                {t('processingAllValues')}
              </Button>
            )}
          </>
        )}
      </Setting>
      {(['rowFields', 'valueFields'] as const).map((member) => (
        <Setting key={member} label={t(`processingExpand.${member}`)}>
          {(id) => (
            <FieldSelect
              id={id}
              mode="multiple"
              fields={fields}
              value={keysIn(config[member])}
              onChange={(keys: string[]) => change({ [member]: keys })}
            />
          )}
        </Setting>
      ))}
    </>
  );
}
