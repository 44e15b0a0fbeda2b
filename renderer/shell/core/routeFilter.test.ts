/*
 * Runs the route rules on small hand-made tables: which routes a user keeps, how the sections of a
 * frame are lifted out, and where the first page of a route lies. The user of these tests holds
 * the two permissions in `held`, and the helpers below build the records.
 */
import { expect, test } from 'vitest';
import { filterRouter, findFirstPage, flattenShellRoutes } from './routeFilter';
import type { AppRoute, RouteMeta } from './routes';

const held = new Set(['m_report', 'm_form']);
const hasAny = (ids: string[]) => ids.some((id) => held.has(id));
/**
 * `every` is true for an empty list, so the rule `[]` lets everybody in, while `some` would refuse
 * it.
 */
const hasAll = (ids: string[]) => ids.every((id) => held.has(id));

/**
 * The path doubles as the element: the rules only ask whether there is one, and a plain string can
 * be cloned below.
 */
const page = (path: string, meta?: RouteMeta): AppRoute => ({ path, element: path, meta });
const group = (meta: RouteMeta | undefined, ...children: AppRoute[]): AppRoute => ({ path: 'group', meta, children });
/**
 * Asks for a permission that `held` lacks, so it always drops out and leaves its parent without
 * this child.
 */
const secret = page('secret', { requiredPermissions: ['m_role'] });

// Each row gives a route and whether it stays. Rules and permissions must both be met where both
// are given: holding `m_report` meets the rule, but the missing `m_user` still hides the page.
test.each<[string, AppRoute, boolean]>([
  ['a page without conditions', page('a'), true],
  ['a hidden page', page('a', { hidden: true }), false],
  ['any one of the permissions', page('a', { requiredPermissions: ['m_role', 'm_report'] }), true],
  ['none of the permissions', secret, false],
  ['no permissions asked for', page('a', { requiredPermissions: [], requiredPermissionRules: [] }), true],
  ['all of one rule', page('a', { requiredPermissionRules: [['m_role'], ['m_report', 'm_form']] }), true],
  ['a part of each rule', page('a', { requiredPermissionRules: [['m_role', 'm_report']] }), false],
  ['an empty rule', page('a', { requiredPermissionRules: [[]] }), true],
  [
    'a rule, but no permission',
    page('a', { requiredPermissionRules: [['m_report']], requiredPermissions: ['m_user'] }),
    false,
  ],
  ['a folder without visible children', group(undefined, secret), false],
  ['a folder whose list was empty', group(undefined), false],
  ['a page that lost all its children', { ...group(undefined, secret), element: 'page' }, true],
  ['a section with an index alone', group({ isHeader: true }, { index: true, element: 'x' }, secret), false],
  ['a section with a page', group({ isHeader: true }, { index: true }, page('a')), true],
  [
    'a menu group with a page of its own but no items',
    { ...group({ isMenuGroup: true }, secret), element: 'x' },
    false,
  ],
])('%s', (_name, route, isVisible) => {
  // Filtering must hand out copies, since the same table is filtered again when the permissions
  // change; this clone shows any change to the input.
  const before = structuredClone(route);
  // One route goes in, so the length tells whether it stayed; which children it kept isn't checked
  // here.
  expect(filterRouter([route], hasAny, hasAll)).toHaveLength(isVisible ? 1 : 0);
  expect(route).toEqual(before);
});

test('the sections of a frame take its place, with full paths', () => {
  const frame = (path: string): AppRoute => ({
    path,
    children: [{ path: 'data', meta: { isHeader: true } }, { path: '/b' }],
  });
  const section: AppRoute = {
    path: '/own',
    meta: { isHeader: true },
    children: [{ path: 'x', meta: { isHeader: true } }],
  };
  // `/app/` and `data` join to `/app//data`, whose double slash shrinks to `/app/data`, while `/b`
  // is absolute and ignores its frame. The last route is itself a header, so it stays whole,
  // although its child is a header too.
  const flat = flattenShellRoutes([page('/first'), frame('/'), frame('/app/'), section]);
  expect(flat.map(({ path }) => path)).toEqual(['/first', '/data', '/b', '/app/data', '/b', '/own']);
});

test.each<[string, AppRoute, string]>([
  ['a page', page('agent'), '/workspace/agent'],
  ['an index of its parent', { path: 'a', children: [{ index: true, element: 'x' }] }, '/workspace/a'],
  ['the first page far below', { path: 'a', children: [{ path: 'b', children: [page('c')] }] }, '/workspace/a/b/c'],
  ['nothing below', { path: 'a', children: [] }, '/workspace/a'],
  ['an absolute path', page('/messages'), '/messages'],
])('the first page of %s', (_name, route, path) => {
  // An index route has no path and so answers with its parent's; a route without any page below
  // answers with its own.
  expect(findFirstPage(route, '/workspace')).toBe(path);
});
