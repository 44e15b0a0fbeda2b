/** The modules in which rights are given, in categories: the client's own order, with what the server says about them. */

import { isRecord, type PlainRecord, recordOf, recordsIn } from '../../kernel/records';
import type { TextIn } from '../../locales/texts';
import { getPermissionCatalog } from '../../services/permission';
import { loadOnce } from '../../shell/core/loadOnce';
import { onLogout, onOrganisationSwitch } from '../../shell/core/session';

export interface PermissionModule extends PlainRecord {
  key: string;
  /** Only where the server has a name of its own; the page texts have the usual ones. */
  name?: string;
  order: number;
}

export interface PermissionCategory extends PlainRecord {
  key: string;
  kind: 'resource' | 'operation';
  order: number;
  modules: PermissionModule[];
  /** Of the operations: the parts of the platform whose features are given. */
  groups?: { key: string; name?: string }[];
}

export interface PermissionCatalog extends PlainRecord {
  categories: PermissionCategory[];
}

type Module = TextIn<'pages/permissions', 'modules'>;
const CATEGORIES: Partial<Record<TextIn<'pages/permissions', 'categories'>, readonly Module[]>> = {
  data: ['data_asset', 'data_source', 'external_connection', 'caliber'],
  content: ['portal_content', 'form_data'],
  ai: ['knowledge_base', 'enterprise_skill', 'connector', 'digital_employee'],
  people: ['personnel_department', 'personnel_role'],
};
const KNOWN: ReadonlySet<string> = new Set(Object.values(CATEGORIES).flat());
const OPERATION = 'operation';
export const FIRST_MODULE = 'data_asset';

const CONTENT_CODES = ['read', 'export', 'print', 'add', 'edit', 'delete', 'import'] as const;

/** What can be allowed or denied in a module. A form has no codes: its rights are edited as a whole. */
export function getPermissionsKey(module: string): readonly string[] {
  if (operationGroup(module)) return ['grant'];
  if (module === 'portal_content') return CONTENT_CODES;
  if (module === 'form_data' || !KNOWN.has(module)) return [];
  return CATEGORIES.people?.some((one) => one === module) ? ['manage'] : ['use'];
}

/** Of "operation:data" it is "data". */
export const operationGroup = (module: string): string | undefined =>
  module.startsWith(`${OPERATION}:`) ? module.slice(OPERATION.length + 1) : undefined;

export function normalizePermissionCatalog(answer: unknown): PermissionCatalog {
  const outer = recordOf(answer);
  const catalog = isRecord(outer.data) ? outer.data : outer;
  const sent = recordsIn(catalog.categories);
  const modules = createModuleMap(sent);
  const categories = Object.entries(CATEGORIES).map(([key, keys], place): PermissionCategory => {
    const members = keys.map((module, position) => ({
      ...getModule(module, modules),
      key: module,
      order: position + 1,
    }));
    return { key, kind: 'resource', order: (place + 1) * 10, modules: members };
  });
  return { ...catalog, categories: [...categories, getOperationCategory(sent)] };
}

/** The first record of a key counts. */
function createModuleMap(categories: readonly PlainRecord[]): Map<string, PlainRecord> {
  const records = categories.flatMap(({ modules }) => recordsIn(modules));
  return new Map(records.toReversed().flatMap((record) => (record.key ? [[String(record.key), record]] : [])));
}

function getModule(key: string, modules: ReadonlyMap<string, PlainRecord>): PlainRecord {
  const sent = modules.get(key) ?? {};
  if (key !== 'external_connection') return sent;
  const { name: _name, resourceType: _type, ...others } = sent;
  return { ...others, rootId: '__root__:external_connection' };
}

function getOperationCategory(categories: readonly PlainRecord[]): PermissionCategory {
  const sent = categories.find(({ kind, key }) => kind === OPERATION || key === OPERATION) ?? {};
  const groups = Array.isArray(sent.groups) ? sent.groups : [];
  return { ...sent, key: OPERATION, kind: OPERATION, order: 50, modules: [], groups };
}

let catalogue: { value?: PermissionCatalog; load: () => Promise<PermissionCatalog> };
/** Another organisation has modules of its own. */
function forget(): void {
  const next: typeof catalogue = {
    load: loadOnce(async () => {
      next.value = normalizePermissionCatalog(await getPermissionCatalog());
      return next.value;
    }),
  };
  catalogue = next;
}
forget();
onOrganisationSwitch(forget);
onLogout(forget);

export const loadCatalog = (): Promise<PermissionCatalog> => catalogue.load();
/** What is there already, so that a page need not wait to show it. */
export const loadedCatalog = (): PermissionCatalog | undefined => catalogue.value;

/** The modules that a category offers: its own, or one for each group of operations. */
export function valuesOf({ kind, modules, groups = [] }: PermissionCategory): { key: string; name?: string }[] {
  if (kind === 'resource') return modules;
  return groups.filter(({ key }) => key).map(({ key, name }) => ({ key: `${OPERATION}:${key}`, name }));
}

/** An unknown module becomes the first one. Which operations there are says the catalogue. */
export function currentModule(value: string, catalog?: PermissionCatalog): string {
  if (KNOWN.has(value)) return value;
  const isOffered = catalog ? catalog.categories.some((one) => valuesOf(one).some(({ key }) => key === value)) : true;
  return operationGroup(value) && isOffered ? value : FIRST_MODULE;
}
