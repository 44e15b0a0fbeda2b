import type { ToolEntry } from '../../../services/agent/skills';

type Tool = string | (Partial<ToolEntry> & { displayName?: string });

/** Tools of a scope come with it and are not for choice. */
export function toToolOptions(tools: readonly Tool[] | undefined): { label: string; value: string }[] {
  return (tools ?? []).flatMap((tool) => {
    if (typeof tool === 'string') return tool ? [{ label: tool, value: tool }] : [];
    const { name, display_name, displayName, tier } = tool;
    return name && tier !== 'scope' ? [{ label: display_name || displayName || name, value: name }] : [];
  });
}
