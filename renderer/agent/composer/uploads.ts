/** Files that go with the next message: they are uploaded at once, and sent by their ids. */
import type { UploadedFile } from '../../services/agent';
import { desktopBridge } from '../../shell/core/bridge';
import { storage } from '../../shell/core/storage';
import type { MessageAttachment } from '../core/types';

export interface UploadEntry {
  /** Sent as a file id of the message. */
  id: string | number;
  name: string;
  ext: string;
  /** A picture of the file, until it is released. */
  thumbUrl?: string;
}

const IMAGES = ['png', 'jpg', 'jpeg', 'gif', 'webp', 'bmp', 'svg'];

/** A name without a point counts whole. */
const extensionOf = (name: string) => name.slice(name.lastIndexOf('.') + 1).toLowerCase();

interface UploadOptions {
  /** The conversation that the file joins. Without one, the upload begins it. */
  conversationId?: string | null;
  upload(file: File, conversationId: string | null): Promise<UploadedFile>;
  onConversation?(conversationId: string): void;
}

export async function uploadEntry(file: File, { conversationId, ...options }: UploadOptions): Promise<UploadEntry> {
  const answer = await options.upload(file, conversationId || null);
  if (!conversationId && answer.conversation_id) options.onConversation?.(String(answer.conversation_id));
  const name = answer.original_name || answer.name || file.name;
  const ext = extensionOf(name);
  return { id: answer.id, name, ext, thumbUrl: IMAGES.includes(ext) ? URL.createObjectURL(file) : undefined };
}

export function releaseThumbnails(entries: readonly UploadEntry[]): void {
  for (const { thumbUrl } of entries) if (thumbUrl) URL.revokeObjectURL(thumbUrl);
}

export const toAttachments = (entries: readonly UploadEntry[]): MessageAttachment[] =>
  entries.map(({ name, id, ext }) => ({ name, id, type: ext }));

const LONGEST_NAME = 200;

/** Tells the server on which device a file was chosen. */
export async function getDesktopUploadOptions(): Promise<{ clientSource: 'client'; clientName: string }> {
  const name = await desktopBridge()
    ?.agent.getDeviceName()
    .catch(() => '');
  return { clientSource: 'client', clientName: (name || 'YQTClient').slice(0, LONGEST_NAME) };
}

/** The id of the logged-in user, wherever the stored record has it. */
export function getStoredUserId(): string {
  const user = storage.getJSON<{ id?: unknown; user_id?: unknown; pk?: unknown; user?: { id?: unknown } }>('user');
  return String(user?.id || user?.user_id || user?.pk || user?.user?.id || '');
}

/** Local tools of the conversation work in this folder; without one they get a folder of their own. */
export async function bindDesktopUploadConversation(conversationId: string | null, workspacePath = ''): Promise<void> {
  if (!conversationId) return;
  await desktopBridge()?.agent.bindConversationWorkspace(conversationId, workspacePath || undefined, getStoredUserId());
}
