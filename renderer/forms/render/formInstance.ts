import { useState } from 'react';
import type { FormField, FormSchema } from '../../contracts/form';
import type { Json } from '../../contracts/widget';
import { type DataPath, parsePath, readPath } from './schema/paths';
import type { FieldError } from './store';

type Path = string | DataPath;

/** What a page does with a form. It holds values before the form is drawn, too, and none after it has gone. */
export interface FormInstance {
  /** With true also those of fields that aren't drawn. */
  getFieldsValue(all?: boolean): Json;
  getFieldValue(path: Path): unknown;
  /**
   * Opens a stored record: its values take the place of all others, and nothing is added. With `isNew` they begin a new
   * record, whose other fields get their defaults.
   */
  setValues(values: Json, options?: { isNew?: boolean }): void;
  /** Begins a new, empty record. */
  resetFields(): void;
  /**
   * Waits for running uploads, validates, and hands the values to `onFinish`. Gives them as they are stored, or nothing
   * when a mistake, a failed upload or `beforeFinish` has stopped it; the user sees which.
   */
  submit(): Promise<Json | undefined>;
  getValueByPath(path: Path): unknown;
  setValueByPath(path: Path, value: unknown): void;
  /** As if the user had typed it: what is computed from it follows. */
  enterValue(path: Path, value: unknown): void;
  /** Changes how a field is drawn, by its flat key, or by its row path in one row only. A `value` becomes its value. */
  setSchemaByPath(key: string, patch: Json | ((field: FormField) => Json)): void;
  getFieldError(path: Path): string[];
  /** What a check of the page's own has found. The first of these fields comes into view and gets the focus. */
  showErrors(errors: readonly FieldError[]): void;
  /** The schema as it is drawn, with templates resolved and options filled in, and all values. */
  getFormSnapshot(): { schema: FormSchema; values: Json };
  /** Work such as an upload, for which `submit` waits. When it fails the submit stops; who started it tells the user. */
  waitFor(work: Promise<unknown>): void;
  /** Whether the user has changed anything since the values were set. */
  isChanged(): boolean;
}

/** What a page sets before the form is drawn. */
export interface FormStart {
  values: Json;
  isNew: boolean;
}

/** Between an instance and the form that is drawn with it. */
export interface FormLink {
  start?: FormStart;
  form?: FormInstance;
}

const links = new WeakMap<FormInstance, FormLink>();

export const linkOf = (instance: FormInstance): FormLink => links.get(instance)!;

export function createFormInstance(): FormInstance {
  const link: FormLink = {};
  const values = () => link.start?.values ?? {};
  const instance: FormInstance = {
    getFieldsValue: (all) => link.form?.getFieldsValue(all) ?? values(),
    getFieldValue: (path) => instance.getValueByPath(path),
    setValues(given, options = {}) {
      if (link.form) link.form.setValues(given, options);
      else link.start = { values: given, isNew: options.isNew ?? false };
    },
    resetFields() {
      if (link.form) link.form.resetFields();
      else link.start = undefined;
    },
    submit: async () => link.form?.submit(),
    getValueByPath: (path) => (link.form ? link.form.getValueByPath(path) : readPath(values(), parsePath(path))),
    setValueByPath: (path, value) => link.form?.setValueByPath(path, value),
    enterValue: (path, value) => link.form?.enterValue(path, value),
    setSchemaByPath: (key, patch) => link.form?.setSchemaByPath(key, patch),
    getFieldError: (path) => link.form?.getFieldError(path) ?? [],
    showErrors: (errors) => link.form?.showErrors(errors),
    getFormSnapshot: () =>
      link.form?.getFormSnapshot() ?? { schema: { type: 'object', properties: {} }, values: values() },
    waitFor: (work) => link.form?.waitFor(work),
    isChanged: () => link.form?.isChanged() ?? false,
  };
  links.set(instance, link);
  return instance;
}

/** The form of a page, for `FormRender`. */
export const useFormInstance = (): FormInstance => useState(createFormInstance)[0];
