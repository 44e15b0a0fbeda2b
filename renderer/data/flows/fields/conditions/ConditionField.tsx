/*
 * Connects stored conditions with `ConditionEditor`, either in the form itself or behind a dialog.
 * The stored value is read into groups, and edits go back as groups. In the form each edit is
 * reported at once; the dialog edits a draft and reports it on confirmation, with a readable
 * summary beside its button.
 */
import { EditOutlined } from '@ant-design/icons';
import { Button } from 'antd';
import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { FieldSchema } from '../../../../contracts/flow';
import { parseText } from '../../../../kernel/references/text';
import { BasicModal } from '../../../../shell/ui/dialog/BasicModal';
import type { FieldProps } from '../../form/types';
import { ReferenceChip } from '../../references/ReferenceChip';
import { ConditionEditor } from './ConditionEditor';
import { type ConditionGroups, hasRightSide, operatorsOf, readConditions } from './conditions';
import './conditions.css';

/**
 * Operators for a schema with translated names, kept until the schema or the language function
 * changes.
 */
function useOperators(schema: FieldSchema) {
  const { t } = useTranslation('pages/flowForm');
  return useMemo(() => operatorsOf(schema, (operator) => t(`operators.${operator}`)), [schema, t]);
}

/** Groups of conditions, one of which has to hold. */
export function ConditionField({ value, onChange, schema, disabled }: FieldProps) {
  const operators = useOperators(schema);
  // Parsed again only when the value changes, so other renders hand the editor the same groups.
  const groups = useMemo(() => readConditions(value), [value]);
  return <ConditionEditor {...{ groups, onChange, operators, disabled }} />;
}

/** The same in a dialog, which changes nothing until it is confirmed. */
export function ConditionModalField({ value, onChange, schema, disabled }: FieldProps) {
  const { t } = useTranslation('pages/flowForm');
  const operators = useOperators(schema);
  // Doubles as the open state: undefined means closed. Opening copies the reference to the current
  // groups, which is enough because the editor replaces arrays instead of changing them.
  // Cancelling drops the draft and leaves the form value alone.
  const [draft, setDraft] = useState<ConditionGroups>();
  const groups = useMemo(() => readConditions(value), [value]);
  return (
    <div className="yqt-flow-summary">
      <ConditionText groups={groups} operators={operators} />
      <Button size="small" icon={<EditOutlined />} disabled={disabled} onClick={() => setDraft(groups)}>
        {t('edit')}
      </Button>
      <BasicModal
        open={draft !== undefined}
        title={t('conditions')}
        width={840}
        onCancel={() => setDraft(undefined)}
        onOk={() => {
          // The dialog is open only while a draft exists, so confirming passes on groups, possibly
          // an empty list. Clearing the draft then closes it.
          onChange(draft);
          setDraft(undefined);
        }}
      >
        <ConditionEditor groups={draft ?? []} onChange={setDraft} operators={operators} isHorizontal />
      </BasicModal>
    </div>
  );
}

/**
 * The conditions as a sentence, with references as chips and the operators by name. An operator
 * that is not on the list shows its raw text.
 */
function ConditionText({
  groups,
  operators,
}: {
  groups: ConditionGroups;
  operators: { value: unknown; label: string }[];
}) {
  const { t } = useTranslation('pages/flowForm');
  // Conditions without a left side are left out first, then the groups that this empties. Two
  // groups, one with a blank row and one with a filled row, show as a single line without "or".
  const filled = groups.map((group) => group.filter(([left]) => left !== '')).filter((group) => group.length > 0);
  if (!filled.length) return <span className="yqt-flow-nothing">{t('noConditions')}</span>;
  // Plain pieces of the text stay as they are, and each reference between them becomes a chip.
  const show = (text: string) =>
    parseText(text).map((part, place) =>
      typeof part === 'string' ? part : <ReferenceChip key={place} path={part.path} />,
    );
  return (
    <div>
      {filled.map((group, place) => (
        <div key={place}>
          {place > 0 && <b>{t('or')} </b>}
          {group.map(([left, operator, right], index) => (
            <span key={index}>
              {index > 0 && <b> {t('and')} </b>}
              {show(left)} {operators.find((entry) => entry.value === operator)?.label ?? operator}{' '}
              {hasRightSide(operator) && show(right)}
            </span>
          ))}
        </div>
      ))}
    </div>
  );
}
