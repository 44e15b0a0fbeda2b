/*
 * Checks the logic behind the permission page without rendering it: how catalogues, trees and
 * stored rules are normalised, and how grants become the states shown. Some tests pass small
 * hand-made data to the functions, others talk to one sample server, whose address and token
 * beforeAll has to set before the first request. The widest test writes grants to that server and
 * expects the page's own calculation to agree with the server's verdicts after each write.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { createSampleServer } from '../../../sample-server/server';
import type { ExplicitPermission, TargetKey } from '../../contracts/grants';
import english from '../../locales/en/pages/permissions.json';
import chinese from '../../locales/zh/pages/permissions.json';
import { getEffectivePermissions, getExplicitPermissions } from '../../services/permission';
import type { EntryType } from '../../services/portal';
import { upsertRpPt } from '../../shell/core/explicitPermissions';
import { updateServiceBaseUrl } from '../../shell/core/service';
import { runSessionSteps } from '../../shell/core/session';
import { storage } from '../../shell/core/storage';
import { fakeHost } from '../../shell/core/testPage';
import { currentModule, getPermissionsKey, loadCatalog, normalizePermissionCatalog, valuesOf } from './catalogue';
import { GrantIndex, pathOf } from './GrantIndex';
import { loadPrincipals } from './principals';
import {
  appliesTo,
  buildPermissionResourceTree,
  indexTargets,
  loadPermissionResourceTree,
  nodesBelow,
  normalizeAssetTree,
  normalizePortalFolderTree,
  type TargetNode,
} from './resourceTree';
import { isLostRule, readColumnRule, resolveColumnPermissionKey, toColumnRule } from './rules/columnRule';
import { extractFieldsFromConfig, rightOf } from './rules/formFields';
import { copiedState, grantsBelow, limitedSheets } from './verdicts';

const server = createSampleServer();
beforeAll(async () => {
  fakeHost();
  updateServiceBaseUrl(await server.listen());
  storage.set('token', server.loginByName('demo'));
});
afterAll(() => server.close());

/**
 * Writes a tree as its keys: a node with children becomes a pair of key and list, one without
 * children, or with an empty list, just its key.
 */
const keysOf = (nodes: readonly TargetNode[] = []): unknown[] =>
  nodes.map(({ key, children }) => (children?.length ? [key, keysOf(children)] : key));

// The known modules and their order are fixed: caliber comes last though it is sent first, and a
// key that is unknown, missing or repeated adds nothing. Operation groups are taken from the
// answer, as operation:data.
test('a catalogue has every module once, whatever the server sends', () => {
  const modules = (answer: unknown) =>
    normalizePermissionCatalog(answer).categories.map((one) => valuesOf(one).map(({ key }) => key));
  const usual = modules({});
  expect(usual[0]).toEqual(['data_asset', 'data_source', 'external_connection', 'caliber']);
  expect(usual.at(-1)).toEqual([]);
  const sent = {
    categories: [
      { modules: [{ key: 'caliber', name: '口径' }, { key: 'external_connection', name: 'x' }, { name: 'no key' }] },
      { modules: [{ key: 'caliber', name: 'later' }, { key: 'unknown' }] },
      { kind: 'operation', groups: [{ key: 'data', name: '数据' }] },
    ],
  };
  expect(modules({ data: sent })).toEqual([...usual.slice(0, -1), ['operation:data']]);
  const [data] = normalizePermissionCatalog(sent).categories;
  expect(data?.modules.map(({ name }) => name)).toEqual([undefined, undefined, undefined, '口径']);
  const catalog = normalizePermissionCatalog(sent);
  // A key that the catalogue lacks, be it a plain name or an operation group, falls back to
  // data_asset.
  expect(['caliber', 'operation:data', 'operation:gone', 'x'].map((key) => currentModule(key, catalog))).toEqual([
    ...['caliber', 'operation:data', 'data_asset', 'data_asset'],
  ]);
  // The prefix alone gives operation:x its code, though no such group was sent. An unknown module
  // has no codes.
  expect(['form_data', 'x', 'operation:x', 'personnel_role'].map(getPermissionsKey)).toEqual([
    [],
    [],
    ['grant'],
    ['manage'],
  ]);
});

test('another organisation gets its own catalogue', async () => {
  const asked = () => server.control.calls('/api/yqt/permissions/catalog/').length;
  // Two calls at once share one request and the third gets the kept answer. The steps for a new
  // organisation drop it; otherwise one organisation would see the catalogue of another.
  await Promise.all([loadCatalog(), loadCatalog()]);
  await loadCatalog();
  expect(asked()).toBe(1);
  await runSessionSteps('organisation');
  await loadCatalog();
  expect(asked()).toBe(2);
});

test.each<[string, Record<string, unknown>]>([
  ['Chinese', chinese],
  ['English', english],
])('every feature that can be given has a name in %s', async (_language, texts) => {
  const t = (key: string, { defaultValue = key } = {}) => {
    const [group = '', name = ''] = key.split('.');
    return (texts[group] as Record<string, string>)[name] ?? defaultValue;
  };
  const operations = valuesOf((await loadCatalog()).categories.at(-1)!);
  const roots = await Promise.all(operations.map(({ key }) => loadPermissionResourceTree(key, t)));
  const features = roots.flat().flatMap((root) => [root, ...nodesBelow(root)]);
  // Without this count an empty tree would pass the check below, which collects features that show
  // their id for want of a text.
  expect(features.length).toBeGreaterThan(100);
  expect(features.flatMap(({ id, name }) => (name === id ? [id] : []))).toEqual([]);
});

test('folders and sheets with one id are two, in the order that users gave them', () => {
  const sheet = (id: number, create_time?: string) => ({ id, name: `s${id}`, create_time });
  const folder = {
    id: 1,
    name: 'root',
    subs: [
      { id: 102, name: 'f102' },
      { id: 7, name: 'f7' },
      { id: 8, name: '' },
    ],
  };
  const datasheets = [sheet(5, '2026-02-01'), sheet(102), sheet(9), sheet(4, '2026-01-01'), sheet(9)];
  // In the sort list, sub_102 means the folder and a plain 9 the sheet. These two come first, then
  // the other folders, then the sheets by creation time, with the undated 102 ahead of 4 and 5.
  // The second sheet 9 and the folder without a name are dropped.
  const [root] = normalizeAssetTree([{ ...folder, datasheets, subs_sort: ['sub_102', '9'] }]);
  expect(keysOf(root?.children)).toEqual([
    ...['folder:102', 'resource:9', 'folder:7', 'resource:102', 'resource:4', 'resource:5'],
  ]);
});

test('nodes find their parents, folders first; one without a parent, or in a circle, is a root', () => {
  // Parent ids carry no kind and may be text: '7' fits both nodes with id 7, and the folder wins.
  const node = (id: number, parentId: unknown, nodeType = 'resource') => ({ id, name: `n${id}`, parentId, nodeType });
  const nodes = [
    node(7, null),
    node(7, null, 'folder'),
    node(8, '7'),
    node(9, 99),
    node(1, 2, 'folder'),
    node(2, 1, 'folder'),
  ];
  // Nodes 1 and 2 name each other as parent. Node 1 goes below 2, and 2 becomes a root instead of
  // closing the circle, so neither is lost.
  expect(keysOf(buildPermissionResourceTree(nodes))).toEqual([
    ...['resource:7', ['folder:7', ['resource:8']], 'resource:9', ['folder:2', ['folder:1']]],
  ]);
  expect(buildPermissionResourceTree(null)).toEqual([]);
});

test('portal codes apply where an entry can do what they say', () => {
  const entry = (id: number, type: EntryType, pc_show = true) => ({ id, name: `e${id}`, type, pc_show });
  const inner = { id: 2, name: 'inner', items: [entry(1, 2, false), entry(1, 2), entry(3, 4)] };
  const [root] = normalizePortalFolderTree([{ id: 1, name: 'outer', subs: [inner], items: [entry(5, 4)] }]);
  expect(keysOf([root!])).toEqual([['folder:1', [['folder:2', ['resource:1', 'resource:3']], 'resource:5']]]);
  const shown = (node: TargetNode) =>
    getPermissionsKey('portal_content').filter((code) => appliesTo(node, code, 'portal_content'));
  // Of the module's codes the folder takes read and export, the entry of type 4 only read.
  expect(shown(root!)).toEqual(['read', 'export']);
  expect(shown(root!.children![1]!)).toEqual(['read']);
});

test('an administrator who has denied himself a folder of the portal can still give it back', async () => {
  const principal = { module_type: 'portal_content', principal_type: 'user', principal_id: 101 } as const;
  const target = { target_type: 'folder', instance_id: 31 } as const;
  const shown = async () =>
    indexTargets(await loadPermissionResourceTree('portal_content', (key) => key)).has('folder:31');
  await upsertRpPt({ ...principal, ...target, permissions: { read: 'deny' } });
  // A tree without the denied folder would leave no row on which to take the deny back.
  expect(await shown()).toBe(true);
  await upsertRpPt({ ...principal, ...target, permissions: { read: null } });
});

test.each([
  ['data_asset', 'folder:13', 'resource:102'],
  ['portal_content', 'folder:31', 'resource:321'],
])(
  'the table of %s shows what the server decides, for grants of all levels and both kinds',
  async (module, outer, inner) => {
    const roots = await loadPermissionResourceTree(module, (key) => key);
    const places = indexTargets(roots);
    const departments = await loadPrincipals('department');
    const find = (id: number, nodes = departments): (typeof departments)[0] | undefined =>
      nodes.flatMap((node) => (node.id === id ? [node] : (find(id, node.children ?? []) ?? [])))[0];
    const chain = find(15)!.chain; // 陈浩's
    // The chain runs from department 15 outwards to the ones above it, and stateOf gets it in this
    // order.
    expect(chain.map(({ id }) => id)).toEqual([15, 14, 10]);
    const code = getPermissionsKey(module)[0]!;
    // Turns folder:13 into resource:13, so that a mix-up of two targets with one number would show
    // as a wrong state.
    const other = (key: string) =>
      key.startsWith('folder') ? key.replace('folder', 'resource') : key.replace('resource', 'folder');
    const targets = [outer, other(outer), inner, other(inner)];
    // Four targets times three departments give 12 grants with alternating values: on the first
    // target departments 10, 14 and 15 get deny, allow, deny, on the second allow, deny, allow.
    // Neighbouring levels thus contradict each other.
    const grants = targets.flatMap((target, place) =>
      [10, 14, 15].map((department, level) => ({ target, department, value: (place + level) % 2 ? 'allow' : 'deny' })),
    );
    for (const order of [grants, grants.toReversed()]) {
      for (const { target, department, value } of order) {
        const [targetType, instanceId] = target.split(':');
        await fetch(`${server.url}/api/yqt/permissions/explicit/batch/`, {
          method: 'PUT',
          headers: { authorization: `token ${storage.get('token')}`, 'content-type': 'application/json' },
          body: JSON.stringify({
            module,
            principal: { type: 'department', id: department },
            changes: [{ targetType, instanceId, permissions: { [code]: value } }],
          }),
        });
        // Compared after each write, so states with only some of the grants are covered as well.
        const verdicts = await getEffectivePermissions({ module, user_id: 103 });
        const of = { module, principal_type: 'department', principal_id: 15, with_parents: true } as const;
        const index = new GrantIndex((await getExplicitPermissions(of)).permissions);
        const differing = verdicts.filter(({ resource, capabilities }) => {
          const place = places.get(`${resource.nodeType}:${resource.id}` as TargetKey);
          const state = index.stateOf(chain, pathOf(place!, places), code);
          const verdict = capabilities[code];
          // When the verdict names a principal, a grant has decided and both sides must agree.
          // Otherwise the server's answer does not rest on a principal's grant, and the page must
          // show unset.
          return verdict?.source?.principalType ? state.allowed !== verdict.allowed : state.source !== 'unset';
        });
        expect(differing).toEqual([]);
      }
    }
  },
);

test('a click on a folder takes the grants below it, and names the sheets that would open', () => {
  const roots = normalizeAssetTree([
    { id: 1, name: 'f', subs: [{ id: 2, name: 'g', datasheets: [{ id: 3, name: '销售' }] }] },
  ]);
  const places = indexTargets(roots);
  const grant = (id: number, target_type: string, permissions: object) =>
    ({ id, principal_type: 'user', principal_id: 5, target_type, instance_id: id, permissions }) as ExplicitPermission;
  // An empty column list is a rule too: it shows no column, so the sheet counts as limited.
  const limited = grant(3, 'resource', { use: 'allow', col_permissions: [] });
  const grants = [grant(1, 'folder', { use: 'deny' }), grant(2, 'folder', { use: 'deny' }), limited];
  const below = grantsBelow(roots[0]!, { type: 'user', id: 5 }, new GrantIndex(grants), { roots, places });
  expect(below.map(({ node }) => node.key)).toEqual(['folder:2', 'resource:3']);
  expect(limitedSheets(below)).toEqual(['销售']);
  // Each listed code becomes an explicit allow or deny by the callback. The earlier use, which is
  // not listed, and the null row rule are left out; the grants to clear are passed on.
  const change = copiedState(['read', 'export'], (code) => code === 'read', { row_permissions: null, use: 'deny' }, [
    limited,
  ]);
  expect(change).toEqual({ permissions: { read: 'allow', export: 'deny' }, clear_permissions: [limited] });
});

const fields = ['a', 'b', 'c'].map((o_name) => ({ o_name, name: o_name.toUpperCase(), data_type: 3 as const }));
const entry = (o_name: string, masking_rule: number | null = null) => ({ o_name, masking_rule });
// Here null means no rule and [] a rule that shows nothing, so the two must not be confused. All
// columns without a mask say the same as no rule and become null, while a single mask keeps the
// whole list. The result follows the order of the fields and leaves out columns that are gone.
test.each([
  ['none', null, null],
  ['all columns', [entry('a'), entry('b'), entry('c')], null],
  ['a mask on one of all', [entry('a'), entry('b', 2), entry('c')], [entry('a'), entry('b', 2), entry('c')]],
  [
    'another order, a name and a column that is gone',
    [{ name: 'C', masking_rule: null }, entry('gone'), entry('a')],
    [entry('a'), entry('c')],
  ],
  ['no column at all', [], []],
])('a column rule is read and written back: %s', (_name, rule, expected) => {
  expect(toColumnRule(fields, readColumnRule(rule, fields))).toEqual(expected);
});
test('a column that shows under the source name of another one never takes its place', () => {
  const renamed = [
    { o_name: 'salary', name: 'note', data_type: 2 as const, id: 7 },
    { o_name: 'note', name: 'remark', data_type: 3 as const, id: 8, field_name: 'f_note' },
  ];
  // The shown name of salary, note, is also the o_name of the second column. An o_name is matched
  // with o_names only, so entry('note') means the second column; going by shown names would reveal
  // salary.
  const shownBy = (rule: object[]) => [...readColumnRule(rule as never, renamed).shown];
  expect(shownBy([entry('note')])).toEqual(['note']);
  expect(shownBy([{ id: 8 }])).toEqual(['note']);
  expect(shownBy([{ field_name: 'f_note' }])).toEqual(['note']);
  expect(shownBy([{ name: 'remark' }])).toEqual(['note']);
  // The column "remark" of the source is gone: what shows under its name is another one.
  expect(shownBy([entry('remark')])).toEqual(['remark']);
  // A rule is lost when none of its entries finds a column; one that does, here note, is enough to
  // keep it.
  expect([isLostRule([entry('remark')], renamed), isLostRule([entry('remark'), entry('note')], renamed)]).toEqual([
    true,
    false,
  ]);
});
test('a stored column is found by any of its names', () => {
  const names = [{ field_id: 9, fieldName: 'B' }, ' b ', { id: 'x' }, 7, null, {}];
  // No field has the id 9, so the name B decides, and ' b ' is trimmed. What matches nothing stays
  // as text, and null or an empty object gives an empty key.
  expect(names.map((name) => resolveColumnPermissionKey(name, fields))).toEqual(['b', 'b', 'x', '7', '', '']);
});

test('the fields of a form come with those in containers, which follow them', () => {
  const schema = {
    properties: {
      note: { type: 'string', widget: 'divider' },
      text: { type: 'void' },
      name: { title: '姓名' },
      costs: {
        type: 'array',
        title: '费用',
        items: { properties: { price: { type: 'number', title: '金额' }, empty: null, line: { type: 'void' } } },
      },
      group: { type: 'object', properties: { date: { type: 'string', widget: 'date' } } },
    },
  };
  // Dividers, void entries and null properties are skipped. Keys and titles are built as paths, so
  // price in costs becomes costs.price and 费用.金额, with the key in place of a missing title. A
  // missing type counts as text, and the widget makes a string a date.
  const entries = extractFieldsFromConfig(JSON.stringify(schema));
  expect(entries.map(({ key, title, dataType }) => `${key} ${title} ${dataType}`)).toEqual([
    ...[
      'name 姓名 text',
      'costs 费用 text',
      'costs.price 费用.金额 number',
      'group group text',
      'group.date group.date date',
    ],
  ]);
  const rights = { costs: 'hidden', 'costs.price': 'read', group: 'hidden' } as const;
  // An entry's own right comes first, then that of its container, then edit: costs.price stays
  // read within hidden costs, while group.date is hidden with its group.
  expect(entries.map((one) => rightOf(rights, one))).toEqual(['edit', 'hidden', 'read', 'hidden', 'hidden']);
  expect([undefined, 'no json', {}].map(extractFieldsFromConfig)).toEqual([[], [], []]);
});
