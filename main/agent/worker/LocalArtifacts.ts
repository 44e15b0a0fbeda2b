import { createHash, randomUUID } from 'node:crypto';
import { createReadStream } from 'node:fs';
import { copyFile, readFile, stat } from 'node:fs/promises';
import path from 'node:path';
import type {
  ArtifactContent,
  ArtifactSaveResult,
  LocalArtifactDescriptor,
  Outcome,
  SaveDialogOptions,
} from '../../../bridge/records';
import {
  MAX_LOCAL_ARTIFACT_DESCRIPTOR_BYTES,
  MAX_LOCAL_ARTIFACT_PREVIEW_BYTES,
  MAX_LOCAL_ARTIFACTS_PER_INVOCATION,
} from '../../limits';
import type { ActiveServerSource, DeviceIdSource, LocalToolInvocation } from '../contracts';
import { cutText } from '../cutText';
import { realPathOf } from '../policy/paths';
import type { SpreadRecordStore } from '../records/SpreadRecordStore';
import { sha256 } from '../sha256';
import { replaceFile } from '../tools/files';
import type { ConnectionConfig } from './DeviceApi';
import { type ArtifactCandidate, comparable, type ToolResult } from './toolResult';

export interface ArtifactRecord {
  server_id: string;
  invocation_id: string;
  local_path: string;
  descriptor: LocalArtifactDescriptor;
}

type Owner = Pick<ConnectionConfig, 'serverId' | 'deviceId'>;
type FoundArtifact = Outcome<{ path: string; filename: string; mime_type: string }>;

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
    { text, output, files }: ToolResult,
  ): Promise<Record<string, unknown>> {
    const descriptors = await this.registerLocalArtifacts(owner, invocation, files);
    let sent = text;
    if (output) {
      const descriptor = this.registerOutput(owner, invocation, output);
      descriptors.push(descriptor);
      sent = [
        `本地工具输出较大（${output.size} 字节），完整内容已保存为设备本地产物。`,
        `artifact_id: ${descriptor.artifact_id}`,
        '',
        text,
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
    const target = await realPathOf(filePath);
    if (comparable(target) !== comparable(await realPathOf(found.path))) {
      await replaceFile(target, (newFile) => copyFile(found.path, newFile));
    }
    return { ok: true, canceled: false, filePath };
  }

  private registerOutput(
    owner: Owner,
    invocation: LocalToolInvocation,
    output: NonNullable<ToolResult['output']>,
  ): LocalArtifactDescriptor {
    const toolName = invocation.tool_name.replace(/[^A-Za-z0-9._-]+/g, '_').slice(0, 80);
    const descriptor: LocalArtifactDescriptor = {
      artifact_id: randomUUID(),
      storage: 'local_device',
      device_id: owner.deviceId,
      name: `${toolName || 'result'}.txt`,
      media_type: PLAIN_TEXT,
      size: output.size,
      sha256: output.sha256,
    };
    this.keep(owner, invocation, output.path, descriptor);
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
