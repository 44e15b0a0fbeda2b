import { expect, test } from 'vitest';
import { getAllMenuItem, getFirstNavigableMenuKey, getTopLevelMenus, type MenuItem, mergeStoreRouter } from './menus';

const dependence = { storeKey: 'apps', labelKey: 'name', targetId: ':id', scouredId: 'id' };

test('the menu of a section follows its routes', () => {
  const pages = [
    { index: true },
    { path: 'users', meta: { label: 'yonghu' } },
    { path: 'more', meta: { isMenuGroup: true }, children: [{ path: 'logs', meta: { label: 'rizhi' } }] },
  ];
  const menus = getTopLevelMenus([{ path: '/settings', children: pages }], '/settings', (key) => `t:${key}`);
  expect(menus).toMatchObject([
    { key: '/settings/users', label: 't:yonghu' },
    { key: '/settings/more', type: 'group', children: [{ key: '/settings/more/logs', label: 't:rizhi' }] },
  ]);
});

test.each<[string, MenuItem[], string]>([
  ['inside a group', [{ key: 'a', type: 'group', children: [{ key: 'b' }, { key: 'c' }] }, { key: 'd' }], 'b'],
  ['behind empty groups', [{ key: 'a', type: 'group' }, { key: 'b', meta: { isMenuGroup: true } }, { key: 'c' }], 'c'],
  ['nowhere', [{ key: 'a', type: 'group' }], ''],
])('the first page to go to: %s', (_name, menus, key) => {
  expect(getFirstNavigableMenuKey(menus)).toBe(key);
});

test('an item that stands for records is there once for each, with its own key all the way down', () => {
  const menus: MenuItem[] = [
    { key: '/apps/:id', meta: { storeDependence: dependence }, children: [{ key: '/apps/:id/logs/:id' }] },
    { key: '/other' },
  ];
  const merged = mergeStoreRouter(menus, {
    apps: [
      { id: 7, name: '销售' },
      { id: '$&', name: '生产' },
    ],
  });
  expect(merged).toMatchObject([
    { key: '/apps/7', label: '销售', meta: { label: '销售' }, children: [{ key: '/apps/7/logs/:id' }] },
    { key: '/apps/$&', label: '生产' },
    { key: '/other' },
  ]);
  expect(mergeStoreRouter(menus, { other: [] })).toMatchObject([{ key: '/other' }]);
  expect(mergeStoreRouter(menus, undefined)).toBe(menus);
});

test('the flat list has children before their parent and knows the tabs', () => {
  const menus: MenuItem[] = [{ key: 'a', meta: { isTabMenu: true }, children: [{ key: 'b' }] }, { key: 'c' }];
  const flat = getAllMenuItem(menus).map(({ key, parentKey, isTabMenuChild }) => [key, parentKey, isTabMenuChild]);
  expect(flat).toEqual([
    ['b', 'a', true],
    ['a', '', false],
    ['c', '', false],
  ]);
});
