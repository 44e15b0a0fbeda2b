/*
 * Checks what the assistant is told, how its proposals come back into the report, and where a
 * conversation id is kept, with plain objects and no page.
 */
import { expect, test } from 'vitest';
import type { ReportV2Config } from '../../../contracts/reportTemplate';
import type { ReportDatasetEntry } from '../../../contracts/sheet';
import { buildReportResources, conversationOf, ensurePreviewDesignerData, withConversation } from './assistant';

test('the assistant learns no key of a web service, and its proposals go on with them', () => {
  const apiConfig = { url: 'https://api.example', key: 'KEY', secret: 'SECRET' };
  const rates = { name: '汇率', type: 2, url: 'https://rates.example', headers: { Authorization: 'SECRET' } };
  const datasets = [rates] as unknown as ReportDatasetEntry[];
  const config = { version: '2.0', apiConfig, sheets: [{ name: 'A', rows: [] }] } as unknown as ReportV2Config;
  const [report] = buildReportResources({ name: '月报' }, { config, datasets });
  expect(JSON.stringify(report)).not.toMatch(/SECRET|KEY/);

  const { current_setting: proposal } = report!.meta as { current_setting: object };
  // The proposal comes without the keys. They return from the open report: apiConfig as a whole,
  // and the headers of 汇率 through the equal name.
  const taken = ensurePreviewDesignerData(proposal, { datasets, apiConfig });
  expect(taken).toEqual({ config, datasets });
  const sheets = [{ name: 'A' }];
  // A template alone names no datasets, so the report's own are kept.
  expect(ensurePreviewDesignerData({ version: '2.0', sheets }, { datasets })).toEqual({
    config: { version: '2.0', sheets },
    datasets,
  });
  for (const empty of [{}, { version: '2.0', sheets: [] }, { config: {}, data: [] }]) {
    expect(() => ensurePreviewDesignerData(empty, { datasets })).toThrow('no sheets');
  }
});

test.each([
  [undefined, undefined, 'new'],
  ['c1', 'c1', 'new'],
  [{ id: 'c1' }, 'c1', { id: 'new' }],
  [{ professional: 'c1', quick: 'c2' }, 'c1', { professional: 'new', quick: 'c2' }],
])('the report with the conversation %j goes on with %j, and later has %j', (known, first, later) => {
  // The same place is read and written: professional if it is filled, as in the last row, else id.
  // There quick stays c2.
  expect(conversationOf(known)).toBe(first);
  expect(withConversation(known, 'new')).toEqual(later);
});
