/*
 * Saves a file, or shows the folder of one that lies on this device. Device files are handed to
 * the desktop host by their artifact id. Other files are saved from what the preview has loaded,
 * and fetched only if it has nothing usable. When the fetch or the host call throws, the error is
 * caught and reported to the user, so callers see no rejection from these.
 */
import type { DesktopBridge } from '../../../../bridge/desktopBridge';
import type { Outcome } from '../../../../bridge/records';
import { downloadBlob } from '../../../platform/download';
import { desktopBridge } from '../../../shell/core/bridge';
import { feedback } from '../../../shell/core/feedback';
import { i18n } from '../../../shell/core/translations';
import type { FileLink } from '../../core/types';
import { downloadBlobMaybeOfflineHtml, downloadHtmlFile, isHtmlDownload } from '../answer/downloads';
import { isLocalFile, type LoadedFile } from './loadFile';
import type { ResourceRequest } from './serverResource';

/** Saves a file where the user wants it. One that lies on this device never goes through the server. */
export async function saveFile(
  file: FileLink,
  request: ResourceRequest | undefined,
  loaded?: LoadedFile,
): Promise<void> {
  const filename = file.filename ?? '';
  const type = file.mime_type || loaded?.mimeType;
  if (isLocalFile(file)) return saveLocal(file);
  // Compared with undefined, because an empty page has been loaded too and needs no second fetch.
  if (loaded?.text !== undefined && isHtmlDownload(filename, type)) return downloadHtmlFile(loaded.text, filename);
  if (loaded?.blob) return downloadBlob(loaded.blob, filename); // its text may have been written in another encoding
  try {
    if (!request) throw new Error('no address');
    const response = await fetch(request.url, { headers: request.headers });
    if (!response.ok) throw new Error(`HTTP ${response.status}`);
    const received = response.headers.get('Content-Type') || type;
    // Awaited inside the try, so that a failure while reading or converting the body is reported
    // as well.
    await downloadBlobMaybeOfflineHtml(await response.blob(), filename, received);
  } catch (error) {
    console.error('Download failed:', error);
    feedback?.message.error(i18n.t('components/agentChat:baocunwenjianshibai'));
  }
}

const saveLocal = (file: FileLink) =>
  askHost(file, 'baocunwenjianshibai', (agent, id) => agent.saveLocalArtifact(id, file.filename));

/** Opens the folder in which a file of this device lies. */
export const showLocalFile = (file: FileLink) =>
  askHost(file, 'dakaiwenjianjiashibai', (agent, id) => agent.showLocalArtifact(id));

async function askHost(
  file: FileLink,
  failure: 'baocunwenjianshibai' | 'dakaiwenjianjiashibai',
  ask: (agent: DesktopBridge['agent'], id: string) => Promise<Outcome>,
): Promise<void> {
  const agent = desktopBridge()?.agent;
  // Without an id, or without the desktop host, nobody can be asked for the file.
  if (!file.artifact_id || !agent) {
    feedback?.message.warning(i18n.t('components/agentChat:wenjianzaiqitashebei'));
    return;
  }
  try {
    const answer = await ask(agent, file.artifact_id);
    // A refusal that carries no error text passes without a message.
    if (!answer.ok && answer.error) feedback?.message.error(answer.error);
  } catch (error) {
    // An error with an empty message falls through to the translated text for the action that
    // failed.
    feedback?.message.error((error instanceof Error && error.message) || i18n.t(`components/agentChat:${failure}`));
  }
}
