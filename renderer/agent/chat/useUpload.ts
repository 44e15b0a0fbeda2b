import { useRef } from 'react';
import { quietAgentApi } from '../../services/agent/quietApi';
import type { Draft } from '../composer/drafts';
import {
  bindDesktopUploadConversation,
  getDesktopUploadOptions,
  type UploadEntry,
  uploadEntry,
} from '../composer/uploads';
import { useChatContext } from '../core/ChatProvider';
import { useChatValue } from './conversationSwitch';

type Id = string | number | null;

interface UploadOptions {
  draft: Draft;
  /** The conversation on show; null for a new one. */
  shownId: string | null;
  /** Said with each file. */
  choices: { llmModelId?: Id; digitalEmployeeId?: Id; scope?: string };
  /** The folder in which local tools of a new conversation work. */
  workspacePath?: string;
}

/** Uploads a file for the next message, which may begin the conversation. */
export function useUpload({ draft, shownId, choices, workspacePath }: UploadOptions) {
  const { manager } = useChatContext();
  const conversationId = useChatValue((state) => state.conversationId);
  const draftNow = useRef(draft);
  draftNow.current = draft;

  return async (file: File): Promise<UploadEntry> => {
    const desktop = await getDesktopUploadOptions();
    return uploadEntry(file, {
      conversationId: shownId ?? conversationId ?? draft.content.conversationId,
      upload: (own, conversation) => quietAgentApi.uploadFile(own, conversation, { ...choices, ...desktop }),
      onConversation(id) {
        draft.change({ conversationId: id });
        bindDesktopUploadConversation(id, workspacePath).catch(() => {}); // it gets a folder of its own
        // Who reads another conversation meanwhile finds the files with the begun message.
        if (draftNow.current === draft && !manager.getSnapshot().conversationId) manager.setConversationId(id);
      },
    });
  };
}
