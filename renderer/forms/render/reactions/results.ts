import type { Json } from '../../../contracts/widget';
import { tidy } from '../../../kernel/numbers';
import { isRecord } from '../../../kernel/records';

/** What a rule has made of its field, as the keys of the field; `value` goes to the form's values. */
export type ReactionResult = Json;

/** Without the traces of binary arithmetic: 0.1 + 0.2 is 0.3. */
export const normalizeNumber = (value: number): number | undefined =>
  Number.isFinite(value) ? tidy(value) + 0 : undefined;

/** Names of states that differ from the field's key. */
const FIELD_KEYS: Readonly<Record<string, string>> = { componentProps: 'props' };

const optionsFrom = (source: unknown): Json => {
  if (!Array.isArray(source) || source.length === 0) return { enum: [], props: { options: [] } };
  const isOptions = source.every((entry) => isRecord(entry) && 'value' in entry);
  // Plain values take the place of the options that were there, which would hide them.
  return isOptions
    ? { enum: source.map(({ value }) => value), props: { options: source } }
    : { enum: source, props: { options: undefined } };
};

/** What a state means for its field. A value that is undefined says that there is no result. */
export function toFieldKeys(state: string, value: unknown): Json | undefined {
  if (state === 'visible') return { hidden: !value };
  if (state === 'loading') return { props: { loading: value } };
  if (state === 'dataSource') return optionsFrom(value);
  if (state !== 'value') return { [FIELD_KEYS[state] ?? state]: value };
  const stored = typeof value === 'number' ? normalizeNumber(value) : value;
  return { value: stored ?? undefined };
}

/** Two results for one field: the later wins, key by key, and one level deeper in `props`. */
export function mergeResults(
  one: ReactionResult | undefined,
  other: ReactionResult | undefined,
): ReactionResult | undefined {
  if (!one || !other) return one ?? other;
  return {
    ...one,
    ...other,
    // Where one rule has no result, that of the other counts.
    ...('value' in one && other.value === undefined && { value: one.value }),
    ...(isRecord(one.props) && isRecord(other.props) && { props: { ...one.props, ...other.props } }),
  };
}
