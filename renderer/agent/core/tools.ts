/** How tool calls are named, timed and told apart, for every view that shows them. */
import type { Message, TimelineNode, ToolRecord } from './types';

export const BUILTIN_TOOL_DISPLAY_NAMES: Readonly<Record<string, string>> = Object.freeze({
  fetch_table_data: '获取数据表数据',
  fetch_data: '数据获取',
  run_script: '分析计算',
  chart_generator: '图表生成',
  datadict_search: '数据字典搜索',
  datadict_get_tables: '获取数据表信息',
  datadict_list_tables: '列出数据表',
  read_document: '文档阅读',
  document_reader: '文档阅读',
  send_message_to_contact: '消息发送',
  Glob: '搜索文件',
  Ls: '列出目录',
  Bash: '执行命令',
  Write: '写入文件',
  Read: '读取文件',
  Edit: '编辑文件',
  Grep: '搜索内容',
  WebFetch: '获取网页',
  exec: '执行命令',
  list_dir: '列出目录',
});

/** With the device's other tools, and those that the server lends to other programs. */
export const MCP_TOOL_DISPLAY_NAMES: Readonly<Record<string, string>> = {
  ...BUILTIN_TOOL_DISPLAY_NAMES,
  NotebookRead: '读取笔记本',
  NotebookEdit: '编辑笔记本',
  preview_excel_file: '预览工作簿',
  write_local_excel: '写入工作簿',
  fetch_form_data: '获取表单数据',
  AskUserQuestion: '询问用户',
};

/** A call that reaches a tool through its group of tools. */
export const NAMESPACE_TOOL = 'use_tool_namespace';
export const NAMESPACE_LABEL = '工具域';
/** Its name where nothing tells which tool it reached. */
export const NAMESPACE_TASK = '任务处理';

/** The table's own entry: a tool may be called "constructor". */
export function nameIn(table: Readonly<Record<string, string>> | undefined, name: string | undefined): string {
  return name && table && Object.hasOwn(table, name) ? (table[name] ?? '') : '';
}

export function getToolDisplayName(tool: Partial<ToolRecord>): string {
  const { name = '', display_name } = tool;
  const known = nameIn(MCP_TOOL_DISPLAY_NAMES, name);
  if (tool.is_handoff && tool.to_agent) return `转交给 ${tool.to_agent}`;
  if (name === NAMESPACE_TOOL) return display_name && display_name !== NAMESPACE_LABEL ? display_name : NAMESPACE_TASK;
  if (name === 'AskUserQuestion') return known;
  if (known && (!display_name || display_name === name)) return known;
  return display_name || known || name;
}

/** "0.8s", "12s", "2m 5s"; empty for no duration. */
export function formatDuration(seconds: number | null | undefined): string {
  if (typeof seconds !== 'number' || !Number.isFinite(seconds) || seconds < 0) return '';
  if (seconds < 10) return `${Math.max(Math.round(seconds * 10) / 10, seconds > 0 ? 0.1 : 0)}s`;
  const whole = Math.round(seconds);
  if (whole < 60) return `${whole}s`;
  const rest = whole % 60;
  return rest ? `${Math.floor(whole / 60)}m ${rest}s` : `${whole / 60}m`;
}

/** Identifies one tool action; empty when the record has no identifier. */
export function getToolActionKey(tool: Partial<ToolRecord> | null | undefined): string {
  return String(tool?.call_id || tool?.activity_id || '');
}

export const looksLikeToolInputJson = (text: string | undefined) => Boolean(text?.trimStart().startsWith('{'));

/** What a row shows. "unfinished": the run has ended or waits, and no result came. */
export type DisplayStatus = 'running' | 'done' | 'error' | 'refused' | 'cancelled' | 'unfinished';

/** How clients and servers say that the user allowed no call. Its status is that of a broken one. */
const REFUSAL = /^(用户未同意|用户拒绝|The user did not agree)/;

export function normalizeDisplayStatus(status: string | undefined, isStopped = false): DisplayStatus {
  if (status === 'error' || status === 'failed' || status === 'failure' || status === 'needs_capability') {
    return 'error';
  }
  if (status === 'cancelled' || isStopped) return 'cancelled';
  return status === 'running' ? 'running' : 'done';
}

export function getToolDisplayStatus(tool: ToolRecord, interrupted = false): DisplayStatus {
  const status = tool.is_sub_agent && tool.sub_status ? tool.sub_status : tool.status;
  const isOpen = status === 'running' || Boolean(tool.awaiting_result);
  if (tool.result_missing && status === 'done') return 'unfinished';
  const shown = normalizeDisplayStatus(isOpen && !interrupted ? 'running' : status, isOpen && interrupted);
  return shown === 'error' && REFUSAL.test(tool.error_message ?? '') ? 'refused' : shown;
}

/** The display name of the agent behind a call, or of what it was asked to do. */
export function getSubAgentDelegationName(tool: ToolRecord): string {
  return getToolDisplayName(tool) || tool.purpose || tool.namespace || '';
}

const present = (tools: readonly (ToolRecord | null | undefined)[] | undefined): ToolRecord[] =>
  (tools ?? []).filter((tool) => tool !== null && tool !== undefined);

export const getSubTools = (tool: ToolRecord): ToolRecord[] => present(tool.sub_tools);

/** Without the calls that only opened a group of tools whose work a sub-agent shows in detail. */
export function getVisibleProcessTools(tools: readonly (ToolRecord | null | undefined)[] | undefined): ToolRecord[] {
  const all = present(tools);
  const steps = all.filter((tool) => tool.is_sub_agent);
  if (!steps.length) return all;
  const shown = new Set(steps.map((tool) => tool.namespace));
  return all.filter((tool) => !tool.is_namespace_wrapper || (tool.namespace && !shown.has(tool.namespace)));
}

export function resolveToolFromTimelineNode(message: Message, node: TimelineNode): ToolRecord | undefined {
  if (node.kind !== 'tool') return undefined;
  const tools = present(message.tools);
  const same = (one: string | undefined, other: string | undefined) => Boolean(one) && one === other;
  const named = tools.find(
    (tool) =>
      same(node.tool_call_id, tool.call_id) ||
      same(node.tool_call_id, tool.activity_id) ||
      same(node.activity_id, tool.activity_id) ||
      same(node.sub_step_id, tool.sub_step_id),
  );
  // Only a call that nothing names: several may run at once.
  return named ?? tools.find((tool) => node.is_streaming && tool.status === 'running' && !tool.is_sub_agent);
}

export function getToolDurationValue(tool: ToolRecord | null | undefined): number | undefined {
  if (!tool) return undefined;
  const parts = getSubTools(tool);
  if (!parts.length) return tool.duration ?? undefined;
  if (typeof tool.sub_duration === 'number') return tool.sub_duration;
  const longest = Math.max(...parts.map((part) => Number(part.duration) || 0));
  return longest > 0 ? longest : undefined;
}
