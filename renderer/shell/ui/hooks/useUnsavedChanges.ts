/**
 * Asks before changes are lost: when a link, the page's own button, the title bar or the system would close the editor.
 *
 *   const { leave, release } = useUnsavedChanges(isChanged);
 *   <Button onClick={() => leave(() => navigate(-1))}>…     // asks when something is unsaved, and goes
 *   await save(); release(); navigate(list);                 // what has just been saved asks no more
 *
 * A new path and a new query count as leaving; an editor may replace the query of its own address.
 */
import { type ReactNode, useLayoutEffect, useMemo, useRef } from 'react';
import { i18n } from '../../core/translations';
import { holdShare, isHeld } from '../../core/windowLocks';
import { showConfirm } from '../dialog/showConfirm';

interface UnsavedTexts {
  title?: ReactNode;
  content?: ReactNode;
  /** The button that gives the changes up. */
  okText?: ReactNode;
  cancelText?: ReactNode;
}

type Editor = { texts: UnsavedTexts };

const changedEditors = new Set<Editor>();

export const hasUnsavedChanges = () => changedEditors.size > 0;

interface Question {
  editors: readonly Editor[];
  answer: Promise<boolean>;
  /** Nobody has agreed to anything. */
  close(): void;
}

let question: Question | undefined;

/** What was asked about is saved, or its page has gone: the question would stand over the next one. */
function endQuestion(): void {
  if (question?.editors.some((editor) => changedEditors.has(editor)) === false) question.close();
}

/** Whether the page may be left: the user has been asked when something there is unsaved. */
export function confirmLeaving(editors = [...changedEditors]): Promise<boolean> {
  const last = editors.at(-1);
  if (!last) return Promise.resolve(true);
  question ??= { editors, ...ask(last.texts) };
  return question.answer.then((isAgreed) => {
    question = undefined;
    if (isAgreed) for (const editor of editors) changedEditors.delete(editor);
    return isAgreed;
  });
}

const LOCK = 'unsavedChanges';

/** Before all windows close, as they do at a logout: others may have something unsaved. */
export async function confirmLogout(): Promise<boolean> {
  if (hasUnsavedChanges()) return confirmLeaving();
  return !(await isHeld(LOCK)) || ask({ title: i18n.t('common:unsaved.elsewhere') }).answer;
}

function ask(texts: UnsavedTexts): Pick<Question, 'answer' | 'close'> {
  let close = () => {};
  const answer = new Promise<boolean>((resolve) => {
    const hide = showConfirm({
      title: i18n.t('common:unsaved.title'),
      content: i18n.t('common:unsaved.content'),
      okText: i18n.t('common:unsaved.discard'),
      cancelText: i18n.t('common:unsaved.stay'),
      ...texts,
      type: 'error',
      onOk: () => resolve(true),
      onCancel: () => resolve(false),
    });
    close = () => {
      hide();
      resolve(false);
    };
  });
  return { answer, close };
}

/** The system closes the window or loads the page anew: the browser asks in its own words. */
function askBrowser(event: BeforeUnloadEvent): void {
  if (hasUnsavedChanges()) event.preventDefault();
}

export function useUnsavedChanges(isChanged: boolean, texts: UnsavedTexts = {}) {
  const editor = useRef<Editor>({ texts }).current;
  useLayoutEffect(() => {
    editor.texts = texts;
  });
  useLayoutEffect(() => {
    if (!isChanged) return;
    changedEditors.add(editor);
    const release = holdShare(LOCK);
    window.addEventListener('beforeunload', askBrowser); // the same function is added once
    return () => {
      release();
      changedEditors.delete(editor);
      endQuestion();
      if (!hasUnsavedChanges()) window.removeEventListener('beforeunload', askBrowser);
    };
  }, [editor, isChanged]);
  return useMemo(
    () => ({
      async leave(go: () => unknown): Promise<void> {
        if (await confirmLeaving(changedEditors.has(editor) ? [editor] : [])) await go();
      },
      release() {
        changedEditors.delete(editor);
        endQuestion();
      },
    }),
    [editor],
  );
}
