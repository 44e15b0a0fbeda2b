/*
 * Edits pairs of matching columns as rows of two selects, one for each side. It keeps no state:
 * the rows are read from the given config value on each render, and RowList reports the new list
 * through onChange.
 */
import { useTranslation } from 'react-i18next';
import type { DatasheetColumn } from '../../../contracts/data';
import { FieldSelect } from '../../../shell/ui/data/FieldSelect';
import { RowList, Setting } from '../../parts/Setting';
import { recordsIn } from './kind';

/** A field of this table and one of the other sheet. */
export interface FieldPair {
  /**
   * Both sides are optional because a new row starts as an empty object; a list may therefore hold
   * a half-filled pair such as one with just left_field.
   */
  left_field?: string;
  right_field?: string;
}

interface FieldPairsProps {
  label: string;
  /**
   * Comes straight from a step's loose config, so recordsIn has to make rows of it first.
   */
  pairs: unknown;
  fields: readonly DatasheetColumn[];
  others: readonly DatasheetColumn[];
  onChange(pairs: FieldPair[]): void;
}

export function FieldPairs({ label, pairs, fields, others, onChange }: FieldPairsProps) {
  const { t } = useTranslation('pages/visualTable');
  return (
    <Setting label={label}>
      <RowList<FieldPair>
        rows={recordsIn<FieldPair>(pairs)}
        newRow={() => ({})}
        addText={t('addPair')}
        onChange={onChange}
      >
        {(pair, change) => (
          <>
            <FieldSelect
              aria-label={t('ownField')}
              placeholder={t('ownField')}
              fields={fields}
              value={pair.left_field}
              onChange={(left_field: string) => change({ left_field })}
            />
            <FieldSelect
              aria-label={t('otherField')}
              placeholder={t('otherField')}
              fields={others}
              value={pair.right_field}
              onChange={(right_field: string) => change({ right_field })}
            />
          </>
        )}
      </RowList>
    </Setting>
  );
}
