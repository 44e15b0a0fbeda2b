/*
 * Checks the names that addWorkbooks gives to data sheets.
 */
import { expect, test } from 'vitest';
import { addWorkbooks, emptyBatch } from './batch';

test('a data sheet has the name of its worksheet, with those of several files the file’s, and of a text table that alone', () => {
  const workbook = { file: 1, filename: '四月.xlsx', sheetNames: ['订单', '回款'] };
  const text = { file: 2, filename: '门店.v2.CSV', sheetNames: ['Sheet1'] };
  // Adds the files one by one, as separate uploads would.
  const namesAfter = (...uploads: (typeof text)[]) =>
    Object.values(uploads.reduce((batch, one) => addWorkbooks(batch, [one]), emptyBatch).sheets).map(
      ({ name }) => name,
    );
  expect(namesAfter(workbook)).toEqual(['订单', '回款']);
  expect(namesAfter(text)).toEqual(['门店.v2']);
  expect(namesAfter(text, workbook)).toEqual(['门店.v2', '四月-订单', '四月-回款']);
  // Here the second upload renames the first file's sheets: 订单 becomes 四月-订单.
  expect(namesAfter(workbook, text)).toEqual(['四月-订单', '四月-回款', '门店.v2']);
});
