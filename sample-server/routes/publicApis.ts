import { administrator } from '../data/company';
import { monthlySales } from '../data/tables/orderTargets';
import { reply, type SampleRequest } from '../http';
import type { SampleServer } from '../server';

/** With these, reports read data sheets as any other program does: without a login. */
export const API_ACCESS = { key: 'demo', secret: 'movara2026' };

/** One that was given a path of its own, and takes its parameters in a body. */
export const HEADCOUNT_API = { name: '部门人数', path: '12', request_method: 1, sheet: 103 };

/** A service outside the data centre, with rows deep in its answer. Anybody may ask it. */
export const SALES_SERVICE = { name: 'sales', path: '/s/open/sales/' };

/** The data centre's sheets as web services. Each has its id as path, and takes its parameters by name. */
export function publicApiRoutes(server: SampleServer): void {
  server.get(SALES_SERVICE.path, () => ({ result: { items: monthlySales(server.now) } }), { open: true });

  const isKnown = ({ headers }: SampleRequest) =>
    headers.authorization === `ApiToken ${API_ACCESS.key};${API_ACCESS.secret}`;
  const refused = () => reply(401, { detail: '访问密钥无效' });
  const sheets = () => server.areas.dataAssets.of(1, administrator).filter((sheet) => sheet.public);

  server.get(
    '/s/public/api/',
    (request) =>
      isKnown(request)
        ? {
            results: [
              ...sheets().map(({ id, name }) => ({ name, path: String(id), request_method: 0 })),
              HEADCOUNT_API,
            ],
          }
        : refused(),
    { open: true },
  );
  const rows = (request: SampleRequest, values: Record<string, unknown>) => {
    if (!isKnown(request)) return refused();
    const { path } = request.params;
    const own = path === HEADCOUNT_API.path ? String(HEADCOUNT_API.sheet) : path;
    const sheet = sheets().find(({ id }) => String(id) === own);
    if (!sheet) return reply(404, { detail: '接口不存在' });
    const params = Object.entries(values).map(([name, value]) => ({ name, value }));
    return server.store.run(1, server.store.sheet(sheet.id, administrator, params));
  };
  server.get('/s/public/api/:path', (request) => rows(request, request.query), { open: true });
  server.post('/s/public/api/:path', (request) => rows(request, request.body), { open: true });
}
