import { useCallback, useEffect, useMemo, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { isPermissionConflict } from '../../shell/core/explicitPermissions';
import { failureText } from '../../shell/core/failures';
import { onBackOnline } from '../../shell/core/networkStatus';
import { useMessage } from '../../shell/ui/feedback/ContextHolderProvier';

interface GrantsOptions<Rights> {
  /** What is shown, such as "data_asset/department:14"; undefined when nothing is chosen. */
  subject: string | undefined;
  /** Reads what the rows show. */
  load(): Promise<Rights>;
  /** The text for a failed reading; the general one when absent. */
  failedText?: string;
}

interface Click {
  /** "saved" until a later reading has shown it. */
  state: 'waiting' | 'saved' | 'refused';
  allowed?: boolean;
  /** The reading under way when it was answered, which may not know of it yet. */
  answeredIn?: number;
}

interface Shown<Rights> {
  subject?: string;
  rights?: Rights;
  hasFailed?: boolean;
}

/** A change that was begun on rights which somebody else has changed meanwhile. */
const OUTDATED = Symbol('outdated');

/**
 * The rights that a table shows, and their changes. Changes go out one after the other; when the last one is answered,
 * whatever came of it, the rights are read again, and only then do the spinners of the changed cells end. So the table
 * always comes back to what the server holds.
 */
export function useGrants<Rights>({ subject, load, failedText }: GrantsOptions<Rights>) {
  const { t } = useTranslation('pages/permissions');
  const message = useMessage();
  const [shown, setShown] = useState<Shown<Rights>>({});
  const newest = useRef(shown); // and so is this
  const [clicks, setClicks] = useState<ReadonlyMap<string, Click>>(new Map());
  const made = useRef(clicks); // known before the page is drawn again
  const latest = useRef({ load, failedText, message, t }); // another language is no reason to read anew
  useEffect(() => {
    latest.current = { load, failedText, message, t };
  });
  const turn = useRef(0);
  const queue = useRef({ last: Promise.resolve(), length: 0 });
  const isOutdated = useRef(false);
  /** The readings under way at the last saved change, and the last one that succeeded. */
  const changedIn = useRef(0);
  const readIn = useRef(0);

  const note = useCallback((change: (clicks: Map<string, Click>) => void) => {
    const next = new Map(made.current);
    change(next);
    made.current = next;
    setClicks(next);
  }, []);

  const reload = useCallback(async () => {
    turn.current += 1;
    const own = turn.current;
    if (subject === undefined) return;
    try {
      const rights = await latest.current.load();
      if (own !== turn.current) return;
      isOutdated.current = false;
      readIn.current = own;
      newest.current = { subject, rights };
      setShown(newest.current);
    } catch (error) {
      if (own !== turn.current) return;
      console.error('[permissions] the rights could not be read:', error);
      const text = latest.current.failedText ?? latest.current.t('messages.loadFail');
      latest.current.message.error({ key: 'permissions', content: text });
      // Rows from before a saved change would be wrong, and the next click would send their rights again.
      if (newest.current.subject !== subject || changedIn.current >= readIn.current) {
        newest.current = { subject, hasFailed: true };
        setShown(newest.current);
        return;
      }
    }
    note((all) => {
      for (const [key, { answeredIn = own }] of all) {
        if (answeredIn < own && key.startsWith(`${subject}/`)) all.delete(key);
      }
    });
  }, [subject, note]);

  useEffect(() => {
    void reload();
    return () => {
      turn.current += 1;
    };
  }, [reload]);
  useEffect(() => onBackOnline(() => void reload()), [reload]);
  const latestReload = useRef(reload);
  useEffect(() => {
    latestReload.current = reload;
  });

  return useMemo(() => {
    /** Tells the user why a change has failed. Several that meet the same conflict say it once. */
    const explain = async (failure: unknown, text: string) => {
      const isConflict = failure === OUTDATED || isPermissionConflict(failure);
      if (isConflict) {
        isOutdated.current = true;
        turn.current += 1; // what is being read may be older than the conflict
      } else console.error('[permissions] a change was refused:', failure);
      const reason = isConflict ? '' : await failureText(failure);
      const content = isConflict ? t('messages.permissionConflict') : t('messages.withReason', { text, reason });
      message.error({ key: 'permissions', content });
    };

    /** Runs a change after those before it, and says whether it was saved. */
    async function save(change: () => Promise<unknown>, failed = t('messages.updatePermissionFail')): Promise<boolean> {
      queue.current.length += 1;
      const run = queue.current.last.then(async () => {
        try {
          if (isOutdated.current) throw OUTDATED;
          await change();
          changedIn.current = turn.current;
          return true;
        } catch (failure) {
          await explain(failure, failed);
          return false;
        }
      });
      queue.current.last = run.then(() => {
        queue.current.length -= 1;
      });
      const isSaved = await run;
      await queue.current.last;
      return isSaved;
    }
    const keyOf = (cell: string) => `${subject}/${cell}`;
    const readAgain = () => {
      if (queue.current.length === 0) void latestReload.current();
    };

    return {
      /** Runs a change of a dialog or a reset, and reads the rights again. */
      async change(action: () => Promise<unknown>, failed?: string): Promise<boolean> {
        const isSaved = await save(action, failed);
        readAgain();
        return isSaved;
      },
      /** Changes one cell, unless it is being changed. */
      async click(cell: string, allowed: boolean, action: () => Promise<unknown>): Promise<void> {
        const key = keyOf(cell);
        if (made.current.has(key)) return;
        note((all) => all.set(key, { state: 'waiting', allowed }));
        const isSaved = await save(async () => {
          await action();
          note((all) => all.set(key, { state: 'saved', allowed, answeredIn: turn.current })); // before the next one goes out
        });
        if (!isSaved) note((all) => all.set(key, { state: 'refused', answeredIn: turn.current }));
        readAgain();
      },
      /** The rights as they are when a change goes out, which may be later than the click. */
      newest: () => (newest.current.subject === subject ? newest.current.rights : undefined),
      /** What a click has saved that the table doesn't show yet. */
      savedState(cell: string): boolean | undefined {
        const click = made.current.get(keyOf(cell));
        return click?.state === 'saved' ? click.allowed : undefined;
      },
      reload,
      rights: shown.subject === subject ? shown.rights : undefined,
      hasFailed: shown.subject === subject && Boolean(shown.hasFailed),
      /** Only for the first reading: later ones keep the rows in view. */
      isLoading: subject !== undefined && shown.subject !== subject,
      isChanging: (cell: string) => clicks.has(keyOf(cell)),
    };
  }, [shown, subject, clicks, reload, message, t, note]);
}

export type Grants<Rights> = ReturnType<typeof useGrants<Rights>>;
