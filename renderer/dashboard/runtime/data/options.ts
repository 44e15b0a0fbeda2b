/*
 * Turns the datasets linked to query parameters into records keyed by column name. The linked
 * sources are picked first, then read side by side through the loader and reshaped. Answers keep
 * the order of the sources, stored ones before those on the server.
 */
import type { DataSource } from '../../../contracts/dashboard';
import type { QueryParam } from '../../../contracts/query';
import type { Json } from '../../../contracts/widget';
import { type SheetResult, takesDatasetOptions } from '../../../query';
import type { Loader } from './Loader';
import { getRequestDataConfig } from './parameters';

/** The rows from which the lists of a query panel take their options; nothing for a dataset that could not be read. */
export async function readOptions(
  definitions: readonly QueryParam[],
  sources: readonly DataSource[],
  loader: Pick<Loader, 'rowsOf'>,
): Promise<(SheetResult | undefined)[]> {
  const { biDataConfig, jsonDataConfig } = getRequestDataConfig(definitions.filter(takesDatasetOptions), sources);
  // Two parameters linked to one sheet find the same source object, so the set makes sure it is
  // read once.
  const linked = [...new Set([...jsonDataConfig, ...biDataConfig])];
  return Promise.all(
    linked.map(async (source) => {
      // A failed read leaves undefined in its place instead of rejecting the whole list.
      const answer = await loader.rowsOf(source).catch(() => undefined);
      if (!answer) return undefined;
      const { columns = [], data = [] } = answer;
      const recordOf = (row: unknown[]): Json =>
        Object.fromEntries(columns.map((column, place) => [column, row[place]]));
      return { name: source.name, id: source.id, response_data: data.map(recordOf) };
    }),
  );
}
