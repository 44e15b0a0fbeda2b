import { isDayjs } from 'dayjs';

/** Form values as a server takes them: dates become texts, at all depths. */
export function formatFormValues<Values>(values: Values, dateFormat = 'YYYY-MM-DD'): Values {
  const convert = (value: unknown): unknown => {
    if (!value) return value;
    if (isDayjs(value)) return value.format(dateFormat);
    if (Array.isArray(value)) return value.map(convert);
    if (typeof value !== 'object') return value;
    return Object.fromEntries(Object.entries(value).map(([name, inner]) => [name, convert(inner)]));
  };
  return convert(values) as Values;
}

/** Whether a value counts as filled in; 0 and blanks do. */
export function isHas(value: unknown): boolean {
  if (value === null || value === undefined || value === false) return false;
  if (typeof value !== 'string' && !Array.isArray(value)) return true;
  return !['', 'null', 'undefined'].includes(String(value));
}
