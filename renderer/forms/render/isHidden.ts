import type { FormField } from '../../contracts/form';
import { completeValues, evaluateTemplate, isTemplate } from './reactions/templates';
import { type DataPath, rowPathText } from './schema/paths';
import { type FormState, stateKey } from './store';

/** Whether a field stays away in this place. What was made of it there wins over what was made of it in all rows. */
export function isHidden(
  { states, values, schema, asWritten }: FormState,
  field: FormField,
  key: string,
  path: DataPath,
): boolean {
  const made = [states[rowPathText(path)], states[stateKey(key)]].find((state) => state && 'hidden' in state);
  const { hidden } = made ?? field;
  if (!isTemplate(hidden)) return Boolean(hidden);
  return !asWritten && Boolean(evaluateTemplate(hidden, completeValues(schema, values), path));
}
