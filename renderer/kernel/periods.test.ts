/*
 * Checks that days written in different ways come out as one text, that a column is told to mix
 * such ways only when it does, and that grouping goes by the day and not by how it is written.
 */
import { expect, test } from 'vitest';
import { DataFrame } from './frame/DataFrame';
import { mixesDays, periodIn, plainDay } from './periods';

// A number is read by its digits, and a time without seconds gains ":00". Months, years, words, ""
// and null come back as given.
test.each([
  ['2025-01-22', '2025-01-22'],
  ['2025/1/5', '2025-01-05'],
  ['2025年1月22日', '2025-01-22'],
  ['20250122', '2025-01-22'],
  [20_250_122, '2025-01-22'],
  ['2025/1/22 8:05', '2025-01-22 08:05:00'],
  ['2025-01', '2025-01'],
  ['2025', '2025'],
  ['待定', '待定'],
  ['', ''],
  [null, null],
])('the day %j is %j', (value, day) => expect(plainDay(value)).toBe(day));

// "2025/12/22" has no one-figure part, so it says nothing about zeros and agrees with "2025/1/5".
test.each([
  ['one way', ['2025-01-22', '2025-02-03', '', '待定'], false],
  ['one way without zeros', ['2025/1/5', '2025/12/22'], false],
  ['one way with times', ['2025-01-22 08:00', '2025-01-23'], false],
  ['other signs', ['2025-01-22', '2025/01/23'], true],
  ['with zeros and without', ['2025/1/5', '2025/01/06'], true],
  ['without signs', ['20250122', '2025年1月22日'], true],
  ['ids and a day', ['20251399', '202501220001', '2025-01-22'], false],
])('%s', (_name, texts, isMixed) => expect(mixesDays(texts)).toBe(isMixed));

test('a day is one group, in however many ways its column writes it', () => {
  // The null comes third, so its group takes number 1 between two days.
  const rows = ['2025-01-22', '2025/1/22', null, '2025年1月22日', 20_250_122, '2025/1/3'].map((day) => [day]);
  const { rowGroups } = new DataFrame(rows, { columns: ['day'] }).groupby(['day']);
  expect([...rowGroups.of]).toEqual([0, 0, 1, 0, 0, 2]);
});

test('a month holds its days, however exact and in whatever way they are written', () => {
  const month = periodIn('yyyy年MM月')!;
  expect(['2025-01-22', '2025/1/5 10:00', '20250122', '2025年1月', '待定'].map(month)).toEqual([
    ...['2025-01', '2025-01', '2025-01', '2025年1月', '待定'],
  ]);
});
