/** What a user may do with a skill on his own page, and how its switch stands. */
import type { SkillConfig } from '../../services/agent/skills';

export interface SkillRights {
  canToggle: boolean;
  canEdit: boolean;
  canExport: boolean;
  canUninstall: boolean;
}

/** Skills of the platform are only to be read, those of the organisation to be used, and the user's own are his. */
export function getPermissions({ is_system, source_ns }: SkillConfig): SkillRights {
  const isOwn = !is_system && source_ns === 'user';
  return { canToggle: !is_system, canEdit: isOwn, canExport: !is_system, canUninstall: isOwn };
}

/** The user's own switch counts before that of the organisation, which can only forbid. */
export const activationOf = ({ user_active, org_active, is_active }: SkillConfig) => ({
  isActive: Boolean(user_active ?? org_active ?? is_active),
  isDisabled: org_active === false,
});

export const nameOf = ({ display_name, name }: SkillConfig): string => display_name || name;

export const SOURCE_NS_COLOR: Record<string, string | undefined> = { system: 'gold', org: 'blue', user: 'green' };
