import { createHash, randomUUID } from 'node:crypto';
import { createReadStream } from 'node:fs';
import { mkdir, stat, writeFile } from 'node:fs/promises';
import path from 'node:path';
import { MAX_INLINE_RESULT_BYTES, MAX_LOCAL_ARTIFACTS_PER_INVOCATION, RESULT_SUMMARY_CHARACTERS } from '../../limits';
import { isRecord, type LocalExecutionContext, type LocalToolResult } from '../contracts';
import { cutText } from '../cutText';
import { verifyWrittenPath } from '../policy/paths';

/** A file that a tool reports and that lies in the run's write root. */
export interface ArtifactCandidate {
  path: string;
  name: string;
  media_type?: string;
  /** It is the copy of what the file held before the tool replaced it. */
  isEarlier?: boolean;
}

/** An artifact candidate as it was when the tool ended. */
export interface MadeFile extends ArtifactCandidate {
  size: number;
  sha256: string;
}

/** What a tool has brought, small enough to be passed on. */
export interface ToolResult {
  /** The output, or the beginning of one that was too large to send. */
  text: string;
  /** The file that holds all of such an output. */
  output?: { path: string; size: number; sha256: string };
  files: MadeFile[];
}

/** Tools whose details name the file that they wrote. */
const ARTIFACT_OUTPUT_TOOLS: ReadonlySet<string> = new Set(['Write', 'Edit', 'write_local_excel']);
const MOST_CANDIDATES = 32;
const UNKNOWN_TYPE = 'application/octet-stream';

/** Keeps an output that is too large to send as a file in the folder, and finds the files that the tool names. */
export async function packResult(
  toolName: string,
  { content, details }: LocalToolResult,
  context: LocalExecutionContext,
  outputFolder: string,
): Promise<ToolResult> {
  const [{ text }] = content;
  const earlier = context.versions?.kept.map(({ copy, path: file }) => {
    return { path: copy, name: path.basename(file), isEarlier: true };
  });
  const made = await describeFiles(await collectArtifactCandidates(toolName, details, context));
  const files = [...made, ...(await describeFiles(earlier ?? []))];
  const bytes = Buffer.from(text);
  if (bytes.length <= MAX_INLINE_RESULT_BYTES) return { text, files };
  const file = path.join(outputFolder, `${randomUUID()}.txt`);
  await mkdir(outputFolder, { recursive: true });
  await writeFile(file, bytes, { flag: 'wx', mode: 0o600 });
  const output = { path: file, size: bytes.length, sha256: createHash('sha256').update(bytes).digest('hex') };
  return { text: cutText(text, RESULT_SUMMARY_CHARACTERS), output, files };
}

async function describeFiles(candidates: readonly ArtifactCandidate[]): Promise<MadeFile[]> {
  const files: MadeFile[] = [];
  for (const candidate of candidates.slice(0, MAX_LOCAL_ARTIFACTS_PER_INVOCATION)) {
    const content = await digestFile(candidate.path).catch(() => undefined); // the tool has done its work all the same
    if (content) files.push({ ...candidate, ...content });
  }
  return files;
}

/** Nothing for what is no file. Fails for one that is gone by now, or that another program keeps to itself. */
async function digestFile(file: string): Promise<{ size: number; sha256: string } | undefined> {
  if (!(await stat(file)).isFile()) return undefined;
  const hash = createHash('sha256');
  let size = 0;
  for await (const part of createReadStream(file)) {
    hash.update(part);
    size += part.length;
  }
  return { size, sha256: hash.digest('hex') };
}

/** The files that a tool's result names, as far as they exist and really lie in the run's write root. */
export async function collectArtifactCandidates(
  toolName: string,
  details: LocalToolResult['details'],
  context: LocalExecutionContext,
): Promise<ArtifactCandidate[]> {
  if (!isRecord(details)) return [];
  const reported = [
    ...listOf(details.artifacts).filter(isRecord),
    ...listOf(details.pkl_paths).map((file) => ({ path: file, filename: file, mime_type: UNKNOWN_TYPE })),
    ...(ARTIFACT_OUTPUT_TOOLS.has(toolName) ? [details] : []),
  ];
  const candidates = new Map<string, ArtifactCandidate>();
  for (const { path: target, filename, mime_type } of reported as Record<string, unknown>[]) {
    if (typeof target !== 'string' || !target.trim()) continue;
    const found = await verifyWrittenPath(target, context.write_root).catch(() => undefined);
    if (!found || candidates.has(comparable(found))) continue;
    candidates.set(comparable(found), {
      path: found,
      name: path.basename(typeof filename === 'string' ? filename : found),
      media_type: typeof mime_type === 'string' ? mime_type : undefined,
    });
    if (candidates.size === MOST_CANDIDATES) break;
  }
  return [...candidates.values()];
}

function listOf(value: unknown): unknown[] {
  return Array.isArray(value) ? value : [];
}

/** Windows tells no case apart in file names. */
export function comparable(file: string): string {
  return process.platform === 'win32' ? file.toLowerCase() : file;
}
