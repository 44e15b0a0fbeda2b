import type { Join } from '../../../kernel/join';
import { saveChanges } from './saveChanges';

interface WholeChange<Entry, Payload extends object> {
  /** As its form was filled. */
  known: Entry;
  payload: Payload;
  payloadOf(entry: Entry): Payload;
  /** Nothing when it is gone. */
  read(): Promise<Entry | undefined>;
  write(payload: Payload): Promise<unknown>;
  nameOf?: { [Name in keyof Payload]?: string };
  join?: { [Name in keyof Payload]?: Join<Payload[Name]> };
}

/**
 * `saveChanges` for records that the server takes whole: what the user has left alone goes back as it is there now. Gives
 * false when a colleague's work in it shall stay, or it is gone.
 */
export async function changeWhole<Entry, Payload extends object>(
  change: WholeChange<Entry, Payload>,
): Promise<boolean> {
  const { known, payload, payloadOf, read, write, nameOf, join } = change;
  let latest = payloadOf(known);
  const saved = await saveChanges<Payload>({
    known: latest,
    value: payload,
    async read() {
      const entry = await read();
      if (entry) latest = payloadOf(entry);
      return entry && latest;
    },
    write: (changes) => write({ ...latest, ...changes }),
    nameOf,
    join,
  });
  return saved !== undefined;
}
