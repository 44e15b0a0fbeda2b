/** Cells as text for other programs: a line for each row, and quotes where a field needs them. */
export function writeTable(rows: readonly (readonly string[])[], separator: '\t' | ',' = '\t'): string {
  const special = separator === ',' ? /[,\r\n"]/ : /[\t\r\n"]/;
  const quoted = (field: string) => (special.test(field) ? `"${field.replaceAll('"', '""')}"` : field);
  return rows.map((fields) => `${fields.map(quoted).join(separator)}\n`).join('');
}

/** A quoted field may hold tabs, line ends and doubled quotes. One that goes on behind its quote was never quoted. */
const FIELD = /(?:"((?:[^"]|"")*)"(?=[\t\r\n]|$)|([^\t\r\n]*))(\t|\r\n|\r|\n|$)/y;

export function readTable(text: string): string[][] {
  const rows: string[][] = [[]];
  FIELD.lastIndex = 0;
  for (;;) {
    const [, inQuotes, plain = '', end] = FIELD.exec(text)!;
    rows.at(-1)!.push(inQuotes === undefined ? plain : inQuotes.replaceAll('""', '"'));
    if (end === '') break;
    if (end !== '\t') rows.push([]);
  }
  // Programs end the last row with a line end, too.
  if (rows.length > 1 && rows.at(-1)!.every((field) => field === '') && rows.at(-1)!.length === 1) rows.pop();
  return rows;
}
