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

export interface UploadBatch {
  files: readonly File[];
  /** The conversation that the files join. Without one, the first upload begins it. */
  conversationId?: string | null;
  upload(file: File, conversationId: string | null): Promise<UploadedFile>;
  onConversation?(conversationId: string): void;
}

/** One file after the other, so that all join one conversation. It fails as a whole with the first file that fails. */
export async function uploadBatch({
  files,
  conversationId = null,
  upload,
  onConversation,
}: UploadBatch): Promise<UploadEntry[]> {
  let conversation = conversationId || null;
  const uploaded: { file: File; answer: UploadedFile }[] = [];
  for (const file of files) {
    const answer = await upload(file, conversation);
    uploaded.push({ file, answer });
    if (conversation || !answer.conversation_id || !onConversation) continue;
    conversation = String(answer.conversation_id);
    onConversation(conversation);
  }
  return uploaded.map(({ file, answer }) => {
    const name = answer.original_name || answer.name || file.name;
    const ext = extensionOf(name);
    return { id: answer.id, name, ext, thumbUrl: IMAGES.includes(ext) ? URL.createObjectURL(file) : undefined };
  });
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
