/*
 * Joins the text field with all that a message can carry: files, data sheets, knowledge, work
 * modes, templates and the model settings. Data and knowledge choices are held here, while work
 * modes, model and thinking belong to the parent and change through its callbacks. A send composes
 * these into one message and clears the files and the draft only if the parent accepts it. The
 * text is kept under `draftKey` at each change, and moves along when that key changes.
 */
import {
  BookOutlined,
  BulbOutlined,
  FileTextOutlined,
  FormOutlined,
  SnippetsOutlined,
  TableOutlined,
  ThunderboltOutlined,
} from '@ant-design/icons';
import { Dropdown } from 'antd';
import { type ReactNode, type Ref, useEffect, useImperativeHandle, useMemo, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { ModelNode } from '../../services/agent/models';
import type { PromptTemplate } from '../../services/agent/skills';
import { useChatContext } from '../core/ChatProvider';
import { ChatInputComposer, type ComposerHandle } from './ChatInputComposer';
import { DataSelector } from './DataSelector';
import {
  type DataNode,
  type DataSelection,
  getDataSelectionKey,
  getLastUserDatasheets,
  indexLeaves,
} from './dataSelection';
import { getDraft, keepDraft } from './drafts';
import { KnowledgeBaseTransfer } from './KnowledgeBaseTransfer';
import type { KnowledgeNode, KnowledgeSelection } from './knowledgeSelection';
import { ModelSelect } from './ModelSelect';
import { ComposerChip, PickerPopover, ToolButton } from './parts';
import { parseTemplateToEditorValue } from './templates';
import type { UploadEntry } from './uploads';
import { type FileSource, useAttachments } from './useAttachments';
import type { DataTrees } from './useDataTrees';
import { useKnowledgeSelection } from './useKnowledgeSelection';
import { extractPlainTextFromNode, WorkModePicker } from './WorkModePicker';
import { findSkillMode, type WorkModeGroup } from './workModes';

/** What a send takes from the composer. */
export interface ComposedMessage {
  text: string;
  files: readonly UploadEntry[];
  /** Only when the choice has changed: the server remembers the last one. */
  data?: readonly DataNode[];
  /**
   * Sent with each message, changed or not, unlike `data`.
   */
  knowledge: readonly KnowledgeNode[];
}

/**
 * Lets the parent fill the composer or borrow its choices without owning their state.
 */
export interface ChatComposerHandle {
  /**
   * Settles only after the data trees are there, if the template names sheets and they had to be
   * loaded.
   */
  applyTemplate(template: Partial<PromptTemplate>): Promise<void>;
  focus(): void;
  /** A message that the user has written elsewhere, with what the composer adds to each. */
  compose(text: string): ComposedMessage;
}

export interface ChatComposerProps {
  ref?: Ref<ChatComposerHandle>;
  /** Under which the text is kept while the conversation is not on show. */
  draftKey: string;
  placeholder: string;
  /** A text to begin with; each key counts once. */
  initialPrompt?: { key: string; value: string };
  /**
   * Passed on to the field, which then shows the stop button in place of the send button.
   */
  isStreaming: boolean;
  /** Missing where no files can be sent. */
  upload?(files: File[], source: FileSource): Promise<UploadEntry[]>;
  enableDataSelector: boolean;
  enableKnowledgeBase: boolean;
  dataTrees: DataTrees;
  templates: readonly PromptTemplate[];
  workModeOptions: readonly WorkModeGroup[];
  workModeValue: readonly string[];
  /**
   * Gets the whole new list, not the one mode that was added or removed.
   */
  onWorkModeChange?(value: string[]): void;
  models: readonly ModelNode[];
  modelId?: string | number | null;
  /**
   * Without it no model choice is shown.
   */
  onModelChange?(id: string | number): void;
  isThinking: boolean;
  onThinkingChange(isThinking: boolean): void;
  footer?: ReactNode;
  /**
   * False means not taken: text, files and the mark of changed data then stay for another try.
   */
  onSend(message: ComposedMessage): boolean;
  onStop(): void;
}

const ACCEPTED =
  '.png,.jpg,.jpeg,.gif,.webp,.bmp,.svg,.pdf,.doc,.docx,.ppt,.pptx,.xls,.xlsx,.csv,.txt,.md,.json,.xml,.html,.py,.sql,.log,.zip';
/**
 * Stands in for a missing `upload`, since the attachments hook must be called in every render; the
 * field gets no attachments in that case.
 */
const noFiles = () => Promise.resolve([]);
/**
 * Folders have no icon, but the key is needed because a node's type is looked up here directly.
 */
const DATA_ICONS = { form: <FormOutlined />, folder: null, table: <TableOutlined />, datasheet: <TableOutlined /> };

/** The composer of a conversation, with everything that can go with a message. */
export function ChatComposer(props: ChatComposerProps) {
  const { ref, draftKey, initialPrompt, upload, dataTrees, templates, workModeOptions, workModeValue } = props;
  const { t } = useTranslation('pages/dataApplication');
  const { manager } = useChatContext();
  const composer = useRef<ComposerHandle>(null);
  // A ref whose value is read from the composer's handle at the moment of use. The object stays
  // the same between renders, and gives null until the handle is there.
  const card = useMemo(
    () => ({
      get current() {
        return composer.current?.card ?? null;
      },
    }),
    [],
  );
  const attachments = useAttachments(upload ?? noFiles);
  // Begins with the sheets of the last user message, worked out once at the first render.
  // `isChanged` is missing then, so this choice is shown as chips but not sent again.
  const [data, setData] = useState<DataSelection & { isChanged?: boolean }>(() =>
    getLastUserDatasheets(manager.getSnapshot().messages, dataTrees.sheetNames),
  );
  const [knowledge, setKnowledge] = useKnowledgeSelection(props.enableKnowledgeBase);

  // Turns the present choices into a message. With two sheets ticked and `isChanged` unset, `data`
  // is undefined, not a list of two; after the user removes both it is an empty list, which tells
  // the server that none are wanted.
  const compose = (text: string, files: readonly UploadEntry[]): ComposedMessage => ({
    text,
    files,
    data: data.isChanged ? data.nodes : undefined,
    knowledge: knowledge.nodes,
  });

  // Puts a template's text into the field, then adds its work mode and replaces the chosen data.
  // The text and mode come before any wait, so they appear even while the trees load.
  async function applyTemplate({ content, title, skill_id, related_datasheets }: Partial<PromptTemplate>) {
    composer.current?.setValue(parseTemplateToEditorValue(content || title));
    const mode = skill_id ? findSkillMode(workModeOptions, skill_id) : undefined;
    // Added to the modes already on, and only once, so applying a template twice doesn't list its
    // mode twice.
    if (mode && !workModeValue.includes(mode)) props.onWorkModeChange?.([...workModeValue, mode]);
    // The list may hold bare ids or objects with an id; both are accepted below.
    const sheets = (related_datasheets ?? []) as ({ id?: string | number } | string | number)[];
    // A template without sheets leaves the user's choice of data as it was.
    if (!props.enableDataSelector || !sheets.length) return;
    // Emptied before the trees are awaited, so a message sent meanwhile doesn't carry the sheets
    // chosen before the template.
    setData({ keys: [], nodes: [], isChanged: true });
    // Uses the centre's tree if it is already filled, and otherwise what the load returns, because
    // `dataTrees` in this closure won't change during the wait.
    const leaves = indexLeaves(dataTrees.center.length ? dataTrees.center : await dataTrees.load());
    const nodes = sheets.flatMap((sheet) => {
      const id = typeof sheet === 'object' ? sheet?.id : sheet;
      // A sheet that is not in the tree gives an empty list, which `flatMap` drops: of three ids
      // with one unknown, two nodes remain.
      return leaves.get(getDataSelectionKey('datasheet', id ?? '')) ?? [];
    });
    setData({ keys: nodes.map(({ key }) => key), nodes, isChanged: true });
  }

  // Has no dependency list, so the handle is renewed after each render and `compose` sees the
  // present data and knowledge.
  useImperativeHandle(ref, () => ({
    applyTemplate,
    focus: () => composer.current?.focus(),
    // Files waiting in the composer are neither sent nor cleared by this way.
    compose: (text) => compose(text, []),
  }));

  // A new conversation has got its id: the text goes along.
  const keptUnder = useRef(draftKey);
  useEffect(() => {
    // Nothing to move at the first run, or when the key is unchanged.
    if (keptUnder.current === draftKey) return;
    // Copied before the old entry is emptied; the other way round the text would be lost.
    keepDraft(draftKey, getDraft(keptUnder.current));
    keepDraft(keptUnder.current, '');
    keptUnder.current = draftKey;
  }, [draftKey]);

  // A text of the user's own, kept from before, comes first.
  const hadDraft = useRef(Boolean(getDraft(draftKey)));
  // Runs at the start and for each new prompt key, not when only the prompt's text differs.
  useEffect(() => {
    const isKept = hadDraft.current;
    // A kept draft holds back only the prompt of the first run. A later key replaces what is in
    // the field.
    hadDraft.current = false;
    if (initialPrompt?.value && !isKept) composer.current?.setValue(parseTemplateToEditorValue(initialPrompt.value));
  }, [initialPrompt?.key]);

  function send(text: string): boolean {
    // The message is composed before anything is cleared, and a refusal returns early with all of
    // it intact.
    if (!props.onSend(compose(text, attachments.files))) return false;
    attachments.clear();
    // The chips stay, but the next message leaves `data` out until the choice changes again.
    setData((current) => ({ ...current, isChanged: false }));
    // Otherwise the text just sent would come back as a draft when the conversation is opened
    // again.
    keepDraft(draftKey, '');
    return true;
  }
  // Every choice by hand goes through here, so that the next message carries it.
  const chooseData = (selection: DataSelection) => setData({ ...selection, isChanged: true });
  const chooseKnowledge = ({ ids, nodes }: KnowledgeSelection) => setKnowledge({ ids, nodes });

  return (
    <ChatInputComposer
      ref={composer}
      autoFocus
      placeholder={props.placeholder}
      initialText={getDraft(draftKey)}
      isStreaming={props.isStreaming}
      attachments={upload && attachments}
      accept={ACCEPTED}
      onTextChange={(text) => keepDraft(draftKey, text)}
      onSend={send}
      onStop={props.onStop}
      footer={props.footer}
      chips={
        <>
          {data.nodes.map((node) => (
            <ComposerChip
              key={node.key}
              icon={DATA_ICONS[node.type]}
              label={node.title}
              onRemove={() => {
                // Compared by identity, which works because the chips are made from this same
                // array.
                const nodes = data.nodes.filter((entry) => entry !== node);
                // Keys are derived from the remaining nodes, so the chips and the ticks in the
                // picker can't disagree.
                chooseData({ keys: nodes.map(({ key }) => key), nodes });
              }}
            />
          ))}
          {knowledge.nodes.map((node) => (
            <ComposerChip
              key={`knowledge-${node.key}`}
              icon={<BookOutlined />}
              label={node.title}
              onRemove={() => {
                // As with data: ids and nodes are renewed together.
                const nodes = knowledge.nodes.filter((entry) => entry !== node);
                chooseKnowledge({ ids: nodes.map(({ id }) => id), nodes });
              }}
            />
          ))}
          {workModeOptions
            .flatMap(({ options }) => options)
            .filter(({ value }) => workModeValue.includes(value))
            .map(({ value, label }) => (
              <ComposerChip
                key={value}
                icon={<ThunderboltOutlined />}
                label={extractPlainTextFromNode(label)}
                onRemove={() => props.onWorkModeChange?.(workModeValue.filter((entry) => entry !== value))}
              />
            ))}
        </>
      }
      tools={
        <>
          {props.enableDataSelector && (
            <PickerPopover
              card={card}
              label={t('aiAgent.chooseData')}
              icon={<TableOutlined />}
              isOn={data.nodes.length > 0}
            >
              {(height) => <DataSelector trees={dataTrees} value={data} onChange={chooseData} treeHeight={height} />}
            </PickerPopover>
          )}
          {props.enableKnowledgeBase && (
            <PickerPopover
              card={card}
              label={t('aiAgent.chooseKnowledge')}
              icon={<BookOutlined />}
              isOn={knowledge.nodes.length > 0}
            >
              {(height) => (
                <KnowledgeBaseTransfer
                  value={knowledge.ids}
                  TreeHeight={height}
                  onChange={(ids, nodes) => chooseKnowledge({ ids, nodes })}
                />
              )}
            </PickerPopover>
          )}
          <WorkModePicker
            card={card}
            groups={workModeOptions}
            value={workModeValue}
            onChange={(value) => props.onWorkModeChange?.(value)}
          />
          {templates.length > 0 && (
            <Dropdown
              trigger={['click']}
              placement="topLeft"
              menu={{
                items: templates.map(({ id, title }) => ({
                  key: String(id),
                  icon: <FileTextOutlined />,
                  label: title,
                })),
                onClick: ({ key }) => {
                  // Menu keys are strings while template ids may be numbers, so 7 is found under
                  // "7".
                  const template = templates.find(({ id }) => String(id) === key);
                  if (template) void applyTemplate(template);
                },
                style: { maxHeight: '50vh', overflowY: 'auto' },
              }}
            >
              <ToolButton label={t('aiAgent.templates')} icon={<SnippetsOutlined />} />
            </Dropdown>
          )}
        </>
      }
      settings={
        <>
          {props.onModelChange && (
            <ModelSelect tree={props.models} value={props.modelId} onChange={props.onModelChange} />
          )}
          <ToolButton
            label={t('aiAgent.deepThinking')}
            icon={<BulbOutlined />}
            isOn={props.isThinking}
            aria-pressed={props.isThinking}
            onClick={() => props.onThinkingChange(!props.isThinking)}
          />
        </>
      }
    />
  );
}
