/*
 * Checks the rules behind the connection editor without rendering anything: how credentials follow
 * the authentication mode, how settings turn into form texts and back, how an assistant's script
 * is applied and undone, and how test answers are worded. Most tests pass small records straight
 * to the functions and compare the results. Only the last one replaces globals, since the storage
 * key depends on the stored user.
 */
import { expect, test, vi } from 'vitest';
import type { ConnectionType, ExternalConnection } from '../../../services/externalConnection';
import { apiKeyCredential, modeSections, normalizeAuthCredentials, removeField, updateField } from './credentials';
import { buildEditorPayload, getRealRequestFeedback, newEditorValues, savedEditorValues } from './payload';
import { applyAuthScriptEditorUpdate, getAssistantConversationStorageKey, undoAuthScriptEditorUpdate } from './scripts';

/**
 * Answers with the text's key, followed by its values as JSON, so expectations name keys instead
 * of translated wording.
 */
const t = (key: string, values?: object) => key + (values ? JSON.stringify(values) : '');
const field = (key: string, secret = true) => ({ key, label: key, type: 'password' as const, required: true, secret });

// Kept rows stay in front in their old order and missing ones are appended, hence `own` before
// `token`. An added credential has a row but no value yet. `dynamic_token` has no fixed list in
// `fieldsOfMode`, so everything is returned as it was, user name and password included.
test.each([
  ['none', ['own'], { own: 1 }],
  ['api_key', ['own', 'api_key'], { own: 1 }],
  ['basic', ['username', 'password', 'own'], { username: 'a', password: 'b', own: 1 }],
  ['static_token', ['own', 'token'], { own: 1 }],
  ['dynamic_token', ['username', 'password', 'own'], { username: 'a', password: 'b', own: 1 }],
])('from a user name to "%s" the credentials are %j', (mode, keys, left) => {
  const basic = {
    fields: ['username', 'password', 'own'].map((key) => field(key)),
    values: { username: 'a', password: 'b', own: 1 },
  };
  const { fields, values } = normalizeAuthCredentials(mode, basic, t);
  expect([fields.map(({ key }) => key), values]).toEqual([keys, left]);
});

test('the API key may have another name, and each mode brings the sections that are missing', () => {
  // Text around the template and spaces inside its braces are both tolerated; a template that
  // names no credential falls back to `api_key`.
  const placement = { value_template: 'Key {{ credentials.rate_key }}' };
  expect([apiKeyCredential(placement), apiKeyCredential({ value_template: 'x' })]).toEqual(['rate_key', 'api_key']);
  // With `rate_key` as the key's name, the usual `api_key` counts as a leftover and its value
  // `old` is dropped, while the `rate_key` row is neither removed nor added twice.
  const own = { fields: [field('rate_key')], values: { rate_key: '***', api_key: 'old' } };
  expect(normalizeAuthCredentials('api_key', own, t, 'rate_key')).toEqual({ ...own, values: { rate_key: '***' } });
  // The section exists already, so nothing is brought in that could overwrite the user's template.
  expect(modeSections('api_key', { placement }, true)).toEqual({});
  expect(Object.keys(modeSections('static_token', {}, true))).toEqual(['token_placement']);
  // A saved connection gets no `token_placement`, because adding one would change how its token is
  // sent.
  expect(modeSections('static_token', {}, false)).toEqual({});
});

// Each row starts with the key `a` and renames it to `b`, with `****` as the known mask of `a`.
// Only the last row's value equals that mask, so only there is the value treated as a stored
// secret and dropped.
test.each([
  ['a typed value moves along', { a: 'x' }, { b: 'x' }],
  ['a value under the new key wins', { a: 'x', b: 'y' }, { b: 'y' }],
  ['a mask is no value and stays behind', { a: '****' }, {}],
])('a credential gets another key: %s', (_name, values, after) => {
  expect(updateField({ fields: [field('a')], values }, 0, { key: 'b' }, { a: '****' }).values).toEqual(after);
});

test('a removed credential takes its value along', () => {
  // The row's key is trimmed before the lookup, so ` a ` still removes the value stored under `a`.
  expect(removeField({ fields: [field(' a ')], values: { a: 1, b: 2 } }, 0)).toEqual({ fields: [], values: { b: 2 } });
});

/**
 * Covers the ways a field can be structured: by reference, as an object or as an array. `size` has
 * no type, only a default, and so stays a plain value.
 */
const schema = {
  properties: { auth: { $ref: '#' }, headers: { type: 'object' }, tags: { type: 'array' }, size: { default: 3 } },
};
const type = (key: string): ConnectionType => ({
  key,
  name: key,
  config_schema: schema,
  credential_schema: { properties: { values: { type: 'object' }, extra: { allOf: [{ $ref: '#' }] } } },
  runtime_options_schema: {},
});

test('structured settings are texts in the form and records again when sent', () => {
  const record = {
    ...{ id: 1, name: 'A', connection_type: 'http_api', scope: 'org', is_active: true, revision: 4 },
    config: { headers: { a: 1 }, tags: [], auth: { token_placement: { prefix: '' } } },
    masked_credentials: { values: { token: '********' }, extra: { b: 2 } },
  } as ExternalConnection;
  // `headers` becomes indented JSON, but `auth` stays a record because an HTTP connection has its
  // own editor for it. Among the credentials, `extra` becomes a text and `values` doesn't.
  const values = savedEditorValues(record, type('http_api'));
  expect(values.config).toMatchObject({ headers: '{\n  "a": 1\n}', auth: { token_placement: { prefix: '' } } });
  expect(buildEditorPayload(values, type('http_api'), 'org')).toMatchObject({
    config: record.config,
    credentials: record.masked_credentials,
    scope: 'org',
  });
  // Blank texts become the empty value of their structure, a record for `headers` and a list for
  // `tags`, instead of failing to parse.
  const emptied = { ...values, config: { headers: ' ', tags: '' } };
  expect(buildEditorPayload(emptied, type('http_api'), 'org').config).toEqual({ headers: {}, tags: [] });
  const broken = { ...values, config: { headers: '{a}' } };
  expect(() => buildEditorPayload(broken, type('http_api'), 'org')).toThrow(/JSON/);
});

test('a new connection begins with the defaults of its type', () => {
  // `auth` has neither type nor default in the schema, so its value comes from the HTTP type's own
  // starting record.
  expect(newEditorValues(type('http_api')).config).toMatchObject({ size: 3, headers: '{}', auth: { mode: 'none' } });
  expect(newEditorValues(type('mcp_server')).config).toMatchObject({ transport_type: 'http' });
});

test("the assistant's script can be taken back until somebody changes it", () => {
  const auth = { mode: 'basic', request_signer: { mode: 'none', script: 'a', version: 2 } };
  const applied = applyAuthScriptEditorUpdate(auth, { target: 'request_signer', code: 'b' })!;
  // Only the mode and the script change; `version` survives.
  expect(applied.auth.request_signer).toEqual({ mode: 'script', script: 'b', version: 2 });
  expect(undoAuthScriptEditorUpdate(applied.auth, applied.snapshot)).toMatchObject({ reverted: true, auth });
  // The script is now `c` instead of the applied `b`, so the undo refuses and hands back the
  // edited record, keeping the user's work.
  const edited = { ...applied.auth, request_signer: { script: 'c' } };
  expect(undoAuthScriptEditorUpdate(edited, applied.snapshot)).toEqual({
    reverted: false,
    reason: 'changed',
    auth: edited,
  });
  expect(applyAuthScriptEditorUpdate(auth, { target: 'sql', code: 'b' })).toBeUndefined();
});

// Success is decided first, with or without a status code. Without success, a status code means
// the request was answered but rejected, and no code means the test itself failed, which also
// covers a missing answer.
test.each([
  [{ success: true, status_code: 200 }, 'success', 'httpApi.realRequestSucceeded{"statusCode":200}'],
  [{ success: true }, 'success', 'httpApi.realTestPassed'],
  [
    { status_code: 404, classification: { type: 'failure' } },
    'warning',
    'httpApi.realRequestRejected{"statusCode":404,"classification":"failure"}',
  ],
  [undefined, 'warning', 'httpApi.realTestFailed'],
])('the answer %j is told as %s', (answer, kind, content) => {
  expect(getRealRequestFeedback(answer, t)).toEqual({ type: kind, content });
});

test('conversations belong to a user, a connection and a script', () => {
  const stored = new Map([['user', '{"id":7,"org":{"id":"a:b"}}']]);
  const box = { getItem: (key: string) => stored.get(key) ?? null };
  vi.stubGlobal('localStorage', box);
  vi.stubGlobal('sessionStorage', { getItem: () => null });
  // The organisation's id is encoded, `a:b` to `a%3Ab`, so its colon can't be mistaken for the one
  // that separates the parts. A connection without an id has no key at all.
  expect(getAssistantConversationStorageKey(3, 'sign')).toMatch(/:a%3Ab:7:3:sign$/);
  expect(getAssistantConversationStorageKey(undefined, 'sign')).toBeUndefined();
  vi.unstubAllGlobals();
});
