/*
 * Holds the form controls that the step kinds share, and the rules for which fields a condition
 * uses and when it is incomplete. The controls show what the step's config says and hand changes
 * up without keeping a copy; the caller merges them into the config. Two contexts feed them from
 * above: one offers values from the incoming rows and asks for these rows, the other names the
 * table being edited. The condition form and the test for incomplete conditions share one type
 * lookup and one operand rule, so both agree on when a value is needed.
 */
import { Input, Select, type SelectProps } from 'antd';
import { createContext, useContext, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { DataAssetTable, DatasheetColumn } from '../../../contracts/data';
import { FieldType, type Id } from '../../../contracts/widget';
import { fieldsOf } from '../../../kernel/sheetFields';
import {
  AGGREGATIONS,
  type Aggregation,
  getFormulaFields,
  VISUAL_CURRENT_TIME_FIELD,
} from '../../../kernel/stepFormula';
import { getColmunById } from '../../../services/datasheet';
import { ConditionValue } from '../../../shell/ui/conditions/ConditionValue';
import { FieldSelect } from '../../../shell/ui/data/FieldSelect';
import { SheetSelect } from '../../../shell/ui/data/SheetSelect';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import { useLoaded } from '../../../shell/ui/hooks/useLoaded';
import { needsOperand, operatorsOf } from '../../../widgets/conditions/operators';
import { RowList, Setting } from '../../parts/Setting';
import { recordsIn, StepInputContext, textIn } from './kind';

interface NameSettingProps {
  value: unknown;
  onChange(name: string): void;
}

/** The name of the column that a step adds. */
export function NameSetting({ value, onChange }: NameSettingProps) {
  const { t } = useTranslation('pages/visualTable');
  return (
    <Setting label={t('columnName')}>
      {(id) => (
        <Input
          id={id}
          value={textIn(value)}
          placeholder={t('columnNameHint')}
          onChange={({ target }) => onChange(target.value)}
        />
      )}
    </Setting>
  );
}

interface FieldSettingProps {
  label: string;
  fields: readonly DatasheetColumn[];
  value: unknown;
  /**
   * The parameter is "never" so that a handler for one key and a handler for a list of keys both
   * fit. Which of them arrives depends on "multiple", and the compiler doesn't check that the two
   * agree.
   */
  onChange(value: never): void;
  multiple?: boolean;
}

export const FieldSetting = ({ label, fields, value, onChange, multiple }: FieldSettingProps) => (
  <Setting label={label}>
    {(id) => (
      <FieldSelect
        id={id}
        mode={multiple ? 'multiple' : undefined}
        fields={fields}
        value={value as string}
        onChange={onChange}
      />
    )}
  </Setting>
);

interface ChoiceSettingProps<Value> {
  label: string;
  value: Value;
  options: { value: Value; label: string }[];
  onChange(value: Value): void;
}

/**
 * One type parameter ties the current value, the options and the handler together, so a list of
 * literal codes gives the handler just these codes.
 */
export const ChoiceSetting = <Value extends string | number>(props: ChoiceSettingProps<Value>) => (
  <Setting label={props.label}>
    {(id) => <Select<Value> id={id} value={props.value} options={props.options} onChange={props.onChange} />}
  </Setting>
);

export function useAggregations() {
  const { t } = useTranslation('pages/visualTable');
  // The labels are rebuilt when "t" changes, as it does with the language; otherwise the same
  // array is handed out at each render.
  return useMemo(() => AGGREGATIONS.map(({ value }) => ({ value, label: t(`aggregations.${value}`) })), [t]);
}

interface AggregationSettingProps {
  value: unknown;
  onChange(code: Aggregation): void;
}

export function AggregationSetting({ value, onChange }: AggregationSettingProps) {
  const { t } = useTranslation('pages/visualTable');
  const options = useAggregations();
  // A missing or empty code is shown as "sum" but isn't written to the config until the user
  // chooses something. Whoever reads the config has to apply the same default, as groupBy does
  // when it names a total.
  return <ChoiceSetting label={t('aggregation')} value={(value as Aggregation) || 'sum'} {...{ options, onChange }} />;
}

export function useDataTypes(): { value: FieldType; label: string }[] {
  const { t } = useTranslation('pages/dataAsset');
  // The options come from the members of FieldType, so a new member appears here by itself and
  // needs a text under "types".
  return useMemo(() => Object.values(FieldType).map((value) => ({ value, label: t(`types.${value}`) })), [t]);
}

interface TimeOperandSelectProps extends Pick<SelectProps, 'id'> {
  value: unknown;
  fields: readonly DatasheetColumn[];
  onChange(value: string): void;
}

/** A field that holds times, or the present. */
export function TimeOperandSelect({ value, fields, onChange, ...select }: TimeOperandSelectProps) {
  const { t } = useTranslation('pages/visualTable');
  // The present comes first, then every field, whatever its type. One that isn't a date gets a
  // label saying that it is taken as a time. The option's value is the key of the field, while the
  // search goes by the label.
  const options = [
    { value: VISUAL_CURRENT_TIME_FIELD, label: t('currentTime') },
    ...fields.map(({ o_name, name, data_type }) => ({
      value: o_name,
      label: data_type === FieldType.date ? name : t('asTime', { name }),
    })),
  ];
  // An empty text is turned into undefined, because the select would take '' for a chosen value
  // and hide the placeholder.
  return (
    <Select
      {...select}
      showSearch={{ optionFilterProp: 'label' }}
      placeholder={t('chooseField')}
      value={textIn(value) || undefined}
      options={options}
      onChange={onChange}
    />
  );
}

/** A value of a field: one that reaches the step, or any other. */
export function ValueSelect({
  field,
  value,
  onChange,
}: {
  field: unknown;
  value: unknown;
  onChange(value: string): void;
}) {
  const { t } = useTranslation('pages/visualTable');
  const { valuesOf, request } = useContext(StepInputContext);
  // The open state is kept here because a select in tags mode stays open after a choice, and this
  // one has to close after a single value.
  const [isOpen, setOpen] = useState(false);
  // Tags mode lets the user type a value that isn't among those offered. The single value is
  // wrapped in a list of one tag, or of none when it is empty.
  return (
    <Select
      mode="tags"
      open={isOpen}
      aria-label={t('value')}
      placeholder={t('value')}
      options={valuesOf(textIn(field)).map((text) => ({ value: text, label: text }))}
      value={textIn(value) ? [textIn(value)] : []}
      onOpenChange={(opens) => {
        setOpen(opens);
        // The rows are asked for when the list opens, not when the form is drawn, so a form whose
        // lists stay closed asks for none.
        if (opens) request();
      }}
      onChange={(texts: string[]) => {
        // With "A" chosen, picking "B" delivers ['A', 'B'] and "B" is passed on. Removing the last
        // tag delivers [], which becomes ''.
        onChange(texts.at(-1) ?? ''); // another one takes its place
        setOpen(false);
      }}
    />
  );
}

/** A test of one field, or a formula that is true or false. */
export interface StepCondition {
  field?: string;
  operator?: number;
  value?: unknown;
  /**
   * Its presence decides the kind of condition, not its content: '' is a formula still to be
   * written, undefined means a test of a field.
   */
  formula?: string;
}

/**
 * A formula takes precedence over a field left in the same condition. With neither, the list is
 * empty, so an unfinished condition reports no blank key.
 */
export const conditionFields = ({ field, formula }: StepCondition): string[] =>
  formula !== undefined ? getFormulaFields(formula) : field ? [field] : [];

/**
 * A key that is missing or no longer among the fields counts as text, so that operators can still
 * be offered for it.
 */
const typeIn = (fields: readonly DatasheetColumn[], key?: string): FieldType =>
  fields.find(({ o_name }) => o_name === key)?.data_type ?? FieldType.text;

/**
 * A list is nothing when all its members are: [] and ['', null] are, ['', 5] is not. Zero and
 * false are values, while a text of blanks is not.
 */
const isNothing = (value: unknown): boolean =>
  Array.isArray(value) ? value.every(isNothing) : (value ?? '') === '' || (typeof value === 'string' && !value.trim());

/** Whether something is missing in a condition: "amount above" nothing would leave no row. */
export function isOpenCondition(condition: StepCondition, fields: readonly DatasheetColumn[]): boolean {
  // A missing operator counts as 1, just as in the form; otherwise the form could show a condition
  // as whole while the check thinks otherwise.
  const { field, formula, operator = 1, value } = condition;
  // A formula is only tested for being blank here; its syntax is not looked at.
  if (formula !== undefined) return !formula.trim();
  // A value is demanded only where the operator takes one for the type of the field. For such an
  // operator { field: 'amount', value: 0 } is complete and { field: 'amount', value: ' ' } is
  // open.
  return !field || (needsOperand(typeIn(fields, field), operator) && isNothing(value));
}

interface ConditionsProps {
  logic: unknown;
  conditions: unknown;
  fields: readonly DatasheetColumn[];
  /**
   * Carries just the key that changed, either the logic or the whole list of conditions. The
   * caller has to merge it into its own settings, or the other key is lost.
   */
  onChange(change: { logic?: string; conditions?: StepCondition[] }): void;
}

/** Conditions that hold all together, or one of them. */
export function Conditions({ logic, conditions, fields, onChange }: ConditionsProps) {
  const { t } = useTranslation('pages/visualTable');
  // The names of the operators live in another namespace than the texts of this page, so
  // operatorsOf gets a translator of its own.
  const { t: nameOf } = useTranslation('chartshow');
  const { valuesOf, request } = useContext(StepInputContext);
  const rows = recordsIn<StepCondition>(conditions);
  const typeOf = (key?: string) => typeIn(fields, key);
  // The choice between "and" and "or" appears from the second condition on, since with one
  // condition both mean the same. Any stored logic other than "or" is shown as "and".
  return (
    <div className="yqt-visual-conditions">
      {rows.length > 1 && (
        <Select
          aria-label={t('logic')}
          value={logic === 'or' ? 'or' : 'and'}
          options={(['and', 'or'] as const).map((value) => ({ value, label: t(`logics.${value}`) }))}
          onChange={(value) => onChange({ logic: value })}
        />
      )}
      <RowList<StepCondition>
        rows={rows}
        addText={t('addCondition')}
        newRow={() => ({ field: undefined, operator: 1, value: undefined })}
        onChange={(next) => onChange({ conditions: next })}
      >
        {(row, change) => {
          // The type is that of the field chosen now. The handler of the field select below
          // compares it with the type of the newly chosen field.
          const type = typeOf(row.field);
          const operator = row.operator ?? 1;
          // Changing the kind writes '' or undefined to the formula, as that alone decides which
          // inputs are drawn. Changing the field always drops the value, since it belonged to the
          // former field. The operator goes back to 1 only if the type differs, because the
          // operators on offer depend on it: from one number field to another it stays, from a
          // number to a date it is reset.
          return (
            <div className="yqt-visual-condition">
              <Select
                aria-label={t('conditionKind')}
                value={row.formula === undefined ? 'field' : 'formula'}
                options={(['field', 'formula'] as const).map((value) => ({
                  value,
                  label: t(`conditionKinds.${value}`),
                }))}
                onChange={(kind) =>
                  change(
                    kind === 'formula'
                      ? { formula: '', field: undefined, value: undefined }
                      : { formula: undefined, operator: 1 },
                  )
                }
              />
              {row.formula !== undefined ? (
                <Input
                  aria-label={t('formula')}
                  placeholder="`金额` > 100"
                  value={row.formula}
                  onChange={({ target }) => change({ formula: target.value })}
                />
              ) : (
                <>
                  <FieldSelect
                    aria-label={t('field')}
                    allowClear={false}
                    fields={fields}
                    value={row.field}
                    onChange={(field: string) =>
                      change({ field, value: undefined, ...(typeOf(field) !== type && { operator: 1 }) })
                    }
                  />
                  <Select
                    aria-label={t('operator')}
                    value={operator}
                    options={operatorsOf(type, nameOf).map(({ name, value }) => ({ value, label: name }))}
                    onChange={(code) => change({ operator: code })}
                  />
                  {needsOperand(type, operator) && (
                    <ConditionValue
                      condition={{ column: row.field ?? '', data_type: type, type: operator, value: row.value }}
                      columnValues={{ values: valuesOf(row.field), isLoading: false, request }}
                      onChange={(value) => change({ value })}
                    />
                  )}
                </>
              )}
            </div>
          );
        }}
      </RowList>
    </div>
  );
}

/**
 * Stands outside the hook, so that useLoaded is given the same function at each render.
 */
const readSheet = (id: Id): Promise<DataAssetTable> => getColmunById(id);

/** The other sheet of a step that joins two, with its fields. */
export function useOtherSheet(id: unknown) {
  // An id that is neither text nor number, or is empty, becomes undefined, which stands for no
  // sheet chosen.
  const { value, loading } = useLoaded((textIn(id) || undefined) as Id | undefined, readSheet);
  // While no sheet is loaded the name is undefined and the list of fields empty, so callers can
  // draw their form at once. The list keeps its identity until another sheet arrives.
  return { name: value?.name, loading, fields: useMemo(() => (value ? fieldsOf(value) : []), [value]) };
}

/** The table that is edited: it can't be joined to itself. */
export const OwnTableContext = createContext<Id | undefined>(undefined);

interface OtherSheetProps {
  value: unknown;
  name?: string;
  onChange(id: Id | undefined): void;
}

export function OtherSheetSetting({ value, name, onChange }: OtherSheetProps) {
  const { t } = useTranslation('pages/visualTable');
  const message = useMessage();
  const own = useContext(OwnTableContext);
  return (
    <Setting label={t('otherSheet')}>
      {(id) => (
        <SheetSelect
          id={id}
          value={value as Id}
          name={name}
          onChange={(sheet) => {
            // The ids are compared as texts, so 7 and '7' are the same table. Clearing the choice
            // must be let through first: without an own table String(undefined) would equal itself
            // and the warning would appear. A refused choice never reaches onChange, so the stored
            // sheet stays.
            if (sheet !== undefined && String(sheet) === String(own)) return void message.warning(t('notItself'));
            onChange(sheet);
          }}
        />
      )}
    </Setting>
  );
}
