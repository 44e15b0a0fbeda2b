import { useEffect, useMemo } from 'react';
import type { Descendant } from 'slate';
import { onLogout, onOrganisationSwitch } from '../../shell/core/session';
import { storage } from '../../shell/core/storage';
import { Attachments } from './attachments';
import type { DataSelection } from './dataSelection';
import type { KnowledgeSelection } from './knowledgeSelection';
import { editorText } from './templates';
import type { UploadEntry } from './uploads';

interface DraftContent {
  text?: Descendant[];
  /** What the page has proposed to write. */
  suggestion?: string;
  /** The conversation that its first file has begun. */
  conversationId?: string;
  /** Chosen for this message. Without a choice, what the conversation had last goes on. */
  data?: DataSelection;
  knowledge?: KnowledgeSelection;
  workModes?: string[];
}

interface StoredDraft extends DraftContent {
  attachments?: UploadEntry[];
}

/** A message that is being written. It waits here while its conversation isn't on show, and until the next start. */
export class Draft {
  readonly attachments: Attachments;
  #content: Readonly<DraftContent>;

  constructor({ attachments, ...content }: StoredDraft = {}) {
    this.#content = content;
    this.attachments = new Attachments(attachments);
    this.attachments.subscribe(storeDrafts);
  }

  get content(): Readonly<DraftContent> {
    return this.#content;
  }

  change(change: DraftContent): void {
    this.#content = { ...this.#content, ...change };
    storeDrafts();
  }

  /** It has been sent. */
  clear(): void {
    this.#content = {};
    this.attachments.clear();
  }

  /** Undefined while there is nothing to keep. */
  toJSON(): StoredDraft | undefined {
    const { text = [], suggestion: _proposed, ...choices } = this.#content;
    const attachments = this.attachments.toJSON();
    const isBegun = editorText(text).trim() || attachments.length || Object.values(choices).some(Boolean);
    return isBegun ? { ...this.#content, attachments } : undefined;
  }
}

const STORED = 'messageDrafts';

/** By surface and conversation; a new conversation has none yet. */
let drafts: Map<string, Draft> | undefined;

function allDrafts(): Map<string, Draft> {
  drafts ??= new Map(
    Object.entries(storage.getJSON<Record<string, StoredDraft>>(STORED) ?? {}).map(([key, stored]) => [
      key,
      new Draft(stored),
    ]),
  );
  return drafts;
}

let isDue = false;

/** Between two keystrokes: a pasted table can be long. */
function storeDrafts(): void {
  if (isDue) return;
  isDue = true;
  requestIdleCallback(() => {
    isDue = false;
    if (drafts) storage.setJSON(STORED, Object.fromEntries(drafts));
  });
}

const keyOf = (surface: string | undefined, conversationId: string | null | undefined) =>
  `${surface}:${conversationId ?? ''}`;

export function getDraft(surface: string | undefined, conversationId: string | null | undefined): Draft {
  const key = keyOf(surface, conversationId);
  const draft = allDrafts().get(key) ?? new Draft();
  allDrafts().set(key, draft);
  return draft;
}

/** `number` rises with each other conversation, but not when a new one gets its id: it keeps its draft. */
export function useDraft(surface: string | undefined, { id, number }: { id: string | null; number: number }): Draft {
  const draft = useMemo(() => getDraft(surface, id), [surface, number]);
  useEffect(() => {
    const all = allDrafts();
    if (!id || all.get(keyOf(surface, id)) === draft) return;
    all.delete(keyOf(surface, null));
    all.set(keyOf(surface, id), draft);
    storeDrafts();
  }, [surface, id, draft]);
  return draft;
}

/** The conversation has been deleted. */
export function forgetDraft(conversationId: string | number): void {
  for (const key of allDrafts().keys()) if (key.endsWith(`:${conversationId}`)) allDrafts().delete(key);
  storeDrafts();
}

function forgetDrafts(): void {
  for (const draft of drafts?.values() ?? []) draft.clear();
  drafts = undefined;
  storage.remove(STORED);
}
onLogout(forgetDrafts);
onOrganisationSwitch(forgetDrafts);
