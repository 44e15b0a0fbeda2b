/*
 * Keeps the saved queries of readers in one array in memory, which the handlers share and the
 * caller gets too. Unless the seed is empty, it starts with sample plans for the first account.
 * Listing, changing and deleting look only at plans of the asking account, so somebody else's plan
 * is answered like one that doesn't exist.
 */
import { randomUUID } from 'node:crypto';
import { accounts } from '../data/company';
import { parameterQueries, samplePlans } from '../data/reports/parameterQuery';
import { notFound, type SampleRequest } from '../http';
import type { SampleServer } from '../server';

interface StoredPlan {
  id: string;
  /** Whose it is. */
  user: number;
  report: string;
  plan: unknown;
  plan_name: unknown;
}

/** What readers of reports leave behind: their saved queries, and the log of what they did. */
export function queryPlanRoutes(server: SampleServer): { plans: StoredPlan[] } {
  // With no accounts at all, the sample plans belong to user 0.
  const [{ id: user } = { id: 0 }] = accounts;
  const plans: StoredPlan[] =
    server.seed === 'empty'
      ? []
      : parameterQueries.flatMap(({ id: report }) =>
          samplePlans(server.now).map((plan) => ({ id: randomUUID(), user, report: String(report), ...plan })),
        );
  const find = ({ params, account }: SampleRequest) =>
    plans.find((plan) => plan.id === params.id && plan.user === account.id);

  server.get('/api/yqt/query_plan/', ({ query, account }) =>
    plans.filter((plan) => plan.user === account.id && (!query.report || plan.report === query.report)),
  );
  server.post('/api/yqt/query_plan/', ({ body, account }) => {
    const { plan, plan_name, report } = body;
    // The report is kept as text because the list compares it by === with the query parameter: a
    // stored number 5 would not match '5'.
    const stored = { id: randomUUID(), user: account.id, report: String(report), plan, plan_name };
    plans.push(stored);
    return stored;
  });
  for (const method of ['PUT', 'PATCH']) {
    server.route(method, '/api/yqt/query_plan/:id/', (request) => {
      const found = find(request);
      if (!found) return notFound();
      // Defaults stand in for undefined only, so a field left out keeps its value, for PUT as for
      // PATCH, while an explicit null is stored.
      const { plan = found.plan, plan_name = found.plan_name } = request.body;
      return Object.assign(found, { plan, plan_name });
    });
  }
  server.route('DELETE', '/api/yqt/query_plan/:id/', (request) => {
    const found = find(request);
    if (!found) return notFound();
    // Taken out in place, since the caller holds the same array.
    plans.splice(plans.indexOf(found), 1);
    return {};
  });
  server.post('/api/yqt/op_log/', () => ({}));
  return { plans };
}
