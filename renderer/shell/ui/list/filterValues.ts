import { formatFormValues } from '../formValues';
import type { QueryCondition } from './queryCondition';

type Values = Record<string, unknown>;

/** The values of a filter bar as query parameters: dates as texts, a date range under the two names of its `dateKey`. */
export function toQueryValues(conditions: readonly QueryCondition[], values: Values): Values {
  const query: Values = {};
  for (const { key, type, dateKey, dateFormat } of conditions) {
    const value = formatFormValues(values[key], dateFormat);
    if (type !== 'dateRange' || !dateKey) query[key] = value === '' ? undefined : value;
    else {
      const [from, to] = Array.isArray(value) ? value : [];
      query[dateKey[0]] = from;
      query[dateKey[1]] = to;
    }
  }
  return query;
}
