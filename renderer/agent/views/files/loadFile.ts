/*
 * Gets a file for the preview and settles which view shows it. The link's name and MIME type give
 * a first guess, which can end the work before anything is read. Otherwise the bytes come from the
 * desktop host or the server, and the view is judged again, if need be by the first bytes.
 * Failures and aborts reach the caller as thrown errors.
 */
import { decodeText } from '../../../kernel/decodeText';
import { desktopBridge } from '../../../shell/core/bridge';
import { i18n } from '../../../shell/core/translations';
import type { FileLink } from '../../core/types';
import { showsText, type ViewKind, viewOf } from './fileKinds';
import type { ResourceRequest } from './serverResource';

/** A file as the preview has it. */
export interface LoadedFile {
  filename: string;
  mimeType: string;
  view: ViewKind;
  blob?: Blob;
  /** Of the views that show text. */
  text?: string;
}

export const isLocalFile = (file: FileLink) => file.storage === 'local_device';

/** Fetches what the preview needs. A file that can't be shown stays where it is until the user saves it. */
export async function loadFile(
  file: FileLink,
  request: ResourceRequest | undefined,
  signal: AbortSignal,
): Promise<LoadedFile> {
  const filename = file.filename ?? '';
  const expected = viewOf(filename, file.mime_type);
  // A link without a MIME type is fetched all the same, since the type of the answer may still
  // lead to a view.
  if (expected === 'none' && !isLocalFile(file) && file.mime_type) {
    return { filename, mimeType: file.mime_type, view: 'none' };
  }
  const blob = isLocalFile(file) ? await readLocal(file) : await fetchFile(request, signal);
  const mimeType = file.mime_type || blob.type;
  const known = viewOf(filename, mimeType);
  const view = known === 'none' && (await holdsText(blob)) ? 'text' : known;
  const text = showsText(view) ? decodeText(await blob.arrayBuffer()) : undefined;
  // Reading from the device takes no signal, so an abort during it is noticed here.
  signal.throwIfAborted();
  return { filename, mimeType, view, blob, text };
}

/** Programs and settings have names without end: "Dockerfile", "query.go", ".env". */
async function holdsText(blob: Blob): Promise<boolean> {
  const start = new Uint8Array(await blob.slice(0, 4096).arrayBuffer());
  // Bytes below 32 other than 9 to 13 and 27 speak for a binary file. Bytes from 128 up pass, so
  // text beyond ASCII counts; an empty file doesn't.
  return start.length > 0 && !start.some((byte) => byte < 9 || (byte > 13 && byte < 32 && byte !== 27));
}

async function readLocal(file: FileLink): Promise<Blob> {
  const answer = await desktopBridge()?.agent.readLocalArtifact(file.artifact_id ?? '');
  if (!answer?.ok) throw new Error(answer?.error ?? i18n.t('components/agentChat:wenjianzaiqitashebei'));
  const response = await fetch(`data:${answer.mime_type || 'application/octet-stream'};base64,${answer.data_base64}`);
  return response.blob();
}

async function fetchFile(request: ResourceRequest | undefined, signal: AbortSignal): Promise<Blob> {
  if (!request) throw new Error('文件不存在');
  const response = await fetch(request.url, { headers: request.headers, signal });
  if (!response.ok) throw new Error(`HTTP ${response.status}`);
  return response.blob();
}
