import type { FormField } from '../../../contracts/form';
import type { Json } from '../../../contracts/widget';
import { type Callable, copyData } from '../../../kernel/script/members';
import type { FormInstance } from '../formInstance';

interface ScriptOperations {
  setValues(values: Json): void;
  setSchemaByPath(key: string, patch: Json | ((field: FormField) => Json)): void;
}

/** `$form` for scripts: the operations that saved scripts rely on. What they hand over is copied, without functions. */
export function createFormHandle(form: FormInstance, own: ScriptOperations): Json {
  const operations: Record<string, Callable> = {
    getFieldsValue: () => form.getFieldsValue(true),
    getFieldValue: (path) => form.getFieldValue(pathFrom(path)),
    setValues: (values) => own.setValues(copyData(values) as Json),
    resetFields: () => form.resetFields(),
    submit: async () => void (await form.submit()),
    getValueByPath: (path) => form.getValueByPath(pathFrom(path)),
    setValueByPath: (path, value) => form.setValueByPath(pathFrom(path), copyData(value)),
    setSchemaByPath: (key, patch) =>
      own.setSchemaByPath(
        String(key),
        typeof patch === 'function' ? (field) => copyData(patch(field)) as Json : (copyData(patch) as Json),
      ),
    getFieldError: (path) => form.getFieldError(pathFrom(path)),
    getFormSnapshot: () => form.getFormSnapshot(),
  };
  return operations;
}

const pathFrom = (path: unknown) =>
  Array.isArray(path) ? path.map((step) => (typeof step === 'number' ? step : String(step))) : String(path);
