import type { FileEntry } from '../../../../contracts/form';
import type { Json } from '../../../../contracts/widget';
import { isRecord } from '../../../../kernel/records';
import { isOwnServer, originalAddress, serverAddress, serverBase } from '../../../../shell/core/serverAddress';
import { service, YBI_BASE } from '../../../../shell/core/service';
import { fileTypeOf } from '../../../../shell/ui/files/fileEntries';

export interface SendSettings {
  /** Where the form's author wants files to go. */
  action?: string;
  /** Where the page sends them; the server's own store by default. */
  uploadAction?: string;
  /** The form-data field that carries the file. */
  name?: string;
  /** Further form-data fields. */
  data?: Json;
  /** Where the answer holds the stored address, as "data.url". */
  path?: string;
  signal?: AbortSignal;
  /** Hears in whole percent how much has gone to the user's own server; others may refuse to be asked for it. */
  onSent?(percent: number): void;
}

/** The login goes to the user's own server alone: an address in a form may be anybody's. */
async function post(action: string, form: FormData, { signal, onSent }: SendSettings): Promise<unknown> {
  const address = serverAddress(action);
  if (isOwnServer(address)) {
    const path = address.startsWith(serverBase()) ? address.slice(serverBase().length) : address;
    return service.post(path, form, { timeout: 0, signal, onSent, skipErrorMessage: true });
  }
  const response = await fetch(address, { method: 'POST', body: form, credentials: 'omit', signal });
  if (!response.ok) throw new Error(`HTTP ${response.status}`);
  return response.json();
}

function addressIn(reply: unknown, path: string): string | undefined {
  const steps = path.split('.').filter(Boolean);
  const found = steps.length
    ? steps.reduce<unknown>((value, step) => (isRecord(value) ? value[step] : undefined), reply)
    : isRecord(reply) && (reply.file || reply.url);
  return typeof found === 'string' && found ? found : undefined;
}

/** Sends a file and gives the entry that the form keeps of it, with the size and name of the one that was picked. */
export async function sendFile(file: File, picked: File, settings: SendSettings): Promise<FileEntry> {
  const { action, uploadAction = `${YBI_BASE}/attach/`, name = 'file', data = {}, path = 'file' } = settings;
  // On the user's own server an author could name any call, which would then be made with the user's rights.
  const target = action && !isOwnServer(serverAddress(action)) ? action : uploadAction;
  const form = new FormData();
  form.append(name, file, picked.name);
  for (const [key, value] of Object.entries(data)) {
    if (value !== null && value !== undefined) form.append(key, String(value));
  }
  const reply = await post(target, form, settings);
  const address = addressIn(reply, path) ?? addressIn(reply, '');
  if (!address) throw new Error('Upload response path not found');
  const type = fileTypeOf(picked.name, picked.type, address);
  return { url: originalAddress(serverAddress(address)), name: picked.name, type, size: picked.size };
}

/** Whether a file is one of ".pdf, image/*, text/csv". */
export function isAccepted({ name, type }: Pick<File, 'name' | 'type'>, accept: string): boolean {
  const entries = accept
    .split(',')
    .map((entry) => entry.trim().toLowerCase())
    .filter(Boolean);
  const [ending, mime] = [name.toLowerCase(), type.toLowerCase()];
  return (
    entries.length === 0 ||
    entries.some((entry) => {
      if (entry.startsWith('.')) return ending.endsWith(entry);
      return entry.endsWith('/*') ? mime.startsWith(entry.slice(0, -1)) : mime === entry;
    })
  );
}

export const isTooLarge = ({ size }: Pick<File, 'size'>, megabytes: unknown): boolean =>
  Number(megabytes) > 0 && size > Number(megabytes) * 1024 * 1024;
