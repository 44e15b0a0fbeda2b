import { recordOf } from '../../../kernel/records';

/** A file of a step is kept as the JSON text of such a record. */
export interface FileValue {
  filename: string;
  url: string;
}

export function readFileValue(value: unknown): FileValue {
  let file = value;
  if (typeof value === 'string') {
    try {
      file = JSON.parse(value);
    } catch {
      file = undefined;
    }
  }
  const { filename, url } = recordOf(file);
  return { filename: String(filename ?? ''), url: String(url ?? '') };
}

/** A name alone is no file. */
export const isNoFile = (value: unknown): boolean => readFileValue(value).url === '';
