import type { FormInstance as LibraryForm } from 'antd';
import { createStore } from 'zustand';
import type { FormField, FormSchema } from '../../contracts/form';
import type { Json } from '../../contracts/widget';
import { isRecord } from '../../kernel/records';
import type { FormInstance, FormStart } from './formInstance';
import { applyBindOnLoad, applyBindOnSubmit } from './schema/bind';
import { cleanFormValues } from './schema/clean';
import { type FlatSchema, flatSchemaOf } from './schema/flat';
import { removeHiddenValues } from './schema/hidden';
import { type DataPath, fieldAt, flatKeyOf, parsePath, readPath } from './schema/paths';

export interface FormState {
  schema: FormSchema;
  /** All values, as the library's form holds them. */
  values: Json;
  /** What rules, scripts and pages have made of fields, by flat key, or by row path for one row. */
  states: Readonly<Record<string, Json>>;
  isSubmitting: boolean;
  /** The field that the user has to see now: what hides it opens. */
  shown?: DataPath;
}

/** What the page has set, as it is now. */
export interface EngineSettings {
  removeHiddenData: boolean;
  beforeFinish?(values: Json): unknown;
  onFinish?(values: Json): unknown;
  onFinishFailed?(failure: { errorFields: { name: DataPath; errors: string[] }[]; values: Json }): void;
}

/** A field with what has been made of it; its `props` are merged one level deeper. */
export function mergeField(field: FormField, ...changes: (Json | undefined)[]): FormField {
  let merged = field;
  for (const change of changes) {
    if (!change) continue;
    merged = { ...merged, ...change, ...(isRecord(change.props) && { props: { ...merged.props, ...change.props } }) };
  }
  return merged;
}

/** One drawn form: its values, its rules, and the road from the first letter to the submitted record. */
export class FormEngine {
  readonly store;
  settings: EngineSettings = { removeHiddenData: true };
  #isChanged = false;
  #work = new Set<Promise<unknown>>();

  constructor(
    private readonly library: LibraryForm,
    schema: FormSchema,
    start: FormStart | undefined,
  ) {
    const values = this.#load(schema, start);
    this.store = createStore<FormState>(() => ({ schema, values, states: {}, isSubmitting: false }));
  }

  get #state(): FormState {
    return this.store.getState();
  }

  get flat(): FlatSchema {
    return flatSchemaOf(this.#state.schema);
  }

  #load(schema: FormSchema, start: FormStart | undefined): Json {
    return applyBindOnLoad(start?.values ?? {}, flatSchemaOf(schema));
  }

  /** Another record takes the place of this one. */
  #begin(start: FormStart): void {
    const values = this.#load(this.#state.schema, start);
    const cleared = this.library.getFieldsError().filter(({ errors, warnings }) => errors.length || warnings.length);
    this.library.setFields([
      ...cleared.map(({ name }) => ({ name, errors: [], warnings: [], touched: false })),
      { name: [] as never, value: values },
    ]);
    this.#isChanged = false;
    this.store.setState({ values, states: {} });
  }

  setSchema(schema: FormSchema): void {
    if (schema !== this.#state.schema) this.store.setState({ schema });
  }

  /** The user has changed the value at this place; the library's form holds it already. */
  changed(_path: DataPath): void {
    this.#isChanged = true;
    this.store.setState({ values: this.library.getFieldsValue(true) });
  }

  #write(path: DataPath, value: unknown): void {
    this.library.setFields([{ name: [...path], value, errors: [] }]);
    this.store.setState({ values: this.library.getFieldsValue(true) });
  }

  #isHidden = (flatKey: string, rowPath: string): boolean => {
    const { states, schema } = this.#state;
    const field = fieldAt(schema, flatKey);
    return field !== undefined && mergeField(field, states[flatKey], states[rowPath]).hidden === true;
  };

  /** The values as they are stored. */
  submittedValues(): Json {
    const { values } = this.#state;
    const shown = this.settings.removeHiddenData ? removeHiddenValues(values, this.flat, this.#isHidden) : values;
    return cleanFormValues(applyBindOnSubmit(shown, this.flat));
  }

  async #submit(): Promise<Json | undefined> {
    if (this.#state.isSubmitting) return undefined;
    this.store.setState({ isSubmitting: true });
    try {
      while (this.#work.size > 0) await Promise.all(this.#work);
    } catch {
      this.store.setState({ isSubmitting: false });
      return undefined; // who started the work has told the user
    }
    try {
      await this.library.validateFields();
    } catch (failure) {
      const { errorFields = [] } = failure as { errorFields?: { name: (string | number)[]; errors: string[] }[] };
      this.store.setState({ isSubmitting: false, shown: errorFields[0]?.name });
      this.settings.onFinishFailed?.({ errorFields, values: this.#state.values });
      return undefined;
    }
    try {
      let values = this.submittedValues();
      const answer = await this.settings.beforeFinish?.(values);
      if (answer === false) return undefined;
      if (isRecord(answer)) values = answer;
      await this.settings.onFinish?.(values);
      this.#isChanged = false;
      return values;
    } finally {
      this.store.setState({ isSubmitting: false });
    }
  }

  readonly form: FormInstance = {
    getFieldsValue: (all) => (all ? this.#state.values : this.library.getFieldsValue()),
    getFieldValue: (path) => this.form.getValueByPath(path),
    setValues: (values, { isNew = false } = {}) => this.#begin({ values, isNew }),
    resetFields: () => this.#begin({ values: {}, isNew: true }),
    submit: () => this.#submit(),
    getValueByPath: (path) => readPath(this.#state.values, parsePath(path)),
    setValueByPath: (path, value) => this.#write(parsePath(path), value),
    setSchemaByPath: (key, patch) => {
      const field = fieldAt(this.#state.schema, flatKeyOf(key));
      if (!field) return;
      const { states } = this.#state;
      const change = typeof patch === 'function' ? patch(mergeField(field, states[key])) : patch;
      const { value, ...state } = change;
      this.store.setState({ states: { ...states, [key]: mergeField(states[key] ?? {}, state) } });
      if (value !== undefined && !key.includes('[]')) this.#write(parsePath(key), value);
    },
    getFieldError: (path) => this.library.getFieldError([...parsePath(path)]),
    getFormSnapshot: () => ({ schema: this.#state.schema, values: this.#state.values }),
    waitFor: (work) => {
      this.#work.add(work);
      const end = () => this.#work.delete(work);
      work.then(end, end);
    },
    isChanged: () => this.#isChanged,
  };
}
