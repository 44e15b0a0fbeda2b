import { createDefaultVisualTheme } from '../../../charts/core/theme/dashboardPresets';
import type { ThemeModules, VisualTheme } from '../../../contracts/widget';
import { deepCopy, isRecord, type PlainRecord } from '../../../kernel/records';

/** The theme that an author is working on. */

export type ModuleKey = keyof ThemeModules;

/** In the order in which the panel offers them. */
export const MODULES: readonly ModuleKey[] = ['dashboard', 'component', 'chart', 'table', 'filter'];

/** A copy in which each module is there, and nothing else. */
export function createVisualTheme(value: VisualTheme | null | undefined): VisualTheme {
  const { presetId, presetVersion, overrides } = deepCopy(value ?? createDefaultVisualTheme());
  const moduleOf = (key: ModuleKey) => (isRecord(overrides?.[key]) ? overrides[key] : {});
  return {
    version: 1,
    presetId,
    presetVersion: presetVersion || 1,
    overrides: Object.fromEntries(MODULES.map((key) => [key, moduleOf(key)])),
  };
}

/** The value at a path such as "border.width". */
export const valueAt = (target: unknown, path: string): unknown =>
  path.split('.').reduce<unknown>((value, key) => (isRecord(value) ? value[key] : undefined), target);

export const hasPath = (target: unknown, path: string): boolean => valueAt(target, path) !== undefined;

/** A copy with another value there. */
export function setPath(target: PlainRecord, path: string, value: unknown): PlainRecord {
  const [key = '', ...rest] = path.split('.');
  const inner = target[key];
  return { ...target, [key]: rest.length === 0 ? value : setPath(isRecord(inner) ? inner : {}, rest.join('.'), value) };
}

/** A copy without the value there, and without records that are empty then. */
export function deletePath(target: PlainRecord, path: string): PlainRecord {
  const [key = '', ...rest] = path.split('.');
  const { [key]: inner, ...others } = target;
  if (rest.length === 0) return others;
  if (!isRecord(inner) || !hasPath(inner, rest.join('.'))) return target;
  const left = deletePath(inner, rest.join('.'));
  return Object.keys(left).length > 0 ? { ...target, [key]: left } : others;
}
