import { createHash, randomUUID } from 'node:crypto';
import { createReadStream } from 'node:fs';
import { copyFile, mkdir, readFile, stat, writeFile } from 'node:fs/promises';
import path from 'node:path';
import type {
  ArtifactContent,
  ArtifactSaveResult,
  LocalArtifactDescriptor,
  Outcome,
  SaveDialogOptions,
} from '../../../bridge/records';
import {
  MAX_INLINE_RESULT_BYTES,
  MAX_LOCAL_ARTIFACT_DESCRIPTOR_BYTES,
  MAX_LOCAL_ARTIFACT_PREVIEW_BYTES,
  MAX_LOCAL_ARTIFACTS_PER_INVOCATION,
  RESULT_SUMMARY_CHARACTERS,
} from '../../limits';
import {
  type ActiveServerSource,
  type DeviceIdSource,
  isRecord,
  type LocalExecutionContext,
  type LocalToolInvocation,
  type LocalToolResult,
} from '../contracts';
import { realPathOf, verifyWrittenPath } from '../policy/paths';
import type { SpreadRecordStore } from '../records/SpreadRecordStore';
import { sha256 } from '../sha256';
import { cutText } from './cutText';
import type { ConnectionConfig } from './DeviceApi';

/** A file that a tool reports and that lies in the run's write root. */
export interface ArtifactCandidate {
  path: string;
  name: string;
  media_type?: string;
}

export interface ArtifactRecord {
  server_id: string;
  invocation_id: string;
  local_path: string;
  descriptor: LocalArtifactDescriptor;
}

type Owner = Pick<ConnectionConfig, 'serverId' | 'deviceId'>;
type FoundArtifact = Outcome<{ path: string; filename: string; mime_type: string }>;

/** Tools whose details name the file that they wrote. */
const ARTIFACT_OUTPUT_TOOLS: ReadonlySet<string> = new Set(['Write', 'Edit', 'write_local_excel']);
const MOST_CANDIDATES = 32;
const LONGEST_NAME = 255;
const PLAIN_TEXT = 'text/plain; charset=utf-8';
const UNKNOWN_TYPE = 'application/octet-stream';

const MEDIA_TYPES: Record<string, string> = {
  '.csv': 'text/csv',
  '.html': 'text/html',
  '.jpeg': 'image/jpeg',
  '.jpg': 'image/jpeg',
  '.json': 'application/json',
  '.pdf': 'application/pdf',
  '.png': 'image/png',
  '.svg': 'image/svg+xml',
  '.txt': PLAIN_TEXT,
  '.webp': 'image/webp',
  '.xls': 'application/vnd.ms-excel',
  '.xlsx': 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet',
};

export interface LocalArtifactsOptions {
  artifactStore: SpreadRecordStore<ArtifactRecord>;
  userDataDir: string;
  servers: Pick<ActiveServerSource, 'getActive'>;
  secrets: DeviceIdSource;
}

/** Files that tools made or that hold their large output. They stay on this device; the server gets descriptions. */
export class LocalArtifacts {
  constructor(private readonly options: LocalArtifactsOptions) {}

  /** What the server is told of a tool that has succeeded. */
  async prepareSuccessPayload(
    owner: Owner,
    invocation: LocalToolInvocation,
    result: string,
    candidates: readonly ArtifactCandidate[],
  ): Promise<Record<string, unknown>> {
    const descriptors = await this.registerLocalArtifacts(owner, invocation, candidates);
    let sent = result;
    const size = Buffer.byteLength(result);
    if (size > MAX_INLINE_RESULT_BYTES) {
      const output = await this.keepLargeOutput(owner, invocation, result, size);
      descriptors.push(output);
      sent = [
        `本地工具输出较大（${size} 字节），完整内容已保存为设备本地产物。`,
        `artifact_id: ${output.artifact_id}`,
        '',
        cutText(result, RESULT_SUMMARY_CHARACTERS),
      ].join('\n');
    }
    const artifact = descriptors.length > 1 ? descriptors : descriptors[0];
    return { result: sent, result_hash: sha256(JSON.stringify(sent)), ...(artifact && { artifact }) };
  }

  async registerLocalArtifacts(
    owner: Owner,
    invocation: LocalToolInvocation,
    candidates: readonly ArtifactCandidate[],
  ): Promise<LocalArtifactDescriptor[]> {
    const descriptors: LocalArtifactDescriptor[] = [];
    const seen = new Set<string>();
    for (const candidate of candidates.slice(0, MAX_LOCAL_ARTIFACTS_PER_INVOCATION)) {
      const file = path.resolve(candidate.path);
      if (seen.has(comparable(file))) continue;
      seen.add(comparable(file));
      if (!(await isFile(file))) continue;
      const name = cutText(path.basename(candidate.name || file).replace(/[\\/]/g, '_'), LONGEST_NAME) || 'artifact';
      const descriptor: LocalArtifactDescriptor = {
        artifact_id: randomUUID(),
        storage: 'local_device',
        device_id: owner.deviceId,
        name,
        media_type: candidate.media_type || MEDIA_TYPES[path.extname(name).toLowerCase()] || UNKNOWN_TYPE,
        ...(await digestFile(file)),
      };
      if (Buffer.byteLength(JSON.stringify([...descriptors, descriptor])) > MAX_LOCAL_ARTIFACT_DESCRIPTOR_BYTES) break;
      this.keep(owner, invocation, file, descriptor);
      descriptors.push(descriptor);
    }
    return descriptors;
  }

  resolveLocalArtifact(artifactId: string): FoundArtifact {
    const id = String(artifactId ?? '').trim();
    if (!id || id.length > 128) return { ok: false, error: '本地文件标识无效' };
    const record = this.options.artifactStore.get(id);
    const descriptor = record?.descriptor;
    const isHere =
      record?.server_id === this.options.servers.getActive()?.id &&
      descriptor?.storage === 'local_device' &&
      descriptor.artifact_id === id &&
      descriptor.device_id === this.options.secrets.getDeviceId();
    if (!record || !descriptor || !isHere) return { ok: false, error: '该文件不在当前客户端设备上' };
    return {
      ok: true,
      path: path.resolve(record.local_path),
      filename: descriptor.name || 'artifact',
      mime_type: descriptor.media_type || UNKNOWN_TYPE,
    };
  }

  async readLocalArtifact(artifactId: string): Promise<ArtifactContent> {
    const found = this.resolveLocalArtifact(artifactId);
    if (!found.ok) return found;
    const { path: file, filename, mime_type } = found;
    if (!(await isFile(file))) return { ok: false, error: '本地文件已不存在' };
    if ((await stat(file)).size > MAX_LOCAL_ARTIFACT_PREVIEW_BYTES) {
      return { ok: false, error: '文件过大，无法直接预览，请保存到本地后查看' };
    }
    const content = await readFile(file);
    return { ok: true, data_base64: content.toString('base64'), filename, mime_type, size: content.length };
  }

  /** `chooseFile` shows the save dialog in the window that asked. */
  async saveLocalArtifact(
    artifactId: string,
    suggestedName: string | undefined,
    chooseFile: (options: SaveDialogOptions) => Promise<string | undefined>,
  ): Promise<ArtifactSaveResult> {
    const found = this.resolveLocalArtifact(artifactId);
    if (!found.ok) return found;
    if (!(await isFile(found.path))) return { ok: false, error: '本地文件已不存在' };
    const wanted = path.basename(suggestedName || found.filename).replace(/[\\/:*?"<>|]/g, '_');
    const filePath = await chooseFile({ defaultPath: cutText(wanted, LONGEST_NAME) || found.filename });
    if (!filePath) return { ok: true, canceled: true };
    if (comparable(realPathOf(filePath)) !== comparable(realPathOf(found.path))) await copyFile(found.path, filePath);
    return { ok: true, canceled: false, filePath };
  }

  private async keepLargeOutput(
    owner: Owner,
    invocation: LocalToolInvocation,
    result: string,
    size: number,
  ): Promise<LocalArtifactDescriptor> {
    const artifactId = randomUUID();
    const folder = path.join(this.options.userDataDir, 'local-tool-artifacts');
    const file = path.join(folder, `${artifactId}.txt`);
    await mkdir(folder, { recursive: true });
    await writeFile(file, result, { flag: 'wx', mode: 0o600 });
    const toolName = invocation.tool_name.replace(/[^A-Za-z0-9._-]+/g, '_').slice(0, 80);
    const descriptor: LocalArtifactDescriptor = {
      artifact_id: artifactId,
      storage: 'local_device',
      device_id: owner.deviceId,
      name: `${toolName || 'result'}.txt`,
      media_type: PLAIN_TEXT,
      size,
      sha256: sha256(result),
    };
    this.keep(owner, invocation, file, descriptor);
    return descriptor;
  }

  private keep(owner: Owner, invocation: LocalToolInvocation, file: string, descriptor: LocalArtifactDescriptor): void {
    this.options.artifactStore.set(descriptor.artifact_id, {
      server_id: owner.serverId,
      invocation_id: invocation.id,
      local_path: file,
      descriptor,
    });
  }
}

/** The files that a tool's result names, as far as they exist and really lie in the run's write root. */
export function collectArtifactCandidates(
  toolName: string,
  details: LocalToolResult['details'],
  context: LocalExecutionContext,
): ArtifactCandidate[] {
  if (!isRecord(details)) return [];
  const reported = [
    ...listOf(details.artifacts).filter(isRecord),
    ...listOf(details.pkl_paths).map((file) => ({ path: file, filename: file, mime_type: UNKNOWN_TYPE })),
    ...(ARTIFACT_OUTPUT_TOOLS.has(toolName) ? [details] : []),
  ];
  const candidates = new Map<string, ArtifactCandidate>();
  for (const { path: target, filename, mime_type } of reported as Record<string, unknown>[]) {
    const found = typeof target === 'string' && target.trim() ? insidePath(target, context.write_root) : undefined;
    if (!found || candidates.has(comparable(found))) continue;
    candidates.set(comparable(found), {
      path: found,
      name: path.basename(typeof filename === 'string' ? filename : found),
      media_type: typeof mime_type === 'string' ? mime_type : undefined,
    });
  }
  return [...candidates.values()].slice(0, MOST_CANDIDATES);
}

function insidePath(target: string, root: string): string | undefined {
  try {
    return verifyWrittenPath(target, root);
  } catch {
    return undefined;
  }
}

function listOf(value: unknown): unknown[] {
  return Array.isArray(value) ? value : [];
}

/** Windows tells no case apart in file names. */
function comparable(file: string): string {
  return process.platform === 'win32' ? file.toLowerCase() : file;
}

async function isFile(file: string): Promise<boolean> {
  return stat(file).then(
    (found) => found.isFile(),
    () => false,
  );
}

async function digestFile(file: string): Promise<{ size: number; sha256: string }> {
  const hash = createHash('sha256');
  let size = 0;
  for await (const part of createReadStream(file)) {
    hash.update(part);
    size += part.length;
  }
  return { size, sha256: hash.digest('hex') };
}
