/** The page of a list that the query asks for: `p` counts from 1, `count` is its size. */
export function page<Row>(rows: Row[], { p = '1', count = '20' }: Record<string, string>) {
  const size = Number(count);
  return { results: rows.slice((Number(p) - 1) * size, Number(p) * size), count: rows.length };
}
