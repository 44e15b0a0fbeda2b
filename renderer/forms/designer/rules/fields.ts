/** The fields that a rule can read, and the names under which its expressions read them. */
import type { FormField, FormSchema, ReactionRule } from '../../../contracts/form';
import { choiceRulesOf, everyChoice } from '../../render/reactions/choices';
import { flatSchemaOf } from '../../render/schema/flat';
import { hasRuledChoices, kindOf, type ValueKind } from '../../render/values/kind';
import { childEntries } from '../lookups';

export type Dependency = NonNullable<ReactionRule['dependencies']>[number];

export interface FieldOption {
  label: string;
  /** As rules name it: "orders[].amount". */
  value: string;
  widget?: string;
  type?: string;
  /** How its values read and compare. */
  kind?: ValueKind;
  /** What its users can choose. */
  choices?: { label: string; value: string }[];
}

export interface FormulaFieldOption extends FieldOption {
  depName: string;
}

/** All fields with a value but the one at `edited`. */
export function collectFieldOptions(schema: FormSchema, edited?: string): FieldOption[] {
  const options: FieldOption[] = [];
  const collect = (container: FormField, prefix: string) => {
    for (const [key, field] of childEntries(container)) {
      const value = prefix + key;
      const label = field.title ? `${field.title} (${value})` : value;
      if (value !== edited && field.type !== 'void') {
        options.push({
          label,
          value,
          widget: field.widget,
          type: field.type,
          ...kindWithChoices(schema, field, value),
        });
      }
      collect(field, field.type === 'array' ? `${value}[].` : `${value}.`);
    }
  };
  collect(schema, '');
  return options;
}

/** Where rules say what can be chosen, all that any record offers counts. */
function kindWithChoices(schema: FormSchema, field: FormField, name: string): Pick<FieldOption, 'kind' | 'choices'> {
  const own = kindOf(field);
  const flat = hasRuledChoices(field) ? flatSchemaOf(schema) : undefined;
  const kind = flat ? { ...own, options: everyChoice(flat, choiceRulesOf(flat, name)) } : own;
  const choices = kind.options.map(({ label, value }) => ({ label: String(label ?? value), value: String(value) }));
  return { kind, ...(choices.length > 0 && { choices }) };
}

/**
 * Gives each field a name of its own within one rule: the last key of its path, with a number where that is taken. Fields
 * that the rule reads already keep their names.
 */
export function dependencyNamer(known: readonly Dependency[] = []): (source: string) => string {
  const names = new Map(known.map(({ source, name }) => [source, name]));
  const taken = new Set(known.map(({ name }) => name));
  return (source) => {
    const own = names.get(source);
    if (own !== undefined) return own;
    const last = source.split(/[.[\]]+/).findLast(Boolean) ?? source;
    const plain = last.replace(/["\\\s]+/g, '_'); // it stands between quotes in an expression
    let name = plain;
    for (let count = 2; taken.has(name); count += 1) name = plain + count;
    names.set(source, name);
    taken.add(name);
    return name;
  };
}

export function withDependencyNames(
  options: readonly FieldOption[],
  known?: readonly Dependency[],
): FormulaFieldOption[] {
  const nameOf = dependencyNamer(known);
  return options.map((option) => ({ ...option, depName: nameOf(option.value) }));
}

/** How an expression reads a field. */
export const referenceTo = (name: string): string =>
  /^[A-Za-z_]\w*$/.test(name) ? `$deps.${name}` : `$deps["${name}"]`;
