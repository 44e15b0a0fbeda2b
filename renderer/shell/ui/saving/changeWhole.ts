import { saveChanges } from './saveChanges';

interface WholeChange<Entry, Payload extends object> {
  /** As its form was filled. */
  known: Entry;
  payload: Payload;
  payloadOf(entry: Entry): Payload;
  /** Nothing when it is gone: then `write` hears that from the server. */
  read(): Promise<Entry | undefined>;
  write(payload: Payload): Promise<unknown>;
  nameOf?: { [Name in keyof Payload]?: string };
}

/**
 * `saveChanges` for records that the server takes whole: what the user has left alone goes back as it is there now. Gives
 * false when a colleague's work in it shall stay.
 */
export async function changeWhole<Entry, Payload extends object>(
  change: WholeChange<Entry, Payload>,
): Promise<boolean> {
  const { known, payload, payloadOf, read, write, nameOf } = change;
  let latest = payloadOf(known);
  const saved = await saveChanges<Payload>({
    known: latest,
    value: payload,
    async read() {
      latest = payloadOf((await read()) ?? known);
      return latest;
    },
    write: (changes) => write({ ...latest, ...changes }),
    nameOf,
  });
  return saved !== undefined;
}
