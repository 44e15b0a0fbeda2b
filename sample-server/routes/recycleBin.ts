/*
 * Holds deleted things in memory until they are restored or deleted for good, and serves the bin
 * of an organisation and that of each person from one list. Whoever deletes something hands it
 * over through the returned put, together with a function that undoes the deletion. Restoring
 * calls that function and then drops the entry, while deleting for good just drops it. Selections
 * start from what the request may see, so ids from another organisation select nothing.
 */
import { RefusedRequest, type SampleRequest } from '../http';
import { isWithin } from '../moments';
import { page } from '../paging';
import { repeatable } from '../random';
import type { SampleServer } from '../server';

interface BinEntry {
  id: number;
  res_desc: string;
  res_type: string;
  /** The names of who made it and who deleted it, as lists show them; people are asked for by id. */
  user: string;
  operator: string;
  update_time: string;
}

/**
 * Adds what the server filters by, and the way back. Lists rename both ids and leave out
 * organisation and restore.
 */
interface StoredEntry extends BinEntry {
  organisation: number;
  userId: number;
  operatorId: number;
  restore(): void;
}

export interface RecycleBinControl {
  /** Keeps what somebody has deleted, with the way back. */
  put(request: Pick<SampleRequest, 'account' | 'organisationId'>, entry: Deleted): void;
}

interface Deleted {
  name: string;
  type: string;
  restore(): void;
}

const KINDS = ['report', 'dashboard', 'adhoc', 'html_bi', 'datasheet', 'form'];
const FOLDERS = ['report_folder', 'datasheet_folder', 'form_folder', 'report_folder'];
const SUBJECTS = ['销售日报', '库存周转', '应收账款', '采购到货', '产线良率', '费用预算', '门店客流', '人员编制'];
const ENTRIES = 60;
/**
 * How many seeded entries the first person has deleted: places 0, 7, 14 and so on up to 49. Place
 * 56 is divisible by 7 too, but 56 / 7 is 8 and no longer below the limit.
 */
const PRIVATE = 8;

/** What was deleted, until it is restored or deleted for good. The private bin is what one has deleted oneself. */
export function recycleBinRoutes(server: SampleServer): RecycleBinControl {
  let lastId = 0;
  let entries: StoredEntry[] = [];
  // Has to stand below lastId and entries: seed is hoisted, but these two can't be used before
  // their declarations have run.
  if (server.seed === 'demo') seed();

  function seed(): void {
    const next = repeatable(60);
    const [own, ...others] = server.areas.accounts.peopleOf(1);
    const pick = <Item>(list: readonly Item[]) => list[Math.floor(next() * list.length)] as Item;
    if (!own) return;
    for (let place = 0; place < ENTRIES; place++) {
      // An index with a fraction finds nothing, so only places 0, 15, 30 and 45 become folders.
      // Place 20 gives about 1.33, hence undefined, and a kind is picked.
      const type = FOLDERS[place / 15] ?? pick(KINDS);
      const operator = place % 7 === 0 && place / 7 < PRIVATE ? own : pick(others);
      lastId += 1;
      // Goes from new to old: place 0 was deleted 2 hours before the server's time, place 1 11
      // hours and place 59 533 hours before it.
      entries.push({
        id: lastId,
        res_desc: `${pick(SUBJECTS)}${type.endsWith('folder') ? '' : ` ${2025 - (place % 3)}`}`,
        res_type: type,
        user: operator.name,
        operator: operator.name,
        update_time: new Date(server.now.getTime() - (place * 9 + 2) * 3_600_000).toISOString(),
        organisation: 1,
        userId: operator.id,
        operatorId: operator.id,
        // Nothing was removed for a seeded entry, so restoring it merely takes it out of the bin.
        restore() {},
      });
    }
  }

  const visible = ({ account, organisationId }: SampleRequest, isPrivate: boolean) =>
    entries.filter((entry) => entry.organisation === organisationId && (!isPrivate || entry.operatorId === account.id));
  const list = (request: SampleRequest, isPrivate: boolean) => {
    const { res_desc = '', user, operator, create_time_s, create_time_e } = request.query;
    // Ids are turned into text to match the query; a user or operator that is absent or empty
    // doesn't filter.
    const found = visible(request, isPrivate).filter((entry) => {
      return (
        entry.res_desc.includes(res_desc) &&
        (!user || String(entry.userId) === user) &&
        (!operator || String(entry.operatorId) === operator) &&
        isWithin(entry.update_time, create_time_s, create_time_e)
      );
    });
    const { results, count } = page(found, request.query);
    const told = ({
      organisation: _own,
      userId: user_id,
      operatorId: operator_id,
      restore: _back,
      ...entry
    }: StoredEntry) => ({ ...entry, user_id, operator_id });
    return { results: results.map(told), count };
  };
  const chosen = (request: SampleRequest) => {
    // Compared as text, so 12 and '12' choose the same entry. A body without ids chooses nothing.
    const ids = new Set(((request.body.ids as unknown[] | undefined) ?? []).map(String));
    return visible(request, request.query.scope === 'private').filter(({ id }) => ids.has(String(id)));
  };
  /** One's own bin is one's own; that of the organisation takes its right. */
  const check = ({ account, organisationId, query }: SampleRequest, code: string) => {
    // Needs no right, because chosen and visible follow the same scope and then give only what
    // this account deleted.
    if (query.scope === 'private') return;
    const { productCodes, operationCodes } = server.areas.permissions.summary(account, organisationId);
    if (![...productCodes, ...operationCodes].includes(code)) throw new RefusedRequest(403, '没有管理回收站的权限');
  };
  // Compares the objects themselves, so gone must hold entries of the list and not copies.
  const drop = (gone: readonly StoredEntry[]) => {
    const left = new Set(gone);
    entries = entries.filter((entry) => !left.has(entry));
    return { status: 'ok' };
  };

  const base = '/api/yqt/recycle_bin/';
  server.get(base, (request) => {
    // The scope is blanked out because this list is that of the organisation whatever the address
    // says; with scope=private the check would return early.
    check({ ...request, query: {} }, 'm_recycle');
    return list(request, false);
  });
  server.get(`${base}private/`, (request) => list(request, true));
  server.post(`${base}hard_delete_many/`, (request) => {
    check(request, 'f_recycle_del');
    return drop(chosen(request));
  });
  server.post(`${base}restore_many/`, (request) => {
    check(request, 'f_recycle_restore');
    const found = chosen(request);
    // Runs before the drop: if one way back throws, the whole selection stays in the bin.
    for (const { restore } of found) restore();
    return drop(found);
  });
  server.post(`${base}clear/`, (request) => {
    check(request, 'f_recycle_del');
    return drop(visible(request, request.query.scope === 'private'));
  });

  return {
    put({ account, organisationId }, { name, type, restore }) {
      lastId += 1;
      // Put in front to keep the newest first, as the seed does.
      entries.unshift({
        ...{ id: lastId, res_desc: name, res_type: type, user: account.name, operator: account.name },
        ...{ update_time: new Date().toISOString(), organisation: organisationId },
        ...{ userId: account.id, operatorId: account.id, restore },
      });
    },
  };
}
