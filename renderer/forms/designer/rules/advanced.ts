/** A field's first rule as the rows of the advanced editor, and back. */
import type { FormField, ReactionRule } from '../../../contracts/form';
import { isRecord } from '../../../kernel/records';
import type { Dependency } from './fields';
import { firstRule, type Reactions, withFirstRule } from './merge';

export type StateEditorKind = 'flag' | 'text' | 'value' | 'dataSource' | 'componentProps' | 'plain';

const KINDS: Record<string, StateEditorKind> = {
  ...{ visible: 'flag', hidden: 'flag', disabled: 'flag', readOnly: 'flag', required: 'flag' },
  ...{ title: 'text', description: 'text' },
  ...{ value: 'value', dataSource: 'dataSource', componentProps: 'componentProps' },
};
export const STATE_KEYS = Object.keys(KINDS);

/**
 * The own-key check matters for names that objects inherit: for `constructor` a bare lookup would
 * find a function, while here it gives `plain`.
 */
export const stateValueEditorFor = (key: string): StateEditorKind =>
  Object.hasOwn(KINDS, key) ? KINDS[key]! : 'plain';

export interface AdvancedRule {
  dependencies: Partial<Dependency>[];
  state: { key: string; value: string }[];
  run: string;
}

/**
 * A value that isn't a string is shown as JSON, so `true` becomes "true".
 * `JSON.stringify(undefined)` gives `undefined`, which falls back to an empty text.
 */
const written = (value: unknown) => (typeof value === 'string' ? value : (JSON.stringify(value) ?? ''));

export function readAdvancedRule(reactions: Reactions): AdvancedRule {
  const { dependencies = [], fulfill = {} } = firstRule(reactions) ?? {};
  return {
    dependencies: [...dependencies],
    state: Object.entries(fulfill.state ?? {}).map(([key, value]) => ({ key, value: written(value) })),
    run: fulfill.run ?? '',
  };
}

/** Flags, lists, records and numbers are stored as such; all else stays the text that was typed. */
function stored(key: string, text: string, field: FormField): unknown {
  const kind = stateValueEditorFor(key);
  // A string field leaves here before the parse: 12 typed as its `value` stays "12", while a
  // number field stores 12.
  if (kind === 'text' || kind === 'plain' || (kind === 'value' && field.type === 'string')) return text;
  try {
    const value: unknown = JSON.parse(text);
    // Valid JSON isn't enough for a flag: "0" parses to a number, so the text "0" is kept.
    if (kind === 'flag') return typeof value === 'boolean' ? value : text;
    if (kind === 'componentProps') return isRecord(value) ? value : text;
    return value;
  } catch {
    return text; // an expression
  }
}

/** The field's reactions with another first rule. Its `otherwise`, and all other rules, stay as they are. */
export function writeAdvancedRule(field: FormField, { dependencies, state, run }: AdvancedRule): Reactions {
  const read = dependencies.filter((one): one is Dependency => Boolean(one.source && one.name));
  // A row with a blank key or value is dropped. When two rows have the same trimmed key, the later
  // one wins in `Object.fromEntries`.
  const entries = state.filter(({ key, value }) => key.trim() && value.trim());
  const script = run.trim();
  // Both old parts are taken out because the spreads below add nothing for emptied rows; left in
  // `kept`, the old dependencies or state would survive their removal.
  const { dependencies: _old, fulfill: _before, ...kept }: ReactionRule = firstRule(field.reactions) ?? {};
  const fulfill = {
    ...(entries.length && {
      state: Object.fromEntries(entries.map(({ key, value }) => [key.trim(), stored(key.trim(), value.trim(), field)])),
    }),
    ...(script && { run: script }),
  };
  const rule = { ...kept, ...(read.length && { dependencies: read }), ...(Object.keys(fulfill).length && { fulfill }) };
  // A rule with no keys left is passed on as `undefined`, not as an empty object.
  return withFirstRule(field.reactions, Object.keys(rule).length ? rule : undefined);
}
