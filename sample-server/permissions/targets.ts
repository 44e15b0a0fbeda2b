/*
 * Lists what rights can be given on in a module of an organisation, and works out under which
 * names grants for it are found. `targetsOf` gives a flat list in which `parentId` points to a
 * folder; `pathsOf` takes that whole list and returns a function that climbs from one target
 * outwards. Its result has the form that `GrantBook.decide` expects as `path`, nearest names
 * first. The operation groups are completed once, while the module loads.
 */
import type { TargetKey } from '../../renderer/contracts/grants';
import { PERMISSIONS } from '../../renderer/contracts/permissions';
import type { Id } from '../../renderer/contracts/widget';
import { connectorGroups } from '../data/agentCatalog';
import { DATA_CENTRE } from '../data/sheetRecords';
import type { SampleServer } from '../server';
import type { Realm } from './GrantBook';

/** Something on which a right can be given. */
export interface Target {
  id: Id;
  name: string;
  nodeType: 'folder' | 'resource';
  isRoot: boolean;
  /** A folder's id. */
  parentId: Id | null;
  metadata?: { type?: number; pcShow?: boolean; mobileShow?: boolean };
}

type ModuleOfPages = keyof typeof PERMISSIONS;

/** The features of the platform, in a group for each of its areas. */
export const OPERATION_GROUPS: { key: string; name: string; modules: ModuleOfPages[] }[] = [
  { key: 'analysis', name: '分析与报表', modules: ['m_report', 'm_dashboard', 'm_adhoc', 'm_document'] },
  { key: 'forms', name: '表单', modules: ['m_form'] },
  {
    key: 'data',
    name: '数据',
    modules: [
      ...(['m_connection', 'm_external_connection', 'm_datasheet', 'm_caliber', 'm_masking'] as const),
      ...(['m_push', 'm_etl', 'm_schedule', 'm_pipeline', 'm_kr'] as const),
    ],
  },
  {
    key: 'agents',
    name: '智能体',
    modules: [
      ...(['m_ai_agent', 'm_ai_task', 'm_ai_skill', 'm_ai_connector', 'm_ai_memory'] as const),
      ...(['m_ai_llm', 'm_ai_channel', 'm_ai_employee', 'm_ai_knowledge'] as const),
    ],
  },
  { key: 'portal', name: '数据门户', modules: ['m_portal', 'm_publish'] },
];
/**
 * Must be computed before the last group is pushed, as it tells which modules that group still has
 * to take in.
 */
const GROUPED = new Set(OPERATION_GROUPS.flatMap(({ modules }) => modules));
/** For whoever runs the server. No organisation can give it to its people. */
const SERVER_MODULE = 'm_server';
/**
 * A module added to PERMISSIONS but to no group above lands here by itself, and so under system
 * management.
 */
const otherModules = (Object.keys(PERMISSIONS) as ModuleOfPages[]).filter(
  (module) => !GROUPED.has(module) && module !== SERVER_MODULE,
);
OPERATION_GROUPS.push({ key: 'system_management', name: '系统管理', modules: otherModules });

const resource = (id: Id, name: string, parentId: Id | null = null): Target => ({
  id,
  name,
  nodeType: 'resource',
  isRoot: false,
  parentId,
});
/**
 * `nodeType` has to follow the spread, or 'resource' would win.
 */
const folder = (id: Id, name: string, parentId: Id | null = null): Target => ({
  ...resource(id, name, parentId),
  nodeType: 'folder',
});

/** All targets of a module, folders before what is in them. */
export function targetsOf(server: SampleServer, { module, organisation }: Realm): Target[] {
  const { areas } = server;
  // Personal records are left out, so no rights can be given on them; a missing collection gives
  // an empty list.
  const recordsOf = (collection: string) =>
    [...(areas.agentCatalog.collections.get(collection)?.values() ?? [])].filter(({ scope }) => scope !== 'user');
  const nameOf = ({ name }: Record<string, unknown>) => String(name);
  switch (module) {
    case 'data_asset': {
      const inside = new Set(areas.dataAssets.inside(DATA_CENTRE, organisation));
      // The data centre itself is not listed, so whatever lies directly in it gets null and stands
      // at the top.
      const parentOf = (id: number | undefined) => (id === DATA_CENTRE ? null : (id ?? null));
      return [
        ...areas.dataAssets.folders
          .filter((one) => one.organisation === organisation && one.id !== DATA_CENTRE && inside.has(one.id))
          .map(({ id, name, parent }) => folder(id, name, parentOf(parent))),
        ...areas.dataAssets
          .all(organisation)
          .filter((sheet) => inside.has(sheet.folder))
          .map((sheet) => resource(sheet.id, sheet.name, parentOf(sheet.folder))),
      ];
    }
    case 'data_source':
      return areas.databaseConnections.of(organisation).map(({ id, name }) => resource(id, name));
    case 'external_connection':
      return areas.externalConnections.connections
        .filter((connection) => connection.organisation === organisation && connection.scope === 'org')
        .map(({ id, name }) => resource(id, name));
    case 'portal_content':
      return areas.portal.targets(organisation);
    case 'knowledge_base':
      return [
        ...recordsOf('knowledge-base-folders').map((one) => folder(one.id, nameOf(one))),
        ...recordsOf('knowledge-bases').map((one) => resource(one.id, nameOf(one), one.folder as string | null)),
      ];
    case 'enterprise_skill':
      return recordsOf('skill-configs').map((one) => resource(one.id, nameOf(one)));
    case 'connector':
      return connectorGroups.flatMap(({ connectors }) => connectors).map(({ id, name }) => resource(id, name));
    case 'digital_employee':
      return recordsOf('digital-employees').map((one) => resource(one.id, nameOf(one)));
    case 'personnel_role':
      return areas.organisation.rolesOf(organisation).map(({ id, name }) => resource(id, name));
    case 'personnel_department': {
      const own = areas.organisation.departmentsOf(organisation);
      const parents = new Set(own.map(({ parent }) => parent));
      // A department with others below it is a folder, one without is a resource. Its key thus
      // changes from resource:5 to folder:5 with its first child; the second name in `pathsOf`
      // keeps earlier grants in force.
      return own.map(({ id, name, parent }) => (parents.has(id) ? folder : resource)(id, name, parent));
    }
    default: {
      // For 'operation:forms' this finds the group 'forms', whose module m_form becomes a folder
      // with its features inside. An unknown module gives an empty list.
      const group = OPERATION_GROUPS.find(({ key }) => module === `operation:${key}`);
      return (group?.modules ?? []).flatMap((id) => [
        folder(id, id),
        ...Object.values(PERMISSIONS[id]).map((feature: string) => resource(feature, feature, id)),
      ]);
    }
  }
}

/**
 * The names under which a target and the folders around it can have grants, the target's first. Folders and resources are
 * numbered apart, and an earlier version mixed the two up: the other kind counts where the module has nothing by that name.
 */
export function pathsOf(targets: readonly Target[]): (target: Target) => TargetKey[][] {
  const keyOf = ({ nodeType, id }: Pick<Target, 'nodeType' | 'id'>): TargetKey => `${nodeType}:${id}`;
  const known = new Map(targets.map((target) => [keyOf(target), target]));
  const namesOf = ({ nodeType, id }: Target) => {
    const other = keyOf({ nodeType: nodeType === 'folder' ? 'resource' : 'folder', id });
    // With folder 5 but no resource 5 among the targets, the folder answers to folder:5 and then
    // resource:5. If both exist, each has only its own name.
    return known.has(other) ? [keyOf({ nodeType, id })] : [keyOf({ nodeType, id }), other];
  };
  return (target) => {
    const path = [namesOf(target)];
    // A null parent asks for folder:null, which normally finds nothing and ends the climb.
    let parent = known.get(`folder:${target.parentId}`);
    // The length check stops folders that contain each other: with two targets in a ring, the path
    // ends at three entries.
    while (parent && path.length <= targets.length) {
      path.push(namesOf(parent));
      parent = known.get(`folder:${parent.parentId}`);
    }
    return path;
  };
}
