import { onLogout, onOrganisationSwitch } from '../../shell/core/session';

/** What was written and not yet sent, by surface and conversation. */
const drafts = new Map<string, string>();

export const getDraft = (key: string): string => drafts.get(key) ?? '';

export function keepDraft(key: string, text: string): void {
  if (text.trim()) drafts.set(key, text);
  else drafts.delete(key);
}

onLogout(() => drafts.clear());
onOrganisationSwitch(() => drafts.clear());
