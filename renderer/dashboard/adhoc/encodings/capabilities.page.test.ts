/*
 * Checks what chart types accept on their channels against real charts and small sample fields. It
 * covers the places of labels, the role that a field gets on a channel, and what is left of stored
 * settings when the type or the version differs.
 */
import { expect, test } from 'vitest';
import { resolveLabelPosition } from '../../../charts/core/options/encodings/labels';
import { ChartFactory } from '../../../charts/types/ChartFactory';
import {
  CHART_CAPABILITIES,
  filterVisualEncodingsByChartType,
  getChartEncodingSettingCapability,
  getEncodingFieldRole,
  isEncodingFieldAccepted,
  normalizeVisualEncodings,
} from './capabilities';

test('each place that is offered for a label is the one that the type draws', () => {
  const others = [...CHART_CAPABILITIES.keys()].flatMap((type) => {
    const widget = new ChartFactory().createChart(type, document.createElement('div'))!;
    const { positions = [] } = getChartEncodingSettingCapability(type, 'label');
    const drawn = positions.map((position) => resolveLabelPosition(widget.definitions, position));
    widget.destroy();
    // A type without places compares two empty texts and passes. The others report themselves as
    // text, so that one failure names them all.
    return drawn.join() === positions.join() ? [] : [`${type}: ${positions} is drawn ${drawn}`];
  });
  expect(others).toEqual([]);
});

const text = { field: '大区', data_type: 3 as const };
const code = { field: '状态', data_type: 2 as const, axis_type: 1 };
const amount = { field: '金额', data_type: 2 as const, axis_type: 2 };

test.each([
  ['color', [text, code, amount], ['dimension', 'dimension', 'measure']],
  ['label', [{ ...text, axis_type: 2 }, code], ['measure', 'dimension']],
  ['detail', [{ ...amount, encodingRole: 'measure' as const }], ['dimension']],
  ['size', [text, code], [undefined, 'measure']],
])('what %s makes of a field', (channel, fields, roles) => {
  // Acceptance comes first, so undefined means refused: size refuses the text, yet takes the
  // numeric code as a measure. Detail makes a dimension even of a field that says it is a measure.
  const roleOf = (field: (typeof fields)[number]) =>
    isEncodingFieldAccepted('Bar', channel, field) ? getEncodingFieldRole(field, channel) : undefined;
  expect(fields.map(roleOf)).toEqual(roles);
  expect(isEncodingFieldAccepted('BaseTable', channel, amount)).toBe(false);
});

test('another type keeps the settings of a channel and drops its fields; another version is not read', () => {
  // The label is no proper record here, and still comes out complete below.
  const stored = { version: 1, color: { fields: [text], steps: 3 }, label: [], size: { fields: [amount] } };
  const table = filterVisualEncodingsByChartType(stored, 'BaseTable');
  expect(table.color).toMatchObject({ fields: [], steps: 3, palette: 'default' });
  expect(filterVisualEncodingsByChartType(stored, 'Bar')).toMatchObject({
    color: { fields: [text] },
    label: { show: true },
  });
  // The stored 3 steps give way to the default 5, as nothing is read from version 2.
  expect(normalizeVisualEncodings({ ...stored, version: 2 }).color).toMatchObject({ fields: [], steps: 5 });
});
