/*
 * Holds the input of an editor's side panel and turns what is typed there into a chat run. Text,
 * attachments, dictionary, model and thinking switch are gathered when a message is sent, together
 * with the resources and code the host page supplies at that moment. Uploads and runs share one
 * conversation: the manager's current one, or else the one an upload has begun. Replies to
 * interactions take the same sending path, but leave the files in the composer alone.
 */
import { BulbOutlined, ReadOutlined } from '@ant-design/icons';
import { useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { ModelNode } from '../../services/agent/models';
import { quietAgentApi } from '../../services/agent/quietApi';
import { feedback } from '../../shell/core/feedback';
import { isRefused } from '../chat/sendMessage';
import { Attachments, useAttachments } from '../composer/attachments';
import { ChatInputComposer } from '../composer/ChatInputComposer';
import { ModelSelect } from '../composer/ModelSelect';
import { getDefaultModelId } from '../composer/models';
import { ComposerChip, ToolButton } from '../composer/parts';
import type { TokenEditorHandle } from '../composer/TokenEditor';
import { releaseThumbnails, toAttachments, type UploadEntry, uploadEntry } from '../composer/uploads';
import { useChatContext, useChatStream } from '../core/ChatProvider';
import type { ChatResource, Message } from '../core/types';
import { getFileIcon } from '../views/files/fileIcons';
import type { BaseAiPanelProps } from './BaseAiPanel';
import { resolveActiveResources } from './resources';
import { useRunResults } from './useRunResults';

interface SendOptions {
  /**
   * When false, neither the attachments nor the dictionary go along, and the attachments stay in
   * the composer for the next ordinary message.
   */
  includeInputFiles?: boolean;
  tempIdPrefix?: string;
}

export interface AiPanelComposerProps extends BaseAiPanelProps {
  /** False while the conversation to go on with is being read. */
  isReady: boolean;
}

/**
 * The composer of an assistant beside an editor: the field, with a data dictionary. It hands the results of each run over
 * to the editor's page.
 */
export function AiPanelComposer(props: AiPanelComposerProps) {
  const { t } = useTranslation('pages/dataApplication');
  const { manager } = useChatContext();
  const { connect, cancelRun, isStreaming } = useChatStream();
  /** Begun by an upload before the first message. */
  const uploadConversation = useRef<string>(null);
  const editor = useRef<TokenEditorHandle>(null);
  const dictionaryPicker = useRef<HTMLInputElement>(null);
  const [dictionary, setDictionary] = useState<UploadEntry>();
  const [models, setModels] = useState<ModelNode[]>([]);
  // Null as long as nothing is chosen, and it is sent as such.
  const [modelId, setModelId] = useState<string | number | null>(null);
  const [isThinking, setThinking] = useState(false);
  const { scope, clientName } = props;

  // Once an upload has begun a conversation, later ones join it through the ref, even though the
  // manager knows no conversation yet.
  const upload = (file: File) =>
    uploadEntry(file, {
      conversationId: manager.getSnapshot().conversationId ?? uploadConversation.current,
      upload: (own, conversation) => quietAgentApi.uploadFile(own, conversation, { llmModelId: modelId, scope }),
      onConversation: (id) => {
        uploadConversation.current = id;
      },
    });
  // The initializer runs once, so the same collection serves every render of this composer.
  const [files] = useState(() => new Attachments());
  const attachments = useAttachments(files, upload);
  useRunResults(props);

  useEffect(() => {
    // Lowered on unmount, so that a model tree arriving late no longer sets state.
    let isCurrent = true;
    quietAgentApi.getLLMModelsTree().then(
      (tree) => {
        if (!isCurrent || !Array.isArray(tree)) return;
        setModels(tree);
        // A model picked while the tree was loading wins over the default.
        setModelId((chosen) => chosen ?? getDefaultModelId(tree, 'panel'));
      },
      () => {}, // the server then chooses the model
    );
    return () => {
      isCurrent = false;
    };
  }, []);

  // Tells whether the message was taken. Blank text, a conversation still being read or a run in
  // progress give false, and then nothing is shown or sent.
  const send = (text: string, { includeInputFiles = true, tempIdPrefix = 'temp' }: SendOptions = {}): boolean => {
    const message = text.trim();
    if (!message || !props.isReady || manager.getSnapshot().isStreaming) return false;
    // Held on to here because the collection is emptied further down, while a refused message must
    // get these very files back.
    const sent = includeInputFiles ? attachments.files : [];
    // Put into the chat at once under a temporary id made of the prefix and the current time in
    // milliseconds. It also serves afterwards to find out whether this message was refused.
    const shown: Message = {
      id: `${tempIdPrefix}-${Date.now()}`,
      role: 'user',
      content: message,
      content_type: 'text',
      created_at: new Date().toISOString(),
      ...(sent.length && { metadata: { attachments: toAttachments(sent) } }),
    };
    manager.appendMessage(shown);
    props.onStreamingChange?.(true);
    // The arguments are evaluated before the ref and the attachments are cleared below, so the run
    // still receives the upload's conversation and all file ids. The dictionary's id comes first.
    // As the dictionary isn't cleared after sending, it goes with each ordinary message until its
    // chip is removed.
    const answer = connect({
      message,
      conversationId: manager.getSnapshot().conversationId ?? uploadConversation.current,
      resources: resolveActiveResources(props.getResources, props.resources) as ChatResource[],
      fileIds: [...(includeInputFiles && dictionary ? [dictionary] : []), ...sent].map(({ id }) => id),
      scope,
      llmModelId: modelId,
      contextCode: props.getCurrentCode?.() || undefined,
      scopeContext: props.scopeContext,
      thinkingEnabled: isThinking,
      clientSource: 'client',
      clientName,
    });
    uploadConversation.current = null;
    if (includeInputFiles) files.clear();
    // A refused message returns to the field together with its files, but only if the field is
    // still empty. Text typed in the meantime is left untouched, and then the files aren't given
    // back either.
    void answer.then(() => {
      if (!isRefused(manager, shown) || editor.current?.getText().trim()) return;
      editor.current?.insertText(message);
      files.giveBack(sent);
    });
    return true;
  };

  // The manager is given its sender once, not on each render. Going through the ref, that sender
  // still uses the model, thinking switch and props of the latest render.
  const latestSend = useRef(send);
  latestSend.current = send;
  useEffect(
    () => manager.setInteractionMessageSender((text) => latestSend.current(text, { includeInputFiles: false })),
    [manager],
  );

  async function uploadDictionary(file: File | undefined) {
    if (!file) return;
    try {
      // Set only after the upload has succeeded, so a failed one leaves the earlier dictionary in
      // place.
      setDictionary(await upload(file));
    } catch (error) {
      console.error('文件上传失败:', error);
      feedback?.message.error(t('aiAgent.uploadFailed', { names: file.name }));
    }
  }

  return (
    <ChatInputComposer
      ref={editor}
      place="panel"
      placeholder={props.placeholder ?? t('aiAgent.placeholder')}
      isStreaming={isStreaming}
      attachments={attachments}
      canAddFiles={!isStreaming}
      accept={props.fileAccept}
      fileOnlyMessage={props.fileOnlyMessage}
      onSend={send}
      onStop={() => void cancelRun()}
      chips={
        dictionary && (
          <ComposerChip
            icon={getFileIcon(dictionary.ext, 'panel')}
            label={dictionary.name}
            onRemove={() => {
              releaseThumbnails([dictionary]);
              setDictionary(undefined);
            }}
          />
        )
      }
      tools={
        props.showUploadDict && (
          <>
            <ToolButton
              label={t('aiAgent.addDictionary')}
              icon={<ReadOutlined />}
              isOn={Boolean(dictionary)}
              onClick={() => dictionaryPicker.current?.click()}
            />
            <input
              ref={dictionaryPicker}
              type="file"
              hidden
              accept={props.fileAccept}
              onChange={({ target }) => {
                void uploadDictionary(target.files?.[0]);
                // Browsers report no change when the same file is picked again, so the field is
                // emptied to let a file be retried. The file was already taken from it in the line
                // before.
                target.value = '';
              }}
            />
          </>
        )
      }
      settings={
        <>
          <ModelSelect tree={models} value={modelId} onChange={setModelId} />
          <ToolButton
            label={t('aiAgent.deepThinking')}
            icon={<BulbOutlined />}
            isOn={isThinking}
            aria-pressed={isThinking}
            onClick={() => setThinking(!isThinking)}
          />
        </>
      }
    />
  );
}
