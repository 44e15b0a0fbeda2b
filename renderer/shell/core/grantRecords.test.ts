/*
 * Checks that stored grants of several shapes are read into one form. Each case gives a name, a
 * stored record and the permissions expected of it, where undefined means that no grant comes out.
 */
import { expect, test } from 'vitest';
import { readGrant } from './grantRecords';

const condition = { column: 'a', data_type: 3, type: 1, value: 'x' };
/**
 * Both the base of most stored records and the expected result, so the case with older names has
 * to repeat these values.
 */
const whole = { id: 1, principal_type: 'department', principal_id: 2, target_type: 'folder', instance_id: 3 };

test.each<[string, object, object | undefined]>([
  [
    'older names',
    { id: 1, principal_type: 'dept', principalId: 2, targetType: 'folder', instanceId: 3, permissions: {} },
    {},
  ],
  [
    'rules as lists and names',
    { ...whole, permissions: { use: 'allow', row_permissions: [{ params: [condition] }], col_permissions: ['a', 7] } },
    {
      use: 'allow',
      row_permissions: { logic: 1, params: [condition] },
      col_permissions: [
        { name: 'a', masking_rule: null },
        { name: 7, masking_rule: null },
      ],
    },
  ],
  [
    'columns as a record',
    { ...whole, permissions: { col_permissions: { a: true, b: false } } },
    { col_permissions: [{ name: 'a', masking_rule: null }] },
  ],
  [
    'rules without a meaning, which a reset still has to clear',
    { ...whole, permissions: { row_permissions: { logic: 1 }, col_permissions: 'x' } },
    { row_permissions: null, col_permissions: null },
  ],
  ['no target', { ...whole, target_type: undefined, permissions: {} }, undefined],
  ['no rights', { ...whole, permissions: null }, undefined],
])('a stored grant with %s', (_name, stored, permissions) => {
  // The result is a list of one grant or none, never a bare grant.
  expect(readGrant(stored)).toEqual(permissions ? [{ ...whole, permissions }] : []);
});
