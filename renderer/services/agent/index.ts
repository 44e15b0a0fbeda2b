/**
 * The agent service: everything of it but the chat streams.
 *
 *   const page = await agentApi.getConversations({ group: 'none', count: 20 });
 */
import { AGENT_BASE, service } from '../../shell/core/service';
import { storage } from '../../shell/core/storage';
import { automationCalls } from './automation';
import { channelCalls } from './channels';
import { connectorCalls } from './connectors';
import { conversationCalls } from './conversations';
import { knowledgeCalls } from './knowledge';
import { modelCalls } from './models';
import { peopleCalls } from './people';
import { type AgentHttp, agentPath, formOf, type ServerRecord, withCompleteRecords } from './request';
import { skillCalls } from './skills';

/**
 * Joins the groups of calls into one object. They are spread in turn, so if two groups used the
 * same name the later one would win, and the members written out below them would win over both.
 */
export function createAgentApi(http: AgentHttp) {
  /** For the requests that don't go through the shared client. */
  const getAgentUrl = (path: string) => http.defaults.baseURL.replace(/\/$/, '') + AGENT_BASE + path;

  // The conversation calls get the client itself; the other groups get this wrapped one.
  const records = withCompleteRecords(http);
  return {
    ...conversationCalls(http),
    ...modelCalls(records),
    ...automationCalls(records),
    ...skillCalls(records),
    ...connectorCalls(records),
    ...knowledgeCalls(records),
    ...peopleCalls(records),
    ...channelCalls(records),

    getAgentUrl,
    getAuthHeaders,

    getUserEventSnapshot: () =>
      http.get<ServerRecord>(agentPath('chat', 'user-events', 'snapshot'), { skipErrorMessage: true }),
    getUserEventStreamUrl: () => getAgentUrl('/chat/user-events/'),

    getOnlineDevices: async (): Promise<ServerRecord[]> => {
      // `fetch` doesn't reject on an error status, so `ok` is checked by hand. An error status or
      // an answer without a device list gives an empty list, while a network failure still
      // rejects.
      const response = await fetch(getAgentUrl('/automation/online-devices/'), { headers: getAuthHeaders() });
      const answer = response.ok ? await readJson(response) : {};
      return Array.isArray(answer.devices) ? answer.devices : [];
    },

    transcribeAudio: async (
      audio: Blob,
      { language, signal }: { language?: string; signal?: AbortSignal } = {},
    ): Promise<string> => {
      // "audio/webm;codecs=opus" names its codec too
      const extension = audio.type.split('/')[1]?.split(';')[0] || 'webm';
      // The ending follows the type of the recording: "audio/mp4" gives `.mp4`, and an empty type
      // falls back to `.webm`.
      const named = new File([audio], `voice_${Date.now()}.${extension}`, { type: audio.type });
      const response = await fetch(getAgentUrl('/audio/transcribe/'), {
        method: 'POST',
        headers: getAuthHeaders(),
        body: formOf([
          ['audio', named],
          ['language', language || undefined],
        ]),
        signal,
      });
      // Read before the status is checked, because a failed answer may give its reason in
      // `detail`; without one, the error names the status.
      const answer = await readJson(response);
      if (!response.ok) throw new Error(String(answer.detail || `语音识别失败（${response.status}）`));
      return String(answer.text ?? '');
    },
  };
}

/**
 * Looks up the token at each call instead of keeping it. Without a token the result has no header
 * at all, not an empty one.
 */
function getAuthHeaders(): Record<string, string> {
  const token = storage.get('token');
  return token ? { Authorization: `token ${token}` } : {};
}

/**
 * A body that isn't JSON, or is just `null`, becomes an empty object, so callers can read a field
 * without checking first.
 */
async function readJson(response: Response): Promise<Record<string, unknown>> {
  const answer: unknown = await response.json().catch(() => undefined);
  return (answer ?? {}) as Record<string, unknown>;
}

export const agentApi = createAgentApi(service);

export type {
  ConversationGroup,
  ConversationRecord,
  DigitalEmployeeInfo,
  ToolGrant,
  UploadedFile,
} from './conversations';
