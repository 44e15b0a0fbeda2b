/*
 * Picks a control by the source named in `dynamic_choices`: sheets, columns of a sheet, or
 * whatever the server answers. Columns and server choices load through `useChoices`, whose failure
 * shows as a reason with a retry button. All three controls share the `labels` of the form
 * context, keyed by field path, so a chosen value has a readable name before its options arrive.
 * Each choice writes its names there, and the next render reads them.
 */
import { ReloadOutlined } from '@ant-design/icons';
import { Button } from 'antd';
import { useEffect, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { FieldSchema } from '../../../../contracts/flow';
import { FieldType, type Id } from '../../../../contracts/widget';
import { isRecord } from '../../../../kernel/records';
import { FieldSelect } from '../../../../shell/ui/data/FieldSelect';
import { SheetSelect } from '../../../../shell/ui/data/SheetSelect';
import { useFormContext } from '../../form/FieldHost';
import { propsOf } from '../../form/factory';
import type { FieldProps, Option } from '../../form/types';
import { isEmpty } from '../../form/values';
import { ChoiceSelect } from './ChoiceSelect';
import { chosenValues, withChosen } from './options';
import { useChoices } from './useChoices';

/** Choices that the server works out. Data sheets and their fields are chosen as everywhere. */
export function SelectType(props: FieldProps) {
  // The part before the first dot decides: "datasheet.list" gives "datasheet". A field without
  // `dynamic_choices` gives undefined and ends up as a `ServerChoice`.
  const source = props.schema.dynamic_choices?.split('.')[0];
  if (source === 'datasheet') return <SheetChoice {...props} />;
  return source === 'datasheet_columns' ? <ColumnChoice {...props} /> : <ServerChoice {...props} />;
}

/** The names of chosen options, kept with the step: they show until the options are there. */
function useOptionNames(path: FieldProps['path']) {
  const { labels } = useFormContext();
  // The path joined with dots is the key, so ["a", 0, "b"] is stored under "a.0.b".
  const key = path.join('.');
  const known = labels[key];
  return {
    nameOf: (value: unknown) => (isRecord(known) ? (known[String(value)] as string | undefined) : undefined),
    keep: (options: readonly Option[]) => {
      // Replaces all names of this field and changes the shared object in place. That causes no
      // render by itself; the new names show with the next one.
      labels[key] = Object.fromEntries(options.map(({ value, label }) => [String(value), label]));
    },
  };
}

function SheetChoice({ value, onChange, path, disabled }: FieldProps) {
  const { nameOf, keep } = useOptionNames(path);
  return (
    <div className="yqt-flow-select-box">
      <SheetSelect
        value={value as Id}
        name={nameOf(value)}
        disabled={disabled}
        onChange={(id, sheet) => {
          // Names are stored before `onChange`, so the render that it causes already finds them.
          // Clearing the choice stores an empty set and passes on an empty string.
          keep(sheet ? [{ value: String(id), label: sheet.title }] : []);
          onChange(id ?? '');
        }}
      />
    </div>
  );
}

/** Fields of the sheet that another field of the form has chosen. */
function ColumnChoice({ value, onChange, schema, path, disabled }: FieldProps) {
  const { t } = useTranslation('pages/flowForm');
  const { nameOf, keep } = useOptionNames(path);
  // Asks at once, whether or not a column is chosen, and again each time the list opens.
  const { options, isLoading, hasAnswer, reason, reload } = useChoices(schema, true);
  const isMultiple = isMultipleChoice(schema);
  const fields = useMemo(() => {
    const nameOfChosen = (column: unknown) => {
      const name = nameOf(column) ?? String(column);
      // A column is marked as gone only after an answer and while no newer request runs; until
      // then its stored name or its raw value stands.
      return hasAnswer && !isLoading ? t('gone', { name }) : name;
    };
    // `FieldSelect` gets columns rather than options, so each option is reshaped. A chosen column
    // that the answer lacks has no `data_type` and counts as text.
    return withChosen(options, value, nameOfChosen).map((option) => ({
      o_name: String(option.value),
      name: option.label,
      data_type: option.data_type ?? FieldType.text,
    }));
  }, [options, value, hasAnswer, isLoading, t]);
  return (
    <div className="yqt-flow-select-box">
      <FieldSelect
        fields={fields}
        mode={isMultiple ? 'multiple' : undefined}
        value={(isMultiple ? chosenValues(value) : value) as string}
        disabled={disabled}
        onOpenChange={(isOpen) => isOpen && reload()}
        onChange={(next: unknown) => {
          // Filters by `next`, not `value`, because the form still holds the old choice at this
          // moment.
          keep(options.filter((option) => isChosen(option, next)));
          onChange(next ?? '');
        }}
      />
      {reason && <Unread {...{ reason, reload }} />}
    </div>
  );
}

function ServerChoice({ value, onChange, schema, path, disabled }: FieldProps) {
  const { nameOf, keep } = useOptionNames(path);
  // A field without a value asks when somebody opens it, one with a value at once, to show whether it still holds.
  const [isWanted, setWanted] = useState(!isEmpty(value));
  const { options, isLoading, hasAnswer, reason, reload } = useChoices(schema, isWanted);
  useEffect(() => {
    // Before the answer nothing matches, and the names stored earlier must survive that. Storing
    // an empty result would leave just the raw value to show.
    const known = options.filter((option) => isChosen(option, value));
    if (known.length) keep(known);
  }, [options, value]);
  return (
    <>
      <ChoiceSelect
        {...{ value, onChange, options, disabled, nameOf }}
        isMultiple={isMultipleChoice(schema)}
        label={schema.label}
        isLoading={isLoading}
        isKnown={hasAnswer}
        onOpenChange={(isOpen) => {
          if (isOpen && isWanted) reload(); // other fields may have changed meanwhile
          // On the first opening of an empty field `isWanted` is still false in this render, so
          // this line alone starts the request. It stays true afterwards, and later openings go
          // through `reload`.
          if (isOpen) setWanted(true);
        }}
      />
      {reason && <Unread {...{ reason, reload }} />}
    </>
  );
}

/**
 * The reason why the choices could not be read, with a button that asks again.
 */
function Unread({ reason, reload }: { reason: string; reload(): void }) {
  const { t } = useTranslation('pages/flowForm');
  return (
    <div className="yqt-flow-problem">
      {reason}
      <Button type="link" size="small" icon={<ReloadOutlined />} onClick={reload}>
        {t('retry')}
      </Button>
    </div>
  );
}

const isMultipleChoice = (schema: FieldSchema) => schema.type === 'list' || Boolean(propsOf(schema).mode);

/**
 * Works for one value and for a list, and compares as text: the option 1 is chosen by "1" as well
 * as by ["1", "2"].
 */
const isChosen = (option: Option, value: unknown) =>
  chosenValues(value).some((entry) => String(entry) === String(option.value));
