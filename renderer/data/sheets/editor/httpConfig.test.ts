/*
 * Checks how a request goes from the fields of the form to the stored record and back, without
 * rendering anything. Tables of cases cover what becomes of a body; the other tests send a record
 * through both directions, read the older layout and switch between the two views of a body.
 */
import { expect, test } from 'vitest';
import type { Json } from '../../../contracts/widget';
import {
  buildHttpRequestConfig,
  type HttpFields,
  newHttpFields,
  parseHttpRequestConfig,
  requestConfigOf,
  switchBody,
} from './httpConfig';

const row = (name: string, value: string) => ({ name, value });
/**
 * POST is the default here because `requestConfigOf` drops the body for other methods; the GET
 * case overrides it to show just that.
 */
const fields = (change: Partial<HttpFields>): HttpFields => ({ ...newHttpFields(), method: 'POST', ...change });
const bodyOf = (config: Json) => (config.request as Json).body;

// Members win over the text, and a row with a blank name is no member: '{"a":1}' beside a row b =
// 2 gives { b: 2 }.
test.each<[string, Partial<HttpFields>, unknown]>([
  ['no body in a GET request', { method: 'GET', body: '{"a":1}', bodyParams: [row('b', '2')] }, null],
  ['a list as text', { body: ' [1, 2] ' }, [1, 2]],
  ['members before the text', { body: '{"a":1}', bodyParams: [row(' ', 'x'), row('b', '2')] }, { b: 2 }],
  [
    'members of every type',
    { bodyParams: [row('a', '"5"'), row('b', 'x'), row('c', '[1]'), row('d', '')] },
    { a: '5', b: 'x', c: [1], d: '' },
  ],
  [
    'an order number too long for a number',
    { bodyParams: [row('a', '20260615000012345678')] },
    { a: '20260615000012345678' },
  ],
  ['the text null', { body: 'null' }, null],
  ['blanks', { body: '  ' }, null],
])('%s', (_title, change, body) => {
  expect(bodyOf(requestConfigOf(fields(change)))).toEqual(body);
});

// '{a' can't be parsed; the other three can, but give neither a record nor a list. Both ways end
// in the same error.
test.each(['5', '{a', 'true', '"x"'])('%s is no body', (body) => {
  expect(() => requestConfigOf(fields({ body }))).toThrow('HTTP_JSON_BODY_INVALID');
});

test('what is stored is sent again as it was', () => {
  // Zero, '' and null give way to the usual numbers: page_start becomes 1, max_pages 100 and
  // max_rows 10,000, while page_size stays 50. In the body the text '5' must come back as a text
  // beside the number 5.
  const stored = buildHttpRequestConfig({
    ...{ method: 'POST', path: ' /orders ', query: [row('a', '1'), row('', '2')], recordsPath: 'data.items ' },
    body: { size: 5, text: '5', plain: '中', nested: { a: [null] }, empty: '', flag: 'true', no: null },
    pagination: {
      mode: 'page',
      page_param: 'p ',
      page_size_param: 's',
      page_start: 0,
      page_size: 50,
      max_pages: '',
      max_rows: null,
    },
  });
  expect(stored).toMatchObject({
    request: { path: '/orders', query: [row('a', '1')] },
    response: { format: 'json', records_path: 'data.items' },
    pagination: { page_param: 'p', page_start: 1, page_size: 50, max_pages: 100, max_rows: 10_000 },
  });
  // Blanks and nameless rows are gone after the first pass, so a second one has nothing left to
  // change.
  expect(requestConfigOf(parseHttpRequestConfig(stored))).toEqual(stored);
});

test('an older record has its parts at the top', () => {
  const read = parseHttpRequestConfig({
    method: 'post',
    params: [row('q', '1')],
    headers: { accept: 'text/xml' },
    body: { a: 1 },
    response: { format: 'XML' },
  });
  expect(read).toMatchObject({
    method: 'POST',
    query: [row('q', '1')],
    headers: [row('accept', 'text/xml')],
    bodyParams: [row('a', '1')],
    body: '',
    responseFormat: 'json',
  });
  // A stored value that is no record leaves the method and the path to the arguments.
  expect(parseHttpRequestConfig('x', 'post', '/p')).toMatchObject({
    method: 'POST',
    path: '/p',
    pagination: { mode: 'none' },
  });
});

test('the body goes from one view to the other', () => {
  // The side that is left is emptied, so the content stands in one view only.
  const raw = switchBody(fields({ bodyParams: [row('a', '5')] }), 'raw');
  expect(raw).toMatchObject({ body: '{\n  "a": 5\n}', bodyParams: [row('', '')] });
  expect(switchBody(raw, 'rows')).toMatchObject({ body: '', bodyParams: [row('a', '5')] });
  expect(() => switchBody(fields({ body: '[1]' }), 'rows')).toThrow();
});
