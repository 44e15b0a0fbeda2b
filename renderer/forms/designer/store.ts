/**
 * What a designer holds: the form, what is selected, and the steps that can be taken back. Components read what they need:
 *
 *   const schema = useBuilderStore((state) => state.schema);
 *   const { addElement } = useBuilderActions();
 */
import { createContext, useContext } from 'react';
import { createStore, type StoreApi, useStore } from 'zustand';
import type { FormField, FormSchema } from '../../contracts/form';
import type { Id } from '../../contracts/widget';
import type { PlainRecord } from '../../kernel/records';
import type { FormLocale, PaletteEntry } from '../render/registry';
import {
  copyField,
  insertCopy,
  insertField,
  moveField,
  type Placed,
  patchField,
  patchForm,
  removeField,
} from './edits';
import { type FieldPath, getFieldAtPath, isContainer, isSamePath, isWithin, ruleSourceOf } from './lookups';

const MOST_STEPS = 20;

/** In pixels. */
export const minTableColumnWidth = 80;

interface History {
  past: readonly FormSchema[];
  future: readonly FormSchema[];
}

/** What the palette offers, as it is dragged or clicked. */
export interface PaletteItemRecord extends PaletteEntry {
  widget: string;
}

export interface BuilderActions {
  setSelectedPath(path: FieldPath | null): void;
  togglePreview(isPreview: boolean): void;
  clearJustAdded(): void;
  undo(): void;
  redo(): void;
  addElement(item: PaletteItemRecord, container: FieldPath, index: number): void;
  /** Puts the field where it is the child at `index` afterwards. */
  moveElement(path: FieldPath, container: FieldPath, index: number): void;
  copyElement(path: FieldPath): void;
  removeElement(path: FieldPath): void;
  /** Keeps the field for `paste`. */
  keepForPaste(path: FieldPath): void;
  paste(container: FieldPath, index: number): void;
  /**
   * What the user types goes in as one step until `endTyping`, or until something else changes. A patched entry without
   * a value is removed.
   */
  updateElementProps(path: FieldPath, patch: PlainRecord, options?: { isTyping?: boolean }): void;
  updateGlobalSettings(patch: PlainRecord, options?: { isTyping?: boolean }): void;
  endTyping(): void;
  /** Puts another form in place of this one, as one step. */
  replaceSchema(schema: FormSchema): void;
  /** Puts what somebody else has saved into the form and into all steps, so that no step back undoes it. */
  takeIn(join: (schema: FormSchema) => FormSchema): void;
  /** Selects a field and opens one of its settings. */
  askFor(path: FieldPath, settingName: string): void;
  clearAskedSetting(): void;
}

export interface DesignerState extends BuilderActions {
  schema: FormSchema;
  /** Null: the form itself. */
  selectedPath: FieldPath | null;
  /** Until its highlight has ended. */
  justAddedPath: FieldPath | null;
  isPreview: boolean;
  /** The keys of the designer belong to the dragged field then. */
  isDragging: boolean;
  locale: FormLocale;
  formId?: Id;
  history: History;
  clipboard: { field: FormField; source: string } | null;
  askedSetting: string | null;
}

export type DesignerStart = Pick<DesignerState, 'schema'> & Partial<Pick<DesignerState, 'locale' | 'formId'>>;

/** Records a form as a step to go back to. Whatever had been taken back before is gone then. */
export const pushHistory = (schema: FormSchema, { past }: History): History => ({
  past: [...past, schema].slice(-MOST_STEPS),
  future: [],
});

export function createDesignerStore(start: DesignerStart): StoreApi<DesignerState> {
  /** The setting that the user is typing into. */
  let typedInto: string | undefined;

  return createStore<DesignerState>((set, get) => {
    const change = (schema: FormSchema, also: Partial<DesignerState> = {}, typing?: string) => {
      const isSameStep = typing !== undefined && typing === typedInto;
      typedInto = typing;
      set((state) => {
        if (schema === state.schema) return also;
        return { schema, history: isSameStep ? state.history : pushHistory(state.schema, state.history), ...also };
      });
    };
    const select = ({ schema, path }: Placed, isNew = false) =>
      change(schema, { selectedPath: path, ...(isNew && { justAddedPath: path }) });
    const step = (back: boolean) => {
      const { schema, history } = get();
      const next = back ? history.past.at(-1) : history.future[0];
      if (!next) return;
      typedInto = undefined;
      set({
        schema: next,
        selectedPath: null,
        history: back
          ? { past: history.past.slice(0, -1), future: [schema, ...history.future] }
          : { past: [...history.past, schema], future: history.future.slice(1) },
      });
    };

    return {
      schema: start.schema,
      selectedPath: null,
      justAddedPath: null,
      isPreview: false,
      isDragging: false,
      locale: start.locale ?? 'zh-CN',
      formId: start.formId,
      history: { past: [], future: [] },
      clipboard: null,
      askedSetting: null,

      setSelectedPath(path) {
        if (isSamePath(path, get().selectedPath)) return;
        typedInto = undefined;
        set({ selectedPath: path?.length ? path : null, askedSetting: null });
      },
      togglePreview: (isPreview) => set({ isPreview }),
      clearJustAdded: () => set({ justAddedPath: null }),
      undo: () => step(true),
      redo: () => step(false),

      addElement({ type, title, widget, defaultSchema }, container, index) {
        const { schema } = get();
        const field = { type, title, widget, ...defaultSchema } as FormField;
        const isColumn = getFieldAtPath(schema, container)?.widget === 'tableList' && !isContainer(field);
        if (isColumn && !(Number(field.width) > 0)) field.width = minTableColumnWidth;
        select(insertField(schema, container, index, field), true);
      },
      moveElement(path, container, index) {
        const { schema, selectedPath } = get();
        const moved = moveField(schema, path, container, index);
        const follows = selectedPath && isWithin(selectedPath, path);
        change(moved.schema, follows ? { selectedPath: [...moved.path, ...selectedPath.slice(path.length)] } : {});
      },
      copyElement: (path) => select(copyField(get().schema, path), true),
      removeElement(path) {
        const { schema, selectedPath } = get();
        change(removeField(schema, path), selectedPath && isWithin(selectedPath, path) ? { selectedPath: null } : {});
      },
      keepForPaste(path) {
        const { schema } = get();
        const field = getFieldAtPath(schema, path);
        if (field) set({ clipboard: { field, source: ruleSourceOf(schema, path) } });
      },
      paste(container, index) {
        const { schema, clipboard } = get();
        if (clipboard) select(insertCopy(schema, container, index, clipboard.field, clipboard.source), true);
      },
      updateElementProps: (path, patch, { isTyping } = {}) =>
        change(patchField(get().schema, path, patch), {}, isTyping ? keyOf(path, patch) : undefined),
      updateGlobalSettings: (patch, { isTyping } = {}) =>
        change(patchForm(get().schema, patch), {}, isTyping ? keyOf([], patch) : undefined),
      endTyping() {
        typedInto = undefined;
      },
      replaceSchema: (schema) => change(schema, { selectedPath: null }),
      takeIn: (join) =>
        set(({ schema, history, selectedPath }) => {
          const joined = join(schema);
          return {
            schema: joined,
            history: { past: history.past.map(join), future: history.future.map(join) },
            selectedPath: getFieldAtPath(joined, selectedPath) ? selectedPath : null,
          };
        }),
      askFor: (path, settingName) => set({ selectedPath: path, askedSetting: settingName }),
      clearAskedSetting: () => set({ askedSetting: null }),
    };
  });
}

const keyOf = (path: FieldPath, patch: PlainRecord) => JSON.stringify([path, Object.keys(patch)]);

export const BuilderContext = createContext<StoreApi<DesignerState> | null>(null);

export function useBuilderContext(): StoreApi<DesignerState> {
  const store = useContext(BuilderContext);
  if (!store) throw new Error('Missing BuilderContext.Provider in the tree');
  return store;
}

export const useBuilderStore = <Value>(select: (state: DesignerState) => Value): Value =>
  useStore(useBuilderContext(), select);

/** They never change, so reading them draws nothing again. */
export const useBuilderActions = (): BuilderActions => useBuilderContext().getState();
