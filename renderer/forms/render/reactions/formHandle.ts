import type { FormField } from '../../../contracts/form';
import type { Json } from '../../../contracts/widget';
import { step } from '../../../kernel/script/limits';
import { type Callable, copyData } from '../../../kernel/script/members';
import type { FormInstance } from '../formInstance';

interface ScriptOperations {
  setValues(values: Json): void;
  setSchemaByPath(key: string, patch: Json | ((field: FormField) => Json)): void;
}

/** An operation may draw the whole form, which is more work than a step of the script. */
const STEPS = 50;

/** `$form` for scripts: the operations that saved scripts rely on. What they hand over is copied, without functions. */
export function createFormHandle(form: FormInstance, own: ScriptOperations): Json {
  const operations: Record<string, Callable> = {
    getFieldsValue: () => form.getFieldsValue(true),
    getFieldValue: (path) => form.getFieldValue(pathFrom(path)),
    setValues: (values) => own.setValues(copyData(values) as Json),
    // Who has only opened a form sends nothing, and a script that does both can't go on for ever.
    resetFields: () => form.isChanged() && form.resetFields(),
    submit: async () => void (form.isChanged() && (await form.submit())),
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
  return Object.fromEntries(
    Object.entries(operations).map(([name, run]) => [
      name,
      (...given: unknown[]) => {
        step(STEPS);
        return run(...given);
      },
    ]),
  );
}

const pathFrom = (path: unknown) =>
  Array.isArray(path) ? path.map((step) => (typeof step === 'number' ? step : String(step))) : String(path);
