import type { Select } from '../Database';
import type { Cell } from '../tables';

type Part = string | Select;

/**
 * Puts a query together: values stay beside the text, in its order.
 *
 *   sql`select ${quoted(name)} from ${inner} where ${value(7)}`
 */
export function sql(texts: TemplateStringsArray, ...parts: Part[]): Select {
  const values: Cell[] = [];
  const text = texts.map((piece, place) => {
    const part = parts[place] ?? '';
    if (typeof part === 'string') return piece + part;
    for (const value of part.values) values.push(value); // a spread of very many arguments fails
    return piece + part.sql;
  });
  return { sql: text.join(''), values };
}

export const value = (cell: Cell): Select => ({ sql: '?', values: [cell] });

export const list = (parts: readonly Part[], separator = ', '): Select => {
  const selects = parts.map((part) => (typeof part === 'string' ? { sql: part, values: [] } : part));
  return { sql: selects.map((part) => part.sql).join(separator), values: selects.flatMap(({ values }) => values) };
};
