/*
 * Pairs fields of this table with those of another sheet whose rows are put below. Pairs can be
 * made by hand or filled in from equal names, and both ways write the same mappings list. Choosing
 * another sheet empties that list, since its right-hand fields belong to the former sheet.
 */
import { Button } from 'antd';
import { useTranslation } from 'react-i18next';
import { OtherSheetSetting, useOtherSheet } from './controls';
import { type FieldPair, FieldPairs } from './FieldPairs';
import { demands, recordsIn, type StepFieldsProps, type StepKind, textIn } from './kind';

function Fields({ config, fields, onChange }: StepFieldsProps) {
  const { t } = useTranslation('pages/visualTable');
  const other = useOtherSheet(config.sheet);
  const change = (part: object) => onChange({ ...config, ...part });
  // Compares the shown names but stores o_name of both sides. If "Amount" is f1 here and g4 there,
  // the pair is f1 with g4. Fields without a namesake are left out, and the result replaces pairs
  // made before.
  const sameNames = () =>
    fields.flatMap(({ o_name, name }): FieldPair[] => {
      const match = other.fields.find((field) => field.name === name);
      return match ? [{ left_field: o_name, right_field: match.o_name }] : [];
    });
  return (
    <>
      <OtherSheetSetting value={config.sheet} name={other.name} onChange={(sheet) => change({ sheet, mappings: [] })} />
      <FieldPairs
        label={t('mappings')}
        pairs={config.mappings}
        {...{ fields, others: other.fields }}
        onChange={(mappings) => change({ mappings })}
      />
      {other.fields.length > 0 && (
        <Button size="small" onClick={() => change({ mappings: sameNames() })}>
          {t('mapByName')}
        </Button>
      )}
    </>
  );
}

/** The rows of another sheet below those of this one. What is not mapped is empty there. */
export const union: StepKind = {
  ...{ code: 'union', labelKey: 'visualNodeUnion', fallback: '上下合并', menu: 'join', inDialog: false },
  defaults: () => ({ sheet: undefined, mappings: [] }),
  // Right-hand fields are left out because they come from the other sheet, not from the steps
  // before.
  reads: ({ mappings }) => recordsIn<FieldPair>(mappings).map(({ left_field }) => textIn(left_field)),
  yields: () => [],
  check: ({ sheet, mappings }) => {
    const pairs = recordsIn<FieldPair>(mappings);
    // No pairs at all would pass every(), hence the length test; one half-filled pair fails the
    // whole list.
    const areWhole = pairs.length > 0 && pairs.every(({ left_field, right_field }) => left_field && right_field);
    return demands([sheet, 'sheet_required', '请选择其他数据表'], [areWhole, 'match_required', '请选择对应字段']);
  },
  Fields,
};
