import type { ParamValues } from '../../renderer/contracts/data';
import { notFound } from '../http';
import { readableSheet } from '../permissions/portalContent';
import type { SampleServer } from '../server';

/** The rows of data sheets, as charts and tables ask for them. */
export function biDataRoutes(server: SampleServer): void {
  const { store } = server;

  /** The rows that hold one of the values of every parameter; `row` 0 gives all. Calculated columns have no values. */
  server.post('/api/yqt/datasheet/:id/data/', async ({ params: { id: asked = '' }, body, ...reader }) => {
    const { account, organisationId } = reader;
    const id = server.areas.forms.sheetOf(asked);
    const { params = [], row } = body as { params?: ParamValues; row?: number | null };
    const select = store.sheet(id, account, params); // says so to whoever may not use it
    if (!readableSheet(server, reader, id)) return notFound();
    const rows = await store.run(organisationId, select, { rows: row || undefined });
    return { ...rows, masked_columns: store.maskedColumns(id, account) };
  });
}
