import type { ExplicitPermission, GrantRecord } from '../../contracts/grants';
import { upsertRpPt } from '../../shell/core/explicitPermissions';
import type { Principal } from './GrantIndex';
import type { TargetNode } from './resourceTree';
import type { RulesFromElsewhere } from './verdicts';

/** What a click writes. Unless a view says otherwise, it is the clicked code alone. */
export interface Change {
  permissions: GrantRecord;
  clear_permissions?: ExplicitPermission[];
}

/** Who gets what by a change in a row, and what he has of his own there. */
export interface Pair {
  principal: Principal;
  /** The principal's name, with which a person is told from others. */
  who: string;
  target: TargetNode;
  grant: GrantRecord;
  /** Rules that hold beside or in place of his own. */
  elsewhere?: RulesFromElsewhere;
}

/** Names what a click changes, for `Grants`. */
export const cellOf = (row: unknown, code: string) => `${row}:${code}`;

export const saveChange = (
  module: string,
  { principal, target, grant }: Pick<Pair, 'principal' | 'target' | 'grant'>,
  { permissions, clear_permissions }: Change,
) =>
  upsertRpPt({
    module_type: module,
    principal_type: principal.type,
    principal_id: principal.id,
    target_type: target.isGroup ? 'folder' : 'resource',
    instance_id: target.id,
    permissions,
    known: grant,
    clear_permissions,
  });
