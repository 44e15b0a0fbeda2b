/** The connectors that a skill needs, while they are edited: one type in each row. */
import { denormalizeRequirements, type StoredRequirement } from '../../services/agent/skills';

export const MCP_SERVER = 'mcp_server';

export interface RequirementRow {
  connector_type?: string;
  instance_ref?: string;
  /** An untouched row goes back as it came: it may have had several types. */
  stored?: StoredRequirement;
}

const firstType = ({ connector_type }: StoredRequirement): string | undefined => [connector_type].flat()[0];

export function normalizeRequirements(requirements: unknown): RequirementRow[] {
  if (!Array.isArray(requirements)) return [];
  return requirements.map((stored: StoredRequirement) => ({
    connector_type: firstType(stored),
    ...(stored.instance_ref && { instance_ref: stored.instance_ref }),
    stored,
  }));
}

export function storedRequirements(rows: readonly RequirementRow[] | undefined): StoredRequirement[] {
  return (rows ?? []).flatMap(({ stored, ...row }) => {
    const isUntouched =
      stored && row.connector_type === firstType(stored) && (row.instance_ref || '') === (stored.instance_ref || '');
    return isUntouched && row.connector_type ? [stored] : denormalizeRequirements([row]);
  });
}
