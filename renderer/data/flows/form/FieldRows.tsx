/*
 * Turns a list of field schemas into rows and binds each to its value in the form's state. A path
 * grows by one key per level and is the address for reading, writing and finding problems. Rows
 * subscribe to the state one by one, so a change redraws those whose own visibility, value or
 * problem differs, not the whole form. All of this has to stand inside a `FormContext`, as
 * `useFormContext` throws without one.
 */
import { Button } from 'antd';
import { memo, useCallback, useId, useMemo, useSyncExternalStore } from 'react';
import type { FieldSchema } from '../../../contracts/flow';
import { Referable } from '../fields/Referable';
import { type FormTexts, useFieldValue, useFormContext } from './FieldHost';
import { getFieldType, isReferable, isShown, propsOf } from './factory';
import { Markup } from './Markup';
import type { FormProblem } from './problems';
import { getFieldComp, hasOwnLabel } from './registry';
import type { ValuePath } from './values';
import './form.css';

interface FieldRowsProps {
  fields: readonly FieldSchema[];
  /** Where the record stands that holds their values. */
  path: ValuePath;
  /** Another such field holds them. */
  isInside?: boolean;
}

/** The fields of one level, one below the other. */
export function FieldRows({ fields, path, isInside = path.length > 0 }: FieldRowsProps) {
  // Columns apply to the outermost level only: with the path `[]` a level counts as outer by
  // default, with `['a', 0]` as inside.
  const { hasColumns } = useFormContext();
  return (
    <div className={`yqt-flow-fields ${hasColumns && !isInside ? 'yqt-flow-columns' : ''}`}>
      {fields.map((field) => (
        <FieldRow key={field.key} {...{ field, path, isInside }} />
      ))}
    </div>
  );
}

interface FieldRowProps {
  field: FieldSchema;
  path: ValuePath;
  isInside: boolean;
}

/**
 * The memo compares `path` by identity, so a caller that builds a new array on each render loses
 * its effect.
 */
const FieldRow = memo(function FieldRow({ field, path: parent, isInside }: FieldRowProps) {
  const { state } = useFormContext();
  // Looks at the record that holds this field, as visibility may depend on its siblings. The
  // result is a boolean, so other changes in that record don't redraw the row.
  const isVisible = useSyncExternalStore(state.subscribe, () => isShown(field, state.get(parent)));
  // Kept stable because `onChange` in `ShownField` is rebuilt whenever the path is a new array.
  const path = useMemo(() => [...parent, field.key], [parent, field.key]);
  if (!isVisible) return null;
  if (getFieldType(field) === 'label') return <LabelRow field={field} />;
  return <ShownField {...{ field, path, isInside }} />;
});

function LabelRow({ field }: { field: FieldSchema }) {
  const { host, hasPanel } = useFormContext();
  const text = <Markup text={field.label ?? ''} />;
  return (
    <div className="yqt-flow-label-row">
      {hasPanel && field.description ? (
        <Button type="link" onClick={() => host.describe(field)}>
          {text}
        </Button>
      ) : (
        text
      )}
    </div>
  );
}

/**
 * Its problem is the first whose path starts with its own: a field at `['a']` also shows one found
 * at `['a', 2, 'b']`.
 */
function ShownField({ field, path, isInside }: Omit<FieldRowProps, 'path'> & { path: (string | number)[] }) {
  const { t, state, host, renewDynamicFields, isDisabled, hasPanel } = useFormContext();
  const id = useId();
  const value = useFieldValue(path);
  // Also one of a part that stands in a closed drawer.
  const problem = useSyncExternalStore(state.subscribe, () =>
    state.problems.find((entry) => path.every((step, index) => entry.path[index] === step)),
  );
  const type = getFieldType(field, isInside);
  // A label has no component, and neither it nor a type without one gets a row here. The return
  // for that stands below, after the last hook, so that the hooks run in the same order each time.
  const Comp = type === 'label' ? undefined : getFieldComp(type);
  const onChange = useCallback(
    (next: unknown) => {
      // Has to come before the renewal, which works from the values in the state and would
      // otherwise miss this one.
      state.set(path, next);
      if (field.alters_dynamic_fields) renewDynamicFields();
    },
    [state, path, field, renewDynamicFields],
  );
  if (!Comp) return null;
  const { label, description, help_text, required, widget } = field;
  const { disableLabel, show, default_continue: isOptional } = propsOf(field);
  const disabled = isDisabled || Boolean(widget?.readonly);
  const control = <Comp value={value as never} schema={field} {...{ onChange, path, disabled }} />;
  // Called in the capture phase, so it also runs when a control inside stops the event.
  const describe = () => description && host.describe(field);
  // An unset `show` counts as shown. Without a visible label the group is named by `aria-label`
  // instead.
  const hasLabel = !disableLabel && show !== false && !hasOwnLabel(type);
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset can't be laid out like other boxes
    <div
      role="group"
      aria-labelledby={hasLabel ? id : undefined}
      aria-label={hasLabel ? undefined : label}
      className="yqt-flow-field"
      data-field={JSON.stringify(path)}
      onFocusCapture={describe}
      onClickCapture={describe}
    >
      {hasLabel && (
        <div className={`yqt-flow-field-label ${required && !isOptional ? 'yqt-flow-required' : ''}`} id={id}>
          {label || field.key}
        </div>
      )}
      {isReferable(field, type) ? (
        <Referable {...{ value, onChange, disabled }} schema={field}>
          {control}
        </Referable>
      ) : (
        control
      )}
      {problem && (
        <div className="yqt-flow-problem" role="alert">
          {problemText(t, { ...problem, labels: problem.labels.slice(path.length - 1) })}
        </div>
      )}
      {help_text && <Markup className="yqt-flow-help" text={help_text} />}
      {description && !hasPanel && <Markup className="yqt-flow-help" text={description} />}
    </div>
  );
}

/**
 * Joins the labels from the outside in. A field passes only those from its own level on, as its
 * row already stands below the others: a path of three steps drops the first two. `NodeForm`
 * passes all of them for its message.
 */
export function problemText(t: FormTexts, { labels, reason }: FormProblem): string {
  return t(`problems.${reason}`, { name: labels.join(' · ') });
}
