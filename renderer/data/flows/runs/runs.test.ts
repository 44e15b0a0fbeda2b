/*
 * Checks daysFilter together with the list's conversions between picked days and query values, in
 * both directions.
 */
import dayjs from 'dayjs';
import { expect, test } from 'vitest';
import { toFormValues, toQueryValues } from '../../../shell/ui/list/filterValues';
import { daysFilter } from './runs';

test('a choice of days holds the whole of the last one, and comes back as it was', () => {
  const filter = [{ ...daysFilter('start_date'), label: '' }];
  const query = { start_date_gte: '2024-01-05 00:00:00', start_date_lte: '2024-01-07 23:59:59' };
  // Noon is picked on purpose: the time within a day must not reach the query.
  expect(toQueryValues(filter, { start_date: [dayjs('2024-01-05 12:00'), dayjs('2024-01-07')] })).toEqual(query);
  expect(toQueryValues(filter, toFormValues(filter, query))).toEqual(query);
});
