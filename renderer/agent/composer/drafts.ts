import { useEffect, useMemo } from 'react';
import type { Descendant } from 'slate';
import { onLogout, onOrganisationSwitch } from '../../shell/core/session';
import { Attachments } from './attachments';
import type { DataSelection } from './dataSelection';
import type { KnowledgeSelection } from './knowledgeSelection';

/** A message that is being written. It waits here while its conversation isn't on show. */
export class Draft {
  text?: Descendant[];
  /** What the page has proposed to write. */
  suggestion?: string;
  readonly attachments = new Attachments();
  /** The conversation that its first file has begun. */
  conversationId?: string;
  /** Chosen for this message. Without a choice, what the conversation had last goes on. */
  data?: DataSelection;
  knowledge?: KnowledgeSelection;
  workModes?: string[];

  /** It has been sent. */
  clear(): void {
    this.attachments.clear();
    this.text = this.suggestion = this.conversationId = this.data = this.knowledge = this.workModes = undefined;
  }
}

/** By surface and conversation; a new conversation has none yet. */
const drafts = new Map<string, Draft>();

const keyOf = (surface: string | undefined, conversationId: string | null | undefined) =>
  `${surface}:${conversationId ?? ''}`;

export function getDraft(surface: string | undefined, conversationId: string | null | undefined): Draft {
  const key = keyOf(surface, conversationId);
  const draft = drafts.get(key) ?? new Draft();
  drafts.set(key, draft);
  return draft;
}

/** `number` rises with each other conversation, but not when a new one gets its id: it keeps its draft. */
export function useDraft(surface: string | undefined, { id, number }: { id: string | null; number: number }): Draft {
  const draft = useMemo(() => getDraft(surface, id), [surface, number]);
  useEffect(() => {
    if (!id || drafts.get(keyOf(surface, id)) === draft) return;
    drafts.delete(keyOf(surface, null));
    drafts.set(keyOf(surface, id), draft);
  }, [surface, id, draft]);
  return draft;
}

function forgetDrafts(): void {
  for (const draft of drafts.values()) draft.clear();
  drafts.clear();
}
onLogout(forgetDrafts);
onOrganisationSwitch(forgetDrafts);
