import { isRecord } from '../../../kernel/records';
import { getShareUID } from '../../../shell/core/shareIdentity';
import { asksModel, type ValidationRequest, validateFormDataWithAi } from './conversation';
import { type RecordValidationError, type ValidationText, validateFormDataWithRegularRules } from './regular';

/** All that the form's author wants to hold of a record. Empty when it does; a check that fails is an error too. */
export async function validateFormDataWithConfiguredRules(
  request: ValidationRequest,
  text: ValidationText,
  signal?: AbortSignal,
): Promise<RecordValidationError[]> {
  const found = validateFormDataWithRegularRules(request.schema, request.values, text, request.names);
  // Whoever fills in a public link has no assistant: there the server alone can ask one.
  if (!asksModel(request.schema) || getShareUID() !== '') return found;
  const whole = (message: string) => [...found, { field: '', message }];
  try {
    const { valid, errors } = await validateFormDataWithAi(request, text, signal);
    if (valid) return found;
    return errors.length ? [...found, ...errors] : whole(text('validation.notPassed'));
  } catch (error) {
    // A lost connection has no words for users.
    const isLost = error instanceof TypeError;
    const message = !isLost && (error instanceof Error || isRecord(error)) ? error.message : undefined;
    return whole(typeof message === 'string' && message ? message : text('validation.failed'));
  }
}
