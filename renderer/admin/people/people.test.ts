/*
 * Runs the functions behind the people pages on small fixtures and compares what they return,
 * without rendering a component. Trees are flattened to short texts and moves to tuples, so that
 * one table row can hold a whole case. The company, the regions and the normalised members are
 * shared between cases, which therefore rely on the functions leaving their input as it was.
 */
import { expect, test } from 'vitest';
import { buildDepartmentTree, type DepartmentNode } from './departmentTree';
import { normalizeOrganizationMember, queryOrganizationMembers } from './members';
import { buildDepartmentMovePayload, buildRoleReorderPayload } from './moves';
import { generatePassword } from './password';
import { buildUserPayload, dealTableData, prefillFromRecord } from './userRequest';

const ROOT = 'org';
/**
 * The organisation node has no `raw`, so a move finds no real parent for it. It is also the only
 * node at the top, which is why a drop beside it finds no shown parent and gives undefined.
 */
const treeOf = (departments: object[]): DepartmentNode[] => [
  { key: ROOT, title: '云岭', type: 'organization', children: buildDepartmentTree(departments) },
];
/**
 * A node with a `children` array gets brackets even when the array is empty, so the expected texts
 * also demand that leaves carry no such array.
 */
const namesOf = (nodes: DepartmentNode[] = []): string =>
  nodes.map(({ title, children }) => title + (children ? `(${namesOf(children)})` : '')).join(' ');

/**
 * The parent comes as null, as an object, as a bare id and not at all; the tree has to read all
 * four alike.
 */
const company = [
  { id: 1, name: '总部', parent: null },
  { id: 2, name: '销售', parent: { id: 1 } },
  { id: 3, name: '财务', parent: 1 },
  { id: 4, name: '华东', parent: 2 },
  { id: 5, name: '子公司' },
];
/** What somebody sees who manages two regions, but not the centre to which they belong. */
const regions = [
  { id: 15, name: '华东', parent: 14 },
  { id: 23, name: '上海', parent: 15 },
  { id: 16, name: '华南', parent: 14 },
];

test('departments stand below their parents; those without a visible one, and a circle, stay in view', () => {
  expect(namesOf(buildDepartmentTree({ data: company }))).toBe('总部(销售(华东) 财务) 子公司');
  expect(namesOf(buildDepartmentTree(regions))).toBe('华东(上海) 华南');
  const circle = [
    { id: 1, name: '甲', parent: 2 },
    { id: 2, name: '乙', parent: 1 },
  ];
  // Each points at the other, so one link has to be cut: 乙 goes to the top and keeps 甲 below it,
  // and neither is lost or shown twice.
  expect(namesOf(buildDepartmentTree(circle))).toBe('乙(甲)');
});

// The expected tuple is id, parent_id, before_id and expandKey; undefined means that nothing is
// sent. For 15 dropped after 16, both really belong to 14 although they are shown under the root:
// without 15 the siblings are [16], nothing follows, and the result is [15, 14, null, ROOT].
// Dropping 15 on the root itself means in front of 16, where it already stands, hence undefined.
test.each<[string, object[], string, 'inside' | 'before' | 'after', string, unknown]>([
  ['onto itself', company, '2', 'inside', '2', undefined],
  ['into its child', company, '2', 'inside', '4', undefined],
  ['beside its child', company, '2', 'after', '4', undefined],
  ['back into its gap', company, '2', 'before', '3', undefined],
  ['beside the organisation', company, '2', 'after', ROOT, undefined],
  ['the organisation itself', company, ROOT, 'inside', '2', undefined],
  ['first among others', company, '3', 'before', '2', [3, 1, 2, '1']],
  ['last among others', company, '2', 'after', '3', [2, 1, null, '1']],
  ['onto a leaf', company, '3', 'inside', '4', [3, 4, null, '4']],
  ['onto a department with others', company, '5', 'inside', '1', [5, 1, 2, '1']],
  ['onto the organisation', company, '4', 'inside', ROOT, [4, null, 1, ROOT]],
  ['a region behind the other', regions, '15', 'after', '16', [15, 14, null, ROOT]],
  ['a region in front of the other', regions, '16', 'before', '15', [16, 14, 15, ROOT]],
  ['a region to the top of the tree', regions, '16', 'inside', ROOT, [16, 14, 15, ROOT]],
  ['the first region to the top of the tree', regions, '15', 'inside', ROOT, undefined],
])('a department dropped %s', (_what, departments, dragged, place, target, expected) => {
  const treeData = treeOf(departments);
  const move = buildDepartmentMovePayload({ treeData, rootKey: ROOT, drop: { dragged, target, place } });
  expect(move && [move.id, move.parent_id, move.before_id, move.expandKey]).toEqual(expected);
});

// For role 2 after role 1 the others are 1 and 3, so it would go before 3, which already follows
// it: no request. Role 3 before role 1 had no follower and now gets 1.
test.each([
  ['1', 'after', '3', { id: 1, before_id: null }],
  ['3', 'before', '1', { id: 3, before_id: 1 }],
  ['2', 'after', '1', undefined],
  ['2', 'after', '2', undefined],
] as const)('role %s dropped %s role %s', (dragged, place, target, expected) => {
  const roles = [{ key: '1' }, { key: '2' }, { key: '3' }];
  expect(buildRoleReorderPayload({ roles, drop: { dragged, target, place } })).toEqual(expected);
});

/**
 * The records differ in shape on purpose: `key` and `name` may stand for `id` and `username`,
 * activity may be a number, and the type comes under three different names.
 */
const members = [
  { id: 1, username: 'store10', realname: '王芳', is_active: true, yqt_type: '2' },
  { id: 2, username: 'Store9', realname: '李Wei ', is_active: 0, auth_type: 0 },
  { key: 3, name: 'store9', realname: '陈浩', is_active: true, shouquan: 2 },
].map(normalizeOrganizationMember);

// Expected are the keys in their order. By username, 9 sorts before 10 and case is ignored, so
// members 2 and 3 tie; the descending realname then puts 2 first, while without a second criterion
// they keep their list order. An unusable page falls back to the first.
test.each([
  [{}, '1 2 3'],
  [{ params: { keyword: ' wEI' } }, '2'],
  [{ params: { username: 'STORE', realname: '王' } }, '1'],
  [{ params: { is_active: 'true' } }, '1 3'],
  [{ params: { is_active: 'no' } }, '2'],
  [{ params: { yqt_type: 2 } }, '1 3'],
  [{ params: { yqt_type: '0' } }, '2'],
  [{ params: { ordering: 'username,-realname' } }, '2 3 1'],
  [{ params: { ordering: '-username' } }, '1 2 3'],
  [{ page: 2, pageSize: 2 }, '3'],
  [{ page: 'x', pageSize: 1 }, '1'],
  [{ page: -4, pageSize: 0 }, '1 2 3'],
])('the members for %j', (query, expected) => {
  expect(
    queryOrganizationMembers(members, query)
      .list.map(({ key }) => key)
      .join(' '),
  ).toBe(expected);
});

test('a request for a new and for a known user', () => {
  const values = {
    ...{ username: 'w', realname: '', mobile: '', email: '', authType: 0, yqt_permissions: ['view'] },
    departments: [{ value: '10' }, 11, '12', 'x', null],
  };
  // `toEqual` passes over properties that are undefined, so the emptied realname, mobile and email
  // need no mention here. Of the departments, 'x' is dropped as not a number and null as empty.
  const base = { username: 'w', departments: [10, 11, 12], roles: [], yqt_type: 0, is_active: true };
  expect(buildUserPayload(values)).toEqual(base);
  expect(buildUserPayload({ ...values, authType: 2, password: 'p' })).toEqual({
    ...{ ...base, yqt_type: 2, yqt_permissions: ['view'], password: 'p' },
  });
});

test('a record without type and permissions opens with all permissions and no type', () => {
  const record = { id: 1, username: 'w', departments: [{ id: 10, name: '总部' }], roles: [{ id: 3, name: '分析' }] };
  expect(prefillFromRecord(record, ['view', 'export'])).toMatchObject({
    ...{ departments: [{ value: '10', label: '总部' }], roles: [3], authType: undefined },
    yqt_permissions: ['view', 'export'],
  });
  // The translator returns its key, so the texts can be checked without a language. The source '2'
  // is a text and must still count as synchronised.
  const [row] = dealTableData([{ ...record, profile: { source: '2' } }], (key) => key);
  expect(row).toMatchObject({
    deptStr: '总部',
    groupsStr: '分析',
    sourceStr: 'yonghutongbu',
    authTypeStr: 'auth.none',
  });
});

test('passwords have their classes, and no place prefers one', () => {
  // Four of eight characters are digits, so each place should hold one in half of the passwords.
  // With 10,000 draws the standard deviation of that share is 0.005; the tolerance of 0.03 is six
  // times as much, so chance alone hardly ever fails the test.
  const count = 10_000;
  const passwords = Array.from({ length: count }, generatePassword);
  const isDigit = (character: string) => /\d/.test(character);
  const classes = passwords.map((password) =>
    [/\d/g, /[a-z]/gi, /[^\da-z]/gi].map((kind) => password.match(kind)?.length).join(),
  );
  expect(new Set(classes)).toEqual(new Set(['4,2,2']));
  for (let at = 0; at < 8; at++) {
    const digits = passwords.filter((password) => isDigit(password.charAt(at))).length;
    expect(Math.abs(digits / count - 0.5)).toBeLessThan(0.03);
  }
});
