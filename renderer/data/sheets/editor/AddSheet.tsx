/*
 * Shows the editor in which a data sheet is made or changed, and builds the record that goes to
 * `onConfirm`. `useSourceEditor` holds the kind of source, its draft and its preview; name, note
 * and conversation are state of the component itself. Unsaved work from an earlier visit is put
 * back into both. A save passes through `sheetOf`, which may wait for the preview, or through
 * `batchOf` where one draft makes several sheets. Either gives undefined when there is nothing to
 * send, and the save ends there.
 */
import { RobotOutlined } from '@ant-design/icons';
import { Button, Input, Segmented, Splitter } from 'antd';
import pick from 'lodash/pick';
import { lazy, Suspense, useEffect, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { type DataAssetTable, type DatasheetColumn, type PreviewAnswer, SHEET } from '../../../contracts/data';
import { duplicateOriginalColumnName, mergeColumns } from '../../../kernel/sheetFields';
import { getColmunById, updateDataAssetTable } from '../../../services/datasheet';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import { useSingleRun } from '../../../shell/ui/hooks/useSingleRun';
import { useUnsavedChanges } from '../../../shell/ui/hooks/useUnsavedChanges';
import { UndoSign } from '../../../shell/ui/icons/signs';
import { EditorShell } from '../../../shell/ui/layout/EditorShell';
import { HeldFields } from '../../../shell/ui/saving/HeldFields';
import { useLeftDesign } from '../../../shell/ui/saving/useLeftDesign';
import type { SheetEditorProps } from '../editors';
import { PreviewPane } from './PreviewPane';
import { sourceKinds } from './sources';
import { useSourceEditor } from './useSourceEditor';
import './editor.css';

/**
 * `lazy` wants a default export, so the named one is wrapped. The import starts once the panel is
 * first rendered, which happens for a kind with an assistant even while the panel is hidden.
 */
const BaseAiPanel = lazy(async () => ({ default: (await import('../../../agent')).BaseAiPanel }));

/** With the names and notes that others have given them while the editor was open. */
const latestColumns = ({ id, columns }: DataAssetTable): Promise<DatasheetColumn[]> =>
  getColmunById(id, { skipErrorMessage: true }).then(
    (latest) => latest.columns,
    () => columns,
  );

/**
 * Spread over the sheet when outdated work doesn't say what it began from. The present values must
 * not pass for that earlier state, so these fields are blanked.
 */
const NOTHING_KNOWN = { name: undefined, note: undefined, source_config: undefined, params: undefined };

/** What may wait in the browser's storage. The settings of a web service hold its secrets. */
const storable = (sheet: Partial<DataAssetTable> | undefined): Partial<DataAssetTable> =>
  pick(sheet, ['name', 'note', 'type', ...(sheet?.type === SHEET.http ? [] : (['source_config', 'params'] as const))]);

/** Makes a data sheet of a query, workbooks, a web service, a form or other sheets, or changes one. */
export function AddSheet({ editData, isEditMode, selectedKey, onConfirm, setAddSheetVisible }: SheetEditorProps) {
  const { t } = useTranslation(['pages/sheetEditor', 'common']);
  const message = useMessage();
  const [name, setName] = useState(editData?.name ?? '');
  const [note, setNote] = useState(editData?.note ?? '');
  /** With the assistant to which it belongs: each kind of source has its own. */
  const [conversation, setConversation] = useState<{ id: string; scope?: string }>();
  const [isAssisted, setAssisted] = useState(false);
  // Made once per opened editor. A new sheet has no id yet, and its chat needs a key that stays
  // the same from render to render.
  const [newScope] = useState(() => crypto.randomUUID());
  const editor = useSourceEditor(editData);
  const { kind, draft, change, preview, assistant } = editor;
  // A missing name or note equals an empty one, so a sheet without a note doesn't count as
  // changed.
  const isRenamed = name !== (editData?.name ?? '') || note !== (editData?.note ?? '');
  const { leave, release } = useUnsavedChanges(editor.isChanged || isRenamed, {
    ...{ title: t('unsaved.title'), content: t('unsaved.content') },
    ...{ okText: t('unsaved.leave'), cancelText: t('unsaved.stay') },
  });
  // The type is written out because `left` and `known` refer to each other, which inference can't
  // resolve. For the same reason the function may only be called after the render has passed the
  // declaration of `known`. It gives false while nothing has changed; the source goes along only
  // if it was changed itself.
  const left: ReturnType<typeof useLeftDesign<Partial<DataAssetTable>>> = useLeftDesign<Partial<DataAssetTable>>(
    `data sheet ${editData?.id ?? `new in ${selectedKey}`}`,
    storable(editData),
    () =>
      (editor.isChanged || isRenamed) && {
        work: storable({ name, note, type: kind.type, ...(editor.isChanged && { source_config: editor.source() }) }),
        from: storable(known),
      },
  );
  /** What the server had when the work began. */
  const known = useMemo(
    () => (editData && left?.isOutdated ? { ...editData, ...(left.before ?? NOTHING_KNOWN) } : editData),
    [editData, left],
  );
  // Only what differs from the start of that work is put back. If it began with the name A and
  // still has A, while the sheet is now called B, the field keeps B. If the work says C, the field
  // shows C.
  useEffect(() => {
    if (!left) return;
    const { name: ownName = '', note: ownNote = '', ...source } = left.work;
    if (ownName !== (known?.name ?? '')) setName(ownName);
    if (ownNote !== (known?.note ?? '')) setNote(ownNote);
    editor.goOn(source);
  }, [left]);
  const close = () => void leave(() => setAddSheetVisible(false));

  // Several sheets can only be made anew; an existing one is always edited singly, whatever its
  // draft looks like.
  const isBatch = !isEditMode && Boolean(kind.batch?.isOn(draft));

  /** The rows have been read; until then settings can still be changed. */
  const [isSending, setSending] = useState(false);
  // `isSaving` covers the whole run, with the wait for the preview, and shows on the button.
  // `isSending` begins only when the record is complete, and holds the fields.
  const [isSaving, save] = useSingleRun(async () => {
    const record = isBatch ? batchOf() : await sheetOf();
    if (!record) return;
    setSending(true);
    try {
      // Only an explicit false counts as a refusal; a page that returns nothing has accepted.
      // After a refusal or an error `release` isn't called, so the changes still count as unsaved.
      if ((await onConfirm(record, known)) !== false) release();
    } catch {
      // the page around the editor has told why
    } finally {
      // Runs after failures too, or the fields would stay held and nothing could be corrected.
      setSending(false);
    }
  });

  function batchOf(): object | undefined {
    const { kind: source, draft: current } = editor.current();
    // `records` may throw, and the message of its error is shown to the user as it is. The
    // undefined that follows stops the save.
    try {
      return { folder: selectedKey, sheets: source.batch?.records(current, (key, values) => t(key, values)) };
    } catch (error) {
      return void message.error((error as Error).message);
    }
  }

  async function sheetOf(): Promise<Partial<DataAssetTable> | undefined> {
    // Checked before any request, so a name of mere spaces costs no wait.
    if (!name.trim()) return void message.warning(t('nameRequired'));
    // Another name or note needs no source, which may be slow or gone. Who changes nothing wants its present columns.
    if (isRenamed && editor.isUntouched()) return described();
    // These are columns, unlike the outer `known`, which is a sheet. If they can't be read, those
    // with which the editor was opened serve instead.
    const known = editData ? await latestColumns(editData) : [];
    // Without an answer there are no columns to store, so nothing is sent.
    const answer = await editor.settledPreview();
    return answer && recordOf(answer, known); // at once: nothing can be typed in between
  }

  const described = (): Partial<DataAssetTable> => {
    const { type, assistant: current } = editor.current().kind;
    // A conversation goes along only if it was held with the assistant of the present kind. After
    // a switch to a kind with another scope it is left out.
    const isOwn = conversation?.id && conversation.scope === current?.scope;
    return { name: name.trim(), note: note.trim(), type, ...(isOwn && { ai_conversation_id: conversation.id }) };
  };

  function recordOf(answer: PreviewAnswer, known: DatasheetColumn[]): Partial<DataAssetTable> | undefined {
    // Time has passed since the save began, and `draft` in this closure is that of an earlier
    // render. So the editor is asked for the present one.
    const { kind: source, draft: current } = editor.current();
    const columns = mergeColumns(known, answer.columns ?? []);
    if (!answer.columns?.length) return void message.error(t('noColumns'));
    // Edits and merges find a column by its `o_name`, so two that share one could not be told
    // apart.
    const double = duplicateOriginalColumnName(answer.columns);
    if (double) return void message.error(t('duplicateColumn', { name: double }));
    // The order matters: fields that the kind of source adds replace those above of the same name.
    // The folder is sent for a new sheet only.
    return {
      ...{ ...described(), columns, source_config: editor.source() },
      ...source.fields?.(current, !isEditMode),
      ...(!isEditMode && { folder: selectedKey }),
    };
  }

  /** A saved sheet keeps its conversation, whatever becomes of the changes. */
  function keepConversation(id: string): void {
    setConversation({ id, scope: writer?.scope });
    // A new sheet has no record to write to yet; its conversation waits in the state until
    // `described` adds it to the save.
    if (!editData || !id) return;
    const params = { type: editData.type, ai_conversation_id: id };
    // A failure stays silent, as the user didn't ask for this request. The id is still in the
    // state and goes along with the next save.
    updateDataAssetTable({ id: editData.id, params }, { skipErrorMessage: true }).catch(() => {});
  }

  const sheet = { id: editData?.id, name, note };
  const { Panel, assistant: writer } = kind;
  // Typing a name or note renders the editor anew, but not the panel. `change` and `editor.learn`
  // are no dependencies, so the panel may hold those of an earlier render, and they must not rely
  // on values of a single one.
  const panel = useMemo(
    () => <Panel {...{ draft, preview }} onChange={change} onLearn={editor.learn} isEditing={isEditMode} />,
    [Panel, draft, preview, isEditMode],
  );
  // A batch shows neither name, note, preview nor assistant, as its sheets come from the draft.
  // The assistant's panel has its scope as key, so another scope mounts a new one instead of
  // carrying over the old chat.
  return (
    <EditorShell
      className="yqt-sheet-editor"
      title={isEditMode ? t('editSheet', { name: editData?.name }) : t('newSheet')}
      actions={
        <>
          {assistant.canUndo && (
            <Button icon={<UndoSign />} onClick={assistant.undo}>
              {t('assistant.undo')}
            </Button>
          )}
          {writer && !isBatch && (
            <Button icon={<RobotOutlined />} aria-pressed={isAssisted} onClick={() => setAssisted(!isAssisted)}>
              {t('assistant.open')}
            </Button>
          )}
          <Button onClick={close}>{t('common:quxiao')}</Button>
          <Button type="primary" loading={isSaving} onClick={() => void save()}>
            {t('common:queding')}
          </Button>
        </>
      }
    >
      <HeldFields isHeld={isSending}>
        <div className="yqt-sheet-editor-head">
          {!isEditMode && (
            <Segmented
              aria-label={t('kind')}
              value={kind.type}
              options={sourceKinds.map(({ type, label }) => ({ value: type, label: t(label) }))}
              onChange={(type) => editor.chooseKind(sourceKinds.find((one) => one.type === type) ?? kind)}
            />
          )}
          {!isBatch && (
            <>
              <Input
                aria-label={t('name')}
                placeholder={t('name')}
                maxLength={100}
                value={name}
                onChange={({ target }) => setName(target.value)}
              />
              <Input
                aria-label={t('sheetNote')}
                placeholder={t('sheetNote')}
                value={note}
                onChange={({ target }) => setNote(target.value)}
              />
            </>
          )}
        </div>
        <div className="yqt-sheet-editor-main">
          {isBatch ? (
            panel
          ) : (
            <Splitter orientation="vertical">
              <Splitter.Panel defaultSize="55%" min={160}>
                {panel}
              </Splitter.Panel>
              <Splitter.Panel min={120}>
                <PreviewPane preview={preview} />
              </Splitter.Panel>
            </Splitter>
          )}
          {writer && !isBatch && (
            <Suspense>
              <BaseAiPanel
                key={writer.scope}
                visible={isAssisted}
                scope={writer.scope}
                chatScopeKey={`sheet:${editData?.id ?? newScope}:${writer.scope}`}
                codeLanguage={writer.language}
                showUploadDict={writer.showUploadDict}
                title={t(writer.title)}
                placeholder={t(writer.placeholder)}
                editData={editData}
                getResources={() => writer.resources(editor.current().draft, sheet)}
                getCurrentCode={assistant.codeOf}
                onEditorUpdate={assistant.takeUpdate}
                onStreamingChange={assistant.setStreaming}
                onConversationIdChange={keepConversation}
                onClose={() => setAssisted(false)}
              />
            </Suspense>
          )}
        </div>
      </HeldFields>
    </EditorShell>
  );
}
