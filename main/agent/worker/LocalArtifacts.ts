import { randomUUID } from 'node:crypto';
import { copyFile } from 'node:fs/promises';
import path from 'node:path';
import type {
  ArtifactContent,
  ArtifactSaveResult,
  LocalArtifactDescriptor,
  Outcome,
  SaveDialogOptions,
} from '../../../bridge/records';
import { MAX_LOCAL_ARTIFACT_DESCRIPTOR_BYTES, MAX_LOCAL_ARTIFACT_PREVIEW_BYTES } from '../../limits';
import type { UserFiles } from '../../platform/UserFiles';
import type { ActiveServerSource, DeviceIdSource, LocalToolInvocation } from '../contracts';
import { cutText } from '../cutText';
import { realPathOf } from '../policy/paths';
import type { SpreadRecordStore } from '../records/SpreadRecordStore';
import { sha256 } from '../sha256';
import { replaceFile } from '../tools/files';
import type { ConnectionConfig } from './DeviceApi';
import { comparable, type MadeFile, type ToolResult } from './toolResult';

export interface ArtifactRecord {
  server_id: string;
  invocation_id: string;
  local_path: string;
  descriptor: LocalArtifactDescriptor;
}

type Owner = Pick<ConnectionConfig, 'serverId' | 'deviceId'>;
type FoundArtifact = Outcome<{ path: string; filename: string; mime_type: string }>;

const GONE = { ok: false, error: '本地文件已不存在' } as const;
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
  files: UserFiles;
  /** Gives a text in the language of the pages. */
  say: (text: string) => string;
}

/** Files that tools made or that hold their large output. They stay on this device; the server gets descriptions. */
export class LocalArtifacts {
  constructor(private readonly options: LocalArtifactsOptions) {}

  /** What the server is told of a tool that has succeeded. */
  prepareSuccessPayload(
    owner: Owner,
    invocation: LocalToolInvocation,
    { text, output, files }: ToolResult,
  ): Record<string, unknown> {
    const descriptors = this.registerLocalArtifacts(owner, invocation, files);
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

  private registerLocalArtifacts(
    owner: Owner,
    invocation: LocalToolInvocation,
    files: readonly MadeFile[],
  ): LocalArtifactDescriptor[] {
    const descriptors: LocalArtifactDescriptor[] = [];
    for (const file of files) {
      const given = path.basename(file.name || file.path).replace(/[\\/]/g, '_');
      const name = cutText(file.isEarlier ? this.earlierName(given) : given, LONGEST_NAME) || 'artifact';
      const descriptor: LocalArtifactDescriptor = {
        artifact_id: randomUUID(),
        storage: 'local_device',
        device_id: owner.deviceId,
        name,
        media_type: file.media_type || MEDIA_TYPES[path.extname(name).toLowerCase()] || UNKNOWN_TYPE,
        size: file.size,
        sha256: file.sha256,
      };
      if (Buffer.byteLength(JSON.stringify([...descriptors, descriptor])) > MAX_LOCAL_ARTIFACT_DESCRIPTOR_BYTES) break;
      this.keep(owner, invocation, file.path, descriptor);
      descriptors.push(descriptor);
    }
    return descriptors;
  }

  /** "sales (before it was replaced).csv" */
  private earlierName(name: string): string {
    const { name: stem, ext } = path.parse(name);
    return `${stem} (${this.options.say('替换前')})${ext}`;
  }

  private resolveLocalArtifact(artifactId: string): FoundArtifact {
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

  /** A file that can be read now, or why it can't. */
  private async findLocalArtifact(artifactId: string): Promise<FoundArtifact> {
    const found = this.resolveLocalArtifact(artifactId);
    return found.ok ? ((await this.findProblem(found.path)) ?? found) : found;
  }

  async readLocalArtifact(artifactId: string): Promise<ArtifactContent> {
    const found = await this.findLocalArtifact(artifactId);
    if (!found.ok) return found;
    const { path: file, filename, mime_type } = found;
    const { files } = this.options;
    const content = await files.read(await realPathOf(file, files), MAX_LOCAL_ARTIFACT_PREVIEW_BYTES);
    if (!content) return GONE;
    if (content.size > MAX_LOCAL_ARTIFACT_PREVIEW_BYTES) {
      return { ok: false, error: '文件过大，无法直接预览，请保存到本地后查看' };
    }
    const data_base64 = Buffer.from(content.bytes).toString('base64');
    return { ok: true, data_base64, filename, mime_type, size: content.size };
  }

  /** `chooseFile` shows the save dialog in the window that asked. */
  async saveLocalArtifact(
    artifactId: string,
    suggestedName: string | undefined,
    chooseFile: (options: SaveDialogOptions) => Promise<string | undefined>,
  ): Promise<ArtifactSaveResult> {
    const found = await this.findLocalArtifact(artifactId);
    if (!found.ok) return found;
    const wanted = path.basename(suggestedName || found.filename).replace(/[\\/:*?"<>|]/g, '_');
    const filePath = await chooseFile({ defaultPath: cutText(wanted, LONGEST_NAME) || found.filename });
    if (!filePath) return { ok: true, canceled: true };
    const { files } = this.options;
    const target = await realPathOf(filePath, files);
    if (comparable(target) !== comparable(await realPathOf(found.path, files))) {
      await replaceFile(target, (newFile) => copyFile(found.path, newFile));
    }
    return { ok: true, canceled: false, filePath };
  }

  /** `showFile` opens its folder in the program that the system has for files. */
  async showLocalArtifact(artifactId: string, showFile: (file: string) => Promise<void>): Promise<Outcome> {
    const found = await this.findLocalArtifact(artifactId);
    if (!found.ok) return found;
    await showFile(found.path);
    return { ok: true };
  }

  /** Why a file can't be read now: it is gone, or its drive is. */
  private findProblem(file: string): Promise<{ ok: false; error: string } | undefined> {
    return this.options.files.stat(file).then(
      ({ kind }) => (kind === 'file' ? undefined : GONE),
      (error: NodeJS.ErrnoException) => (error.code ? GONE : { ok: false, error: error.message }),
    );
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
