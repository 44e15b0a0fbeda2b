/*
 * Shows one row of controls for each parameter definition, with a field for a value to try it
 * with. Nothing is kept here: definitions and trial values both belong to the parent, and every
 * edit hands back a complete new list or record. A row reports its whole new definition, which
 * replaces the old one by its place, while trial values are filed under the definition's key and
 * so don't depend on the order.
 */
import { DeleteOutlined, PlusOutlined } from '@ant-design/icons';
import { Button, Checkbox, Input, Select } from 'antd';
import { useTranslation } from 'react-i18next';
import type { SheetParam } from '../../../contracts/data';
import {
  type BindableField,
  definitionProblem,
  getAllowedOperators,
  getValueInputType,
  MOST_PARAMETERS,
  takesValue,
} from '../../../kernel/formParameters';
import type { TextIn } from '../../../locales/texts';
import { DateControl } from '../../../shell/ui/form/DateControl';
import { NumberInput } from '../../../shell/ui/form/NumberInput';
import { addDefinition, bindField, changeValueType, type TrialValues } from './formParameters';

interface FormParameterEditorProps {
  definitions: SheetParam[];
  fields: readonly BindableField[];
  /**
   * By the key of the definition; one without an entry is shown as empty text.
   */
  trial: TrialValues;
  onChange(definitions: SheetParam[]): void;
  onTrialChange(trial: TrialValues): void;
}

/** Above the controls of the definitions, which say themselves what they are only while they are empty. */
const TITLES = ['paramName', 'boundField', 'valueType', 'operator', 'default', 'trialValue', 'note'] as const;

/** Defines by which parameters readers filter the records of a form, and takes values to try them. */
export function FormParameterEditor(props: FormParameterEditorProps) {
  const { definitions, fields, trial, onChange, onTrialChange } = props;
  const { t } = useTranslation('pages/sheetEditor');
  const tell = (code: TextIn<'pages/sheetEditor', 'paramProblems'>, details: object) =>
    t(`paramProblems.${code}`, { ...details });
  // A list that is already longer than the limit counts as full too.
  const isFull = definitions.length >= MOST_PARAMETERS;

  function remove(place: number): void {
    // Takes the trial value out together with its definition, as no row would be left to show or
    // clear it. This must read the key from the old list.
    const { [definitions[place]!.key]: _gone, ...rest } = trial;
    onTrialChange(rest);
    // Works on a copy, so the parent's list stays as it was: taking place 1 from a, b, c hands on
    // a, c.
    onChange(definitions.toSpliced(place, 1));
  }

  return (
    <section className="yqt-form-params">
      <header>
        <h3>{t('params')}</h3>
        <Button
          size="small"
          icon={<PlusOutlined />}
          disabled={isFull || !fields.length}
          title={isFull ? t('mostParams', { count: MOST_PARAMETERS }) : undefined}
          onClick={() => onChange(addDefinition(definitions, fields))}
        >
          {t('addParam')}
        </Button>
      </header>
      {definitions.length === 0 && <p>{t('formParamsHint')}</p>}
      {definitions.length > 0 && (
        <div className="yqt-form-params-titles" aria-hidden>
          {TITLES.map((key) => (
            <span key={key}>{t(key)}</span>
          ))}
          {/* Its last two controls have their names beside them. */}
          <span />
          <span />
        </div>
      )}
      <ul>
        {definitions.map((definition, place) => (
          <Definition
            key={definition.key}
            definition={definition}
            fields={fields}
            // A name that is still missing is no mistake yet.
            problem={definition.name && fields.length ? definitionProblem(definitions, place, fields, tell) : ''}
            value={trial[definition.key] ?? ''}
            onChange={(next) => onChange(definitions.with(place, next))}
            onValueChange={(value) => onTrialChange({ ...trial, [definition.key]: value })}
            onRemove={() => remove(place)}
          />
        ))}
      </ul>
    </section>
  );
}

interface DefinitionProps {
  definition: SheetParam;
  fields: readonly BindableField[];
  /**
   * Empty when there is nothing to tell, which includes a definition without a name and the time
   * before there are fields.
   */
  problem: string;
  value: string;
  onChange(definition: SheetParam): void;
  onValueChange(value: string): void;
  onRemove(): void;
}

function Definition(props: DefinitionProps) {
  const { definition, fields, problem, value, onChange, onValueChange, onRemove } = props;
  const { t } = useTranslation('pages/sheetEditor');
  const { name, column_id, operator, value_type, default: usual, required, note } = definition;
  // Undefined when the bound column isn't among the fields. The field select then shows an error,
  // but only if there are fields at all; otherwise every binding would look wrong.
  const field = fields.find((entry) => entry.column_id === column_id);
  // An operator that isn't in this list is marked as an error and left in the definition for the
  // user to replace.
  const operators = getAllowedOperators(field, value_type);
  // For members that can change alone. The bound field and the value type go through bindField and
  // changeValueType instead, which get the whole definition and the fields and return a whole
  // definition.
  const change = (part: Partial<SheetParam>) => onChange({ ...definition, ...part });
  return (
    <li data-wrong={problem ? true : undefined}>
      <Input
        aria-label={t('paramName')}
        placeholder={t('paramName')}
        status={problem ? 'error' : undefined}
        value={name}
        onChange={({ target }) => change({ name: target.value })}
      />
      <Select
        aria-label={t('boundField')}
        placeholder={t('boundField')}
        status={fields.length && !field ? 'error' : undefined}
        showSearch={{ optionFilterProp: 'label' }}
        options={fields.map(({ column_id: id, label }) => ({ value: id, label }))}
        value={column_id}
        onChange={(id) => onChange(bindField(definition, id, fields))}
      />
      <Select
        aria-label={t('valueType')}
        value={value_type}
        options={([1, 2] as const).map((type) => ({ value: type, label: t(`valueTypes.${type}`) }))}
        onChange={(type) => onChange(changeValueType(definition, type, fields))}
      />
      <Select
        aria-label={t('operator')}
        placeholder={t('operator')}
        status={fields.length && !operators.includes(operator ?? '') ? 'error' : undefined}
        options={operators.map((code) => ({ value: code, label: t(`operators.${code}`) }))}
        value={operator}
        onChange={(code) => change({ operator: code })}
      />
      <Input
        aria-label={t('default')}
        placeholder={t('default')}
        disabled={!takesValue(operator)}
        value={usual}
        onChange={({ target }) => change({ default: target.value })}
      />
      <TrialValue {...{ field, definition, value }} onChange={onValueChange} />
      <Input
        aria-label={t('note')}
        placeholder={t('note')}
        value={note}
        onChange={({ target }) => change({ note: target.value })}
      />
      <Checkbox checked={required} onChange={({ target }) => change({ required: target.checked })}>
        {t('required')}
      </Checkbox>
      <Button type="text" icon={<DeleteOutlined />} aria-label={t('removeParam', { name })} onClick={onRemove} />
      {problem && <p role="alert">{problem}</p>}
    </li>
  );
}

interface TrialValueProps {
  field?: BindableField;
  definition: SheetParam;
  /**
   * Text for every kind of control; numbers and dates are converted on the way in or out.
   */
  value: string;
  onChange(value: string): void;
}

function TrialValue({ field, definition: { operator, value_type }, value, onChange }: TrialValueProps) {
  const { t } = useTranslation('pages/sheetEditor');
  const type = getValueInputType(field, value_type);
  // With an operator that takes no value, both branches below are passed over and the plain input
  // is shown, disabled and empty. The trial value itself stays, and is seen again once the
  // operator takes one.
  const isDisabled = !takesValue(operator);
  const common = { 'aria-label': t('trialValue'), disabled: isDisabled, placeholder: t('trialValue') };
  if (type === 'date' && !isDisabled) {
    // A cleared date becomes empty text, not the word null or undefined.
    return <DateControl kind="datePicker" {...common} value={value} onChange={(day) => onChange(String(day ?? ''))} />;
  }
  // Empty text has to become null, since Number would make it 0 and show a number that nobody
  // typed. On the way back null gives empty text, while 0 is kept as "0".
  if (type === 'number' && !isDisabled) {
    return (
      <NumberInput
        {...common}
        value={value === '' ? null : Number(value)}
        onChange={(next) => onChange(`${next ?? ''}`)}
      />
    );
  }
  // Also serves text values. The placeholder comes after the common members so that it can replace
  // theirs for value type 2.
  return (
    <Input
      {...common}
      placeholder={value_type === 2 ? t('biaodancanshudouhaofenge') : common.placeholder}
      value={isDisabled ? '' : value}
      onChange={({ target }) => onChange(target.value)}
    />
  );
}
