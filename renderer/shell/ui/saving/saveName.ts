import { isUnanswered } from '../../core/failures';
import { i18n } from '../../core/translations';
import { saveChanges } from './saveChanges';

interface Naming {
  /** The name that the user saw. */
  before: string;
  name: string;
  /** The name as it is now; nothing when what had it is gone. */
  read(): Promise<string | undefined>;
  write(name: string): Promise<unknown>;
}

/**
 * `saveChanges` for a name that is edited where it stands. One that somebody else has given meanwhile is shown, and goes
 * only if the user wants that. Gives whether the new one is saved.
 */
export async function saveName({ before, name, read, write }: Naming): Promise<boolean> {
  let latest: string | undefined;
  const saving = saveChanges({
    record: `name ${before}`,
    known: { name: before },
    value: { name },
    async read() {
      latest = await read();
      return latest === undefined ? undefined : { name: latest };
    },
    partsOf: (named) => named,
    async write() {
      await write(name);
      return { name };
    },
    nameOf: {
      get name() {
        return i18n.t('common:changedElsewhere.parts', { name: i18n.t('common:job.name'), parts: latest });
      },
    },
  });
  const saved = await saving.catch(async (failure) => {
    // Nobody saves a name a second time that looks refused.
    if (isUnanswered(failure) && (await read().catch(() => undefined)) === name) return { name };
    throw failure;
  });
  return saved !== undefined;
}
