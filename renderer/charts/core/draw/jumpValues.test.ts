/*
 * Checks which values a link adds to the clicked one, using a handler with one drill step and two
 * selector conditions.
 */
import { expect, test } from 'vitest';
import { SELECTALLVALUE } from '../data/selectors';
import { linkValues } from './jumpValues';

test('a link takes along what led to the mark: the drill path and the selector bar, no field twice', () => {
  const handler = {
    drillDepths: [{ level: { name: '年', field: '日期' }, config: { name: '年', value: '2026' } }],
    filterContext: {
      selectorConditions: [
        { name: '大区', value: '华南' },
        { name: '城市', value: SELECTALLVALUE },
      ],
    },
  } as never;
  const linked = (name: string, realname: string, value: string) =>
    linkValues([{ name, realname, value }], handler).map((own) => `${own.name} ${own.value}`);
  // The city is left out because its selector stands for all values.
  expect(linked('产品', '产品', '网关')).toEqual(['产品 网关', '年 2026', '大区 华南']);
  // The month and the drilled year share the field 日期, so the clicked month replaces the year.
  expect(linked('月', '日期', '2026-03')).toEqual(['月 2026-03', '大区 华南']);
});
