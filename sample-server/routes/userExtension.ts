/*
 * Joins further attributes to an organisation's people by user name, out of a data sheet. The PUT
 * route reads the sheet and stores the configuration, the attributes and the account that read
 * them; `renew` later reads again as that account. `attributesOf` and the context route take what
 * is in force and never run a query. The preview reads a sheet without storing anything.
 */
import type { Id } from '../../renderer/contracts/widget';
import type { Account } from '../data/company';
import { staffAttributes } from '../data/tables/staffAttributes';
import { reply, type SampleRequest } from '../http';
import { page } from '../paging';
import type { SampleServer } from '../server';
import type { Cell } from '../store';

interface ExtensionConfig {
  enabled: boolean;
  sheet_id: string | null;
  username_field_id: string | null;
}

interface Attributes {
  /**
   * Without the column that holds the user names, which is the key of `people`.
   */
  columns: { key: string; title: string; data_type: number }[];
  /** The attributes of each person by user name. */
  people: Map<string, Record<string, Cell>>;
}

export interface UserExtensionControl {
  /** What rules can compare with: the account's own names and the attributes that the organisation keeps of it. */
  attributesOf(account: Account): Record<string, string>;
  /** Reads them again, unless that was a moment ago: people move, and the rows that they see go by it. */
  renew(organisation: number): Promise<void>;
}

type SheetReader = Pick<SampleRequest, 'account' | 'organisationId'>;

const MOMENT_MS = 1000;
/**
 * Shared by all organisations that have no attributes in force, so nobody may write to its map.
 */
const NOTHING: Attributes = { columns: [], people: new Map() };

/** Further attributes of an organisation's people, from one of its data sheets. */
export function userExtensionRoutes(server: SampleServer): UserExtensionControl {
  const first: ExtensionConfig = { enabled: true, sheet_id: '127', username_field_id: '用户名' };
  const off: ExtensionConfig = { enabled: false, sheet_id: null, username_field_id: null };
  const isDemo = server.seed === 'demo';
  const settings = new Map<number, ExtensionConfig>(isDemo ? [[1, first]] : []);
  const inForce = new Map<number, Attributes>();
  // Whose account reads the sheet, and when it last did. The demo's preset has no entry, so
  // `renew` leaves its attributes alone until a configuration is saved.
  const readers = new Map<number, { account: Account; time: number }>();
  if (isDemo) inForce.set(1, join(staffAttributes.columns, [...staffAttributes.rows(server.now)], '用户名'));

  // The query and the columns are asked for the same account, because `join` matches cells to
  // columns by their place.
  async function read({ account, organisationId }: SheetReader, sheet: Id, field: string): Promise<Attributes> {
    const { data } = await server.store.run(organisationId, server.store.sheet(sheet, account));
    const columns = server.store.columns(sheet, account).map(({ o_name, data_type }) => ({ name: o_name, data_type }));
    return join(columns, data, field);
  }

  const address = '/api/yqt/user/extension_config/';
  server.get(address, ({ organisationId }) => ({ data: settings.get(organisationId) ?? off }));
  server.route('PUT', address, async (request) => {
    const { account, organisationId, body } = request;
    const { operationCodes } = server.areas.permissions.summary(account, organisationId);
    if (!operationCodes.includes('f_user_extension_edit')) return reply(403, { detail: '没有修改用户属性的权限' });
    const { enabled, sheet_id, username_field_id } = body as unknown as ExtensionConfig;
    // Read before anything is stored: when the sheet can't be read, the earlier configuration and
    // its attributes stay in force. Switched off or without a sheet, no attributes remain.
    const attributes = enabled && sheet_id ? await read(request, sheet_id, String(username_field_id)) : NOTHING;
    const saved = { enabled, sheet_id, username_field_id };
    settings.set(organisationId, saved);
    inForce.set(organisationId, attributes);
    // As he is now: people go on moving when he has left.
    readers.set(organisationId, { account: { ...account }, time: Date.now() });
    return { data: saved };
  });

  server.post('/api/yqt/user/extension_preview/', async (request) => {
    const { sheet_id, username_field_id, page: p = 1, page_size = 20, system_username = '' } = request.body;
    const { columns, people } =
      sheet_id && username_field_id ? await read(request, sheet_id as Id, String(username_field_id)) : NOTHING;
    // Filtered before paging, so that the pages are cut from the people found.
    const found = server.areas.accounts
      .peopleOf(request.organisationId)
      .filter(({ username }) => username.includes(String(system_username)));
    const { results, count } = page(found, { p: String(p), count: String(page_size) });
    // A person whom the sheet doesn't list gets no further fields, as spreading undefined adds
    // nothing.
    const rows = results.map(({ id, username, name }) => ({ id, username, realname: name, ...people.get(username) }));
    return { data: { extension_columns: columns, results: rows, count, page: p, page_size } };
  });

  const control: UserExtensionControl = {
    async renew(organisationId) {
      const { enabled, sheet_id, username_field_id } = settings.get(organisationId) ?? off;
      const reader = readers.get(organisationId);
      // Returns at once when there is nothing to read, no one to read as, or the last reading
      // began less than a second ago.
      if (!enabled || !sheet_id || !reader || Date.now() - reader.time < MOMENT_MS) return;
      // Set before the wait, so requests that come in meanwhile don't start a second reading. A
      // failed one also counts and is tried again after a second.
      reader.time = Date.now();
      try {
        const attributes = await read({ ...reader, organisationId }, sheet_id, String(username_field_id));
        // Saving a configuration puts a new object into `readers`. If that happened during the
        // wait, this result belongs to the former sheet and is dropped.
        if (readers.get(organisationId) === reader) inForce.set(organisationId, attributes);
      } catch {
        // The sheet is gone: what was known holds until an administrator chooses another one.
      }
    },
    attributesOf({ id, username, organisations }) {
      // Goes by the first organisation of the account, whichever one a request is for.
      const own = inForce.get(organisations[0] ?? 0)?.people.get(username) ?? {};
      // Empty attributes are left out altogether, while 0 and false stay and become text.
      const known = Object.entries(own).filter(([, value]) => value !== null && value !== '');
      // The account's own three values come last, so a sheet column called `userid` can't replace
      // them. Id 42 gives the `empno` YL00042.
      return {
        ...Object.fromEntries(known.map(([key, value]) => [key, String(value)])),
        ...{ username, userid: String(id), empno: `YL${String(id).padStart(5, '0')}` },
      };
    },
  };
  server.get('/api/yqt/user/extension_context/', ({ account, organisationId, query }) => ({
    fields: inForce.get(organisationId)?.columns ?? [],
    ...(!query.fields_only && { values: control.attributesOf(account) }),
  }));
  return control;
}

/**
 * Turns rows into a map by the text of the cell in column `field`; the other cells become named
 * attributes, null where a row is too short. When two rows have the same user name, the later one
 * wins.
 */
function join(
  columns: readonly { name: string; data_type: number }[],
  rows: readonly Cell[][],
  field: string,
): Attributes {
  const names = columns.map(({ name }) => name);
  const place = names.indexOf(field);
  const others = columns.filter(({ name }) => name !== field);
  return {
    columns: others.map(({ name, data_type }) => ({ key: name, title: name, data_type })),
    people: new Map(
      rows.map((row) => [
        String(row[place]),
        Object.fromEntries(others.map(({ name }) => [name, row[names.indexOf(name)] ?? null])),
      ]),
    ),
  };
}
