import type { Json } from '../../../contracts/widget';
import { isGiven, isRecord, recordOf, recordsIn, safeEntries } from '../../../kernel/records';
import type { FieldRef, FilterBinding, HtmlBiComponent, ParameterDefinitions } from '../types';

/** The values with which each source is read, as the server wants them. */
export type SourceParams = Record<string, { name: string; value: unknown }[]>;

/** The definitions in an answer of any form; what has no name is none. */
export function readParameterDefinitions(answer: unknown): ParameterDefinitions {
  const sources = safeEntries(recordOf(recordOf(answer).parameters ?? answer));
  return Object.fromEntries(
    sources.flatMap(([source, entry]) => {
      const parameters = recordsIn(isRecord(entry) ? entry.parameters : entry).filter(({ name }) => isGiven(name));
      return parameters.length > 0 ? [[source, { parameters }]] : [];
    }),
  ) as ParameterDefinitions;
}

export const buildRuntimeParameterValues = (definitions: ParameterDefinitions): Record<string, Json> =>
  Object.fromEntries(
    Object.entries(definitions).map(([source, { parameters }]) => [
      source,
      Object.fromEntries(
        parameters.filter((one) => one.name && isGiven(one.default)).map((one) => [one.name, one.default]),
      ),
    ]),
  );

export const buildRuntimeSourceParams = (
  definitions: ParameterDefinitions,
  values: Record<string, Json | undefined>,
): SourceParams =>
  Object.fromEntries(
    Object.entries(definitions).flatMap(([source, { parameters }]) => {
      const given = parameters
        .map(({ name }) => ({ name, value: values[source]?.[name] }))
        .filter(({ value }) => isGiven(value));
      return given.length > 0 ? [[source, given]] : [];
    }),
  );

/** The parameters with another value; an empty one takes the parameter out. */
export function setRuntimeSourceParameter(
  params: SourceParams,
  source: string,
  name: string,
  value: unknown,
): SourceParams {
  const { [source]: known = [], ...others } = params;
  const kept = known.filter((entry) => entry.name !== name);
  const next = isGiven(value) ? [...kept, { name, value }] : kept;
  return next.length > 0 ? { ...others, [source]: next } : others;
}

const fieldOf = (field: string | FieldRef | undefined) => (typeof field === 'string' ? field : field?.field);

/** What a filter narrows: a field, or a parameter of its source. */
export function getRuntimeFilterBinding({ kind, query }: HtmlBiComponent): FilterBinding | undefined {
  if (kind !== 'filter') return undefined;
  const { filter_binding: own, dimensions, measures } = query;
  if (own?.kind && own.name) return own;
  const name = fieldOf(dimensions[0]) || fieldOf(measures[0]);
  return name ? { kind: 'field', name } : undefined;
}
