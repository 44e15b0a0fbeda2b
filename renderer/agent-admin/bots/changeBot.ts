import { saveChanges } from '../../shell/ui/saving/saveChanges';

interface BotChange<Bot, Payload extends object> {
  /** As its form was filled. */
  known: Bot;
  payload: Payload;
  payloadOf(bot: Bot): Payload;
  read(): Promise<Bot | undefined>;
  write(payload: Payload): Promise<unknown>;
}

/** Saves what is new in a bot, which the server takes whole. Gives false when a colleague's work in it shall stay. */
export async function changeBot<Bot, Payload extends object>(change: BotChange<Bot, Payload>): Promise<boolean> {
  const { known, payload, payloadOf, read, write } = change;
  let latest = payloadOf(known);
  const saved = await saveChanges<Payload>({
    known: latest,
    value: payload,
    async read() {
      latest = payloadOf((await read()) ?? known);
      return latest;
    },
    write: (changes) => write({ ...latest, ...changes }),
  });
  return saved !== undefined;
}
