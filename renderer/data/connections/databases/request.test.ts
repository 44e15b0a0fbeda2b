import { expect, test } from 'vitest';
import type { DatabaseConnection } from '../../../services/datasource';
import { buildRequestData, formOf, saveRequest, testRequest } from './request';

const stored: DatabaseConnection = {
  id: 7,
  name: '业务库',
  ds_type: 1,
  host: 'db',
  port: 3306,
  username: 'a',
  soft_categories: ['U8', ' K3 '],
};

test('an untouched password is neither sent nor replaced by its mask, and a test names the connection instead', () => {
  const form = formOf(stored);
  expect(form.soft_version).toBe('U8 K3');
  const request = { ds_type: 1, host: 'db', port: 3306, username: 'a', db_name: '', charset: '' };
  expect(saveRequest({ ...form, name: ' 新名 ' }, stored)).toEqual({ ...request, name: '新名', soft_version: 'U8 K3' });
  expect(testRequest(form, stored)).toEqual({ ...request, id: 7 });
  expect(testRequest({ ...form, password: '********' }, stored)).toEqual({ ...request, id: 7 });
  const pasted = { host: ' db ', username: 'a\t', password: ' new ' };
  expect(testRequest({ ...form, ...pasted }, stored)).toEqual({ ...request, password: ' new ' });
});

test.each([
  [4, ['db_name']],
  [13, ['host', 'port', 'username', 'db_name', 'charset', 'auth_source']],
  [1000, ['host', 'username']],
  [100, ['odbc_cus_config', 'odbc_conn_str']],
])('type %i sends its own settings only', (ds_type, names) => {
  const all = {
    ds_type,
    odbc_cus_config: true,
    odbc_conn_str: 'DSN=x',
    host: 'h',
    port: 1,
    username: 'u',
    db_name: 'd',
  };
  const { ds_type: _type, soft_version: _software, ...settings } = buildRequestData(all);
  expect(Object.keys(settings)).toEqual(names);
});

test('the password of a connection string stays hidden, and survives a change of the rest', () => {
  const odbc = { ...stored, ds_type: 100, odbc_cus_config: true, odbc_conn_str: 'DSN=a;UID=b;Pwd={x;}}y};Timeout=5' };
  const form = formOf(odbc);
  expect(form.odbc_conn_str).toBe('DSN=a;UID=b;Pwd=********;Timeout=5');
  const changed = { ...form, odbc_conn_str: form.odbc_conn_str?.replace('DSN=a', 'DSN=c') };
  expect(saveRequest(changed, odbc).odbc_conn_str).toBe('DSN=c;UID=b;Pwd={x;}}y};Timeout=5');
});
