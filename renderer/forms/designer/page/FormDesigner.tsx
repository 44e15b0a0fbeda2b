/*
 * Lays out the designer's window: title, view switch, undo and redo, preview, saving, the
 * assistant and the dialogs. The schema lives in the builder store from the context, while the
 * title, the chosen view and the open dialogs are local state. `view` and the store's `isPreview`
 * together decide whether the extensions, the preview or the canvas with its side panels fill the
 * middle. Saving runs through `useSaving`, which calls back to bring up the view where something
 * has to be put right. A name is stored separately from the schema, by `rename`.
 */
import { CodeOutlined, QuestionCircleOutlined, RobotOutlined } from '@ant-design/icons';
import { Button, Segmented, Tooltip } from 'antd';
import { lazy, type ReactNode, Suspense, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { getForm, type SavedForm, updateForm } from '../../../services/form';
import { feedback } from '../../../shell/core/feedback';
import { useBasicModal } from '../../../shell/ui/dialog/useBasicModal';
import { FormModal } from '../../../shell/ui/form/FormModal';
import { useWindowTitle } from '../../../shell/ui/hooks/useWindowTitle';
import { EditorShell } from '../../../shell/ui/layout/EditorShell';
import { SplitterLayout } from '../../../shell/ui/layout/SplitterLayout';
import { saveName } from '../../../shell/ui/saving/saveName';
import { tellFormDesigned } from '../../designed';
import { isUnnamed } from '../../formName';
import { mergeFormExtensionsFallbackToSchema } from '../../settings/records';
import { Canvas } from '../canvas/Canvas';
import { DragArea } from '../canvas/DragArea';
import { DesignerLeftPanel } from '../palette/DesignerLeftPanel';
import { SettingsPanel } from '../settings/SettingsPanel';
import { useDesignerShortcuts } from '../shortcuts';
import { useBuilderContext, useBuilderStore } from '../store';
import { DesignerTitle } from './DesignerTitle';
import { Extensions } from './Extensions';
import { Preview } from './Preview';
import { SchemaJsonDialog } from './SchemaJsonDialog';
import { ShortcutHelpDialog } from './ShortcutHelpDialog';
import { useSaving } from './useSaving';
import './page.css';

/**
 * `lazy` needs a module with a default export, so the named one is wrapped. The code is loaded
 * when the panel is first rendered, which is when the assistant is first opened.
 */
const FormAiPanel = lazy(() => import('../../settings/FormAiPanel').then((part) => ({ default: part.FormAiPanel })));

type View = 'fields' | 'extensions';

/** The whole designer, around the store that it stands in. */
export function FormDesigner({ form }: { form: SavedForm }) {
  const { t } = useTranslation('pages/formDesigner');
  const store = useBuilderContext();
  // These are taken without subscribing; the values that have to redraw the window are selected
  // one by one below.
  const { setSelectedPath, togglePreview, undo, redo, replaceSchema } = store.getState();
  const isPreview = useBuilderStore((state) => state.isPreview);
  // Selecting a boolean instead of the history itself redraws only when it flips, for example from
  // no past step to the first one, not on the second or third.
  const canUndo = useBuilderStore((state) => state.history.past.length > 0);
  const canRedo = useBuilderStore((state) => state.history.future.length > 0);
  const canvas = useRef<HTMLDivElement>(null);
  // The form's name is only the starting value. Later renames change this state, and a new `form`
  // prop would not reset it.
  const [title, setTitle] = useState(form.name);
  const [view, setView] = useState<View>('fields');
  /** How often the validation settings had to be opened because something is missing there. */
  const [askedFor, setAskedFor] = useState(0);
  const [dialog, setDialog] = useState<'json' | 'shortcuts'>();
  /** Nothing until it is first opened; hidden it goes on with its answer. */
  const [isAssistantOpen, setAssistantOpen] = useState<boolean>();
  // Both callbacks choose a view for `useSaving`. Fields can't be edited while the preview is on,
  // so `showFields` ends it as well. `showValidation` also raises `askedFor`, which is the key of
  // `Extensions`: going from 0 to 1 mounts it anew with the validation settings at the start, even
  // if the extensions were already open.
  const { saved, isSaving, save, keep } = useSaving(form, {
    showFields() {
      togglePreview(false);
      setView('fields');
    },
    showValidation() {
      setView('extensions');
      setAskedFor((times) => times + 1);
    },
  });
  /** Nobody would find it again under the name that it was given by itself. */
  const naming = useBasicModal({
    // The name is dealt with first, then the form is saved. `rename` catches a failure to store
    // the name and still resolves, so the save is started in that case, too.
    async onOk({ name }: { name: string }) {
      await rename(name.trim());
      void save();
    },
  });
  // This looks at the title as it is now, so a form that was renamed in the header is saved
  // without the question.
  const saveNamed = () => (isUnnamed(title) ? naming.show() : void save());
  useDesignerShortcuts();
  /** A field that is dragged has its place in the form as it is now. */
  const whenAtRest = (step: () => void) => () => {
    // The store is asked when the step is run, not when the button is drawn, so a drag that has
    // begun since then counts.
    if (!store.getState().isDragging) step();
  };
  // It follows the local title, so a new name is there before the server has answered.
  useWindowTitle(title);

  // Shows the new name at once and stores it afterwards. `title` in here stays the name from
  // before the call, which is what a failure goes back to. Failures end as `false`, so callers
  // need no catch of their own.
  async function rename(name: string) {
    setTitle(name);
    const isSaved = await saveName({
      ...{ before: title, name },
      read: async () => (await getForm(form.id)).name,
      write: () => updateForm({ id: form.id, params: { name } }),
    }).catch(() => false); // the shared client has told why
    // After a failure the old title returns only if this name is still the one shown. With A
    // renamed to B and then to C, a late failure of B finds C and leaves it alone.
    if (isSaved) tellFormDesigned();
    else setTitle((now) => (now === name ? title : now));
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
              // Preview ends with the switch, so coming back to the fields leads to the canvas.
              togglePreview(false);
              setView(next);
            }}
          />
          <ToolButton label={t('header.json')} icon={<CodeOutlined />} onClick={() => setDialog('json')} />
          <ToolButton
            label={t('shortcut.title')}
            icon={<QuestionCircleOutlined />}
            onClick={() => setDialog('shortcuts')}
          />
          <Button
            type="text"
            icon={<RobotOutlined />}
            aria-pressed={isAssistantOpen ?? false}
            onClick={() => setAssistantOpen(!isAssistantOpen)}
          >
            {t('assistant.short')}
          </Button>
        </>
      }
      steps={{
        canUndo: canUndo && !isPreview,
        canRedo: canRedo && !isPreview,
        undo: whenAtRest(undo),
        redo: whenAtRest(redo),
      }}
      preview={{
        isOn: isPreview,
        label: isPreview ? t('header.endPreview') : undefined,
        run() {
          // The preview is drawn only in the fields view, so toggling it from the extensions has
          // to change the view as well.
          setView('fields');
          togglePreview(!isPreview);
        },
      }}
      save={{ isBusy: isSaving, run: saveNamed }}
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
              // The schema is read from the store at this moment, since the author may have gone
              // on while the assistant was answering. It is passed as the second argument, to fall
              // back on for the extensions.
              replaceSchema(mergeFormExtensionsFallbackToSchema(proposed, store.getState().schema));
              // The selected path belonged to the schema that was just replaced and may lead to no
              // field in the new one.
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
      <FormModal<{ name: string }>
        title={t('naming.title')}
        width={420}
        fields={[
          {
            name: 'name',
            label: t('naming.name'),
            rules: [{ required: true, whitespace: true, message: t('naming.required') }],
            extraProps: { maxLength: 100 },
          },
        ]}
        {...naming.modalProps}
      />
      <SchemaJsonDialog open={dialog === 'json'} title={title} onClose={() => setDialog(undefined)} />
      <ShortcutHelpDialog open={dialog === 'shortcuts'} onClose={() => setDialog(undefined)} />
    </EditorShell>
  );
}

/**
 * What an icon button in the header needs; all but the label is passed on to the antd button as it
 * is.
 */
interface ToolButtonProps {
  label: string;
  icon: ReactNode;
  disabled?: boolean;
  onClick(): void;
}

/**
 * The button shows nothing but an icon, so the label serves twice: as the tooltip and as the name
 * that a screen reader announces.
 */
const ToolButton = ({ label, ...button }: ToolButtonProps) => (
  <Tooltip title={label}>
    <Button type="text" aria-label={label} {...button} />
  </Tooltip>
);
