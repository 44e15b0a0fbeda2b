import { type SaveRequest, saveChanges } from './saveChanges';

interface WholeChange<Entry, Payload extends object>
  extends Pick<SaveRequest<Payload, Entry>, 'record' | 'read' | 'nameOf' | 'join'> {
  /** As its form was filled. */
  known: Entry;
  payload: Payload;
  payloadOf(entry: Entry): Payload;
  write(payload: Payload): Promise<unknown>;
}

/**
 * `saveChanges` for records that the server takes whole: what the user has left alone goes back as it is there now. Gives
 * false when a colleague's work in it shall stay, or it is gone.
 */
export async function changeWhole<Entry, Payload extends object>(
  change: WholeChange<Entry, Payload>,
): Promise<boolean> {
  const { known, payload, payloadOf, read, write, ...request } = change;
  let latest = payloadOf(known);
  const saved = await saveChanges<Payload, Entry>({
    ...request,
    known: latest,
    value: payload,
    async read() {
      const entry = await read();
      if (entry) latest = payloadOf(entry);
      return entry;
    },
    partsOf: payloadOf,
    write: (changes) => write({ ...latest, ...changes }),
  });
  return saved !== undefined;
}
