/*
 * Takes what the user writes beside an editor and turns it into an agent run, then passes the
 * outcome back to the host page through the callbacks in the props. Text enters through `send`,
 * which appends it to the chat manager and calls `connect` with files, resources, model and editor
 * content. Effects that follow `isStreaming` mark the start of a run and deliver its results at
 * the end, or during the run with `liveResults`. They reach the current props through the `latest`
 * ref, so they need not be set up again at each render.
 */
import { BulbOutlined, ReadOutlined } from '@ant-design/icons';
import { useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { ModelNode } from '../../services/agent/models';
import { feedback } from '../../shell/core/feedback';
import { ChatInputComposer } from '../composer/ChatInputComposer';
import { ModelSelect } from '../composer/ModelSelect';
import { getDefaultModelId } from '../composer/models';
import { ComposerChip, ToolButton } from '../composer/parts';
import { quietAgentApi } from '../composer/quietApi';
import { releaseThumbnails, toAttachments, type UploadEntry, uploadBatch } from '../composer/uploads';
import { useAttachments } from '../composer/useAttachments';
import { useChatContext, useChatStream } from '../core/ChatProvider';
import type { ChatResource } from '../core/types';
import { getFileIcon } from '../views/files/fileIcons';
import type { BaseAiPanelProps } from './BaseAiPanel';
import { RunResults } from './RunResults';
import { resolveActiveResources } from './resources';

interface SendOptions {
  /**
   * False leaves the picked files and the dictionary out of the message and keeps them in the
   * composer for the next typed one.
   */
  includeInputFiles?: boolean;
  tempIdPrefix?: string;
}

/** The composer of an assistant beside an editor. It hands the results of each run over to the editor's page. */
export function ChatInputArea(props: BaseAiPanelProps) {
  const { t } = useTranslation('pages/dataApplication');
  const { manager } = useChatContext();
  const { connect, cancelRun, isStreaming } = useChatStream();
  // An upload can come before the first message, when the manager has no conversation id yet. The
  // id that the upload got is kept here, so that later uploads and the first send can join that
  // conversation.
  const uploadConversation = useRef<string>(null);
  const dictionaryPicker = useRef<HTMLInputElement>(null);
  const [dictionary, setDictionary] = useState<UploadEntry>();
  const [models, setModels] = useState<ModelNode[]>([]);
  const [modelId, setModelId] = useState<string | number | null>(null);
  const [isThinking, setThinking] = useState(false);
  const { scope, clientName } = props;

  const upload = (files: readonly File[]) =>
    uploadBatch({
      files,
      conversationId: manager.getSnapshot().conversationId ?? uploadConversation.current,
      upload: (file, conversation) => quietAgentApi.uploadFile(file, conversation, { llmModelId: modelId, scope }),
      onConversation: (id) => {
        uploadConversation.current = id;
      },
    });
  const attachments = useAttachments(upload);

  useEffect(() => {
    // Goes false on unmount, so a late model list no longer sets state.
    let isCurrent = true;
    quietAgentApi.getLLMModelsTree().then(
      (tree) => {
        if (!isCurrent || !Array.isArray(tree)) return;
        setModels(tree);
        // The updater form sees a choice made while the list was loading. The default fills in
        // just for null or undefined, so such a choice stays.
        setModelId((chosen) => chosen ?? getDefaultModelId(tree, 'panel'));
      },
      () => {}, // the server then chooses the model
    );
    return () => {
      isCurrent = false;
    };
  }, []);

  // Returns false, with nothing appended or sent, for blank text or while a run goes on. The check
  // reads the manager's snapshot, since `isStreaming` from the render may lag behind.
  const send = (text: string, { includeInputFiles = true, tempIdPrefix = 'temp' }: SendOptions = {}): boolean => {
    const message = text.trim();
    if (!message || manager.getSnapshot().isStreaming) return false;
    const files = includeInputFiles ? attachments.files : [];
    // The message is shown before the request starts. Without files, `files.length` is 0 and
    // spreading it adds no `metadata` key.
    manager.appendMessage({
      id: `${tempIdPrefix}-${Date.now()}`,
      role: 'user',
      content: message,
      content_type: 'text',
      created_at: new Date().toISOString(),
      ...(files.length && { metadata: { attachments: toAttachments(files) } }),
    });
    // The host hears of the start right here; the end is reported by the effect that sees
    // `isStreaming` fall.
    latest.current.onStreamingChange?.(true);
    // The dictionary's id goes before those of the other files: dictionary 7 and file 9 give
    // `fileIds` [7, 9]. An empty editor sends no `contextCode`.
    void connect({
      message,
      conversationId: manager.getSnapshot().conversationId ?? uploadConversation.current,
      resources: resolveActiveResources(props.getResources, props.resources) as ChatResource[],
      fileIds: [...(includeInputFiles && dictionary ? [dictionary] : []), ...files].map(({ id }) => id),
      scope,
      llmModelId: modelId,
      contextCode: props.getCurrentCode?.() || undefined,
      scopeContext: props.scopeContext,
      thinkingEnabled: isThinking,
      clientSource: 'client',
      clientName,
    });
    // The ids are already in the request by now. The dictionary is not cleared, so it goes along
    // with later typed messages until its chip is removed.
    if (includeInputFiles) attachments.clear();
    return true;
  };

  const latest = useRef({ ...props, send });
  latest.current = { ...props, send };
  // The sender is registered once per manager, and going through `latest` gives it the current
  // model, resources and callbacks, not those of the first render.
  useEffect(
    () => manager.setInteractionMessageSender((text) => latest.current.send(text, { includeInputFiles: false })),
    [manager],
  );

  const results = useRef(new RunResults());
  // Tells the end of a run from the first mount, as `isStreaming` is false in both cases.
  const wasStreaming = useRef(false);
  useEffect(() => {
    const { messages } = manager.getSnapshot();
    if (isStreaming) {
      wasStreaming.current = true;
      results.current.begin(messages);
      return;
    }
    if (!wasStreaming.current) return;
    wasStreaming.current = false;
    latest.current.onStreamingChange?.(false);
    results.current.deliver(messages, latest.current.codeLanguage, latest.current);
  }, [isStreaming, manager]);
  useEffect(() => {
    if (!isStreaming || !props.liveResults) return;
    return manager.subscribe(() => {
      const { messages } = manager.getSnapshot();
      // Only messages after the last question belong to this run. With the roles user, assistant,
      // user, assistant the index is 2 and the slice starts at 3. With no question it is -1 and
      // the whole list is taken.
      const question = messages.findLastIndex(({ role }) => role === 'user');
      results.current.deliverTools(messages.slice(question + 1), latest.current);
    });
  }, [isStreaming, manager, props.liveResults]);

  async function uploadDictionary(file: File | undefined) {
    if (!file) return;
    try {
      // A batch of one, through the same `upload` as the attachments, so it shares their
      // conversation. If it fails, the dictionary chosen before stays.
      const [entry] = await upload([file]);
      setDictionary(entry);
    } catch (error) {
      console.error('文件上传失败:', error);
      feedback?.message.error('上传失败');
    }
  }

  return (
    <ChatInputComposer
      autoFocus
      place="panel"
      placeholder={props.placeholder ?? t('aiAgent.placeholder')}
      isStreaming={isStreaming}
      attachments={attachments}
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
                // Without this reset, picking the same file again would fire no change event. The
                // file has already been read from `target.files` by then.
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
