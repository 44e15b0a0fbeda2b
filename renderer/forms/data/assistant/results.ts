/** Whether a tool of the assistant has really written something. */
import type { ToolRecord } from '../../../agent';
import { isRecord } from '../../../kernel/records';

type Tool = Partial<ToolRecord> & { direct_tool_name?: string; sub_tools?: Tool[] };

/** The first tool of that name, the outer ones first. */
export function findToolResult(tool: Tool | null | undefined, name: string): Tool | undefined {
  if (!tool) return undefined;
  // The direct name goes before the general one, so a wrapper called `x` is found by the tool it
  // ran.
  if ((tool.direct_tool_name || tool.name) === name) return tool;
  for (const inner of Array.isArray(tool.sub_tools) ? tool.sub_tools : []) {
    const found = findToolResult(inner, name);
    if (found) return found;
  }
  return undefined;
}

/**
 * Calls itself on the parsed value, so JSON that was encoded twice is read too. What is no record
 * in the end gives undefined.
 */
function read(value: unknown): Record<string, unknown> | undefined {
  if (isRecord(value)) return value;
  if (typeof value !== 'string') return undefined;
  try {
    return read(JSON.parse(value));
  } catch {
    return undefined;
  }
}

export function isWriteActionSuccess(tool: Tool | null | undefined): boolean {
  // A submission anywhere in the tree is taken before an approval, even if it failed.
  const action = findToolResult(tool, 'submit_form_data') ?? findToolResult(tool, 'approve_form_data');
  if (!action || action.status === 'error') return false;
  const output = read(action.output);
  // The result may lie under `result`, as a record or as JSON, or be the output itself.
  const result = read(output?.result) ?? output;
  return result?.success === true && result.verified === true;
}
