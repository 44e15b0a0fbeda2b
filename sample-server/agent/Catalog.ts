import type { ActionId } from '../../renderer/contracts/permissions';
import type { Account } from '../data/company';
import { notFound, reply, type SampleRequest } from '../http';
import type { SampleServer } from '../server';

export const path = (rest: string) => `/api/agents/${rest}`;

/** Collections of whose records the use can be denied, with the module of these rights. */
const MODULES: Record<string, string | undefined> = {
  'knowledge-bases': 'knowledge_base',
  'skill-configs': 'enterprise_skill',
  'digital-employees': 'digital_employee',
};

/** What somebody has made for himself has his id as `owner`: nobody else finds it. */
export type Item = { id: string; [field: string]: unknown };

/** Skills name their source, all else its scope. */
const isPersonal = ({ scope, source_ns }: Record<string, unknown>) => scope === 'user' || source_ns === 'user';

export const isOthers = (item: Item | undefined, { id }: Account): boolean =>
  item?.owner !== undefined && item.owner !== id && isPersonal(item);

interface CollectionOptions {
  /** What each change needs. */
  rights?: { add: ActionId; edit: ActionId; delete: ActionId };
  /** What the server tells of a record. */
  tell?(item: Item, request: SampleRequest): unknown;
  /** Changes a record before it is stored; `before` is the stored one. */
  take?(body: Record<string, unknown>, before: Item | undefined, request: SampleRequest): Record<string, unknown>;
  /** What a delete does, when it is more than to take the record out. */
  remove?(item: Item): void;
}

/** Collections of records under /api/agents/: "x" answers at /x/ and /x/<id>/. */
export class Catalog {
  readonly collections = new Map<string, Map<string, Item>>();
  #added = 0;

  constructor(readonly server: SampleServer) {}

  newId(name: string): string {
    this.#added += 1;
    return `${name}-new-${this.#added}`;
  }

  /** Those records of a collection that the user may use. */
  usable(request: SampleRequest, name: string): Item[] {
    const module = MODULES[name];
    const items = [...(this.collections.get(name)?.values() ?? [])].filter((item) => !isOthers(item, request.account));
    return module ? items.filter(({ id }) => this.server.areas.permissions.mayUse(request, module, id)) : items;
  }

  collection(
    name: string,
    seeds: readonly { id: string }[],
    { rights, tell = (item) => item, take = (body) => body, remove }: CollectionOptions = {},
  ): Map<string, Item> {
    const { server } = this;
    const items = new Map((server.seed === 'demo' ? seeds : []).map((seed) => [seed.id, { ...seed } as Item]));
    this.collections.set(name, items);
    server.get(path(`${name}/`), (request) => {
      const { query } = request;
      const { p: _page, count: _count, ...wanted } = query;
      const isWanted = (item: Item) =>
        Object.entries(wanted).every(([field, value]) => String(item[field] ?? '') === value);
      return pageOf(
        this.usable(request, name)
          .filter(isWanted)
          .map((item) => tell(item, request)),
        query,
      );
    });
    const check = (request: SampleRequest, action: 'add' | 'edit' | 'delete') => {
      if (rights) server.areas.permissions.check(request, rights[action]);
    };
    server.post(path(`${name}/`), (request) => {
      check(request, 'add');
      const taken = take(request.body, undefined, request);
      const own = isPersonal(taken) && { owner: request.account.id };
      return tell(this.add(items, name, { ...taken, ...own }), request);
    });
    server.get(path(`${name}/:id/`), (request) => {
      const item = this.usable(request, name).find(({ id }) => id === request.params.id);
      return item ? tell(item, request) : notFound();
    });
    const change = (request: SampleRequest) => {
      check(request, 'edit');
      const { params, body } = request;
      const item = this.usable(request, name).find(({ id }) => id === params.id);
      return item
        ? tell(Object.assign(item, take(body, item, request), { id: item.id, owner: item.owner }), request)
        : notFound();
    };
    server.route('PATCH', path(`${name}/:id/`), change);
    server.route('PUT', path(`${name}/:id/`), change);
    server.route('DELETE', path(`${name}/:id/`), (request) => {
      check(request, 'delete');
      const item = this.usable(request, name).find(({ id }) => id === request.params.id);
      if (!item) return notFound();
      if (remove) remove(item);
      else items.delete(item.id);
      return reply(204);
    });
    return items;
  }

  /** An action on one record: `act` gives the fields that it changes. */
  action(name: string, verb: string, act: (item: Item, request: SampleRequest) => Partial<Item>): void {
    this.server.post(path(`${name}/:id/${verb}/`), (request) => {
      const item = this.collections.get(name)?.get(request.params.id ?? '');
      return item && !isOthers(item, request.account) ? Object.assign(item, act(item, request)) : notFound();
    });
  }

  add(items: Map<string, Item>, name: string, body: Record<string, unknown>): Item {
    const item = { ...body, id: this.newId(name) };
    items.set(item.id, item);
    return item;
  }
}

/** A list, or a page of it when the query asks for one. */
export function pageOf<Row>(items: Row[], query: Record<string, string>) {
  if (!query.p && !query.count) return items;
  const page = Number(query.p ?? 1);
  const size = Number(query.count ?? 20);
  const next_page = page * size < items.length ? page + 1 : null;
  return { count: items.length, results: items.slice((page - 1) * size, page * size), next_page };
}
