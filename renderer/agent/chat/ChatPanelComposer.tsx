/*
 * Draws the message field with its chips, pickers and settings, and ties them to one draft. A
 * choice of data, knowledge or work modes is written to the draft and then shown, the first two
 * through local state and the last through the host's callback. On a send, the text, the files and
 * the choices are joined into one message, and the draft is cleared only if the host accepts it.
 * The parent can also reach in through the ref, to apply a template, add files or compose a text.
 * Text and choices are read from the draft at mount, so another draft needs a new mount.
 */
import {
  AppstoreAddOutlined,
  BookOutlined,
  BulbOutlined,
  FileTextOutlined,
  FormOutlined,
  SnippetsOutlined,
  TableOutlined,
  ThunderboltOutlined,
} from '@ant-design/icons';
import { type ReactNode, type Ref, useEffect, useImperativeHandle, useMemo, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { ModelNode } from '../../services/agent/models';
import type { PromptTemplate } from '../../services/agent/skills';
import { type DataNode, getDataSelectionKey, indexLeaves } from '../../shell/ui/data/dataNodes';
import type { DataTrees } from '../../shell/ui/data/useDataTrees';
import { ChoiceMenu } from '../../shell/ui/menu/ChoiceMenu';
import { AttachmentButton, type Pickers } from '../composer/AttachmentSheet';
import { useAttachments } from '../composer/attachments';
import { ChatInputComposer } from '../composer/ChatInputComposer';
import { DataSelector } from '../composer/DataSelector';
import { type DataSelection, getLastUserDatasheets } from '../composer/dataSelection';
import type { Draft } from '../composer/drafts';
import { KnowledgeBaseTransfer } from '../composer/KnowledgeBaseTransfer';
import type { KnowledgeNode, KnowledgeSelection } from '../composer/knowledgeSelection';
import { ModelSelect } from '../composer/ModelSelect';
import { ComposerChip, PickerPopover, ToolButton } from '../composer/parts';
import type { TokenEditorHandle } from '../composer/TokenEditor';
import { editorText, parseTemplateToEditorValue } from '../composer/templates';
import type { UploadEntry } from '../composer/uploads';
import { useKnowledgeSelection } from '../composer/useKnowledgeSelection';
import { extractPlainTextFromNode, WorkModeList } from '../composer/WorkModeList';
import { findSkillMode, type WorkModeGroup } from '../composer/workModes';
import { useChatContext } from '../core/ChatProvider';

/** What a send takes from the composer. */
export interface ComposedMessage {
  text: string;
  files: readonly UploadEntry[];
  /** Only when the choice has changed: the server remembers the last one. */
  data?: readonly DataNode[];
  /**
   * Unlike `data`, the selection on show goes with each message, changed or not.
   */
  knowledge: readonly KnowledgeNode[];
}

/**
 * Lets the parent act on the mounted composer, for example when a scenario card is clicked or
 * files are dropped on the panel.
 */
export interface ChatPanelComposerHandle {
  /**
   * Replaces the text in the field at once; the promise settles later if the data trees must be
   * loaded first.
   */
  applyTemplate(template: Partial<PromptTemplate>): Promise<void>;
  focus(): void;
  /**
   * Does nothing where `upload` is missing.
   */
  addFiles(files: File[]): void;
  /** A message that the user has written elsewhere, with what the composer adds to each. */
  compose(text: string): ComposedMessage;
}

export interface ChatPanelComposerProps {
  ref?: Ref<ChatPanelComposerHandle>;
  draft: Draft;
  /** The conversation's messages are there, with what was chosen for them. */
  hasHistory: boolean;
  placeholder: string;
  isPhone?: boolean;
  /** A text to begin with, until the user writes one of his own. With another key comes another text, or none. */
  initialPrompt?: { key: string; value: string };
  isStreaming: boolean;
  /** Missing where no files can be sent. */
  upload?(file: File): Promise<UploadEntry>;
  enableDataSelector: boolean;
  enableKnowledgeBase: boolean;
  dataTrees: DataTrees;
  templates: readonly PromptTemplate[];
  workModeOptions: readonly WorkModeGroup[];
  /**
   * The host holds this value. Chips and picker show what comes back from it after
   * `onWorkModeChange`, not what was clicked.
   */
  workModeValue: readonly string[];
  onWorkModeChange?(value: string[]): void;
  models: readonly ModelNode[];
  onModelsRetry?(): void;
  modelId?: string | number | null;
  onModelChange?(id: string | number): void;
  isThinking: boolean;
  onThinkingChange(isThinking: boolean): void;
  footer?: ReactNode;
  /**
   * Returning false means the message was not taken, and the draft then stays as it is.
   */
  onSend(message: ComposedMessage): boolean;
  onStop(): void;
}

const ACCEPTED =
  '.png,.jpg,.jpeg,.gif,.webp,.bmp,.svg,.pdf,.doc,.docx,.ppt,.pptx,.xls,.xlsx,.csv,.txt,.md,.json,.xml,.html,.py,.sql,.log,.zip';
/**
 * Hooks can't be called conditionally, so `useAttachments` needs an upload function even where
 * files are off. This one rejects if it is ever called.
 */
const noFiles = () => Promise.reject(new Error('This place takes no files'));
const DATA_ICONS = { form: <FormOutlined />, folder: null, table: <TableOutlined />, datasheet: <TableOutlined /> };

/** The composer of the conversation page: the field, with everything that can go with a message. */
export function ChatPanelComposer(props: ChatPanelComposerProps) {
  const { ref, draft, hasHistory, initialPrompt, upload, dataTrees, templates, workModeOptions, workModeValue } = props;
  const { t } = useTranslation('pages/dataApplication');
  const { manager } = useChatContext();
  const composer = useRef<TokenEditorHandle>(null);
  const card = useRef<HTMLDivElement>(null);
  const attachments = useAttachments(draft.attachments, upload ?? noFiles);
  // Undefined means that nothing has been chosen in this draft. An empty selection is a choice of
  // its own and has to stay distinct from that.
  const [chosenData, setData] = useState(draft.content.data);
  // Reads a snapshot instead of subscribing: it is taken again when `hasHistory` turns true, and
  // messages that arrive afterwards don't change the chips.
  const lastData = useMemo(
    () => getLastUserDatasheets(hasHistory ? manager.getSnapshot().messages : []),
    [manager, hasHistory],
  );
  // If the last message had sheets A and B and the user removes both chips, `chosenData` is an
  // object with empty lists. `??` keeps it, so A and B don't come back; `||` on the number of
  // nodes would restore them.
  const data = chosenData ?? lastData;
  const [knowledge, setKnowledge] = useKnowledgeSelection(
    props.enableKnowledgeBase && hasHistory,
    draft.content.knowledge,
  );
  const titleOf = useSheetTitles(data, dataTrees);

  // Both writes are needed: `compose` reads the draft, while the state redraws the chips. Writing
  // only the state would show a choice that is never sent.
  const chooseData = (selection: DataSelection) => {
    draft.change({ data: selection });
    setData(selection);
  };
  const chooseKnowledge = (selection: KnowledgeSelection) => {
    draft.change({ knowledge: selection });
    setKnowledge(selection);
  };
  // Keeps no state here; the draft remembers the modes and the host passes them back as
  // `workModeValue`.
  const chooseWorkModes = (modes: string[]) => {
    draft.change({ workModes: modes });
    props.onWorkModeChange?.(modes);
  };

  // Takes data from the draft, not from the `data` on show. Sheets inherited from the last message
  // therefore appear as chips but go out as undefined, which tells the receiver that the choice
  // hasn't changed. Clearing them sends an empty list instead.
  const compose = (text: string, files: readonly UploadEntry[]): ComposedMessage => ({
    text,
    files,
    data: draft.content.data?.nodes,
    knowledge: knowledge.nodes,
  });

  // Replaces the text, adds the template's work mode to those already on, and replaces the data
  // selection if the template names sheets. A template without content puts its title into the
  // field.
  async function applyTemplate({ content, title, skill_id, related_datasheets }: Partial<PromptTemplate>) {
    composer.current?.setValue(parseTemplateToEditorValue(content || title));
    const mode = skill_id ? findSkillMode(workModeOptions, skill_id) : undefined;
    if (mode && !workModeValue.includes(mode)) chooseWorkModes([...workModeValue, mode]);
    // Entries may be plain ids or objects with an id, so both forms are reduced to an id below.
    const sheets = (related_datasheets ?? []) as ({ id?: string | number } | string | number)[];
    // A template without sheets leaves the present selection alone.
    if (!props.enableDataSelector || !sheets.length) return;
    // Cleared before the wait, so that the former sheets are neither shown nor sent while the
    // trees load.
    chooseData({ keys: [], nodes: [] });
    // Trees that already have nodes are used directly; otherwise the result of `load` is indexed,
    // because `dataTrees` in this closure would still be the one from before the wait.
    const leaves = indexLeaves(dataTrees.center.length ? dataTrees.center : await dataTrees.load());
    // An id without a leaf yields an empty list, which `flatMap` drops. With sheets 7 and 8 and
    // only 7 in the tree, one node is chosen.
    const nodes = sheets.flatMap((sheet) => {
      const id = typeof sheet === 'object' ? sheet?.id : sheet;
      return leaves.get(getDataSelectionKey('datasheet', id ?? '')) ?? [];
    });
    chooseData({ keys: nodes.map(({ key }) => key), nodes });
  }

  // Has no dependency list on purpose of freshness: the handle is rebuilt after each render, so
  // its methods see the current selections and work modes.
  useImperativeHandle(ref, () => ({
    applyTemplate,
    focus: () => composer.current?.focus(),
    addFiles: (files) => upload && attachments.add(files, 'picked'),
    // Passes no files, so attachments waiting in the draft stay there for the user's own message.
    compose: (text) => compose(text, []),
  }));

  // Runs at mount and when the key changes, not when only the value does. If the field holds "Plan
  // my week" and that was the last suggestion, the new text replaces it; "Plan my week, please"
  // differs and stays.
  useEffect(() => {
    if (!initialPrompt) return;
    const { text = [], suggestion: before } = draft.content;
    const written = editorText(text).trim();
    if (written && written !== before) return; // the user's own words
    const value = parseTemplateToEditorValue(initialPrompt.value);
    // Stored as the editor's trimmed text, not as the raw prompt, so that the comparison above
    // sees the same form on both sides next time.
    const suggestion = editorText(value).trim();
    draft.change({ suggestion });
    // A draft that is mounted again with the same suggestion already has the text, and the field
    // is left untouched.
    if (written !== suggestion) composer.current?.setValue(value);
  }, [initialPrompt?.key]);

  // One set of pickers serves both the phone's attachment sheet and the popovers. An undefined
  // entry means that the picker isn't offered; skills need at least one group with an option.
  const pickers: Pickers = {
    data: props.enableDataSelector
      ? (height) => <DataSelector trees={dataTrees} value={data} onChange={chooseData} treeHeight={height} />
      : undefined,
    knowledge: props.enableKnowledgeBase
      ? (height) => (
          <KnowledgeBaseTransfer
            value={knowledge.ids}
            TreeHeight={height}
            onChange={(ids, nodes) => chooseKnowledge({ ids, nodes })}
          />
        )
      : undefined,
    skills: workModeOptions.some(({ options }) => options.length)
      ? (height) => (
          <WorkModeList
            groups={workModeOptions}
            value={workModeValue}
            onChange={chooseWorkModes}
            height={props.isPhone ? height : undefined}
          />
        )
      : undefined,
  };

  // The message is composed before the draft is cleared, because its data comes from there. The
  // result goes back to the field's component.
  function send(text: string): boolean {
    if (!props.onSend(compose(text, attachments.files))) return false;
    draft.clear();
    return true;
  }

  // The field keeps its own text: it gets the draft's text only as an initial value and reports
  // changes back to the draft.
  return (
    <ChatInputComposer
      ref={composer}
      card={card}
      isPhone={props.isPhone}
      placeholder={props.placeholder}
      initialValue={draft.content.text}
      isStreaming={props.isStreaming}
      attachments={upload && attachments}
      accept={ACCEPTED}
      onTextChange={(text) => draft.change({ text })}
      onSend={send}
      onStop={props.onStop}
      footer={props.footer}
      chips={
        <>
          {data.nodes.map((node) => (
            <ComposerChip
              key={node.key}
              icon={DATA_ICONS[node.type]}
              label={titleOf(node)}
              onRemove={() => {
                // Keys and nodes are rebuilt together to stay in step. Removing A from an
                // inherited A and B makes the rest an explicit choice, so B goes out with the next
                // message.
                const nodes = data.nodes.filter((entry) => entry !== node);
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
                // The ids are derived from the remaining nodes, since the transfer reads `ids` and
                // the chips read `nodes`.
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
                onRemove={() => chooseWorkModes(workModeValue.filter((entry) => entry !== value))}
              />
            ))}
        </>
      }
      tools={
        props.isPhone ? (
          <AttachmentButton files={upload && attachments} accept={ACCEPTED} pickers={pickers} />
        ) : (
          <>
            {pickers.data && (
              <PickerPopover
                card={card}
                label={t('aiAgent.chooseData')}
                icon={<TableOutlined />}
                isOn={data.nodes.length > 0}
              >
                {pickers.data}
              </PickerPopover>
            )}
            {pickers.knowledge && (
              <PickerPopover
                card={card}
                label={t('aiAgent.chooseKnowledge')}
                icon={<BookOutlined />}
                isOn={knowledge.nodes.length > 0}
              >
                {pickers.knowledge}
              </PickerPopover>
            )}
            {pickers.skills && (
              <PickerPopover
                card={card}
                label={t('aiAgent.skillsAndConnectors')}
                icon={<AppstoreAddOutlined />}
                isOn={workModeValue.length > 0}
              >
                {pickers.skills}
              </PickerPopover>
            )}
            {templates.length > 0 && (
              <ChoiceMenu
                placement="topLeft"
                menu={{
                  items: templates.map(({ id, title }) => ({
                    key: String(id),
                    icon: <FileTextOutlined />,
                    label: title,
                  })),
                  // Menu keys are strings while template ids may not be, hence `String` here and
                  // where the items are built.
                  onClick: ({ key }) => {
                    const template = templates.find(({ id }) => String(id) === key);
                    if (template) void applyTemplate(template);
                  },
                  style: { maxHeight: '50vh', overflowY: 'auto' },
                }}
              >
                <ToolButton label={t('aiAgent.templates')} icon={<SnippetsOutlined />} />
              </ChoiceMenu>
            )}
          </>
        )
      }
      settings={
        <>
          {props.onModelChange && (
            <ModelSelect
              tree={props.models}
              value={props.modelId}
              onChange={props.onModelChange}
              onRetry={props.onModelsRetry}
            />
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

/** Servers may keep only the ids of what was chosen; the trees know the names. */
function useSheetTitles({ nodes }: DataSelection, { sheetNames, load }: DataTrees) {
  // A title that merely repeats the id, such as "42" for id 42, counts as no name. Forms are left
  // out and keep the title they have.
  const isNameless = ({ id, title, type }: DataNode) => type !== 'form' && title === String(id);
  const needsNames = nodes.some(isNameless);
  // Depends on a boolean, so a further nameless node doesn't ask for another load while one is
  // already needed.
  useEffect(() => {
    if (needsNames) void load();
  }, [needsNames, load]);
  // Falls back to the node's own title until the name is known, or for good if the trees don't
  // have it.
  return (node: DataNode) => (isNameless(node) && sheetNames.get(String(node.id))) || node.title;
}
