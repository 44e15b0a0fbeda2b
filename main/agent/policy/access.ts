import type { AutomationAccessMode } from '../contracts';

export type ConversationAccessMode = 'default' | 'full';

export type AccessDecision =
  { allowed: true; mode: ConversationAccessMode } | { allowed: false; mode: ConversationAccessMode; reason: string };

const ALLOWED = [
  'Read',
  'Glob',
  'Ls',
  'NotebookRead',
  'preview_excel_file',
  'fetch_table_data',
  'fetch_form_data',
] as const;

const SENSITIVE = ['Write', 'Edit', 'Bash', 'NotebookEdit', 'WebFetch', 'write_local_excel', 'run_script'] as const;

/** Every tool of this device stands in one of the two lists. */
export type LocalToolName = (typeof ALLOWED | typeof SENSITIVE)[number];

/** Tools that may run directly in the mode "default". */
export const DEFAULT_ALLOWED_TOOLS: ReadonlySet<string> = new Set(ALLOWED);

/** Tools that need the user's consent to each call in the mode "default". */
export const DEFAULT_SENSITIVE_TOOLS: ReadonlySet<string> = new Set(SENSITIVE);

export function normalizeConversationAccessMode(mode: unknown): ConversationAccessMode {
  return mode === 'full' ? 'full' : 'default';
}

export function normalizeAutomationAccessMode(mode: unknown): AutomationAccessMode {
  return mode === 'ask' || mode === 'full' ? mode : 'default';
}

/** Whether a tool may run without asking the user. */
export function decideLocalToolAccess(toolName: string, snapshot: { mode?: unknown }): AccessDecision {
  const mode = normalizeConversationAccessMode(snapshot.mode);
  if (mode === 'full') return { allowed: true, mode };
  if (DEFAULT_SENSITIVE_TOOLS.has(toolName)) {
    const reason = `默认权限不允许直接执行 ${toolName}：需要确认本次调用，或把本地访问权限切换为“允许完全访问”。`;
    return { allowed: false, mode, reason };
  }
  if (DEFAULT_ALLOWED_TOOLS.has(toolName)) return { allowed: true, mode };
  return { allowed: false, mode, reason: `默认权限未开放本地工具 ${toolName}。` };
}

/** Whether the user has to confirm a tool's call in a conversation. A tool that is not open at all is refused unasked. */
export function needsUserConsent(toolName: string, snapshot: { mode?: unknown }): boolean {
  return DEFAULT_SENSITIVE_TOOLS.has(toolName) && !decideLocalToolAccess(toolName, snapshot).allowed;
}
