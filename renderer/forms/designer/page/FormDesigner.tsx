import {
  CodeOutlined,
  EyeOutlined,
  QuestionCircleOutlined,
  RedoOutlined,
  RobotOutlined,
  UndoOutlined,
} from '@ant-design/icons';
import { Button, Segmented, Tooltip } from 'antd';
import { isEqual } from 'lodash';
import { lazy, type ReactNode, Suspense, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { FormSchema } from '../../../contracts/form';
import type { Id } from '../../../contracts/widget';
import { getForm, getFormDataAPI, type SavedForm, updateForm } from '../../../services/form';
import { feedback } from '../../../shell/core/feedback';
import { showConfirm } from '../../../shell/ui/dialog/showConfirm';
import { useSingleRun } from '../../../shell/ui/hooks/useSingleRun';
import { useUnsavedChanges } from '../../../shell/ui/hooks/useUnsavedChanges';
import { useWindowTitle } from '../../../shell/ui/hooks/useWindowTitle';
import { EditorShell } from '../../../shell/ui/layout/EditorShell';
import { SplitterLayout } from '../../../shell/ui/layout/SplitterLayout';
import { readSchema } from '../../data/linkedForm';
import { ExtensionFeaturePanel, type Feature } from '../../settings/ExtensionFeaturePanel';
import {
  mergeAiSettingsToSchema,
  mergeFormExtensionsFallbackToSchema,
  mergeFormExtensionsToSchema,
} from '../../settings/records';
import { unfinishedValidation } from '../../settings/rules';
import { Canvas } from '../canvas/Canvas';
import { DragArea } from '../canvas/DragArea';
import { brokenRules, movedFields, validateSchemaFields } from '../check';
import { DesignerLeftPanel } from '../palette/DesignerLeftPanel';
import { SettingsPanel } from '../settings/SettingsPanel';
import { useShortcuts } from '../shortcuts';
import { useBuilderActions, useBuilderContext, useBuilderStore } from '../store';
import { useDesignerText } from '../texts';
import { DesignerTitle } from './DesignerTitle';
import { Preview } from './Preview';
import { SchemaJsonDialog } from './SchemaJsonDialog';
import { ShortcutHelpDialog } from './ShortcutHelpDialog';
import './page.css';

const FormAiPanel = lazy(() => import('../../settings/FormAiPanel').then((part) => ({ default: part.FormAiPanel })));

type View = 'fields' | 'extensions';

/** The whole designer, around the store that it stands in. */
export function FormDesigner({ form }: { form: SavedForm }) {
  const { t } = useTranslation('pages/formDesigner');
  const text = useDesignerText();
  const store = useBuilderContext();
  const { setSelectedPath, askFor, togglePreview, undo, redo, replaceSchema } = store.getState();
  const isPreview = useBuilderStore((state) => state.isPreview);
  const canUndo = useBuilderStore((state) => state.history.past.length > 0);
  const canRedo = useBuilderStore((state) => state.history.future.length > 0);
  const canvas = useRef<HTMLDivElement>(null);
  const [title, setTitle] = useState(form.name);
  const [saved, setSaved] = useState(() => store.getState().schema);
  const [view, setView] = useState<View>('fields');
  /** How often the validation settings had to be opened because something is missing there. */
  const [askedFor, setAskedFor] = useState(0);
  const [dialog, setDialog] = useState<'json' | 'shortcuts'>();
  /** Nothing until it is first opened; hidden it goes on with its answer. */
  const [isAssistantOpen, setAssistantOpen] = useState<boolean>();
  useUnsavedChanges(useBuilderStore(({ schema }) => schema !== saved && !isEqual(schema, saved)));

  useWindowTitle(title);

  /** What the server had when this window last read or wrote the form; it may be open in another one, too. */
  const known = useRef<unknown>(form.config);
  const keep = async (config: FormSchema) => {
    const latest = await getForm(form.id);
    if (!isSameDesign(latest.config, known.current) && !(await isMeant('changed'))) return;
    await updateForm({ id: form.id, params: { config } });
    setSaved(config);
    feedback?.message.success(t('common:baocunchenggong'));
    // As the server keeps it: that may be written in another way.
    const kept = await getForm(form.id, { skipErrorMessage: true }).catch(() => undefined);
    known.current = kept?.config ?? config;
  };
  const [isSaving, save] = useSingleRun(async () => {
    const { schema: config, history } = store.getState();
    const [failure] = validateSchemaFields(config);
    const unfinished = failure ? undefined : unfinishedValidation(config, saved);
    if (unfinished) {
      setView('extensions');
      setAskedFor((times) => times + 1);
      return void feedback?.message.warning(t(unfinished));
    }
    if (!failure) {
      const broken = brokenRules(saved, history.past, config);
      if (broken.length && !(await isMeant('broken', broken))) return undefined;
      const moved = movedFields(saved, config);
      if (moved.length && (await hasRecords(form.id)) && !(await isMeant('moved', moved))) return undefined;
      return keep(config).catch(() => {}); // the shared client has told why
    }
    const [error] = failure.errors;
    togglePreview(false);
    setView('fields');
    askFor(failure.path, error?.settingName ?? '');
    feedback?.message.error(text(`check.${error?.key}`, error?.message));
    return undefined;
  });
  useShortcuts(() => void save());

  /** Asks before a save that takes something away. */
  const isMeant = (loss: 'changed' | 'moved' | 'broken', fields: string[] = []) =>
    new Promise<boolean>((decide) => {
      showConfirm({
        title: t(`${loss}.title`),
        content: t(`${loss}.content`, { fields: fields.join(t('separator')) }),
        okText: t(`${loss}.save`),
        onOk: () => decide(true),
        onCancel: () => decide(false),
      });
    });

  async function rename(name: string) {
    setTitle(name);
    try {
      await updateForm({ id: form.id, params: { name } });
    } catch {
      setTitle(title); // the shared client has told why
    }
  }

  return (
    <EditorShell
      className="sb-designer"
      title={<DesignerTitle title={title} onTitleChange={(name) => void rename(name)} />}
      actions={
        <>
          <Segmented<View>
            value={view}
            options={[
              { value: 'fields', label: t('header.fields') },
              { value: 'extensions', label: t('header.extensions') },
            ]}
            onChange={(next) => {
              togglePreview(false);
              setView(next);
            }}
          />
          <ToolButton label={t('shortcut.undo')} icon={<UndoOutlined />} disabled={!canUndo} onClick={undo} />
          <ToolButton label={t('shortcut.redo')} icon={<RedoOutlined />} disabled={!canRedo} onClick={redo} />
          <ToolButton label={t('header.json')} icon={<CodeOutlined />} onClick={() => setDialog('json')} />
          <ToolButton
            label={t('shortcut.title')}
            icon={<QuestionCircleOutlined />}
            onClick={() => setDialog('shortcuts')}
          />
          <Button
            icon={<RobotOutlined />}
            aria-pressed={isAssistantOpen ?? false}
            onClick={() => setAssistantOpen(!isAssistantOpen)}
          >
            {t('assistant.short')}
          </Button>
          <Button
            icon={<EyeOutlined />}
            aria-pressed={isPreview}
            onClick={() => {
              setView('fields');
              togglePreview(!isPreview);
            }}
          >
            {t(isPreview ? 'header.endPreview' : 'header.preview')}
          </Button>
          <Button type="primary" loading={isSaving} onClick={() => void save()}>
            {t('header.save')}
          </Button>
        </>
      }
      contentClassName="sb-designer-content"
    >
      <div className="sb-designer-main">
        {view === 'extensions' && (
          <Extensions key={askedFor} start={askedFor ? 'validation' : 'ai'} saved={saved} onKeep={keep} />
        )}
        {view === 'fields' && isPreview && <Preview />}
        {view === 'fields' && !isPreview && (
          <DragArea canvas={canvas}>
            <SplitterLayout
              leftDefaultSize={320}
              leftMinSize={200}
              leftMaxSize={600}
              leftPanel={<DesignerLeftPanel />}
              rightPanel={
                <SplitterLayout
                  rightDefaultSize={window.innerWidth < 1200 ? 260 : 340}
                  rightMinSize={260}
                  rightMaxSize="60%"
                  leftPanel={<Canvas ref={canvas} />}
                  rightPanel={<SettingsPanel />}
                  draggerIcon={<span className="yqt-splitter-handle" title={t('element.resize')} />}
                />
              }
              draggerIcon={<span className="yqt-splitter-handle" title={t('element.resize')} />}
            />
          </DragArea>
        )}
      </div>
      <Suspense fallback={null}>
        {isAssistantOpen !== undefined && (
          <FormAiPanel
            visible={isAssistantOpen}
            formId={form.id}
            formName={title}
            editData={form}
            getContextSummary={() => JSON.stringify(store.getState().schema)}
            onSchemaGenerated={(proposed) => {
              replaceSchema(mergeFormExtensionsFallbackToSchema(proposed, store.getState().schema));
              setSelectedPath(null);
              feedback?.message.success(t('assistant.applied'));
            }}
            onConversationIdChange={(ai_conversation_id) =>
              void updateForm({ id: form.id, params: { ai_conversation_id } }).catch(() => {})
            }
            onClose={() => setAssistantOpen(false)}
          />
        )}
      </Suspense>
      <SchemaJsonDialog open={dialog === 'json'} title={title} onClose={() => setDialog(undefined)} />
      <ShortcutHelpDialog open={dialog === 'shortcuts'} onClose={() => setDialog(undefined)} />
    </EditorShell>
  );
}

/** Whether two saved schemas have the same fields and settings; the server keeps more in them, such as conversations. */
function isSameDesign(one: unknown, other: unknown): boolean {
  const partsOf = (config: unknown) => {
    const schema = readSchema(config);
    return [schema?.properties ?? {}, schema?.[EXTENSIONS] ?? {}];
  };
  return isEqual(partsOf(one), partsOf(other));
}

/** Who can't read the records is asked as well. */
const hasRecords = (form: Id): Promise<boolean> =>
  getFormDataAPI(form, { p: 1, count: 1 }, { skipErrorMessage: true }).then(
    ({ count }) => count > 0,
    () => true,
  );

interface ToolButtonProps {
  label: string;
  icon: ReactNode;
  disabled?: boolean;
  onClick(): void;
}

const ToolButton = ({ label, ...button }: ToolButtonProps) => (
  <Tooltip title={label}>
    <Button type="text" aria-label={label} {...button} />
  </Tooltip>
);

interface ExtensionsProps {
  /** The form as the server has it. */
  saved: FormSchema;
  start: Feature;
  onKeep(schema: FormSchema): Promise<void>;
}

/** Saving one of the records stores that record alone: fields that are still being changed wait for their own button. */
function Extensions({ saved, start, onKeep }: ExtensionsProps) {
  const schema = useBuilderStore((state) => state.schema);
  const { updateGlobalSettings, endTyping } = useBuilderActions();
  const [saving, setSaving] = useState(false);
  const changed = (form: FormSchema, key: string, record: object): FormSchema =>
    key === 'ai'
      ? mergeAiSettingsToSchema(form, record)
      : mergeFormExtensionsToSchema(form, { [EXTENSIONS]: { [key]: record } });
  const change = (key: string) => (record: object) =>
    updateGlobalSettings({ [EXTENSIONS]: changed(schema, key, record)[EXTENSIONS] }, { isTyping: true });
  const save = (key: string) => async (record: object) => {
    if (saving) return;
    change(key)(record);
    setSaving(true);
    // When it fails, the shared client has told the user why.
    await onKeep(changed(saved, key, record)).catch(() => {});
    setSaving(false);
  };
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: typing into the next setting is another step
    <div className="sb-designer-extensions" onFocus={endTyping}>
      <ExtensionFeaturePanel
        schema={schema}
        saving={saving}
        start={start}
        onAiChange={change('ai')}
        onSaveAi={save('ai')}
        onApprovalChange={change('approval')}
        onSaveApproval={save('approval')}
        onValidationChange={change('validation')}
        onSaveValidation={save('validation')}
      />
    </div>
  );
}

const EXTENSIONS = 'x-form-extensions';
