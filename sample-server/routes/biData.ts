import { notFound, type SampleRequest } from '../http';
import type { SampleServer } from '../server';
import type { SheetParams } from '../store';

/** Data sheets: their columns, and the rows that charts and tables ask for. */
export function biDataRoutes(server: SampleServer): void {
  const { store } = server;
  const find = ({ params, organisationId }: SampleRequest) =>
    store.tables(organisationId).find(({ id }) => String(id) === params.id);

  server.get('/api/yqt/datasheet/:id/', (request) => {
    const table = find(request);
    if (!table) return notFound();
    const { id, name, params = [] } = table;
    return {
      id,
      name,
      columns: store.columns(id, request.account).map((column) => ({ ...column, o_name: column.name })),
      params: params.map((param, place) => ({
        key: String(place),
        name: param.name,
        value_type: 2,
        default: param.default ?? '',
        note: '',
        required: param.required ?? false,
      })),
    };
  });

  /** The rows that hold one of the values of every parameter; `row` 0 gives all. Calculated columns have no values. */
  server.post('/api/yqt/datasheet/:id/data/', async (request) => {
    const table = find(request);
    if (!table) return notFound();
    const { params, row } = request.body as { params?: SheetParams; row?: number | null };
    const sheet = store.sheet(table.id, request.account, params ?? []);
    const masked = store.maskedColumns(table.id, request.account);
    return {
      ...(await store.run(request.organisationId, sheet, { rows: row || undefined })),
      masked_columns: Object.fromEntries(masked.map((name) => [name, { mask_type: 'col_permission' }])),
    };
  });
}
