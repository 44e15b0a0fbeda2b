/** The forms that the assistant proposes, wherever in its answers they stand. */

import type { ToolRecord } from '../../agent';
import type { FormSchema } from '../../contracts/form';
import { isRecord } from '../../kernel/records';

/** The form that a value holds: itself, as JSON text, or inside a record around it. Anything else is none. */
export function unwrapFormSchema(value: unknown): FormSchema | undefined {
  let read = value;
  if (typeof value === 'string') {
    try {
      read = JSON.parse(value);
    } catch {
      return undefined;
    }
  }
  if (!isRecord(read)) return undefined;
  const schema = read.form_config ?? read.schema ?? read.config ?? read;
  return isRecord(schema) && schema.type === 'object' && isRecord(schema.properties)
    ? (schema as FormSchema)
    : undefined;
}

/** The form that a finished tool proposes. Of several previews the first counts, whatever is in it. */
export function extractFormPreview(tool: Partial<ToolRecord> | null | undefined): FormSchema | undefined {
  const artifacts = Array.isArray(tool?.artifacts) ? tool.artifacts : [];
  const preview = artifacts.find((artifact) => artifact?.type === 'form_config_preview');
  if (preview) return unwrapFormSchema(preview.form_config ?? preview.schema ?? preview.config);
  return tool?.name === 'preview_form_config' ? unwrapFormSchema(tool.output) : undefined;
}
