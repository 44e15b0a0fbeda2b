import type { Json } from '../../../contracts/widget';
import { type DataPath, flatKeyOf, rowPathText } from '../schema/paths';
import { placesOf, touches } from './changes';
import { evaluateRule } from './evaluate';
import { mergeResults, type ReactionResult } from './results';
import type { OwnedRule, ReactionIndex } from './ruleIndex';
import type { ScriptHost } from './runScript';

/** By row path: what rules have made of a field in one row. */
export type ReactionResults = Map<string, { path: DataPath; result: ReactionResult }>;

/** Rules whose values feed each other in a circle end; a chain of them may be as long as there are rules. */
export const mostRounds = (rules: readonly unknown[]): number => Math.max(10, rules.length + 1);

type Places = Map<OwnedRule, Map<string, DataPath>>;

/** Whether a rule may write a value there; its other results always count. */
export type MayWrite = (owned: OwnedRule, path: DataPath, value: unknown) => boolean;

/** Evaluates each rule once for each of its places. */
function evaluateAt(places: Places, values: Json, host: ScriptHost, mayWrite?: MayWrite): ReactionResults {
  const results: ReactionResults = new Map();
  for (const [owned, paths] of places) {
    for (const [text, path] of paths) {
      let own = evaluateRule(owned, path, values, host);
      if (own && 'value' in own && mayWrite?.(owned, path, own.value) === false) {
        const { value: _value, ...state } = own;
        own = state;
      }
      const result = mergeResults(results.get(text)?.result, own);
      if (result) results.set(text, { path, result });
    }
  }
  return results;
}

/** Rows that others have joined or left are as they were: what this reader can't compute anew stays. */
const isKept = ({ unseen, owner }: OwnedRule, change: DataPath): boolean =>
  unseen.length > 0 && owner.startsWith(`${flatKeyOf(change)}[]`);

/** What the rules make of a change. */
export function computeReactions(
  index: ReactionIndex,
  changes: readonly DataPath[],
  values: Json,
  host: ScriptHost,
): ReactionResults {
  const places: Places = new Map();
  for (const [source, rules] of index.bySource) {
    const touching = changes.filter((change) => touches(change, source));
    if (touching.length === 0) continue;
    for (const owned of rules) {
      const paths = places.get(owned) ?? new Map<string, DataPath>();
      for (const change of touching.filter((one) => host.isNew || !isKept(owned, one))) {
        for (const path of placesOf(owned.owner, values, change)) paths.set(rowPathText(path), path);
      }
      places.set(owned, paths);
    }
  }
  return evaluateAt(places, values, host);
}

/** What these rules make of the values as they are. */
export function computeInitialReactions(
  rules: readonly OwnedRule[],
  values: Json,
  host: ScriptHost,
  mayWrite: MayWrite,
): ReactionResults {
  const placesOfRule = ({ owner }: OwnedRule) =>
    new Map(placesOf(owner, values).map((path) => [rowPathText(path), path]));
  return evaluateAt(new Map(rules.map((owned) => [owned, placesOfRule(owned)])), values, host, mayWrite);
}

/** Lets the rules answer a change, and what their values change in turn. `apply` tells which values are new. */
export function cascadeReactions(
  changes: readonly DataPath[],
  compute: (changes: readonly DataPath[]) => ReactionResults,
  apply: (results: ReactionResults) => DataPath[],
  rounds: number,
): void {
  let open = changes;
  for (let round = 0; round < rounds && open.length > 0; round++) open = apply(compute(open));
}
