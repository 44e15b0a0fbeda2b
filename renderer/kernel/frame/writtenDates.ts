import { columnDateText } from '../dates';
import { isRecord } from '../records';

/**
 * A reply with its dates as texts, so that whoever reads it finds the same day. Only the sheet knows which numbers are
 * dates: it is asked where a column might hold some.
 */
export async function withWrittenDates<Reply>(
  reply: Reply,
  readDateColumns: () => Promise<ReadonlySet<string>>,
): Promise<Reply> {
  if (!isRecord(reply) || !Array.isArray(reply.columns) || !Array.isArray(reply.data)) return reply;
  const { columns, data } = reply as unknown as { columns: unknown[]; data: unknown[][] };
  const mayBeDates = columns.flatMap((_name, place) => {
    const first = data.find((row) => row?.[place] !== null && row?.[place] !== undefined)?.[place];
    return columnDateText(first) === first ? [] : [place];
  });
  if (!mayBeDates.length) return reply;
  const dates = await readDateColumns();
  const places = new Set(mayBeDates.filter((place) => dates.has(String(columns[place]))));
  if (!places.size) return reply;
  return {
    ...reply,
    data: data.map((row) => row.map((cell, place) => (places.has(place) ? columnDateText(cell) : cell))),
  };
}
