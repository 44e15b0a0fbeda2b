/** What the server keeps of the readers of reports: their saved queries, and the log of what they did. */
import type { QueryParamValue, QueryPlan } from '../../contracts/query';
import type { Id, Json } from '../../contracts/widget';
import { parameterText } from '../../dashboard/records/penetration';
import {
  createdOplog,
  delete_query_plan,
  put_query_plan,
  query_plans,
  set_query_plan,
  update_query_plan,
} from '../../services/queryPlans';
import { getShareUID } from '../../shell/core/shareIdentity';

export interface ReportIdentity {
  id: Id;
  name?: string;
}

type PlanAction = 'add' | 'edit' | 'delete';

/** A plan of which only the name has changed. */
const RENAMED = '1';

/** Keeps a change of a saved query. `done` hears of success alone, and learns the id of a new one. */
export async function keepQueryPlan(
  { id: report }: ReportIdentity,
  plan: QueryPlan,
  action: PlanAction,
  done: (id?: Id) => void,
): Promise<void> {
  const data = { plan: JSON.stringify(plan.plan), plan_name: plan.name, report };
  const { id = '' } = plan;
  try {
    if (action === 'add') return done((await set_query_plan(data)).id);
    if (action === 'delete') await delete_query_plan({ id });
    else if (String(plan.Ftype) === RENAMED) await update_query_plan({ id, data: { plan_name: plan.name } });
    else await put_query_plan({ id, data });
    done();
  } catch {
    // the panel keeps what it had, and the request has told why
  }
}

/** The reader's saved queries of a report; none when they can't be read. */
export async function readQueryPlans({ id: report }: ReportIdentity): Promise<QueryPlan[]> {
  const answer = await query_plans({ report }).catch(() => []);
  const stored = Array.isArray(answer) ? answer : answer.results;
  return stored.flatMap(({ id, plan_name: name, plan }) => {
    const values = readPlan(plan);
    return values ? [{ id, name, plan: values }] : [];
  });
}

function readPlan(text: unknown): Json[] | undefined {
  try {
    const values = typeof text === 'string' ? JSON.parse(text) : text;
    return Array.isArray(values) ? values : undefined;
  } catch {
    return undefined;
  }
}

const LOGGED = { print: '使用了打印操作', download: '使用了导出操作' } as const;

/** Writes into the log of the server. Nobody hears of a failure. */
export function logUse({ id, name = '' }: ReportIdentity, use: keyof typeof LOGGED | readonly QueryParamValue[]): void {
  const query = (values: readonly QueryParamValue[]) =>
    `使用了参数查询【${values.map(({ name: parameter, value }) => `${parameter}:${parameterText(value)}`).join(',')}】`;
  const content = typeof use === 'string' ? LOGGED[use] : query(use);
  createdOplog({ report: id, report_name: name, content }, getShareUID()).catch(() => {});
}
