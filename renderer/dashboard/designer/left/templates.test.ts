/*
 * Checks the rules for templates against the sample catalogue: which ones suit a report and a
 * search, which kinds of look may be combined, and what applying one does to widgets and datasets.
 * The sample data is part of the expectations, so a change there can alter folders and counts
 * here.
 */
import { expect, test } from 'vitest';
import { dashboardTemplates } from '../../../../sample-server/data/dashboardTemplates';
import { orders } from '../../../../sample-server/data/reports/records';
import { readSetting } from '../../records/read';
import { applyTemplate, decideTemplateAppearance, isForType, isWanted, type Template } from './templates';

const templates = dashboardTemplates as unknown as Template[];
/**
 * Taken by position: the first sample has to be the themed one and the second the one in the old
 * form.
 */
const [themed, older] = dashboardTemplates.map(({ dashboard }) => dashboard);
const all = { scenario: '', theme: '', text: '' };
const foldersOf = (list: readonly Template[]) => list.map(({ folder }) => folder);

test('templates suit the type of the report, and are found by subject, style and name', () => {
  // Type 3 also takes templates of type 1, while type 2 gets its own alone.
  expect(foldersOf(templates.filter((one) => isForType(one, 3)))).toEqual(['operations', 'workshop', 'quarter']);
  expect(foldersOf(templates.filter((one) => isForType(one, 2)))).toEqual(['daily']);
  expect(foldersOf(templates.filter((one) => isWanted(one, { ...all, scenario: '经营', text: '复盘' })))).toEqual([
    'quarter',
  ]);
});

test.each([
  [{}, {}, true],
  [{ appearanceVersion: 1 }, themed, false],
  [{ appearanceVersion: 2 }, themed, true],
  [{ appearanceVersion: 2 }, { config: themed }, true],
  [{ appearanceVersion: 2 }, older, false],
  [undefined, older, true],
])('%o and a template: %#', (current, template, allowed) => {
  expect(decideTemplateAppearance(current, template).allowed).toBe(allowed);
});

test.each([
  ['at the top', themed, 18],
  ['below "config"', { config: themed }, 18],
  ['in the form of old', older, 8],
])('a template %s takes the place of all widgets; datasets are added once', (_, template, count) => {
  // The dashboard starts with two sources of its own, which must stay in front.
  const current = readSetting({ version: 2, data: { dataConfig: [orders, { name: '手填', type: 1 }] } });
  const next = applyTemplate(current, template);
  expect(next.charts).toHaveLength(count);
  const names = next.data.dataConfig.map(({ name }) => name);
  // Equal sizes of set and list mean that no name occurs twice.
  expect([names.slice(0, 2), new Set(names).size]).toEqual([['销售订单', '手填'], names.length]);
});
