/*
 * Checks a whole record against a form's schema without drawing the form, and resolves to the
 * rules it breaks, at most one for a field. For each record the states that reactions set are
 * worked out first. Then schema and values are walked together into a flat list of titles, values
 * and rules, and these are judged one after another in that order. The reactions are gathered once
 * per checker, so that one checker can serve many records, while the states are built anew for
 * each.
 */
import type { FormField, FormSchema } from '../../../contracts/form';
import type { Json } from '../../../contracts/widget';
import { isEmptyValue } from '../displayValue';
import { isHidden } from '../isHidden';
import { placesOf } from '../reactions/changes';
import { evaluateRule } from '../reactions/evaluate';
import { mergeResults } from '../reactions/results';
import { buildReactionIndex } from '../reactions/ruleIndex';
import type { ScriptHost } from '../reactions/runScript';
import { flatSchemaOf } from '../schema/flat';
import { fitsLimits } from '../schema/limits';
import { type Lock, lockIn, withLock } from '../schema/locked';
import { fieldEntries } from '../schema/order';
import { type DataPath, flatKeyOf, isRowList, readPath, rowPathText } from '../schema/paths';
import { fits } from '../schema/patterns';
import { type FieldRule, fieldRules, type RuleText } from '../schema/required';
import { type FormState, stateKey } from '../store';
import { createFieldReader } from './fieldReader';

export interface BrokenRule {
  title: string;
  message: string;
}

/** A field of a record, with what it asks for. */
interface Filled {
  title: string;
  value: unknown;
  rules: FieldRule[];
}

/** Nobody sees this form: there is nothing for scripts to do. */
const NO_SCRIPTS: ScriptHost = {
  isNew: true,
  formHandle: {},
  hooksOf: () => {
    throw new Error('Scripts rest');
  },
  applyLate() {},
};

/**
 * What `min`, `max` and `len` are held against: the number itself, the count of a list's entries,
 * or the characters of the text. Spreading counts code points, so an emoji such as "😀" has size 1
 * though its `length` is 2.
 */
function sizeOf(value: unknown, type: unknown): number {
  if (type === 'number') return Number(value);
  return Array.isArray(value) ? value.length : [...String(value)].length;
}

async function isBroken(rule: FieldRule, value: unknown): Promise<boolean> {
  // The validator itself isn't called; such a rule is judged by its `required` alone.
  if (rule.validator) return rule.required === true && value !== true; // a box that has to be ticked
  const isBlank = rule.whitespace === true && typeof value === 'string' && value.trim() === '';
  // Emptiness is settled before the checks below: it breaks a required rule and no other, so an
  // optional field may stay empty whatever its pattern or limits. With `whitespace`, a text of
  // blanks counts as empty.
  if (isEmptyValue(value) || isBlank) return rule.required === true;
  if (rule.transform) return !fitsLimits(rule, value);
  if (rule.fields) return !Array.isArray(value) || value.length !== rule.len || value.some(isEmptyValue);
  if (rule.pattern && !(await fits(rule.pattern, String(value)))) return true;
  if (Array.isArray(rule.enum) && !rule.enum.includes(value)) return true;
  const size = sizeOf(value, rule.type);
  const { min, max, len } = rule as { min?: number; max?: number; len?: number };
  // The bounds themselves still hold: with min 2 and max 5, sizes 2 and 5 pass, 1 and 6 don't.
  return (min !== undefined && size < min) || (max !== undefined && size > max) || (len !== undefined && size !== len);
}

/**
 * For records that nobody types into the form: what their fields break, also where another field makes them required. The
 * values are those of a drawn form.
 */
export function recordChecker(schema: FormSchema, text: RuleText): (values: Json) => Promise<BrokenRule[]> {
  // Of `fulfill` only `state` is kept, and rules without it are dropped, because a check needs
  // nothing else from them.
  const rules = buildReactionIndex(flatSchemaOf(schema)).all.flatMap(({ rule, ...owned }) =>
    rule.fulfill?.state ? [{ ...owned, rule: { ...rule, fulfill: { state: rule.fulfill.state } } }] : [],
  );

  function statesOf(values: Json): Record<string, Json> {
    const states: Record<string, Json> = {};
    for (const owned of rules) {
      for (const path of placesOf(owned.owner, values)) {
        // Several rules may aim at one place, so each result is merged with what the earlier ones
        // left there.
        const made = mergeResults(states[rowPathText(path)], evaluateRule(owned, path, values, NO_SCRIPTS));
        if (!made) continue;
        // A value set by a reaction is left out: the record is judged by the values it came with.
        const { value: _value, ...state } = made;
        states[rowPathText(path)] = state;
      }
    }
    return states;
  }

  // Goes depth first, a group or list before the fields inside it. A hidden or void field returns
  // nothing, and all that it holds is skipped with it. A list with 2 rows of 3 plain fields gives
  // 1 + 2 × 3 = 7 entries.
  function fieldsIn(group: FormField | undefined, path: DataPath, state: FormState, lock: Lock): Filled[] {
    return fieldEntries(group?.properties).flatMap(([key, own]) => {
      const place = [...path, key];
      const flatKey = flatKeyOf(place);
      if (isHidden(state, own, flatKey, place)) return [];
      const { field } = createFieldReader(own, stateKey(flatKey), place)(state);
      if (field.hidden || field.type === 'void') return [];
      const value = readPath(state.values, place);
      const title = String(field.title || key);
      const found = { title, value, rules: fieldRules(withLock(field, lock), text) };
      const inner = lockIn(field, lock);
      if (isRowList(own)) {
        const rows = Array.isArray(value) ? value : [];
        return [found, ...rows.flatMap((_row, row) => fieldsIn(own.items, [...place, row], state, inner))];
      }
      const isGroup = own.properties !== undefined && own.widgetType !== 'field';
      return isGroup ? [found, ...fieldsIn(own, place, state, inner)] : [found];
    });
  }

  return async (values) => {
    const found: BrokenRule[] = [];
    // With `asWritten` false the field readers fill in templates, so that a computed setting is
    // judged by its result.
    const state = { schema, values, states: statesOf(values), asWritten: false } as FormState;
    for (const { title, value, rules: own } of fieldsIn(schema, [], state, lockIn(schema))) {
      for (const rule of own) {
        if (!(await isBroken(rule, value))) continue;
        found.push({ title, message: String(rule.message ?? text('required_field', title)) });
        break;
      }
    }
    return found;
  };
}
