import { resolveInternalRoute } from '../../../../bridge/addresses';
import { getters } from '../../../charts/core/server/registry';
import type { DashboardEvents, PenetrationConfig, RelationMaps } from '../../../contracts/dashboard';
import { plainPeriod } from '../../../kernel/periods';
import { recordOf } from '../../../kernel/records';

type Targets = readonly { url: string; target: string }[];
type JumpRequest = DashboardEvents['_penetrate'][0];

/** A clicked value, under the names by which an address may ask for it. */
interface Clicked {
  name: string;
  realname?: string;
  value: unknown;
}

export interface DrillThrough {
  sourceId: string;
  data: { indexs?: readonly Clicked[] };
  drillthroughs: RelationMaps['drillthroughs'];
}

/** An address with the clicked values in its places: "${地区}" takes the value of that field. */
export function fillAddress(url: string, indexs: readonly Clicked[] = []): string {
  return indexs.reduce((address, { name, realname, value }) => {
    if (value === undefined || value === null) return address;
    const text = encodeURIComponent(String(value));
    return [name, realname].reduce<string>(
      (filled, field) => (field ? filled.replaceAll(`\${${field}}`, () => text) : filled),
      address,
    );
  }, url);
}

/** Whether an address leads to a page of the client: only these know what is written for an hour. */
function isOwnPage(url: string): boolean {
  if (!URL.canParse(url, location.href)) return false;
  const { href } = new URL(url, location.href);
  return resolveInternalRoute(href, location.href, getters('serverAddress')) !== undefined;
}

/** Opens everything to which a click in a widget leads. */
export function applyDrillthrough(
  { sourceId, data, drillthroughs }: DrillThrough,
  open: (address: string, target: string) => void,
): void {
  const indexs = data.indexs ?? [];
  const plain = indexs.map((own) => ({ ...own, value: plainPeriod(own.value) }));
  for (const { url, target } of drillthroughs.get(sourceId) ?? []) {
    if (url) open(fillAddress(url, isOwnPage(url) ? indexs : plain), target);
  }
}

interface JumpHost {
  open(address: string, target: string): void;
  /** Lets the page open a report, with the values that it knows besides. */
  announce(request: JumpRequest): void;
}

/** Takes clicks to other reports and addresses. */
export class PenetrateManager {
  #routes: RelationMaps['drillthroughs'];

  constructor(
    private readonly host: JumpHost,
    routes: RelationMaps['drillthroughs'],
  ) {
    this.#routes = routes;
  }

  updateRoutes(routes: RelationMaps['drillthroughs']): void {
    this.#routes = routes;
  }

  penetrate(clicked: unknown, clickEvent: unknown): void {
    const data = recordOf(clicked) as { id?: string; indexs?: Clicked[] };
    const {
      content,
      url,
      target = '_blank',
    } = recordOf(clickEvent) as {
      content?: PenetrationConfig | null;
      url?: string;
      target?: string;
    };
    if (content) {
      this.host.announce({ content, values: data.indexs?.map(({ name, value }) => ({ name, value })) ?? null });
      return;
    }
    // Of several jumps the clicked one counts. Records without one follow the relations of the dashboard.
    const sourceId = String(data.id ?? '');
    const own: Targets = url ? [{ url, target }] : (this.#routes.get(sourceId) ?? []);
    applyDrillthrough({ sourceId, data, drillthroughs: new Map([[sourceId, [...own]]]) }, this.host.open);
  }
}
