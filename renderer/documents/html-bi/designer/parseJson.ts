import type { Json } from '../../../contracts/widget';
import { isRecord } from '../../../kernel/records';
import { displayText } from '../../../widgets/base/texts';

/** The record in an editor for JSON; one without a text has an empty one. */
export function parseJson(text: string, label: string): Json {
  let value: unknown;
  try {
    value = JSON.parse(text.trim() || '{}');
  } catch (error) {
    throw new Error((error instanceof Error && error.message) || label + displayText('格式不正确'));
  }
  if (!isRecord(value)) throw new Error(label + displayText('必须是 JSON 对象'));
  return value;
}
