/*
 * Builds the calls for skills, the files inside them, prompt templates and the scenario templates
 * that come with a skill. Lists share one helper that unwraps pages, and `given` strips empty
 * query members before they are sent. Whatever carries a file goes out as a multipart form made by
 * `formOf`, while other changes are plain bodies. `denormalizeRequirements` stands apart from the
 * calls: it brings the requirements of a form into the shape that `NewSkill` takes, so it has to
 * run before the skill is sent.
 */
import { sendImport } from '../../shell/core/sendImport';
import { changedRecord, reading } from '../../shell/core/service';
import {
  type AgentHttp,
  agentPath,
  formOf,
  found,
  given,
  type Id,
  type Page,
  type ServerRecord,
  unwrapList,
} from './request';

export interface SkillConfig {
  id: Id;
  /** Set when the skill is made, and never changed. */
  name: string;
  display_name?: string;
  description?: string;
  /** Skills of one scope can be listed by it. */
  scope?: string;
  tool_policy?: string;
  /**
   * An array here, while `NewSkill` takes the same field as text joined by ",". The same goes for
   * `allowed_tools`.
   */
  capability_tools?: string[];
  allowed_tools?: string[];
  /** The organisation's switch on its management page; absent means on. */
  is_active?: boolean;
  /** The user's own switch, which counts only while the organisation's is on. */
  user_active?: boolean;
  org_active?: boolean;
  connector_requirements?: StoredRequirement[];
  metadata?: ServerRecord;
  /** The path inside the skill's folder. */
  icon?: string;
  icon_url?: string;
  source_ns?: string;
  /** Comes with the platform: its text can't be changed. */
  is_system?: boolean;
  update_time?: string;
}

/** Older records name a single type. */
export interface StoredRequirement {
  connector_type?: string | string[];
  instance_ref?: string;
}

export interface SkillFile {
  path: string;
  size?: number;
}

export interface ToolEntry {
  name: string;
  display_name?: string;
  namespace?: string;
  namespace_display_name?: string;
  tier?: string;
}

/**
 * Only `name` and `skill_md` are required; `formOf` leaves out whatever is undefined or null.
 */
export interface NewSkill {
  name: string;
  display_name?: string;
  description?: string;
  scope?: string;
  tool_policy?: string;
  /** Tool names joined by ",". */
  capability_tools?: string;
  allowed_tools?: string;
  is_active?: boolean;
  source_ns?: string;
  metadata?: ServerRecord;
  connector_requirements?: ConnectorRequirement[];
  artifact_refs?: unknown[];
  /** A file "SKILL.md" of type "text/markdown". */
  skill_md: File;
  references?: File[];
}

/**
 * The type is a list even when there is just one, unlike in `StoredRequirement`.
 */
export interface ConnectorRequirement {
  connector_type: string[];
  instance_ref?: string;
}

export interface PromptTemplate {
  id: Id;
  title: string;
  content?: string;
  skill_id?: Id;
  skill_name?: string;
  usage_instruction?: string;
  related_datasheets?: unknown[];
  is_pinned?: boolean;
  is_active?: boolean;
}

export interface SkillGenerationContext {
  tool_candidates?: { name?: string }[];
  connector_requirements?: { connector_type?: string | string[]; instance_ref?: string }[];
  [member: string]: unknown;
}

/**
 * The members of `NewSkill` that are sent as text parts, in this order. One that is added to
 * `NewSkill` but not here is never sent. Objects and arrays such as `metadata` go as JSON, and an
 * `is_active` of false goes as "false". The files are appended separately.
 */
const TEXT_PARTS = [
  'name',
  'display_name',
  'description',
  'scope',
  'tool_policy',
  'capability_tools',
  'allowed_tools',
  'is_active',
  'source_ns',
  'metadata',
  'connector_requirements',
  'artifact_refs',
] as const;

export function skillCalls(http: AgentHttp) {
  const list = async <Item>(path: string, params?: Record<string, unknown>) =>
    unwrapList(await http.get<Item[] | Page<Item>>(path, { params }));
  const skillPath = (id: Id, ...rest: Id[]) => agentPath('skill-configs', id, ...rest);
  const templates = agentPath('prompt-templates');
  const templatePath = (id: Id, ...rest: Id[]) => agentPath('prompt-templates', id, ...rest);

  return {
    getTools: () => list<ToolEntry>(agentPath('tools')),

    // A scope changes the path, the rest goes into the query. `given` drops falsy values, so
    // `activeOnly: false` sends no `is_active` at all and means "no filter", not "only inactive
    // ones". `{ page: 2, pageSize: 50 }` becomes `p` 2 and `count` 50.
    getSkillConfigs: ({ scope, activeOnly = false, page, pageSize }: SkillQuery = {}) =>
      list<SkillConfig>(
        scope ? agentPath('skill-configs', 'by-scope', scope) : agentPath('skill-configs'),
        given({ is_active: activeOnly, p: page, count: pageSize }),
      ),
    getWorkspaceSkillConfigs: ({ page, pageSize }: Pick<SkillQuery, 'page' | 'pageSize'> = {}) =>
      list<SkillConfig>(agentPath('skill-configs', 'workspace'), given({ p: page, count: pageSize })),
    getAvailableSkills: () => list<SkillConfig>(agentPath('skill-configs', 'available')),
    // The second function finds the record by its id in the skill list. `found` compares ids as
    // text, so 7 matches "7", and throws if the skill is not there.
    updateSkillConfig: (id: Id, patch: Partial<SkillConfig>) =>
      changedRecord(http.patch<SkillConfig>(skillPath(id), patch), async () =>
        found(await list<SkillConfig>(agentPath('skill-configs')), id),
      ),
    deleteSkillConfig: (id: Id) => http.delete<void>(skillPath(id)),
    /** The user's own switch, beside the organisation's. */
    toggleSkillConfig: (id: Id, isActive: boolean) =>
      http.post<SkillConfig>(skillPath(id, 'toggle'), { is_active: isActive }),
    // Without the "blob" type the zip's bytes would be read as text and damaged.
    downloadSkillZip: (id: Id) => http.get<Blob>(skillPath(id, 'download'), { responseType: 'blob' }),
    // The same address as `getSkillFiles`; it is the `path` in the query that asks for one file's
    // content instead of the list.
    readSkillFile: (id: Id, path: string) =>
      http.get<string>(skillPath(id, 'files'), { params: { path }, responseType: 'text' }),
    getSkillFiles: (id: Id) => http.get<SkillFile[]>(skillPath(id, 'files')),
    writeSkillFile: (id: Id, path: string, content: string) =>
      http.put<ServerRecord>(skillPath(id, 'files'), { path, content }),
    deleteSkillFile: (id: Id, path: string) => http.delete<void>(skillPath(id, 'files'), { params: { path } }),

    // Each reference is a part of its own under the repeated name "references": two files make two
    // parts, none makes no part.
    createSkillWithFiles: (skill: NewSkill) =>
      http.post<SkillConfig>(
        agentPath('skill-configs', 'create-with-files'),
        formOf([
          ...TEXT_PARTS.map((name): [string, unknown] => [name, skill[name]]),
          ['skill_md', skill.skill_md],
          ...(skill.references ?? []).map((file): [string, unknown] => ['references', file]),
        ]),
        { listedAt: agentPath('skill-configs') },
      ),
    // The default applies only when `targetDir` is undefined; an empty string is sent as it is.
    uploadSkillAsset: (id: Id, file: File, targetDir = 'assets') =>
      http.post<ServerRecord>(
        skillPath(id, 'upload-asset'),
        formOf([
          ['file', file],
          ['target_dir', targetDir],
        ]),
      ),
    // An empty name or namespace is turned into undefined so that `formOf` leaves the part out
    // instead of sending "". The upload is passed as a function, so `sendImport` decides when it
    // starts, and it gets a read of the skill list beside it.
    installSkillFromZip: (file: File, preferredName = '', sourceNs = 'user') =>
      sendImport(
        () =>
          http.post<SkillConfig>(
            agentPath('skill-configs', 'install-from-zip'),
            formOf([
              ['zip', file],
              ['name', preferredName || undefined],
              ['source_ns', sourceNs || undefined],
            ]),
          ),
        () => http.get(agentPath('skill-configs')),
      ),
    /** What a run needs to turn a conversation into a skill. */
    prepareSkillGenerationContext: (request: { conversation_id: Id; message_id?: Id }) =>
      http.post<SkillGenerationContext>(agentPath('skill-configs', 'generation-context'), request, reading),

    // Without a `skill_id` the query is empty and the list is not narrowed to a skill.
    getSkillPromptTemplates: (query: { skill_id?: Id } = {}) => list<PromptTemplate>(templates, given(query)),
    getSkillPromptTemplatesForChat: () => list<PromptTemplate>(agentPath('prompt-templates', 'chat')),
    createSkillPromptTemplate: (template: Partial<PromptTemplate>) =>
      http.post<PromptTemplate>(templates, template, { listedAt: templates }),
    updateSkillPromptTemplate: (id: Id, template: Partial<PromptTemplate>) =>
      http.patch<PromptTemplate>(templatePath(id), template),
    deleteSkillPromptTemplate: (id: Id) => http.delete<void>(templatePath(id)),
    // Sends no wanted state, unlike `toggleSkillConfig`, so repeating the call is not the same as
    // making it once.
    togglePinSkillPromptTemplate: (id: Id) => http.post<PromptTemplate>(templatePath(id, 'toggle-pin')),
    getSkillScenarioTemplates: (skillId: Id) => list<ScenarioTemplate>(skillPath(skillId, 'scenario-templates')),
    getSkillScenarioTemplate: (skillId: Id, path: string) =>
      http.get<{ title: string; usage_instruction?: string; content: string }>(
        skillPath(skillId, 'scenario-templates', 'content'),
        { params: { path } },
      ),
  };
}

/** An example of use that comes with a skill. */
export interface ScenarioTemplate {
  path?: string;
  name?: string;
  title?: string;
  usage_instruction?: string;
}

interface SkillQuery {
  scope?: string;
  activeOnly?: boolean;
  page?: number;
  pageSize?: number;
}

/** The connector requirements of a skill form in the server's form. */
export function denormalizeRequirements(requirements: unknown): ConnectorRequirement[] {
  // Anything but an array, such as a missing field, counts as no requirements.
  if (!Array.isArray(requirements)) return [];
  return requirements.flatMap((requirement: { connector_type?: unknown; instance_ref?: string } | null) => {
    // Wrapping and flattening makes one list of a single type, a list or nothing: "mcp_server"
    // becomes ["mcp_server"], ["a", null] becomes ["a"], and a null requirement becomes [].
    const types = [requirement?.connector_type].flat().filter(Boolean).map(String);
    // Inside `flatMap` an empty array drops the entry, so a requirement without a type is not
    // sent.
    if (!types.length) return [];
    // An instance is kept only beside the type "mcp_server"; for other types it is discarded even
    // if the form still holds one.
    const instance = types.includes('mcp_server') ? requirement?.instance_ref : undefined;
    // With no instance the key itself is absent, not present with an undefined value.
    return [{ connector_type: types, ...(instance && { instance_ref: instance }) }];
  });
}
