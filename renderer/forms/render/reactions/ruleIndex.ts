import type { FormField, ReactionRule } from '../../../contracts/form';
import { isRecord, listOf } from '../../../kernel/records';
import { isRichText } from '../displayValue';
import type { FlatSchema } from '../schema/flat';

export interface OwnedRule {
  /** The flat key of the field whose state the rule sets. */
  owner: string;
  field: FormField;
  rule: ReactionRule;
  /** The rich texts that it reads, by the names that it gives them. */
  richTexts: readonly (readonly [name: string, field: FormField])[];
  /** What it reads that a right may hide from this reader, or that is computed from such a field. */
  unseen: readonly string[];
}

export interface ReactionIndex {
  /** By the flat key that a rule reads. */
  bySource: ReadonlyMap<string, OwnedRule[]>;
  all: OwnedRule[];
}

export const sourcesOf = ({ dependencies }: ReactionRule): NonNullable<ReactionRule['dependencies']> =>
  Array.isArray(dependencies)
    ? dependencies.filter((one) => isRecord(one) && typeof one.source === 'string' && one.source)
    : [];

const doesSomething = ({ fulfill }: ReactionRule): boolean =>
  isRecord(fulfill) &&
  ((isRecord(fulfill.state) && Object.keys(fulfill.state).length > 0) ||
    (typeof fulfill.run === 'string' && fulfill.run.trim() !== ''));

const richTextsOf = (rule: ReactionRule, flat: FlatSchema): OwnedRule['richTexts'] =>
  sourcesOf(rule).flatMap(({ name, source }) => {
    const field = flat[source]?.schema;
    return field && isRichText(field) ? [[name, field] as const] : [];
  });

/** A field, and the groups and lists that it stands in. */
const upFrom = (flat: FlatSchema, key = '#'): string[] =>
  flat[key] && key !== '#' ? [key, ...upFrom(flat, flat[key].parent)] : [];

/** Tells of a rule what it reads that this reader may lack, though the record has it. */
function unseenIn(flat: FlatSchema): (rule: ReactionRule) => string[] {
  const unseen = new Set(Object.keys(flat).filter((key) => flat[key]!.schema.keepsValue === true));
  const unseenBy = (rule: ReactionRule) =>
    sourcesOf(rule).flatMap(({ source }) => upFrom(flat, source).filter((key) => unseen.has(key)));
  for (let size = 0; size < unseen.size; ) {
    size = unseen.size;
    for (const [owner, { schema }] of Object.entries(flat)) {
      const rules = listOf(schema.reactions).filter((rule): rule is ReactionRule => isRecord(rule));
      const isComputed = ({ fulfill }: ReactionRule) => fulfill?.state?.value !== undefined;
      if (rules.some((rule) => isComputed(rule) && unseenBy(rule).length > 0)) unseen.add(owner);
    }
  }
  // Of a list the value itself: one that is hidden is missing, one without rows isn't.
  return (rule) => unseenBy(rule).map((key) => key.replace(/\[\]$/, ''));
}

const known = new WeakMap<FlatSchema, ReactionIndex>();

export function buildReactionIndex(flat: FlatSchema): ReactionIndex {
  let index = known.get(flat);
  if (!index) {
    const unseenBy = unseenIn(flat);
    const all = Object.entries(flat).flatMap(([owner, { schema }]) =>
      owner === '#'
        ? []
        : listOf(schema.reactions)
            .filter((rule) => isRecord(rule) && doesSomething(rule))
            .map((rule) => ({
              owner,
              field: schema,
              rule,
              richTexts: richTextsOf(rule, flat),
              unseen: unseenBy(rule),
            })),
    );
    const bySource = new Map<string, OwnedRule[]>();
    for (const owned of all) {
      for (const { source } of sourcesOf(owned.rule)) bySource.set(source, [...(bySource.get(source) ?? []), owned]);
    }
    index = { bySource, all };
    known.set(flat, index);
  }
  return index;
}
