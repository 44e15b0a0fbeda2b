import { useEffect, useMemo } from 'react';
import type { Descendant } from 'slate';
import { auth } from '../../shell/core/auth';
import { getPageServer } from '../../shell/core/serverAddress';
import { onExpiry, onLogin, onLogout, onOrganisationSwitch } from '../../shell/core/session';
import { storage } from '../../shell/core/storage';
import { Attachments } from './attachments';
import type { DataSelection } from './dataSelection';
import type { KnowledgeSelection } from './knowledgeSelection';
import { createEmptySlateValue, editorText, joinTexts } from './templates';
import { getStoredUserId, type UploadEntry } from './uploads';

/** By question. */
export type Answers = Record<string, { values: string[]; text: string }>;

/** A message as it went out, by which it is looked for on the server. */
export interface AskedQuestion {
  text: string;
  /** How often the server had these words before. */
  before: number;
  at: string;
}

interface DraftContent {
  /** What was sent, it seems in vain, and stands here again. */
  asked?: AskedQuestion;
  text?: Descendant[];
  /** What the page has proposed to write. */
  suggestion?: string;
  /** The conversation that its first file has begun. */
  conversationId?: string;
  /** Chosen for this message. Without a choice, what the conversation had last goes on. */
  data?: DataSelection;
  knowledge?: KnowledgeSelection;
  workModes?: string[];
  /** What an agent has asked for. */
  answers?: Answers;
}

interface WrittenMessage extends DraftContent {
  attachments?: readonly UploadEntry[];
}

interface StoredDraft extends WrittenMessage {
  sent?: WrittenMessage[];
}

/** A message that is being written. It waits here while its conversation isn't on show, and until the next start. */
export class Draft {
  readonly attachments: Attachments;
  /** Rises when a message that was sent in vain comes back. */
  returns = 0;
  #content: Readonly<DraftContent>;
  /** On their way: nothing tells yet that the server has them. */
  #sent: readonly WrittenMessage[] = [];
  /** Sent in vain while the user had begun another one: the conversation still shows them. */
  #failed: readonly WrittenMessage[] = [];

  constructor({ attachments, sent = [], ...content }: StoredDraft = {}) {
    this.#content = content;
    this.attachments = new Attachments(attachments);
    for (const message of sent) this.giveBack(message); // the client ended meanwhile
    this.attachments.subscribe(() => storeDraft(this));
  }

  /** Goes on with a stored one. */
  takeUp({ sent = [], ...message }: StoredDraft): void {
    for (const written of [message, ...sent]) this.giveBack(written);
  }

  get content(): Readonly<DraftContent> {
    return this.#content;
  }

  change(change: DraftContent): void {
    this.#content = { ...this.#content, ...change };
    storeDraft(this);
  }

  /** Keeps a message while it is on its way. */
  send(asked: AskedQuestion, attachments: readonly UploadEntry[]): WrittenMessage {
    const { suggestion: _proposed, ...choices } = this.#content;
    const message = { ...choices, asked, text: joinTexts(asked.text), attachments };
    this.#sent = [...this.#sent, message];
    storeDraft(this);
    return message;
  }

  isOnItsWay(message: WrittenMessage): boolean {
    return this.#sent.includes(message);
  }

  /** The server has it. What failed before is of no interest any more: the user has gone on. */
  settle(message: WrittenMessage): void {
    this.#sent = this.#sent.filter((entry) => entry !== message);
    this.#failed = [];
    storeDraft(this);
  }

  /** The user has stopped what he has sent: it must not come back as if it had failed. */
  stop(): void {
    this.#sent = [];
    storeDraft(this);
  }

  /**
   * It was sent in vain. Whoever has begun another message keeps that as it is, as long as he sees what has become of this
   * one.
   */
  fail(message: WrittenMessage, isOnShow: boolean): void {
    this.#sent = this.#sent.filter((entry) => entry !== message);
    if (!isOnShow || !this.hasText) return void this.giveBack(message);
    const { text: _text, attachments: _files, ...choices } = message;
    this.#content = { ...choices, ...this.#content };
    this.#failed = [...this.#failed, message];
    this.attachments.giveBack([]); // tells whoever shows the draft
  }

  /** The server had taken it after all: nobody should send it again. What the user has written since stays. */
  recall(asked: AskedQuestion): void {
    this.#failed = this.#failed.filter((message) => message.asked !== asked);
    const { asked: known, text = [], ...others } = this.#content;
    if (known !== asked) return void storeDraft(this);
    const isUntouched = editorText(text).trim() === asked.text;
    this.#content = isUntouched ? others : { ...others, text };
    this.returns += 1;
    if (isUntouched) this.attachments.clear();
    else this.attachments.giveBack([]);
  }

  /** The conversation is no longer on show, and with it what has failed there. */
  leave(): void {
    const failed = this.#failed;
    this.#failed = [];
    for (const message of failed.toReversed()) this.giveBack(message);
  }

  /** Stands before what has been written since, with the choices that went with it. */
  private giveBack({ text = createEmptySlateValue(), attachments = [], ...choices }: WrittenMessage): void {
    const joined = this.hasText ? joinTexts(editorText(text), this.#content.text) : text;
    this.#content = { ...choices, ...this.#content, text: joined };
    this.returns += 1;
    this.attachments.giveBack(attachments);
  }

  get hasText(): boolean {
    return editorText(this.#content.text ?? []).trim() !== '';
  }

  /** It has been sent. */
  clear(): void {
    this.#content = {};
    this.attachments.clear();
  }

  /** Nobody will go on with it. */
  forget(): void {
    this.#sent = [];
    this.#failed = [];
    this.clear();
  }

  /** Undefined while there is nothing to keep. */
  toJSON(): StoredDraft | undefined {
    const { text: _text, suggestion: _proposed, asked: _asked, ...choices } = this.#content;
    const attachments = this.attachments.toJSON();
    const sent = [...this.#sent, ...this.#failed];
    const isBegun = this.hasText || attachments.length || sent.length || Object.values(choices).some(Boolean);
    return isBegun ? { ...this.#content, attachments, sent } : undefined;
  }
}

const STORED = 'messageDrafts';
/** By server, user and organisation: what was begun when a login ended by itself, or another organisation was entered. */
const LEFT = 'leftMessageDrafts';

type StoredDrafts = Record<string, StoredDraft>;

/** By surface and conversation; a new conversation has none yet. */
let drafts: Map<string, Draft> | undefined;

/** Another server's users have the same numbers. */
const userNow = () => `${getPageServer()?.id ?? ''} ${getStoredUserId()} `;
/** While the organisation changes, the storage has the new one already. */
const ownerNow = () => getStoredUserId() && userNow() + auth.get().user?.org?.id;

function allDrafts(): Map<string, Draft> {
  if (drafts) return drafts;
  const stored = Object.entries(storage.getJSON<StoredDrafts>(STORED) ?? {});
  drafts = new Map(stored.map(([key, draft]) => [key, new Draft(draft)]));
  takeUpDrafts();
  return drafts;
}

/** Drafts that have changed, and the keys of those that are gone. */
const due = new Set<Draft | string>();

const LONGEST_WAIT_MS = 500;

/** Between two keystrokes: a pasted table can be long. Other windows have drafts of their own in the same place. */
function storeDraft(changed: Draft | string): void {
  const isFirst = !due.size;
  due.add(changed);
  if (isFirst) requestIdleCallback(storeDue, { timeout: LONGEST_WAIT_MS }); // a busy page has no such moment
}

function storeDue(): void {
  const stored: Record<string, Draft | StoredDraft> = storage.getJSON<StoredDrafts>(STORED) ?? {};
  for (const entry of due) if (typeof entry === 'string') delete stored[entry];
  for (const [key, draft] of drafts ?? []) if (due.has(draft)) stored[key] = draft;
  if (drafts && due.size) storage.setJSON(STORED, stored);
  due.clear();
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
    storeDraft(keyOf(surface, null));
    storeDraft(draft);
  }, [surface, id, draft]);
  useEffect(() => () => draft.leave(), [draft]);
  return draft;
}

/** The conversation has been deleted. */
export function forgetDraft(conversationId: string | number): void {
  for (const [key, draft] of allDrafts()) {
    if (!key.endsWith(`:${conversationId}`)) continue;
    draft.forget();
    allDrafts().delete(key);
    storeDraft(key);
  }
}

function forgetDrafts(): void {
  for (const draft of drafts?.values() ?? []) draft.forget();
  drafts = undefined;
  storage.remove(STORED);
}

/** Whoever comes back finds what he had begun, and nobody else does. */
function leaveDrafts(): void {
  storeDue();
  const owner = ownerNow();
  const begun = storage.getJSON<StoredDrafts>(STORED);
  const left = storage.getJSON<Record<string, StoredDrafts>>(LEFT);
  // Another window may have left first.
  if (owner) storage.setJSON(LEFT, { ...left, [owner]: { ...left?.[owner], ...begun } });
  forgetDrafts();
}

function takeUpDrafts(): void {
  if (!ownerNow()) return;
  const left = storage.getJSON<Record<string, StoredDrafts>>(LEFT) ?? {};
  const own = Object.entries(left).filter(([key]) => key.startsWith(userNow()));
  const { [ownerNow()]: begun = {}, ...others } = Object.fromEntries(own);
  if (Object.keys(others).length) storage.setJSON(LEFT, others);
  else storage.remove(LEFT);
  const all = allDrafts();
  for (const [key, stored] of Object.entries(begun)) {
    const draft = all.get(key) ?? new Draft(); // the page may show it already
    all.set(key, draft);
    draft.takeUp(stored);
  }
}

let hasExpired = false;
onExpiry(() => {
  leaveDrafts();
  hasExpired = true;
});
onLogout(() => {
  forgetDrafts();
  if (!hasExpired) storage.remove(LEFT);
});
onLogin(() => {
  hasExpired = false;
  takeUpDrafts();
});
onOrganisationSwitch(leaveDrafts);
