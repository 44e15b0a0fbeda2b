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

const known = new WeakMap<FlatSchema, ReactionIndex>();

export function buildReactionIndex(flat: FlatSchema): ReactionIndex {
  let index = known.get(flat);
  if (!index) {
    const all = Object.entries(flat).flatMap(([owner, { schema }]) =>
      owner === '#'
        ? []
        : listOf(schema.reactions)
            .filter((rule) => isRecord(rule) && doesSomething(rule))
            .map((rule) => ({ owner, field: schema, rule, richTexts: richTextsOf(rule, flat) })),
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
