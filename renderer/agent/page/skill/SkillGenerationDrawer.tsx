/*
 * Shows a drawer in which a conversation is condensed into a skill draft that the user edits and
 * publishes. generate reads the conversation, has the server prepare a context and stores a
 * request; the stream view runs the agent on it and hands back a skill, which fills the form. The
 * form holds the texts and tool lists, while ticked connectors and files live in state of their
 * own, and publish joins both into one upload. Form and publishing stay disabled until a draft
 * exists. Closing goes through the unsaved-changes hook, and the caller hears of it only when the
 * drawer has finished closing.
 */
import { ReloadOutlined } from '@ant-design/icons';
import { Alert, Button, Checkbox, Drawer, Form, Input, Select } from 'antd';
import { useEffect, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { agentApi } from '../../../services/agent';
import { quietAgentApi } from '../../../services/agent/quietApi';
import { denormalizeRequirements, type SkillConfig } from '../../../services/agent/skills';
import { failureText } from '../../../shell/core/failures';
import { feedback } from '../../../shell/core/feedback';
import { formatFileSize } from '../../../shell/ui/files/fileEntries';
import { useUnsavedChanges } from '../../../shell/ui/hooks/useUnsavedChanges';
import { ChatProvider } from '../../core/ChatProvider';
import { makeAgentChatConfig } from '../../core/chatConfig';
import type { Message } from '../../core/types';
import { getFileIcon } from '../../views/files/fileIcons';
import { getFileExt } from '../../views/files/fileKinds';
import { type GenerationRequest, SkillGenerationStream } from './SkillGenerationStream';
import { type GeneratedSkill, getMessageFiles, type MessageFile, type SkillDraft } from './skillDraft';
import './skill.css';

interface SkillGenerationDrawerProps {
  conversationId: string;
  /**
   * Read when a generation starts. Another model given later counts from the next generation on,
   * since the effect below depends on the conversation alone.
   */
  llmModelId?: string | number | null;
  onPublished(skill: SkillConfig): void;
  /** The drawer is gone. */
  onClose(): void;
}

/** Turns a conversation into a skill: an agent drafts it, the user finishes and publishes it. */
export function SkillGenerationDrawer({
  conversationId,
  llmModelId,
  onPublished,
  onClose,
}: SkillGenerationDrawerProps) {
  const { t } = useTranslation('pages/dataApplication');
  // The drawer holds its own open state so that it can play its closing motion; onClose follows
  // from afterOpenChange, and a parent that unmounts it on that call doesn't cut the motion short.
  const [isOpen, setOpen] = useState(true);
  const [form] = Form.useForm<SkillDraft>();
  const [request, setRequest] = useState<GenerationRequest>();
  const [generated, setGenerated] = useState<GeneratedSkill>();
  // Set by the form's onValuesChange, which antd calls for the user's input but not for
  // setFieldsValue, so a freshly filled draft counts as unedited.
  const [isEdited, setEdited] = useState(false);
  const { leave, release } = useUnsavedChanges(isEdited);
  const close = () => void leave(() => setOpen(false));
  const [isStreaming, setStreaming] = useState(false);
  const [isPublishing, setPublishing] = useState(false);
  // Keys of MessageFile. It starts empty, so a file goes with the skill only when the user ticks
  // it, whereas connectors start ticked.
  const [chosenFiles, setChosenFiles] = useState<string[]>([]);
  /** By their place in the draft. */
  const [chosenConnectors, setChosenConnectors] = useState<number[]>([]);
  const [files, setFiles] = useState<MessageFile[]>([]);
  // Built once, so the provider gets the same object at every render, also while the user types in
  // the form.
  const config = useMemo(() => makeAgentChatConfig({ scopeKey: 'skill-generation' }), []);

  // Runs on mount, for another conversation and from the button in the header. The old draft is
  // cleared first, which disables the form until the new one arrives.
  async function generate() {
    setGenerated(undefined);
    setEdited(false);
    // Goes back to the initial values: the texts become empty and both tool lists [], so join in
    // publish has an array to work on.
    form.resetFields();
    try {
      // The server knows its messages by other ids than those that have just been streamed.
      const { messages = [] } = await agentApi.getConversation<Message>(conversationId);
      // Undefined for an empty conversation; getMessageFiles then finds no anchor and returns the
      // files of no messages, an empty list.
      const last = messages.at(-1)?.id;
      setFiles(getMessageFiles(messages, last));
      const scopeContext = await agentApi.prepareSkillGenerationContext({
        conversation_id: conversationId,
        message_id: last,
      });
      // The new id is what makes the stream view start, even when the context is the same. If a
      // call above fails, the former request stays, and the view ignores it because it has handled
      // that id.
      setRequest({ id: crypto.randomUUID(), llmModelId, scopeContext });
    } catch {
      // The shared client has told the user; the button above starts it again.
    }
  }
  // The arrow with void returns undefined, as React would take a returned promise for a cleanup
  // function.
  useEffect(() => void generate(), [conversationId]);

  // The checkboxes and publish both index into this array, so its order has to stay the same
  // between the two.
  const connectors = generated?.draft.connector_requirements ?? [];

  async function publish() {
    if (!generated) return;
    setPublishing(true);
    try {
      // Invalid fields reject; that becomes undefined and ends the attempt without a toast, since
      // the form marks the fields itself. The finally block still ends the loading state.
      const values = await form.validateFields().catch(() => undefined);
      if (!values) return;
      // Connectors are picked by place: with three of them and [0, 2] chosen, the first and third
      // are sent. Files are picked from the current list, so a chosen key that is no longer listed
      // sends nothing.
      const skill = await quietAgentApi.createSkillWithFiles({
        name: values.name,
        display_name: values.display_name,
        description: values.description,
        scope: '',
        capability_tools: values.capability_tools.join(','),
        allowed_tools: values.allowed_tools.join(','),
        is_active: true,
        source_ns: 'user',
        connector_requirements: denormalizeRequirements(
          connectors.filter((_connector, place) => chosenConnectors.includes(place)),
        ),
        skill_md: new File([values.body.trim()], 'SKILL.md', { type: 'text/markdown' }),
        artifact_refs: files
          .filter(({ key }) => chosenFiles.includes(key))
          .map(({ message_id, relative_path, filename }) => ({ message_id, relative_path, filename })),
        metadata: { trigger_policy: 'explicit', generated_from: 'conversation' },
      });
      feedback?.message.success(t('aiAgent.skill.published', { name: skill.display_name || values.display_name }));
      onPublished(skill);
      // isEdited is still true after a publish, so release has to come before close, which asks
      // leave.
      release();
      close();
    } catch (failure) {
      feedback?.message.error(await failureText(failure, t('aiAgent.skill.publishFailed')));
    } finally {
      setPublishing(false);
    }
  }

  // Both tool fields share these options. Their tags mode also accepts names that aren't among
  // them.
  const tools = generated?.draft._candidate_tools.map((value) => ({ value, label: value })) ?? [];
  // With whitespace set, a text of blanks alone fails as an empty one does.
  const required = [{ required: true, whitespace: true, message: t('aiAgent.skill.required') }];
  // The drawer leaves 80 pixels of the window free up to its full width: a window of 1000 gives
  // 920, one of 1200 gives 980.
  return (
    <Drawer
      open={isOpen}
      size={Math.min(980, innerWidth - 80)}
      title={t('aiAgent.skill.title')}
      classNames={{ body: 'chat-sdk-skill' }}
      mask={{ closable: false }}
      keyboard={!generated} // nobody loses a draft by a slip
      onClose={close}
      afterOpenChange={(isShown) => !isShown && onClose()}
      extra={
        <Button icon={<ReloadOutlined />} disabled={isStreaming} onClick={() => void leave(generate)}>
          {t('aiAgent.skill.again')}
        </Button>
      }
      footer={
        <div className="chat-sdk-skill-foot">
          <Button onClick={close}>{t('common:quxiao')}</Button>
          <Button type="primary" disabled={!generated} loading={isPublishing} onClick={() => void publish()}>
            {t('aiAgent.skill.publish')}
          </Button>
        </div>
      }
    >
      <section className="chat-sdk-skill-stream">
        <ChatProvider config={config}>
          <SkillGenerationStream
            request={request}
            onStreamingChange={setStreaming}
            onGenerated={(skill) => {
              setGenerated(skill);
              // Ticks every connector at first: three requirements give [0, 1, 2]. Places serve as
              // values because two requirements may share a type.
              setChosenConnectors([...skill.draft.connector_requirements.keys()]);
              form.setFieldsValue(skill.draft);
            }}
          />
        </ChatProvider>
      </section>
      <Form
        form={form}
        layout="vertical"
        disabled={!generated || isPublishing}
        className="chat-sdk-skill-form"
        onValuesChange={() => setEdited(true)}
      >
        {generated?.warnings.map((warning) => (
          <Alert key={warning} type="warning" showIcon title={warning} />
        ))}
        <Form.Item name="display_name" label={t('aiAgent.skill.displayName')} rules={required}>
          <Input maxLength={100} />
        </Form.Item>
        <Form.Item name="name" label={t('aiAgent.skill.name')} rules={required}>
          <Input maxLength={100} />
        </Form.Item>
        <Form.Item name="description" label={t('aiAgent.skill.description')} rules={required}>
          <Input.TextArea autoSize={{ minRows: 2, maxRows: 4 }} />
        </Form.Item>
        <Form.Item name="body" label="SKILL.md" rules={required}>
          <Input.TextArea autoSize={{ minRows: 6, maxRows: 16 }} className="chat-sdk-skill-body" />
        </Form.Item>
        <Form.Item name="capability_tools" label={t('aiAgent.skill.capabilityTools')} initialValue={[]}>
          <Select mode="tags" options={tools} />
        </Form.Item>
        <Form.Item name="allowed_tools" label={t('aiAgent.skill.allowedTools')} initialValue={[]}>
          <Select mode="tags" options={tools} />
        </Form.Item>
        {connectors.length > 0 && (
          <Form.Item label={t('aiAgent.skill.connectors')}>
            <Checkbox.Group
              value={chosenConnectors}
              onChange={setChosenConnectors}
              options={connectors.map(({ connector_type, instance_ref }, place) => ({
                value: place,
                label: (
                  <>
                    {connector_type} {instance_ref && <small>{instance_ref}</small>}
                  </>
                ),
              }))}
            />
          </Form.Item>
        )}
        {files.length > 0 && (
          <Form.Item label={t('aiAgent.skill.files')}>
            <Checkbox.Group
              value={chosenFiles}
              onChange={setChosenFiles}
              options={files.map(({ key, filename, size }) => ({
                value: key,
                label: (
                  <>
                    {getFileIcon(getFileExt(filename))} {filename} <small>{formatFileSize(size)}</small>
                  </>
                ),
              }))}
            />
          </Form.Item>
        )}
      </Form>
    </Drawer>
  );
}
