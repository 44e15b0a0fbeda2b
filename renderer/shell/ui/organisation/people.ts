/**
 * Everybody in the organisation: one list for all pages of the session. It may be long, and some servers send with each person
 * all that he may see; so a worker reads it, and what is known is shown while newer is on its way.
 *
 *   const { people, hasFailed, reload } = usePeople();   // follows the list
 *   const people = await readPeople();                   // fails when there is none
 */
import { useCallback, useEffect, useState, useSyncExternalStore } from 'react';
import type { Id } from '../../../contracts/widget';
import { runFileWorker } from '../../../platform/fileWorker';
import { getUserSimpleFile } from '../../../services/organisation';
import { onBackOnline } from '../../core/networkStatus';
import { onLogout, onOrganisationSwitch } from '../../core/session';
import { getShareUID } from '../../core/shareIdentity';
import { type Person, parsePeople, parseReportsOf } from './parsePeople';

export type People = readonly Person[];

/** So long nobody asks the server again. */
const FRESH_MS = 5 * 60_000;
/** A shorter answer is read sooner than a worker starts. */
const SHORT = 200_000;

let known: { people: People; readAt: number } | undefined;
let reading: Promise<People> | undefined;
const listeners = new Set<() => void>();

const subscribe = (listener: () => void) => {
  listeners.add(listener);
  return () => void listeners.delete(listener);
};
const current = () => known?.people;

/** The known list at once, though it may be some minutes old; else the server's. */
export async function readPeople(): Promise<People> {
  if (known && Date.now() - known.readAt < FRESH_MS) return known.people;
  const news = reading ?? load(known !== undefined || getShareUID() !== '');
  if (!known) return news;
  news.catch(() => {}); // what is known stays
  return known.people;
}

function load(isQuiet: boolean): Promise<People> {
  const share_uid = getShareUID() || undefined;
  const started = getUserSimpleFile({ share_uid }, { skipErrorMessage: isQuiet }).then(async (file) => {
    if (file.size < SHORT) return parsePeople(await file.text());
    const worker = new Worker(new URL('./people.worker.ts', import.meta.url), { type: 'module' });
    const people: Person[] = [];
    await runFileWorker(worker, file, new AbortController().signal, undefined, (part) => {
      people.push(...(part as Person[]));
    });
    return people;
  });
  const isMine = () => reading === own;
  const own: Promise<People> = started.then(
    (people) => {
      if (!isMine()) return people; // somebody else has logged in meanwhile
      reading = undefined;
      known = { people, readAt: Date.now() };
      for (const listener of [...listeners]) listener();
      return people;
    },
    (failure) => {
      if (isMine()) reading = undefined;
      throw failure;
    },
  );
  reading = own;
  return own;
}

/** The ids of the reports that somebody may see. Servers tell them with the list of all people alone. */
export async function readReportsOf(id: Id): Promise<ReadonlySet<string>> {
  const file = await getUserSimpleFile({}, {});
  if (file.size < SHORT) return new Set(parseReportsOf(String(id), await file.text()));
  const worker = new Worker(new URL('./reportsOf.worker.ts', import.meta.url), { type: 'module' });
  return new Set(await runFileWorker<string[]>(worker, new Blob([`${id}\n`, file]), new AbortController().signal));
}

/** Somebody was added, renamed or removed: the list is read again. */
export function renewPeople(): void {
  if (!known) return;
  known.readAt = 0;
  reading = undefined; // it may have begun before the change
  void readPeople();
}

export function forgetPeople(): void {
  known = undefined;
  reading = undefined;
}
onLogout(forgetPeople);
onOrganisationSwitch(forgetPeople);

/** Undefined until the first answer; `isWanted` false asks for nothing. */
export function usePeople(isWanted = true): { people: People | undefined; hasFailed: boolean; reload(): void } {
  const people = useSyncExternalStore(subscribe, current);
  const [hasFailed, setFailed] = useState(false);
  const reload = useCallback(() => {
    setFailed(false);
    readPeople().catch(() => setFailed(true));
  }, []);
  useEffect(() => {
    if (!isWanted) return undefined;
    reload();
    return onBackOnline(reload);
  }, [isWanted, reload]);
  return { people: isWanted ? people : undefined, hasFailed: hasFailed && !people, reload };
}
