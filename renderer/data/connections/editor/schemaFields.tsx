/*
 * Turns the properties of an object schema into form fields. schemaFields leaves out the names in
 * `left`, puts the part before each name as the form path, and asks controlOf which control suits
 * the spec. controlOf answers with a control and, for a structured value, a check of its text that
 * relies on isJson.
 */
import type { Say } from '../../../locales/texts';
import type { FieldSpec, ObjectSchema } from '../../../services/externalConnection';
import type { StyledField } from '../../../shell/ui/form/fields';
import { structureOf } from './payload';
import { SecretInput } from './SecretInput';

/**
 * Blank text passes, so an empty field is no JSON error: '' and '  ' give true, '{"a":1}' gives
 * true, and '{a:1}' makes JSON.parse throw and gives false.
 */
const isJson = (text: unknown) => {
  try {
    if (String(text ?? '').trim()) JSON.parse(String(text));
    return true;
  } catch {
    return false;
  }
};

/**
 * The keys are the values that the form holds and the names are only shown: choosing "Streamable
 * HTTP" yields 'http'.
 */
const TRANSPORTS = { http: 'Streamable HTTP', sse: 'SSE', stdio: 'Stdio' };

/** The fields that the server describes, as fields of a form; `left` names those with an editor of their own. */
export function schemaFields(
  part: 'config' | 'credentials' | 'runtime_options',
  schema: ObjectSchema | undefined,
  t: Say<'pages/externalConnections'>,
  left: readonly string[] = [],
): StyledField[] {
  // Without a schema the list is empty, and the fields keep the order of the schema's properties.
  return Object.entries(schema?.properties ?? {})
    .filter(([name]) => !left.includes(name))
    .map(([name, spec]) => {
      const label = spec.title ?? name;
      const isRequired = schema?.required?.includes(name);
      return {
        name: [part, name],
        label,
        tooltip: spec.description,
        ...controlOf(name, spec, t),
        ...(isRequired && { rules: [{ required: true, message: t('required.field') }] }),
      };
    });
}

/**
 * The order of the tests decides. A structured spec becomes a text area before its enum or type is
 * looked at, and transport_type is known by its name, so an enum of its own is ignored. Whatever
 * matches nothing becomes a plain input.
 */
function controlOf(name: string, spec: FieldSpec, t: Say<'pages/externalConnections'>): StyledField {
  if (structureOf(spec)) {
    const validator = (_rule: unknown, text: unknown) =>
      isJson(text) ? Promise.resolve() : Promise.reject(new Error(t('required.json')));
    return {
      type: 'textarea',
      rules: [{ validator }],
      extraProps: { autoSize: { minRows: 2, maxRows: 8 }, spellCheck: false, className: 'yqt-connection-json' },
    };
  }
  if (name === 'transport_type') {
    return {
      type: 'select',
      options: Object.entries(TRANSPORTS).map(([value, label]) => ({ value, label })),
    };
  }
  if (spec.enum) return { type: 'select', options: spec.enum.map((value) => ({ value, label: String(value) })) };
  if (spec.format === 'password') return { type: 'custom', customRender: () => <SecretInput name={name} /> };
  if (spec.type === 'boolean') return { type: 'switch' };
  // With precision 0 the control rounds to whole numbers; a 'number' gets the same control further
  // down and keeps its decimals.
  if (spec.type === 'integer') return { type: 'inputNumber', extraProps: { precision: 0 } };
  return { type: spec.type === 'number' ? 'inputNumber' : 'input' };
}
