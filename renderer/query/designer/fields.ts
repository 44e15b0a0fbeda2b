import type { QueryParam } from '../../contracts/query';
import { LmRadioGroup } from '../../widgets/choice/LmRadioGroup';
import { LmInput } from '../../widgets/input/LmInput';
import { LmSelect } from '../../widgets/select/LmSelect';
import { createDate } from '../controls/dates';
import type { FormItem } from '../form/QueryForm';
import { patternOf, STYLE_TYPE } from '../records';
import { type TextKey, t } from '../texts';

/** The parameter that the dialog edits. Each change shows in all fields. */
export interface Draft {
  readonly param: QueryParam;
  change(values: Partial<QueryParam>): void;
  /** Ends a widget with the dialog. */
  own<Widget extends { destroy(): void }>(widget: Widget): Widget;
}

/** Builds a field in its place, and returns what brings it up to date. */
export type Field = (place: HTMLElement, draft: Draft) => () => void;

export interface Entry {
  name: string;
  value: unknown;
}

/** A member of the record. */
type Key = string;

const isSame = (one: unknown, other: unknown) => String(one ?? '') === String(other ?? '');

export const textField =
  (key: Key, placeholder: TextKey = 'qingshuru'): Field =>
  (place, draft) => {
    const onInput = (value: string) => draft.change({ [key]: value });
    const input = draft.own(new LmInput(place, { placeholder: t(placeholder), allowClear: true, onInput }));
    input.nativeElement.autocomplete = 'off';
    return () => {
      const text = String(draft.param[key] ?? '');
      if (input.getValue() !== text) input.setValue(text);
    };
  };

interface SelectSettings {
  allowClear?: boolean;
  /** What else a choice means; the value alone when absent. */
  change?(entry: Entry | undefined, draft: Draft): Partial<QueryParam>;
  isDisabled?(param: QueryParam): boolean;
  /** The values are names, which stay in sight when they are no longer offered. */
  hasNames?: boolean;
  /** The value that the list has for the record; the member itself when absent. */
  read?(param: QueryParam): unknown;
}

export const selectField =
  (key: Key, entries: (param: QueryParam) => readonly Entry[], settings: SelectSettings = {}): Field =>
  (place, draft) => {
    const { allowClear, change, isDisabled, hasNames, read = (param) => param[key] } = settings;
    let offered: readonly Entry[] = [];
    const onChange = (value: unknown) => {
      const entry = offered.find((one) => one.value === value);
      draft.change(change?.(entry, draft) ?? { [key]: entry?.value ?? '' });
    };
    const look = { placeholder: t('qingxuanze'), showSearch: true, hideSearchWhenClosed: true, allowClear };
    const select = draft.own(new LmSelect<unknown>(place, { ...look, onChange }));
    return () => {
      const { param } = draft;
      offered = entries(param);
      select.setOptions(offered.map(({ name: label, value }) => ({ label, value })));
      const value = read(param);
      const known = offered.find((entry) => isSame(entry.value, value));
      select.setValue(known ? known.value : (hasNames && value) || undefined);
      select.setDisabled(isDisabled?.(param) ?? false);
    };
  };

export const radioField =
  (key: Key, entries: () => readonly Entry[], more: (draft: Draft) => Partial<QueryParam> = () => ({})): Field =>
  (place, draft) => {
    const offered = entries();
    const group = new LmRadioGroup<unknown>(place, {
      options: offered.map(({ name: label, value }) => ({ label, value })),
      onChange: (value) => draft.change({ [key]: value, ...more(draft) }),
    });
    return () => group.setValue(offered.find(({ value }) => isSame(value, draft.param[key]))?.value ?? null);
  };

export const yesOrNo = (): Entry[] => [
  { name: t('shi'), value: 1 },
  { name: t('fou'), value: 0 },
];

/** A date in the pattern of the parameter. */
export const dateField =
  (key: Key): Field =>
  (place, draft) => {
    let pattern = '';
    let control: ReturnType<typeof createDate> | undefined;
    draft.own({ destroy: () => control?.destroy() });
    return () => {
      const { param } = draft;
      const item: FormItem = {
        // The bounds are for readers.
        param: { ...param, dateRangeType: 1 },
        kind: STYLE_TYPE.DATE_PICKER,
        value: param[key] ?? '',
        options: [],
        source: 'reader',
        loading: false,
      };
      if (pattern !== patternOf(param)) {
        pattern = patternOf(param);
        control?.destroy();
        const choose = (value: unknown) => draft.change({ [key]: value });
        control = createDate(place, item, { choose, open: () => {}, isPhone: false });
      }
      control?.show(item);
    };
  };
