/*
 * Turns a request into the note that the audit log keeps about it. AUDITED maps a method and
 * address to a function that looks up the named records while the server still holds them
 * unchanged, and gives module, action and names, or nothing where no note is due. For users, the
 * entries of `changesOf` are spread before the single ones, because a later key replaces an equal
 * earlier one: so `account` takes over the PATCH.
 */
import type { AuditAction, AuditModule } from '../../renderer/contracts/audit';
import { isRecord, listOf } from '../../renderer/kernel/records';
import type { SampleRequest } from '../http';
import type { SampleServer } from '../server';

export interface AuditNote {
  module: AuditModule;
  action: AuditAction;
  /** Whom or what it concerns. */
  note: string;
}

/** Is asked before the change: afterwards nothing tells the name of what was deleted. */
type Audited = (request: SampleRequest, server: SampleServer) => AuditNote | undefined;

interface Named {
  id: unknown;
  name?: unknown;
  scope?: unknown;
}
type Records = (server: SampleServer, organisation: number) => readonly Named[];

const people: Records = ({ areas }, organisation) => areas.accounts.peopleOf(organisation);
const departments: Records = ({ areas }, organisation) => areas.organisation.departmentsOf(organisation);
const roles: Records = ({ areas }, organisation) => areas.organisation.rolesOf(organisation);
const watermarks: Records = ({ areas }) => areas.watermarks.watermarks;
const PRINCIPALS: Record<string, Records | undefined> = { user: people, department: departments, role: roles };

/**
 * Names come in the order of the records, not of the ids, and ids that match nothing are left out.
 * Ids are compared as text, so ['7', 3] finds the records 3 and 7.
 */
const namesOf = (records: readonly Named[], ids: readonly unknown[]): string => {
  const wanted = new Set(ids.map(String));
  return records
    .filter(({ id }) => wanted.has(String(id)))
    .map(({ name }) => name)
    .join('、');
};

/** A change of the records that the address or the request names. What somebody has for himself alone is not noted. */
const change =
  (module: AuditModule, action: AuditAction, records: Records): Audited =>
  ({ params, body, organisationId }, server) => {
    const ids = params.id ? [params.id] : listOf(body.ids);
    const all = records(server, organisationId);
    // Only the first id decides whether the matter is private. Where no stored record matches, as
    // for a new one, the body is judged instead.
    const first = all.find(({ id }) => String(id) === String(ids[0])) ?? (body as unknown as Named);
    if (first.scope === 'user') return undefined;
    // A rename is noted under the old name, since stored names win; the body's name serves where
    // they give nothing.
    return { module, action, note: namesOf(all, ids) || String(body.name ?? body.realname ?? body.username ?? '') };
  };

/**
 * `address` must end with a slash, because `:id/` is appended to it directly.
 */
const changesOf = (address: string, module: AuditModule, records: Records): Record<string, Audited> => ({
  [`POST ${address}`]: change(module, 'create', records),
  [`PATCH ${address}:id/`]: change(module, 'update', records),
  [`PUT ${address}:id/`]: change(module, 'update', records),
  [`DELETE ${address}:id/`]: change(module, 'delete', records),
  [`POST ${address}:id/move/`]: change(module, 'move', records),
});

/** Whose rights change. */
const rights: Audited = ({ body, organisationId }, server) => {
  const { type, id } = isRecord(body.principal) ? body.principal : {};
  // An unknown type finds no reader, which leaves the list and so the note empty.
  const found = PRINCIPALS[String(type)]?.(server, organisationId) ?? [];
  // Where `targetIds` are given, they are named instead of the principal, but looked up among
  // records of the principal's type.
  return { module: 'permission', action: 'update', note: namesOf(found, listOf(body.targetIds ?? id)) };
};

/**
 * The action depends on the body, so the note's function is made anew for each request. An empty
 * password counts as an update.
 */
const account: Audited = (request, server) =>
  change('user', request.body.password ? 'reset_password' : 'update', people)(request, server);

/** The changes that the organisation's audit log tells of. */
export const AUDITED: Partial<Record<string, Audited>> = {
  ...changesOf('/api/yqt/user/', 'user', people),
  'PATCH /api/yqt/user/:id/': account,
  'POST /api/yqt/user/set_yqt_type/': account,
  'POST /api/yqt/user/set_admin/': account,
  ...changesOf('/api/yqt/department/', 'department', departments),
  ...changesOf('/api/yqt/role/', 'role', roles),
  'PATCH /api/yqt/org/update_profile/': change('organisation', 'update', () => []),
  'PUT /api/yqt/permissions/explicit/batch/': rights,
  'POST /api/yqt/permissions/explicit/copy/': rights,
  ...changesOf('/api/yqt/watermark/', 'watermark', watermarks),
  ...changesOf('/api/yqt/masking_rule/', 'masking', ({ areas }) => areas.maskingRules.rules),
  ...changesOf('/api/yqt/datasource/', 'connection', ({ areas }, own) => areas.databaseConnections.of(own)),
  ...changesOf('/external-connections/', 'connection', ({ areas }) => areas.externalConnections.connections),
  ...changesOf('/api/agents/llm-providers/', 'model', ({ areas }) => [
    ...(areas.agentCatalog.collections.get('llm-providers')?.values() ?? []),
  ]),
};
