import type { Account } from '../data/company';
import { createDatasets, type Dataset } from '../data/datasets';
import { notFound, type SampleRequest } from '../http';
import type { SampleServer } from '../server';

/** Data sheets: their columns, and the rows that charts and tables ask for. */
export function biDataRoutes(server: SampleServer): { datasets: Dataset[] } {
  const datasets = server.seed === 'demo' ? createDatasets(server.now) : [];
  const find = ({ params, organisationId }: SampleRequest) =>
    datasets.find(({ id, organisation }) => String(id) === params.id && organisation === organisationId);

  server.get('/api/yqt/datasheet/:id/', (request) => {
    const dataset = find(request);
    if (!dataset) return notFound();
    const { id, name, columns } = dataset;
    return { id, name, columns };
  });

  server.post('/api/yqt/datasheet/:id/data/', (request) => {
    const dataset = find(request);
    if (!dataset) return notFound();
    const { params, row } = request.body as { params?: { name: string; value: unknown }[]; row?: number | null };
    return dataOf(dataset, params ?? [], row ?? 0, request.account);
  });

  return { datasets };
}

/** The rows that hold one of the values of every parameter; `limit` 0 gives all. Calculated columns have no values. */
function dataOf(
  { columns, rows, confidential }: Dataset,
  params: { name: string; value: unknown }[],
  limit: number,
  account: Account,
) {
  const names = columns.filter(({ formula }) => !formula).map(({ name }) => name);
  const tests = params
    .map(({ name, value }) => ({ place: names.indexOf(name), values: String(value ?? '').split(',') }))
    .filter(({ place, values }) => place >= 0 && values[0] !== '');
  const found = rows.filter((row) => tests.every(({ place, values }) => values.includes(String(row[place]))));
  const data = limit > 0 ? found.slice(0, limit) : found;
  const masked = account.role === 'viewer' ? confidential : [];
  if (masked.length === 0) return { columns: names, data, masked_columns: {} };
  return {
    columns: names,
    data: data.map((row) => row.map((value, place) => (masked.includes(names[place]!) ? null : value))),
    masked_columns: Object.fromEntries(masked.map((name) => [name, { mask_type: 'col_permission' }])),
  };
}
