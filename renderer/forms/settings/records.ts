/**
 * What a form says about its records as a whole, beside its fields: help by the AI, approval and validation. Whoever
 * reads these gets complete records, whatever is stored; whoever writes one leaves all others as they are.
 */
import type { FormField, FormSchema } from '../../contracts/form';
import type { Id } from '../../contracts/widget';
import { type FormValueType, inferRegularValidationFieldType } from '../../kernel/formParameters';
import { isRecord, type PlainRecord, recordOf } from '../../kernel/records';

const EXTENSIONS = 'x-form-extensions';

export interface AiSettings {
  /** Where records may be entered with the AI. */
  fill: { desktopEnabled: boolean; mobileEnabled: boolean };
  approvalPrompt: { enabled: boolean; prompt: string; thinkingEnabled: boolean };
}

export interface ApprovalSettings {
  /** "none" or "simple". */
  mode: string;
  /** "member" or "department". */
  approverType: string;
  approvers: { id: Id; name: string }[];
  /** "any", or "all" for a countersign. */
  approvePolicy: string;
}

export const REGULAR_OPERATORS = {
  text: ['eq', 'neq', 'contains', 'notContains', 'empty', 'notEmpty'],
  number: ['eq', 'neq', 'gt', 'gte', 'lt', 'lte', 'empty', 'notEmpty'],
  date: ['eq', 'neq', 'gt', 'gte', 'lt', 'lte', 'empty', 'notEmpty'],
} as const satisfies Record<FormValueType, readonly string[]>;

export type RegularOperator = (typeof REGULAR_OPERATORS)[FormValueType][number];

/** What a value of a record must satisfy. */
export interface RegularValidationRule {
  id: string;
  /** Keys from the root, joined by "."; lists add no mark of their own. */
  field: string;
  operator: RegularOperator;
  fieldType?: FormValueType;
  value: unknown;
}

export interface ValidationSettings {
  regularEnabled: boolean;
  regularRules: RegularValidationRule[];
  /** Validation by the AI. */
  enabled: boolean;
  content: string;
  thinkingEnabled: boolean;
  modelId: string;
  modelName: string;
}

export interface ValidationField {
  key: string;
  path: string;
  title: string;
  fieldType: FormValueType;
  parentTitle?: string;
  field: FormField;
}

export const emptyFormSchema = (): FormSchema => ({
  type: 'object',
  properties: {},
  displayType: 'column',
  labelWidth: 90,
  maxWidth: '100%',
});

const boolean = (value: unknown, otherwise: boolean) => (typeof value === 'boolean' ? value : otherwise);
const text = (value: unknown, otherwise = '') => (typeof value === 'string' ? value : otherwise);
const filled = (value: unknown) => typeof value === 'string' && value.trim() !== '';

export const getFormExtensions = (schema: unknown): PlainRecord => recordOf(recordOf(schema)[EXTENSIONS]);

export const getAiSettings = (schema: unknown) => normalizeAiSettings(getFormExtensions(schema).ai);
export const getApprovalSettings = (schema: unknown) => normalizeApprovalSettings(getFormExtensions(schema).approval);
export const getValidationSettings = (schema: unknown) =>
  normalizeValidationSettings(getFormExtensions(schema).validation);

export function normalizeAiSettings(stored: unknown): AiSettings {
  const { fill, approvalPrompt } = recordOf(stored);
  const places = recordOf(fill);
  const prompt = recordOf(approvalPrompt);
  return {
    fill: {
      desktopEnabled: boolean(places.desktopEnabled, true),
      mobileEnabled: boolean(places.mobileEnabled, true),
    },
    approvalPrompt: {
      enabled: boolean(prompt.enabled, false),
      prompt: text(prompt.prompt),
      thinkingEnabled: boolean(prompt.thinkingEnabled, true),
    },
  };
}

export function normalizeApprovalSettings(stored: unknown): ApprovalSettings {
  const { mode, approverType, approvers, approvePolicy } = recordOf(stored);
  return {
    mode: text(mode) || 'none',
    approverType: text(approverType) || 'member',
    approvers: Array.isArray(approvers) ? approvers : [],
    approvePolicy: text(approvePolicy) || 'any',
  };
}

export function normalizeValidationSettings(stored: unknown): ValidationSettings {
  const settings = recordOf(stored);
  const modelId = typeof settings.modelId === 'number' ? String(settings.modelId) : text(settings.modelId);
  return {
    regularEnabled: boolean(settings.regularEnabled, false),
    regularRules: normalizeRegularValidationRules(settings.regularRules),
    // Records from before the switch: whoever had written something meant it.
    enabled: boolean(settings.enabled, filled(settings.content) || modelId !== ''),
    content: text(settings.content),
    thinkingEnabled: boolean(settings.thinkingEnabled, true),
    modelId,
    modelName: text(settings.modelName),
  };
}

const ALL_OPERATORS: ReadonlySet<unknown> = new Set(Object.values(REGULAR_OPERATORS).flat());

export function normalizeRegularValidationRules(stored: unknown): RegularValidationRule[] {
  if (!Array.isArray(stored)) return [];
  return stored.map((entry, place) => {
    const { id, field, operator, fieldType, value } = recordOf(entry);
    return {
      id: text(id) || `rule-${place}`,
      field: text(field),
      operator: ALL_OPERATORS.has(operator) ? (operator as RegularOperator) : 'eq',
      ...(Object.hasOwn(REGULAR_OPERATORS, String(fieldType)) && { fieldType: fieldType as FormValueType }),
      value: value ?? '',
    };
  });
}

/** The operator, or "eq" where values of this type don't know it. */
export function normalizeRegularOperatorForFieldType(operator: unknown, fieldType: FormValueType): RegularOperator {
  const allowed: readonly unknown[] = REGULAR_OPERATORS[fieldType];
  return allowed.includes(operator) ? (operator as RegularOperator) : 'eq';
}

/** The fields that a rule can test. Of groups and lists it is their fields, not themselves. */
export function collectValidationFields(schema: unknown): ValidationField[] {
  const fields = new Map<string, ValidationField>();
  const collect = (properties: unknown, prefix: string, parentTitle?: string) => {
    for (const [key, field] of Object.entries(recordOf(properties)) as [string, FormField][]) {
      if (!isRecord(field) || field.widget === 'divider' || field.type === 'void') continue;
      const path = prefix + key;
      const title = String(field.title || field.label || field.name || key);
      const children = field.type === 'array' ? field.items?.properties : field.type === 'object' && field.properties;
      if (children) collect(children, `${path}.`, title);
      else if (!fields.has(path)) {
        const fieldType = inferRegularValidationFieldType(field);
        fields.set(path, { key: path, path, title, fieldType, ...(parentTitle && { parentTitle }), field });
      }
    }
  };
  collect(recordOf(schema).properties, '');
  return [...fields.values()];
}

const schemaOf = (value: unknown): FormSchema => (isRecord(value) ? (value as FormSchema) : emptyFormSchema());

const withExtensions = (schema: unknown, extensions: PlainRecord): FormSchema => ({
  ...schemaOf(schema),
  [EXTENSIONS]: extensions,
});

/** Lays AI settings, or some of them, over those of the form. */
export function mergeAiSettingsToSchema(
  schema: unknown,
  ai: { [Part in keyof AiSettings]?: Partial<AiSettings[Part]> },
): FormSchema {
  const extensions = getFormExtensions(schema);
  const stored = recordOf(extensions.ai);
  return withExtensions(schema, {
    ...extensions,
    ai: {
      ...stored,
      ...ai,
      fill: { ...recordOf(stored.fill), ...ai.fill },
      approvalPrompt: { ...recordOf(stored.approvalPrompt), ...ai.approvalPrompt },
    },
  });
}

/** The form with the extension records that `source` has; each replaces the form's own as a whole. */
export function mergeFormExtensionsToSchema(schema: unknown, source: unknown): FormSchema {
  if (!hasExtensions(source)) return schemaOf(schema);
  return withExtensions(schema, { ...getFormExtensions(schema), ...getFormExtensions(source) });
}

/** The form, with the extension records of `fallback` that it lacks. */
export function mergeFormExtensionsFallbackToSchema(schema: unknown, fallback: unknown): FormSchema {
  if (!hasExtensions(schema) && !hasExtensions(fallback)) return schemaOf(schema);
  return withExtensions(schema, { ...getFormExtensions(fallback), ...getFormExtensions(schema) });
}

const hasExtensions = (schema: unknown) => isRecord(recordOf(schema)[EXTENSIONS]);
