/** What a finished run brings for the editor beside the conversation. */
import { isRecord, type PlainRecord } from '../../kernel/records';
import { isFinishedTool } from '../core/toolRecords';
import type { ToolArtifact, ToolRecord } from '../core/types';

export interface EditorUpdate {
  /** The editor that it is meant for. */
  target: string;
  code: string;
  validation: { status: string; [member: string]: unknown };
  preview: Record<string, unknown>;
}

/** Editors of data sheets; their preview is a table. */
export const EDITOR_UPDATE_TARGETS: ReadonlySet<unknown> = new Set(['sql', 'excel_script', 'composite_script']);
/** The scripts by which an external connection logs in; their preview is what the script was tried with. */
export const AUTH_SCRIPT_EDITOR_TARGETS: ReadonlySet<unknown> = new Set([
  'token_provider',
  'request_signer',
  'response_classifier',
]);

function hasPreviewOf(target: unknown, preview: unknown): preview is PlainRecord {
  if (!isRecord(preview)) return false;
  if (EDITOR_UPDATE_TARGETS.has(target)) return Array.isArray(preview.columns) && Array.isArray(preview.data);
  const lists = [preview.assumptions, preview.test_cases, preview.diagnostics];
  return (
    AUTH_SCRIPT_EDITOR_TARGETS.has(target) && lists.every(Array.isArray) && typeof preview.diff_summary === 'string'
  );
}

/** Null for everything that can't be put into an editor as it is. */
export function normalizeEditorUpdateArtifact(artifact: unknown): EditorUpdate | null {
  if (!isRecord(artifact)) return null;
  const { type, schema_version, target, code, validation, preview } = artifact;
  const isValid =
    type === 'editor_update' &&
    schema_version === 1 &&
    isRecord(validation) &&
    validation.status === 'success' &&
    typeof code === 'string' &&
    code.trim() !== '';
  if (!isValid || !hasPreviewOf(target, preview)) return null;
  return { target: String(target), code, validation: validation as EditorUpdate['validation'], preview };
}

const artifactsOf = ({ artifacts }: ToolRecord): ToolArtifact[] => (Array.isArray(artifacts) ? artifacts : []);
const partsOf = ({ sub_tools }: ToolRecord): ToolRecord[] => (sub_tools ?? []).filter(Boolean);

export function extractEditorUpdatesFromTool(tool: ToolRecord): EditorUpdate[] {
  if (!isFinishedTool(tool)) return [];
  const own = artifactsOf(tool).flatMap((artifact) => normalizeEditorUpdateArtifact(artifact) ?? []);
  return [...own, ...partsOf(tool).flatMap(extractEditorUpdatesFromTool)];
}

export function hasReportConfigPreview(tool: ToolRecord): boolean {
  return (
    artifactsOf(tool).some(({ type }) => type === 'report_config_preview') || partsOf(tool).some(hasReportConfigPreview)
  );
}

/** The body of the last code block of a language. */
export function extractLastCodeBlock(text: string, language: string): string | undefined {
  const blocks = Array.from(text.matchAll(/```([\w+-]*)[^\n]*\n([\s\S]*?)```/g));
  return blocks.findLast(([, name]) => name?.toLowerCase() === language.toLowerCase())?.[2]?.trimEnd();
}
