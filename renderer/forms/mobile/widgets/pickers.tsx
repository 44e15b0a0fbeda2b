/*
 * Lets a phone user choose from option lists or option trees in the columns of a bottom picker.
 * MobilePicker has fixed columns, whereas TreePicker builds each next column from what is chosen
 * in the one before. The cascade and tree pickers share TreePicker and differ in what they store:
 * the full path, or its last value, whose path is searched again on each render. Values that are
 * no longer offered stay visible as plain text.
 */
import { Fragment, type ReactNode, useMemo, useState } from 'react';
import { isMissing } from '../../../kernel/records';
import type { WidgetProps } from '../../render/registry';
import type { FieldOption } from '../../render/schema/options';
import { BottomPicker, type PickerOption } from '../BottomPicker';
import { usePhoneText } from '../usePhoneText';
import { PickerTrigger } from './PickerTrigger';

const toPickerOptions = (options: readonly FieldOption[] = []): PickerOption[] =>
  options.map(({ label, value, disabled }) => ({ label: (label ?? String(value)) as ReactNode, value, disabled }));

const joined = (labels: readonly ReactNode[]) =>
  labels.map((label, place) => (
    <Fragment key={place}>
      {place > 0 && '-'}
      {label}
    </Fragment>
  ));

interface MobilePickerProps extends WidgetProps {
  /** Several lists of options, for a value of several parts. */
  columns?: FieldOption[][];
}

/** One of the options; with several columns one of each. */
export function MobilePicker({
  value,
  onChange,
  options,
  columns,
  placeholder,
  disabled,
  readOnly,
  ...own
}: MobilePickerProps) {
  const { t } = usePhoneText();
  const [isOpen, setOpen] = useState(false);
  // Without columns the options become a single column, so the code below handles one shape.
  const lists = useMemo(
    () => (columns?.length ? columns : [options ?? []]).map((list) => toPickerOptions(list)),
    [columns, options],
  );
  // A single value is treated as a list of one, and a missing one as an empty list.
  const chosen = isMissing(value) ? [] : Array.isArray(value) ? value : [value];
  // Each value is looked up in the column at its own place and compared strictly: a stored '1'
  // doesn't match an option 1 and shows as itself.
  const items = chosen.map((one, place) => lists[place]?.find((option) => option.value === one));
  const isChosen = chosen.some((one) => !isMissing(one));
  return (
    <>
      <PickerTrigger
        id={own.id}
        // A stored value that is no longer offered shows as itself.
        text={isChosen && joined(items.map((item, place) => item?.label ?? String(chosen[place] ?? t('notChosen'))))}
        placeholder={placeholder ?? t('choose')}
        disabled={disabled || readOnly}
        onOpen={() => setOpen(true)}
        onClear={() => onChange?.(undefined)}
      />
      <BottomPicker
        open={isOpen}
        title={own.schema.title}
        columns={() => lists}
        value={chosen}
        onClose={() => setOpen(false)}
        onConfirm={(next) => onChange?.(lists.length > 1 ? next : next[0])}
      />
    </>
  );
}

/** The options along a path of the tree, from its root. */
function followPath(options: readonly FieldOption[], path: readonly unknown[]): FieldOption[] {
  // Stops at the first value that isn't found. For the path a, x, where a has no x below it, the
  // result holds the option a alone and is shorter than the path; callers have to expect that.
  const [first, ...rest] = path;
  const found = path.length ? options.find(({ value }) => value === first) : undefined;
  return found ? [found, ...followPath(found.children ?? [], rest)] : [];
}

/** The path to a value, wherever in the tree it is. */
function findPath(options: readonly FieldOption[], value: unknown): unknown[] | undefined {
  // Searches depth first and returns the first match, so of two equal values in different branches
  // the earlier one wins. If c lies below b and b below a, looking for c gives a, b, c.
  for (const option of options) {
    if (option.value === value) return [value];
    const below = findPath(option.children ?? [], value);
    if (below) return [option.value, ...below];
  }
  return undefined;
}

interface TreePickerProps extends WidgetProps {
  path: readonly unknown[];
  /** Whether a value may be chosen that has others below it. */
  stopsAnywhere?: boolean;
  /**
   * Gets the path without empty places and without the "this level" entry.
   */
  onPick(path: unknown[]): void;
}

/**
 * A symbol can't equal a stored value, so this entry is never mistaken for a real option.
 */
const HERE = Symbol('this level');

function TreePicker({
  path,
  stopsAnywhere,
  onPick,
  onChange,
  options = [],
  placeholder,
  disabled,
  readOnly,
  ...own
}: TreePickerProps) {
  const { t } = usePhoneText();
  const [isOpen, setOpen] = useState(false);
  // Builds the columns for a choice still in progress: the root list, then one list of children
  // for each option found along the path, ending at an option without children.
  const columns = useMemo(
    () => (chosen: readonly unknown[]) => {
      const lists = [toPickerOptions(options)];
      for (const { children } of followPath(options, chosen)) {
        if (!children?.length) break;
        // Lets the user stop at a parent. Choosing a and then this entry gives the path a, HERE;
        // followPath ends after a, and onConfirm drops the symbol, which leaves a as the last
        // value.
        const stop: PickerOption[] = stopsAnywhere ? [{ label: t('thisLevel'), value: HERE }] : [];
        lists.push([...stop, ...toPickerOptions(children)]);
      }
      return lists;
    },
    [options, stopsAnywhere, t],
  );
  const items = followPath(options, path);
  return (
    <>
      <PickerTrigger
        id={own.id}
        text={path.length > 0 && joined(path.map((one, place) => (items[place]?.label as ReactNode) ?? String(one)))}
        placeholder={placeholder ?? t('choose')}
        disabled={disabled || readOnly}
        onOpen={() => setOpen(true)}
        onClear={() => onChange?.(undefined)}
      />
      <BottomPicker
        open={isOpen}
        title={own.schema.title}
        columns={columns}
        value={path}
        onClose={() => setOpen(false)}
        onConfirm={(next) => onPick(next.filter((one) => one !== HERE && one !== undefined))}
      />
    </>
  );
}

/** A path through a tree of options, kept as the list of its values. */
export function MobileCascadePicker(props: WidgetProps<unknown[]>) {
  const path = Array.isArray(props.value) ? props.value : [];
  return <TreePicker {...(props as WidgetProps)} path={path} onPick={(next) => props.onChange?.(next)} />;
}

/** One value out of a tree: the desktop keeps it without the way that leads there. */
export function MobileTreePicker(props: WidgetProps) {
  const { value, options = [], onChange } = props;
  // A value that isn't in the tree becomes a path of its own, so that the trigger can still show
  // it.
  const path = isMissing(value) ? [] : (findPath(options, value) ?? [value]);
  return <TreePicker {...props} stopsAnywhere path={path} onPick={(next) => onChange?.(next.at(-1))} />;
}
