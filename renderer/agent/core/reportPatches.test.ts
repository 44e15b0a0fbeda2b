/*
 * Checks how tool records turn into previews and patches for the report designer, using small
 * hand-made records and no mocks. `tool` defaults to status 'done', so a case states only what
 * departs from a finished call. The cases go from finding a configuration, through layout and
 * property patches, to the path writer beneath them, where refusals matter as much as writes.
 */
import { expect, test } from 'vitest';
import {
  detectReportOperationResult,
  extractChartPropertyPatch,
  extractLayoutPatch,
  extractReportPreview,
  extractReportPreviewCommand,
  parsePatchValue,
  setPatchPath,
  tokenizePropertyPath,
} from './reportPatches';
import type { ToolRecord } from './types';

const tool = (name: string, more: Partial<ToolRecord> = {}): ToolRecord => ({ name, status: 'done', ...more });
const preview = (more: object) => ({ type: 'report_config_preview', ...more });

test('the last preview with a configuration wins, also from inside a sub-tool', () => {
  const artifacts = [preview({ designer_config: 1 }), preview({ config: 2 }), preview({ preview_action: 'clear' })];
  // The outer name is not a report tool, so both results can come only from the artifacts of the
  // inner record.
  const outer = tool('any', { sub_tools: [tool('inner', { artifacts })] });
  expect(extractReportPreview(outer)).toEqual({ config: 2, meta: artifacts[1] });
  expect(extractReportPreviewCommand(outer)).toBe(artifacts[2]);
});

test('outputs count only for the tools that build reports', () => {
  const output = '{"spreadsheet_config":{"rows":1}}';
  expect(extractReportPreview(tool('update_row', { output }))?.config).toEqual({ rows: 1 });
  expect(extractReportPreview(tool('use_tool', { output, direct_tool_name: 'update_row' }))?.config).toEqual({
    rows: 1,
  });
  expect(extractReportPreview(tool('read_document', { output }))).toBeNull();
  // Two places could serve as the configuration; the one with `html_template` is taken first, and
  // `toBe` shows that it is handed on uncopied.
  const page = { data: { html_template: '<p>' }, designer_config: { a: 1 } };
  expect(extractReportPreview(tool('html_page_generator', { output: page }))?.config).toBe(page.data);
});

test('a batch of operations counts only when it succeeded', () => {
  const ran = (output: unknown) => tool('apply_report_operations', { output });
  // The search runs from the end: 'broken' parses to no fields and the second reports failure, so
  // the first is the answer.
  const tools = [ran({ success: true, id: 1 }), ran('{"success":false}'), ran('broken')];
  expect(detectReportOperationResult(tools)).toEqual({ success: true, id: 1 });
  expect(detectReportOperationResult(null)).toBeNull();
});

// Empty text as output counts as a success without fields. In the second row the output's null x
// falls back to the input's 5, while the null width is dropped instead of becoming 0.
test.each([
  [{ chart_id: 'c1', x: '120', width: 'abc' }, '', { chartId: 'c1', changes: { x: 120 } }],
  [{ chart_id: 'c1', x: 5, width: null }, { changes: { x: null, y: 7 } }, { chartId: 'c1', changes: { x: 5, y: 7 } }],
  [{ chart_id: 'c1', width: null }, '', null],
  [{ chart_id: 'c1', x: 5 }, { success: false }, null],
  [{ x: 5 }, '', null],
])('layout of %j with output %j', (input, output, patch) => {
  expect(extractLayoutPatch(tool('update_chart_layout', { input, output }))).toEqual(patch);
});

test('a call whose result never came changes nothing', () => {
  const input = { chart_id: 'c1', x: 5 };
  expect(extractLayoutPatch(tool('update_chart_layout', { input, result_missing: true }))).toBeNull();
});

test('each chart gets its own new value, else the shared one, and a whole dashboard none', () => {
  const patch = (input: object, output: object = {}) =>
    extractChartPropertyPatch(
      tool('update_chart_property', { input: { property_path: 'option.color', ...input }, output }),
    );
  // The blank id drops out; 'a' gets the array parsed from its text, and 'b' falls back to 'red',
  // which is no JSON and stays text.
  expect(patch({ chart_ids: ['a', ' ', 'b'], value: 'red' }, { new_values: { a: ' [1, 2] ' } })?.charts).toEqual([
    { version: 2, id: 'a', option: { color: [1, 2] } },
    { version: 2, id: 'b', option: { color: 'red' } },
  ]);
  // Null counts as a value, but 'b' has neither an own nor a shared one and so gets no record.
  const onlyFirst = patch({ chart_ids: ['a', 'b'] }, { new_values: { a: null } });
  expect(onlyFirst?.charts).toEqual([{ version: 2, id: 'a', option: { color: null } }]);
  expect(patch({ chart_id: 'ALL', value: 1 })).toBeNull();
  expect(patch({ chart_id: 'a' })).toBeNull();
});

test('values and paths', () => {
  expect(['true', ' {"a":1} ', 'red', '  '].map(parsePatchValue)).toEqual([true, { a: 1 }, 'red', '  ']);
  expect(tokenizePropertyPath('a[0][1].b..c[x]')).toEqual(['a', 0, 1, 'b', 'c', 'x']);
});

test('a value is written only into a fitting place of the record itself', () => {
  const record: Record<string, unknown> = {};
  // `JSON.parse` makes `__proto__` an own member, which an object literal would not, so the copy
  // really has a key to leave out.
  const value = JSON.parse('{"a":{"__proto__":{"polluted":1},"b":1}}');
  expect(setPatchPath(record, 'series[1].data', value)).toBe(true);
  expect(record).toEqual({ series: [undefined, { data: { a: { b: 1 } } }] });
  const wrong = { series: {} as Record<string, unknown> };
  expect(setPatchPath(wrong, 'series[0].type', 'bar')).toBe(false);
  expect(setPatchPath(wrong, 'series[0]', 'bar')).toBe(true);
  expect(wrong.series[0]).toBe('bar');
  for (const path of ['__proto__.x', 'constructor.prototype.x', 'a.__proto__', '']) {
    expect(setPatchPath({}, path, 1)).toBe(false);
  }
  expect(({} as { x?: number }).x).toBeUndefined();
});
