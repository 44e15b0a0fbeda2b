/*
 * Loads one report, turns its setting into a config and hands both to an editor built around the
 * Designer engine. The engine lives outside React: it is created in an effect once its code and
 * the user profile are there, and its change event copies what the buttons need into state. Saving
 * and preview go through useSaving, which reaches the engine by a getter. Where the engine needs
 * an answer from the author, a dialog rendered here gives it.
 */
import { RobotOutlined } from '@ant-design/icons';
import { Button, Input } from 'antd';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useSearchParams } from 'react-router';
import type { DashboardConfig, PenetrationConfig } from '../../../contracts/dashboard';
import { openAddress } from '../../../platform/openAddress';
import { PenetrationDialog, type PenetrationDialogHandle } from '../../../portal';
import { getReport, type ReportRecord } from '../../../services/bi';
import { fetchUserProfile } from '../../../shell/core/auth';
import { onBackOnline } from '../../../shell/core/networkStatus';
import { LoadingPage } from '../../../shell/core/pages/LoadingPage';
import { ResultPage } from '../../../shell/core/pages/ResultPage';
import { loadDashboardEngine } from '../../../shell/ui/charts/loadChartEngine';
import { CreatedData, type CreatedDataHandle } from '../../../shell/ui/data/CreatedData';
import { buildDatasetEditorUrl } from '../../../shell/ui/data/picked';
import { useLoaded } from '../../../shell/ui/hooks/useLoaded';
import { useUnsavedChanges } from '../../../shell/ui/hooks/useUnsavedChanges';
import { useWindowTitle } from '../../../shell/ui/hooks/useWindowTitle';
import { EditorShell } from '../../../shell/ui/layout/EditorShell';
import { Loading } from '../../../shell/ui/page/Loading';
import { readSetting } from '../../records/read';
import { Assistant } from '../assistant/Assistant';
import { Designer } from '../engine/Designer';
import { type Conversations, conversationsOf, openReport } from './load';
import { createOptions, Question } from './options';
import { useSaving } from './save';
import './page.css';

/** The designer of one dashboard, in a window of its own. Nothing can be saved before all has been read. */
export default function ChartDesignerPage() {
  const [query] = useSearchParams();
  const id = query.get('id') ?? '';
  const { t } = useTranslation(['pages/dashboardDesigner', 'common']);
  const { value: report, hasFailed, reload } = useLoaded(id || undefined, (one) => getReport(one));
  // Reading it again, after the connection was lost, replaces nothing that somebody works on.
  const opened = useRef<{ report: ReportRecord; config?: DashboardConfig }>(undefined);
  // Compared by id, so a second read of the same report keeps the first config. A failed reading
  // is remembered too, as undefined, and is not tried again on each render.
  if (report && opened.current?.report.id !== report.id) opened.current = { report, config: configOf(report) };
  const shown = report && opened.current;
  // Stands below the hooks because React needs them in the same order on each render.
  if (!id) return <ResultPage status={404} />;
  if (hasFailed || (shown && !shown.config)) {
    const retry = (
      <Button
        type="primary"
        onClick={() => {
          // Without this a report with the same id would keep its unreadable config, and the error
          // page would stay.
          opened.current = undefined;
          void reload();
        }}
      >
        {t('common:chongshi')}
      </Button>
    );
    return <ResultPage status="error" title={t(hasFailed ? 'notLoaded' : 'notRead')} subTitle="" extra={retry} />;
  }
  // The editor takes its start from the first props it gets, so another id needs a new editor; the
  // key sees to that.
  return shown?.config ? <Editor key={id} report={shown.report} config={shown.config} /> : <LoadingPage />;
}

/**
 * Turns the throw of openReport into undefined, which the page shows as an error and never as an
 * empty canvas.
 */
function configOf(report: ReportRecord): DashboardConfig | undefined {
  try {
    return openReport(report);
  } catch (error) {
    console.error(error);
    return undefined;
  }
}

function Editor({ report, config }: { report: ReportRecord; config: DashboardConfig }) {
  const { t, i18n } = useTranslation(['pages/dashboardDesigner', 'common']);
  const place = useRef<HTMLDivElement>(null);
  const designer = useRef<Designer>(undefined);
  const targetDialog = useRef<PenetrationDialogHandle>(null);
  const dataDialog = useRef<CreatedDataHandle>(null);
  // Made once and kept for the life of the editor. It is handed to the options of the engine, and
  // the dialog at the end answers it with a link, or with null on cancel.
  const [target] = useState(() => new Question<PenetrationConfig>());
  const [isReady, setReady] = useState(false);
  const [isEdited, setEdited] = useState(false);
  const [canUndo, setUndoable] = useState(false);
  const [canRedo, setRedoable] = useState(false);
  // The open editors with changes of their own, held by identity.
  const [unsavedEditors, setUnsavedEditors] = useState<readonly object[]>([]);
  const [isBusy, setBusy] = useState(false);
  const conversations = useRef<Conversations>(null);
  // Filled on the first render. Where the report has no conversation, this stays null until the
  // assistant reports one.
  conversations.current ??= conversationsOf(report);
  const [hasAssistant, setAssistant] = useState(false);
  // Gets functions instead of values, because the engine doesn't exist yet on the first render and
  // the conversation may change later.
  const saving = useSaving({
    report,
    designer: () => designer.current,
    conversations: () => conversations.current,
    onSaved: () => designer.current?.proposals.keep(),
  });
  const { left, name, setName, isSaving, save, preview } = saving;
  // A new name is no change of the engine, so it is counted separately.
  const isUnsaved = isEdited || saving.isRenamed || saving.isUnsure;
  useWindowTitle(name.trim() || t('untitled'));
  // Open editors count for the warning on leaving, but not for the label in the title bar.
  useUnsavedChanges(isUnsaved || unsavedEditors.length > 0);

  // An effect event sees the latest values without being a dependency, so a new name or language
  // doesn't build the engine again and lose its steps.
  const create = useEffectEvent((host: HTMLElement): Designer => {
    const options = createOptions(report, {
      target,
      targetDialog: () => targetDialog.current,
      dataDialog: () => dataDialog.current,
      designer: () => designer.current,
      onUnsaved: (editor, isUnsaved) =>
        setUnsavedEditors((known) => {
          // Returns the same array when nothing changes, which spares a render. With A known,
          // reporting A as unsaved ends here, while reporting it as saved filters it out.
          if (known.includes(editor) === isUnsaved) return known;
          return isUnsaved ? [...known, editor] : known.filter((one) => one !== editor);
        }),
      words: { newData: t('newData') },
    });
    const engine = new Designer(host, options, config);
    engine.on('dataset-edited', (source) => openAddress(buildDatasetEditorUrl(source as never)));
    engine.on('change', () => {
      setEdited(engine.isChanged);
      // While the engine is busy no step can be taken, even if there is one.
      setUndoable(engine.canUndo && !engine.isBusy);
      setRedoable(engine.canRedo && !engine.isBusy);
      setBusy(engine.isBusy);
    });
    engine.on('pcAppPreview', (mode) => void preview(mode));
    // Work left from an earlier session goes in as an edit on top of the stored config, so it
    // counts as unsaved. The listeners are attached before, to hear of it.
    if (left) engine.edit({ kind: 'layerUpdate' }, readSetting(left));
    return engine;
  });
  const [failure, setFailure] = useState<{ error: unknown }>();
  useEffect(() => {
    const host = place.current!;
    // Loading may end after the editor is gone; an engine created then would never be destroyed.
    let isGone = false;
    Promise.all([loadDashboardEngine(), fetchUserProfile()])
      .then(() => {
        if (isGone) return;
        // The ref is set before the state, since the assistant, which is rendered once ready, gets
        // this ref.
        designer.current = create(host);
        setReady(true);
      })
      .catch((error) => !isGone && setFailure({ error }));
    const stopWaiting = onBackOnline(() => designer.current?.canvas.reportInstance?.readLost());
    return () => {
      isGone = true;
      stopWaiting();
      designer.current?.destroy();
      // Cleared so that the getters handed out above don't return a destroyed engine.
      designer.current = undefined;
    };
  }, []);
  const { language } = i18n;
  useEffect(() => {
    // Does nothing on the first run, as the engine is still loading then. Later it renews the
    // texts in place and keeps the work.
    if (language) designer.current?.speakAnew();
  }, [language]);
  // Thrown while rendering, because an error boundary doesn't catch a rejected promise.
  if (failure) throw failure.error;

  return (
    <EditorShell
      title={
        <Input
          variant="filled"
          maxLength={100}
          aria-label={t('name')}
          placeholder={t('untitled')}
          value={name}
          onChange={({ target }) => setName(target.value)}
        />
      }
      state={isUnsaved ? t('unsaved') : ''}
      actions={
        <Button
          type="text"
          icon={<RobotOutlined />}
          aria-pressed={hasAssistant}
          disabled={!isReady}
          onClick={() => setAssistant(!hasAssistant)}
        >
          {t('assistant')}
        </Button>
      }
      steps={{ canUndo, canRedo, undo: () => designer.current?.undo(), redo: () => designer.current?.redo() }}
      preview={{ savesFirst: true, disabled: !isReady || isBusy || isSaving, run: () => preview() }}
      save={{ isBusy: isSaving, disabled: !isReady || isBusy, run: save }}
      contentClassName="yqt-dashboard-designer"
    >
      <div ref={place} />
      {!isReady && <Loading loading minHeight={0} />}
      {isReady && (
        <Assistant
          visible={hasAssistant}
          report={{ id: report.id, type: report.type, name }}
          designer={designer}
          conversation={conversations.current?.professional}
          onConversation={(professional) => {
            conversations.current = { professional };
          }}
          onClose={() => setAssistant(false)}
        />
      )}
      <CreatedData ref={dataDialog} />
      <PenetrationDialog
        ref={targetDialog}
        onSubmit={(link) => target.answer(link)}
        onCancel={() => target.answer(null)}
      />
    </EditorShell>
  );
}
