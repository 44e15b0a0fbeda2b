import isEqual from 'lodash/isEqual';
import { useCallback, useEffect, useEffectEvent, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { History } from '../../../kernel/history';
import { joinRecords } from '../../../kernel/join';
import { getReport } from '../../../services/bi';
import { type HtmlBiReport, saveHtmlBiDocument } from '../../../services/htmlBi';
import { setSheet } from '../../../services/sheet';
import { failureText, isUnanswered, leadToLogin } from '../../../shell/core/failures';
import { feedback } from '../../../shell/core/feedback';
import { onBackOnline } from '../../../shell/core/networkStatus';
import { useLeftDesign } from '../../../shell/ui/saving/useLeftDesign';
import { getRuntimeError } from '../queries/errors';
import { readDocument } from '../readDocument';
import type { HtmlBiReportDocument } from '../types';

const EMPTY: HtmlBiReportDocument = { page: { body_html: '' }, components: {}, interactions: {} };
const documentOf = ({ setting }: Pick<HtmlBiReport, 'setting'>) => readDocument(setting) ?? EMPTY;

const CONFLICT = 'content_conflict';

/** Each component and interaction stands for itself; so do markup, styles and theme. */
const joinDocuments = joinRecords<HtmlBiReportDocument>({
  members: { page: joinRecords(), components: joinRecords(), interactions: joinRecords() },
});

/** Steps that the server didn't have when the login ended, and what it had then. */
interface LeftSteps {
  document: HtmlBiReportDocument;
  known: HtmlBiReportDocument;
  hash: HtmlBiReport['content_hash'];
}

/** "conflict": somebody else has changed the same meanwhile. */
export type SaveState = 'saved' | 'saving' | 'failed' | 'conflict';

/**
 * A page while it is designed. Each step is saved at once, since the server reads the stored page when it is asked for
 * data. What could not be saved stays on the screen, and the next step takes it along. `withDraft` gives a page with what is
 * done so far in an open editor.
 */
export function useEditedPage(report: HtmlBiReport, withDraft = (page: HtmlBiReportDocument) => page) {
  const { t } = useTranslation(['pages/htmlBi', 'common']);
  const steps = useRef<History<HtmlBiReportDocument>>(undefined);
  steps.current ??= new History(documentOf(report));
  const history = steps.current;
  const hash = useRef(report.content_hash);
  /** What the server has, as this window knows it. */
  const known = useRef(history.state);
  /** What was sent without an answer: the server may have it. */
  const lost = useRef<HtmlBiReportDocument[]>([]);
  /** The work of colleagues that was taken in: what was made before and is still to be written takes it in, too. */
  const joins = useRef<((own: HtmlBiReportDocument) => HtmlBiReportDocument)[]>([]);
  const queue = useRef<Promise<unknown>>(Promise.resolve());
  const [document, setDocument] = useState(history.state);
  /** What the server has, and so what can be shown. */
  const [stored, setStored] = useState(history.state);
  const [state, setState] = useState<SaveState>('saved');
  const [reason, setReason] = useState('');

  const show = useCallback((next: HtmlBiReportDocument) => {
    setDocument(next);
    return next;
  }, []);

  /** Takes in what a colleague has saved, also into all steps. Gives false where both have changed the same. */
  const takeIn = useCallback(
    async (own: HtmlBiReportDocument): Promise<boolean> => {
      const latest = await getReport<HtmlBiReport>(report.id);
      if (latest.content_hash === hash.current) return false; // the server refuses it for another reason, and would again
      const theirs = documentOf(latest);
      const withTheirs = (state: HtmlBiReportDocument) => joinDocuments(known.current, state, theirs).value;
      const before = lost.current.findLast((sent) => isEqual(withTheirs(sent), theirs)) ?? known.current;
      lost.current = [];
      if (isEqual(theirs, before)) {
        hash.current = latest.content_hash;
        known.current = theirs;
        return true; // nobody else was there
      }
      const join = (state: HtmlBiReportDocument) => joinDocuments(before, state, theirs);
      if (join(own).clashes.length > 0) return false;
      const taken = (state: HtmlBiReportDocument) => join(state).value;
      joins.current.push(taken);
      history.amend(taken);
      show(history.state);
      hash.current = latest.content_hash;
      known.current = theirs;
      feedback?.message.info(t('common:changedElsewhere.joined'));
      return true;
    },
    [report.id, history, show, t],
  );

  /** One after the other: each says what it has seen. Gives what the server has now. */
  const store = useCallback(
    (made: HtmlBiReportDocument): Promise<HtmlBiReportDocument | undefined> => {
      const since = joins.current.length;
      const write = async (): Promise<HtmlBiReportDocument> => {
        const next = joins.current.slice(since).reduce((own, taken) => taken(own), made);
        try {
          const saved = await saveHtmlBiDocument(report.id, { setting: next, expected_content_hash: hash.current });
          // A server that doesn't tell refuses the next save, which then learns it.
          hash.current = saved?.content_hash ?? hash.current;
          known.current = next;
          lost.current = [];
          return next;
        } catch (error) {
          if (isUnanswered(error)) lost.current.push(next);
          if (getRuntimeError(error).code === CONFLICT && (await takeIn(next))) return write();
          throw error;
        }
      };
      const done = queue.current.then(async () => {
        setState('saving');
        try {
          const stored = await write();
          setStored(stored);
          setState('saved');
          return stored;
        } catch (error) {
          setState(getRuntimeError(error).code === CONFLICT ? 'conflict' : 'failed');
          setReason(await failureText(error));
          await leadToLogin(error);
          return undefined;
        }
      });
      queue.current = done;
      return done;
    },
    [report.id, takeIn],
  );

  /** A step of the author. `key` joins those that follow each other quickly. */
  const edit = useCallback(
    (next: HtmlBiReportDocument, key?: string) => {
      if (next === history.state) return Promise.resolve(true);
      history.push(next, key);
      return store(show(next)).then(Boolean);
    },
    [history, store, show],
  );

  /** The same for what its dialog keeps until it is saved. */
  const commitDocument = useCallback(
    async (next: HtmlBiReportDocument, message: string): Promise<boolean> => {
      const stored = await store(next);
      if (!stored) return false;
      history.push(stored);
      show(stored);
      feedback?.message.success(message);
      return true;
    },
    [history, store, show],
  );

  const load = useCallback(async () => {
    const latest = await getReport<HtmlBiReport>(report.id);
    hash.current = latest.content_hash;
    const next = documentOf(latest);
    known.current = next;
    history.push(next);
    setStored(show(next));
    setState('saved');
  }, [report.id, history, show]);

  /** The author's own version goes into a report beside this one, which shows what the other one has saved. */
  const keepCopy = useCallback(async () => {
    const { type, folder } = report as HtmlBiReport & { folder?: unknown };
    const name = t('copyOf', { name: report.name });
    await setSheet({ name, type, folder, setting: history.state, version: 2 });
    feedback?.message.success(t('copied', { name }));
    await load();
  }, [report, history, load, t]);

  const left = useLeftDesign<LeftSteps>(`live page ${report.id}`, undefined, () => {
    const work = { document: withDraft(history.state), known: known.current, hash: hash.current };
    return !isEqual(work.document, work.known) && { work, from: undefined };
  });
  /** As if the page had stayed open: what a colleague has saved since is taken in, or its author asked. */
  const goOn = useEffectEvent((work: LeftSteps) => {
    known.current = work.known;
    hash.current = work.hash;
    void edit(work.document);
  });
  useEffect(() => {
    if (left) goOn(left.work);
  }, [left]);

  const retry = useCallback(() => void store(history.state), [history, store]);
  useEffect(() => (state === 'failed' ? onBackOnline(retry) : undefined), [state, retry]);

  return {
    id: report.id,
    ...{ document, stored, state, reason, edit, commitDocument, load, keepCopy, retry },
    canUndo: history.canUndo,
    canRedo: history.canRedo,
    undo: useCallback(() => void (history.canUndo && store(show(history.undo()))), [history, store, show]),
    redo: useCallback(() => void (history.canRedo && store(show(history.redo()))), [history, store, show]),
  };
}

export type EditedPage = ReturnType<typeof useEditedPage>;
