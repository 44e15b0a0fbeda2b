import type { FormInstance as LibraryForm } from 'antd';
import isEqual from 'lodash/isEqual';
import { flushSync } from 'react-dom';
import { createStore } from 'zustand';
import type { FormField, FormSchema } from '../../contracts/form';
import type { Json } from '../../contracts/widget';
import { isMissing, isRecord, recordOf, safeEntries } from '../../kernel/records';
import type { GlobalConfig } from './context';
import type { FormInstance, FormStart } from './formInstance';
import { isHidden } from './isHidden';
import {
  cascadeReactions,
  computeInitialReactions,
  computeReactions,
  type MayWrite,
  mostRounds,
  type ReactionResults,
} from './reactions/cascade';
import { placesOf } from './reactions/changes';
import { createFormHandle } from './reactions/formHandle';
import { endHooks, type HookState, newHookState } from './reactions/hooks';
import { buildReactionIndex, type ReactionIndex, sourcesOf } from './reactions/ruleIndex';
import type { ScriptHost } from './reactions/runScript';
import { evaluateTemplate, isTemplate } from './reactions/templates';
import { applyBindOnLoad, applyBindOnSubmit } from './schema/bind';
import { cleanFormValues } from './schema/clean';
import { type FlatSchema, flatSchemaOf } from './schema/flat';
import { removeHiddenValues } from './schema/hidden';
import { optionsOf, stillChosen } from './schema/options';
import {
  type DataPath,
  fieldAt,
  flatKeyOf,
  parsePath,
  readPath,
  rowPathText,
  schemaTreePath,
  writePath,
} from './schema/paths';
import { takeSnapshot } from './snapshot';
import { type FieldError, type FormState, mergeField, stateKey } from './store';
import { fillDefaults, valueTemplateOf } from './values/defaults';
import { hadToStayEmpty } from './values/kind';
import { RemoteOptions } from './values/remoteOptions';
import { runWatchers, type Watcher } from './values/watchers';

/** What the page has set, as it is now. */
export interface EngineSettings {
  globalProps: Json;
  globalConfig: GlobalConfig;
  removeHiddenData: boolean;
  runInitialReactions: boolean;
  watch?: Readonly<Record<string, Watcher>>;
  beforeFinish?(values: Json): unknown;
  onFinish?(values: Json): unknown;
  onFinishFailed?(failure: { errorFields: { name: DataPath; errors: string[] }[]; values: Json }): void;
}

/** Above so many values it is faster to tell all fields once than each one for itself. */
const MANY_WRITES = 30;

/** Who saves again sooner has clicked twice, and not read what the first click has told him. */
const READING_MS = 1000;

/** So often scripts may change which fields there are, until the user does something: each time they run anew. */
const MOST_REBUILDS = 10;

/** One drawn form: its values, its rules, and the road from the first letter to the submitted record. */
export class FormEngine {
  readonly store;
  readonly options = new RemoteOptions();
  settings: EngineSettings;
  readonly #library: LibraryForm;
  /** The values while rules are at work; the library's form and the store get them together. */
  #values: Json;
  #writes = new Map<string, { path: DataPath; value: unknown }>();
  /** What pages have made of fields; rules begin anew with each record, and these stay. */
  #pageStates: Readonly<Record<string, Json>> = {};
  /** What the record began with. */
  #start: FormStart;
  #isChanged = false;
  #isBeginning = false;
  #rebuilds = 0;
  #work = new Set<Promise<unknown>>();
  #hooks = new Map<string, HookState>();
  /** What rules have computed, by row path: it goes when they have no result any more, and what somebody typed stays. */
  #computed = new Map<string, unknown>();
  /** What was typed and could not be read, by row path, and when a save has stopped at it. */
  #unread = new Map<string, { error: FieldError; told?: number }>();
  /** Choices that were taken back, by row path, and what is left of them. */
  #takenBack = new Map<string, { value: unknown; left: unknown }>();
  /** What the templates in `value` gave last, by row path. */
  #written = new Map<string, unknown>();
  #templates: { flat: FlatSchema; found: [string, string][] } | undefined;
  /** Counts what makes the late work of earlier scripts worthless: another record, or for a list its other rows. */
  #clock = 0;
  #began = 0;
  #rowsMoved = new Map<string, number>();
  #record = new AbortController();

  constructor(library: LibraryForm, schema: FormSchema, start: FormStart | undefined, settings: EngineSettings) {
    this.#library = library;
    this.settings = settings;
    this.#start = start ?? { values: {}, isNew: true };
    this.#values = this.#startValues(schema);
    this.store = createStore<FormState>(() => ({
      schema,
      values: this.#values,
      states: {},
      drawing: 0,
      isSubmitting: false,
      asWritten: settings.globalConfig.mustacheDisabled === true,
      isChecking: false,
      errors: [],
    }));
  }

  get #schema(): FormSchema {
    return this.store.getState().schema;
  }

  get #flat(): FlatSchema {
    return flatSchemaOf(this.#schema);
  }

  get #index(): ReactionIndex {
    return buildReactionIndex(this.#flat);
  }

  // Beginning: a record is there, and the rules say how its fields look.

  #startValues(schema: FormSchema): Json {
    const values = applyBindOnLoad(this.#start.values, flatSchemaOf(schema));
    return this.#start.isNew ? fillDefaults(values, schema, [], this.settings) : values;
  }

  /** Once the form is there, with the first values. Returns the function that ends what its scripts have begun. */
  start(): () => void {
    this.#record = new AbortController();
    this.#values = this.#library.getFieldsValue(true);
    this.#runAllRules();
    return () => {
      this.#record.abort();
      this.#endHooks();
    };
  }

  /** Ends what fields have begun, such as an upload, when another record comes or the form goes. */
  get recordSignal(): AbortSignal {
    return this.#record.signal;
  }

  #endHooks(under = ''): void {
    for (const [path, state] of this.#hooks) {
      if (!path.startsWith(under)) continue;
      endHooks(state);
      this.#hooks.delete(path);
    }
  }

  #begin(start: FormStart): void {
    this.#endHooks();
    this.#record.abort();
    this.#record = new AbortController();
    this.#start = start;
    this.#began = ++this.#clock;
    this.#isChanged = false;
    this.#rebuilds = 0;
    this.#values = this.#startValues(this.#schema);
    this.#computed.clear();
    this.#takenBack.clear();
    this.#unread.clear();
    const wrong = this.#library.getFieldsError().filter(({ errors, warnings }) => errors.length || warnings.length);
    this.#library.setFields([
      ...wrong.map(({ name }) => ({ name, errors: [], warnings: [], touched: false })),
      { name: [] as never, value: this.#values },
    ]);
    const { drawing } = this.store.getState();
    this.store.setState({
      values: this.#values,
      states: this.#pageStates,
      drawing: this.#work.size > 0 ? drawing + 1 : drawing,
      shown: undefined,
      errors: [],
    });
    this.#work = new Set();
    this.#runAllRules();
  }

  setSchema(schema: FormSchema): void {
    const before = this.#schema;
    if (schema === before) return;
    this.store.setState({ schema });
    // A page may draw its form before it has read it.
    if (Object.keys(before.properties).length === 0 && !this.#isChanged) this.#begin(this.#start);
    else this.#runAllRules(() => false);
  }

  /**
   * An opened record keeps its values, and what it lacks, but for what somebody had to leave empty. A default without a source
   * fills only what is empty.
   */
  readonly #mayWrite: MayWrite = ({ rule, field }, path, value) => {
    const present = readPath(this.#values, path);
    if (present === '' && hadToStayEmpty(field)) return true;
    if (!this.#start.isNew && isEqual(present, value)) this.#computed.set(rowPathText(path), value);
    return this.#start.isNew && (sourcesOf(rule).length > 0 || isMissing(present));
  };

  #runAllRules(mayWrite = this.#mayWrite): void {
    this.#rememberTemplates();
    // A script may itself begin another record.
    if (!this.settings.runInitialReactions || this.#isBeginning) return;
    this.#isBeginning = true;
    try {
      const host = this.#host(this.#start.isNew);
      this.#cascade(this.#apply(computeInitialReactions(this.#index.all, this.#values, host, mayWrite)));
    } finally {
      this.#isBeginning = false;
    }
  }

  // Changes: watchers first, then the rules, then the fields that look different now.

  #touch(): void {
    this.#isChanged = true;
    this.#rebuilds = 0;
  }

  /** The user has changed the value at this place; the library's form holds it already. */
  changed(path: DataPath): void {
    this.#touch();
    this.#forgetTakenBack(path);
    this.#unread.delete(rowPathText(path));
    const { errors } = this.store.getState();
    if (errors.length > 0) this.store.setState({ errors: errors.filter(({ name }) => !isEqual(name, path)) });
    this.#values = this.#library.getFieldsValue(true);
    runWatchers(changedValues(path, this.#values), this.#values, this.settings.watch);
    this.#cascade([path]);
  }

  /** Gives a group or a row another value as if the user had typed it: rules answer, and late work in it is void. */
  replace(path: DataPath, value: unknown): void {
    this.#rowsMoved.set(`${rowPathText(path)}.`, ++this.#clock);
    this.#library.setFields([{ name: [...path], value }]);
    this.changed(path);
  }

  /** Rows have come, gone or moved: what was known of them by their numbers holds no longer. */
  rowsChanged(list: DataPath, added?: number): void {
    const prefix = `${rowPathText(list)}[`;
    this.#endHooks(prefix);
    this.#forgetTakenBack(list);
    this.#rowsMoved.set(prefix, ++this.#clock);
    const { states, errors } = this.store.getState();
    this.store.setState({
      states: Object.fromEntries(Object.entries(states).filter(([key]) => !key.startsWith(prefix))),
      errors: errors.filter(({ name }) => !rowPathText(name).startsWith(prefix)),
    });
    this.#touch();
    this.#values = this.#library.getFieldsValue(true);
    this.#rememberTemplates();
    runWatchers(changedValues(list, this.#values), this.#values, this.settings.watch);
    const flatKey = `${flatKeyOf(list)}[]`;
    const own = this.#index.all.filter(({ owner }) => owner.startsWith(flatKey) && owner !== flatKey);
    const isOfNewRow = (path: DataPath) => path[list.length] === added;
    const mayWrite: MayWrite = ({ rule, unseen }, path) =>
      (sourcesOf(rule).length > 0 && (unseen.length === 0 || isOfNewRow(path))) ||
      (isOfNewRow(path) && isMissing(readPath(this.#values, path)));
    const changes = this.#apply(computeInitialReactions(own, this.#values, this.#host(), mayWrite));
    this.#cascade([list, ...changes]);
  }

  /** What a new row of a list starts with. */
  newRow(list: DataPath, given: Json = {}): Json {
    const field = fieldAt(this.#schema, `${flatKeyOf(list)}[]`);
    const rows = readPath(this.#values, list);
    const path = [...list, Array.isArray(rows) ? rows.length : 0];
    const values = writePath(this.#values, path, given);
    return field?.items ? (readPath(fillDefaults(values, field.items, path, this.settings), path) as Json) : given;
  }

  #cascade(changes: readonly DataPath[]): void {
    const follow = (paths: DataPath[]) => [...paths, ...this.#followTemplates()];
    cascadeReactions(
      follow([...changes]),
      (open) => computeReactions(this.#index, open, this.#values, this.#host()),
      (results) => {
        const written = this.#apply(results);
        return written.length > 0 ? follow(written) : written;
      },
      mostRounds(this.#index.all),
    );
    this.#publish();
  }

  /** Keeps what rules have made; gives the places whose values are new, or begin to count or end to. */
  #apply(results: ReactionResults): DataPath[] {
    const states: Record<string, Json> = {};
    const changes: DataPath[] = [];
    const known = this.store.getState().states;
    for (const [key, { path, result }] of results) {
      const { value, ...state } = result;
      const isOther = 'value' in result && this.#writeComputed(path, key, value);
      const isFitted = !this.#isBeginning && this.#fitChoice(path, state);
      const countsAnew = 'hidden' in state && Boolean(state.hidden) !== Boolean(known[key]?.hidden);
      if (isOther || isFitted || countsAnew) changes.push(path);
      if (Object.keys(state).length > 0) states[key] = state;
    }
    this.#setStates(states);
    return changes;
  }

  /**
   * Takes back a choice that is none any more, since its user has changed what the choices follow from, and gives it back when
   * it is one again: on the way from 12 to 15 a number is 1.
   */
  #fitChoice(path: DataPath, state: Json): boolean {
    const key = rowPathText(path);
    const present = readPath(this.#values, path);
    const before = this.#takenBack.get(key);
    const value = before && isEqual(before.left, present) ? before.value : present;
    const known = this.store.getState().states[key];
    const namesChoices = (made: Json | undefined) => made && ('enum' in made || recordOf(made.props).options);
    if (isMissing(value) || !namesChoices(known) || !namesChoices(state)) return false;
    const options = optionsOf(mergeField(known!, state));
    if (isEqual(optionsOf(known!), options)) return false;
    const left = stillChosen(value, options, /cascader/i.test(String(this.#flat[flatKeyOf(path)]?.schema.widget)));
    this.#takenBack.set(key, { value, left });
    return this.#write(path, left);
  }

  /** Somebody has chosen anew there, or a colleague's group or rows have come. */
  #forgetTakenBack(place: DataPath): void {
    for (const key of this.#takenBack.keys()) if (isIn(place, { name: parsePath(key) })) this.#takenBack.delete(key);
  }

  #writeComputed(path: DataPath, key: string, value: unknown): boolean {
    if (value !== undefined) {
      this.#computed.set(key, value);
      return this.#write(path, value);
    }
    const isOwn = this.#computed.has(key) && isEqual(readPath(this.#values, path), this.#computed.get(key));
    this.#computed.delete(key);
    return isOwn && this.#write(path, undefined);
  }

  /** The values from which others are computed. What a rule has hidden isn't stored, so it doesn't count in a total. */
  #countedValues(): Json {
    const { states } = this.store.getState();
    const isOut = (state: Json | undefined) => state?.hidden === true && state.keepsValue !== true;
    if (!this.settings.removeHiddenData || !Object.values(states).some(isOut)) return this.#values;
    return removeHiddenValues(this.#values, this.#flat, (flatKey, path) =>
      [rowPathText(path), stateKey(flatKey)].some((key) => isOut(states[key])),
    );
  }

  #setStates(changes: Record<string, Json>): void {
    const { states } = this.store.getState();
    const changed = Object.entries(changes).flatMap(([key, change]) => {
      const merged = mergeField(states[key] ?? {}, change);
      return isEqual(merged, states[key]) ? [] : [[key, merged] as const];
    });
    if (changed.length > 0) this.store.setState({ states: { ...states, ...Object.fromEntries(changed) } });
  }

  #write(path: DataPath, value: unknown): boolean {
    if (isEqual(readPath(this.#values, path), value)) return false;
    this.#values = writePath(this.#values, path, value);
    this.#writes.set(rowPathText(path), { path, value });
    return true;
  }

  #publish(): void {
    const writes = [...this.#writes.values()];
    this.#writes.clear();
    if (writes.length > MANY_WRITES) this.#library.setFields([{ name: [] as never, value: this.#values }]);
    else if (writes.length > 0) {
      this.#library.setFields(writes.map(({ path, value }) => ({ name: [...path], value, errors: [] })));
    }
    this.#values = this.#library.getFieldsValue(true);
    this.store.setState({ values: this.#values });
  }

  // Templates in `value`: written when their result changes, not when their field appears.

  /** By flat key, found once for each schema. */
  #valueTemplates(): [string, string][] {
    const flat = this.#flat;
    if (this.#templates?.flat !== flat) {
      const found = Object.entries(flat).flatMap(([owner, { schema }]): [string, string][] => {
        const template = valueTemplateOf(schema, this.settings);
        return template ? [[owner, template]] : [];
      });
      this.#templates = { flat, found };
    }
    return this.#templates.found;
  }

  *#templateResults(): Iterable<[DataPath, string, unknown]> {
    for (const [owner, template] of this.#valueTemplates()) {
      for (const path of placesOf(owner, this.#values)) {
        yield [path, rowPathText(path), evaluateTemplate(template, this.#values, path)];
      }
    }
  }

  #rememberTemplates(): void {
    this.#written = new Map([...this.#templateResults()].map(([, key, result]) => [key, result]));
  }

  #followTemplates(): DataPath[] {
    const changes: DataPath[] = [];
    for (const [path, key, result] of this.#templateResults()) {
      const before = this.#written.get(key);
      if (isEqual(before, result)) continue;
      this.#written.set(key, result);
      const isOwn = !isMissing(before) && isEqual(readPath(this.#values, path), before);
      if ((!isMissing(result) || isOwn) && this.#write(path, result ?? undefined)) changes.push(path);
    }
    return changes;
  }

  // Scripts

  #isLate(key: string, since: number): boolean {
    return this.#began > since || [...this.#rowsMoved].some(([prefix, time]) => time > since && key.startsWith(prefix));
  }

  /** For work that ends later: gives the question whether this place is still the one that it is now. */
  followPlace(path: string): () => boolean {
    const since = this.#clock;
    return () => !this.#isLate(rowPathText(parsePath(path)), since);
  }

  #host(mayWrite = true): ScriptHost {
    const since = this.#clock;
    const isOpening = this.#isBeginning;
    return {
      counted: this.#countedValues(),
      isNew: this.#start.isNew,
      formHandle: this.#formHandle,
      hooksOf: (path) => {
        const state = this.#hooks.get(path) ?? newHookState();
        this.#hooks.set(path, state);
        return state;
      },
      applyLate: (path, { value, ...state }) => {
        const key = rowPathText(path);
        if (this.#isLate(key, since)) return;
        const isFitted = !isOpening && this.#fitChoice(path, state);
        this.#setStates({ [key]: state });
        const isWritten = value !== undefined && mayWrite && this.#write(path, value);
        if (isWritten || isFitted) this.#publish();
      },
    };
  }

  // Submitting

  /** Without the values of hidden fields, but for those that are hidden from this reader, or for what he doesn't see. */
  shownValues(): Json {
    const state = this.store.getState();
    const isPartial = !this.#start.isNew && Object.values(this.#flat).some(({ schema }) => schema.keepsValue === true);
    return removeHiddenValues(this.#values, this.#flat, (flatKey, path) => {
      const { schema } = this.#flat[flatKey]!;
      const made = state.states[rowPathText(path)];
      if (schema.keepsValue === true || made?.keepsValue === true) return false;
      if (isPartial && isTemplate(schema.hidden)) return false; // it may read anything
      return isHidden(state, schema, flatKey, path);
    });
  }

  /** The values as they are stored: a bound one has moved, so hidden ones go before that, and empty ones after it. */
  submittedValues(): Json {
    const shown = this.settings.removeHiddenData ? this.shownValues() : this.#values;
    return cleanFormValues(applyBindOnSubmit(shown, this.#flat));
  }

  async #submit(): Promise<Json | undefined> {
    if (this.store.getState().isSubmitting) return undefined;
    this.store.setState({ isSubmitting: true });
    try {
      if (!(await this.isWorkDone()) || !(await this.#isValid())) return undefined;
      const values = this.submittedValues();
      const answer = await this.settings.beforeFinish?.(values);
      if (answer === false) return undefined;
      const result = isRecord(answer) ? answer : values;
      await this.settings.onFinish?.(result);
      this.#isChanged = false;
      return result;
    } finally {
      this.store.setState({ isSubmitting: false });
    }
  }

  /** Who started the work has told the user when it fails. */
  async isWorkDone(): Promise<boolean> {
    try {
      while (this.#work.size > 0) await Promise.all(this.#work);
      return true;
    } catch {
      return false;
    }
  }

  async #isValid(): Promise<boolean> {
    flushSync(() => this.store.setState({ isChecking: true }));
    try {
      const wrong = await this.#library.validateFields().then(
        () => undefined,
        ({ errorFields = [] }: { errorFields?: FieldError[] }) => errorFields,
      );
      const errorFields = [...(wrong ?? []), ...this.#tellUnread()];
      this.store.setState({ errors: errorFields });
      if (!wrong && errorFields.length === 0) return true;
      this.show(errorFields[0]?.name);
      this.settings.onFinishFailed?.({ errorFields, values: this.#values });
      return false;
    } finally {
      this.store.setState({ isChecking: false });
    }
  }

  /** Says at a field that what somebody has typed there can't be read; without a message it is forgotten. */
  refuse(path: DataPath, message?: string): void {
    this.#unread.delete(rowPathText(path));
    if (message === undefined) return;
    const error = { name: [...path], errors: [message] };
    this.#unread.set(rowPathText(path), { error });
    this.#library.setFields([error]);
  }

  /** A save stops at these once, since it would store them as if nobody had typed there. Who saves again means it so. */
  #tellUnread(row: DataPath = []): FieldError[] {
    const now = Date.now();
    const errors: FieldError[] = [];
    for (const [key, one] of this.#unread) {
      if (!isIn(row, one.error)) continue;
      one.told ??= now;
      if (now - one.told < READING_MS) errors.push(one.error);
      else this.#unread.delete(key);
    }
    this.#library.setFields(errors);
    return errors;
  }

  /** Checks the fields of one row, which are drawn. */
  async isRowValid(row: DataPath): Promise<boolean> {
    try {
      await this.#library.validateFields([[...row]], { recursive: true });
      const { errors } = this.store.getState();
      this.store.setState({ errors: errors.filter((error) => !isIn(row, error)) });
      return this.#tellUnread(row).length === 0;
    } catch {
      return false;
    }
  }

  /** A field that was wrong when nobody saw it says so once it is drawn. */
  tellError(path: DataPath): void {
    const error = this.store.getState().errors.find(({ name }) => isEqual(name, path));
    if (error) this.#library.setFields([error]);
  }

  /** Brings a field into view, with all panels and tabs around it. */
  show(path: DataPath | undefined): void {
    if (!path) return;
    this.store.setState({ shown: [...path] });
    requestAnimationFrame(() =>
      this.#library.scrollToField([...path], { behavior: 'smooth', block: 'center', focus: true }),
    );
  }

  /** Other fields in a group or a list are another form, with other rules. */
  #changeFields(flatKey: string, fields: Json): void {
    const path = schemaTreePath(flatKey);
    const schema = this.#schema;
    this.setSchema(writePath(schema, path, { ...(readPath(schema, path) as FormField), ...fields }));
  }

  /** Takes a field away, until a rule or a page brings it back. */
  hide(path: DataPath): void {
    this.#setStates({ [rowPathText(path)]: { hidden: true } });
  }

  #setSchemaByPath(
    key: string,
    patch: Json | ((field: FormField) => Json),
    isScript = false,
  ): { key: string; state: Json } | undefined {
    const flatKey = flatKeyOf(key);
    const field = fieldAt(this.#schema, flatKey) ?? fieldAt(this.#schema, key);
    if (!field) return undefined;
    const own = stateKey(key);
    const change = typeof patch === 'function' ? patch(mergeField(field, this.store.getState().states[own])) : patch;
    const { value, properties, items, ...state } = Object.fromEntries(safeEntries(change));
    this.#setStates({ [own]: state });
    if ((properties || items) && !(isScript && ++this.#rebuilds > MOST_REBUILDS))
      this.#changeFields(flatKey, { ...(properties ? { properties } : {}), ...(items ? { items } : {}) });
    if (value !== undefined) {
      for (const path of placesOf(own, this.#values)) this.#write(path, value);
      this.#publish();
    }
    return { key: own, state };
  }

  readonly form: FormInstance = {
    getFieldsValue: (all) => (all ? this.#values : this.#library.getFieldsValue()),
    getFieldValue: (path) => this.form.getValueByPath(path),
    setValues: (values, { isNew = false } = {}) => this.#begin({ values, isNew }),
    resetFields: () => this.#begin({ values: {}, isNew: true }),
    submit: () => this.#submit(),
    getValueByPath: (path) => readPath(this.#values, parsePath(path)),
    setValueByPath: (path, value) => {
      if (this.#write(parsePath(path), value)) this.#publish();
    },
    enterValue: (path, value) => this.replace(parsePath(path), value),
    setSchemaByPath: (key, patch) => {
      const change = this.#setSchemaByPath(key, patch);
      if (!change) return;
      const merged = mergeField(this.#pageStates[change.key] ?? {}, change.state);
      this.#pageStates = { ...this.#pageStates, [change.key]: merged };
    },
    getFieldError: (path) => this.#library.getFieldError([...parsePath(path)]),
    showErrors: (errors) => {
      this.store.setState({ errors });
      this.#library.setFields([...errors]);
      this.show(errors[0]?.name);
    },
    getFormSnapshot: () => takeSnapshot(this.store.getState(), this.options, this.settings.globalProps),
    waitFor: (work) => {
      const open = this.#work;
      open.add(work);
      const end = () => open.delete(work);
      work.then(end, end);
    },
    isChanged: () => this.#isChanged,
  };

  readonly #formHandle = createFormHandle(this.form, {
    // A script sets some values and keeps the others.
    setValues: (values: Json) => {
      for (const [key, value] of safeEntries(applyBindOnLoad(values, this.#flat))) this.#write([key], value);
      this.#publish();
    },
    setSchemaByPath: (key: string, patch: Json | ((field: FormField) => Json)) =>
      void this.#setSchemaByPath(key, patch, true),
  });
}

const isIn = (row: DataPath, { name }: { name: DataPath }): boolean => row.every((step, place) => step === name[place]);

/** A record that holds nothing but the changed value, at its place. */
function changedValues(path: DataPath, values: Json): Json {
  const change: Json = {};
  let holder: Record<string | number, unknown> = change;
  for (const [place, step] of path.entries()) {
    const isLast = place === path.length - 1;
    const next = typeof path[place + 1] === 'number' ? [] : {};
    holder[step] = isLast ? readPath(values, path) : next;
    holder = next as Record<string | number, unknown>;
  }
  return change;
}
