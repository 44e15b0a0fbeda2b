/*
 * Loads a report by the id in the address, or starts an empty one, and hands it to a designer that
 * puts one Design engine into an editor shell. The engine is made in an effect once its element is
 * there, loaded with what the server has, and then given the unsaved work that was left, if there
 * is some. Its 'sheet' events feed the unsaved mark and the undo and redo buttons. Saving, the
 * assistant and the export reach the engine through the design ref, which stays undefined if the
 * setting can't be read.
 */
import { ExportOutlined, RobotOutlined } from '@ant-design/icons';
import { Button, Input } from 'antd';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useSearchParams } from 'react-router';
import type { PenetrationConfig } from '../../../contracts/dashboard';
import type { Id } from '../../../contracts/widget';
import { openAddress } from '../../../platform/openAddress';
import { onUpdateData, PenetrationDialog, type PenetrationDialogHandle } from '../../../portal';
import { getReportToDesign, type ReportRecord } from '../../../services/bi';
import { getColmunById } from '../../../services/datasheet';
import { LoadingPage } from '../../../shell/core/pages/LoadingPage';
import { ResultPage } from '../../../shell/core/pages/ResultPage';
import { serverAddress } from '../../../shell/core/serverAddress';
import { CreatedData, type CreatedDataHandle } from '../../../shell/ui/data/CreatedData';
import { buildDatasetEditorUrl } from '../../../shell/ui/data/picked';
import { useLoaded } from '../../../shell/ui/hooks/useLoaded';
import { useUnsavedChanges } from '../../../shell/ui/hooks/useUnsavedChanges';
import { useWindowTitle } from '../../../shell/ui/hooks/useWindowTitle';
import { EditorShell } from '../../../shell/ui/layout/EditorShell';
import { Design } from '../engine/Design';
import { ExportDialog, type ExportDialogHandle } from '../templates/ExportDialog';
import { Assistant } from './Assistant';
import { joinReports, type ReportParts } from './join';
import { readSetting } from './records';
import { dataOf, useKnownReport, useSaving } from './saving';
import './page.css';

/** The designer of one spreadsheet report, in a window of its own. Nothing can be saved before all has been read. */
export default function TableDesignerPage() {
  const [query, setQuery] = useSearchParams();
  const id = query.get('id') ?? '';
  const { t } = useTranslation(['pages/reportDesigner', 'common']);
  /** A new report goes on in the same designer once it has an id. */
  const [made, setMade] = useState<Id>();
  // After the first save the address holds the id just made, which still counts as new: the key
  // stays 'new', so the designer is not mounted afresh and keeps its cells and history. With 31
  // just made, ?id=31 loads nothing, while ?id=9 does.
  const isNew = !id || id === String(made);
  const { value: report, hasFailed, reload } = useLoaded(isNew ? undefined : id, getReportToDesign('spreadsheet'));
  /** What the server has now may be another one. */
  const [unreadable, setUnreadable] = useState<ReportRecord>();
  // The record is compared as an object, so a reload that brings a new one gets another try in the
  // designer, even under the same id.
  if (hasFailed || (report && report === unreadable)) {
    const retry = (
      <Button type="primary" onClick={() => void reload()}>
        {t('common:chongshi')}
      </Button>
    );
    return <ResultPage status="error" title={t(hasFailed ? 'notLoaded' : 'notRead')} subTitle="" extra={retry} />;
  }
  if (!isNew && !report) return <LoadingPage />;
  return (
    <Designer
      key={isNew ? 'new' : id}
      report={isNew ? undefined : report}
      onUnreadable={() => setUnreadable(report)}
      onCreated={(own) => {
        // The page has to know this id by the time the address changes, or it would load the
        // report and mount a new designer. Replacing the entry keeps the address without an id out
        // of the browser's history.
        setMade(own);
        setQuery({ id: String(own) }, { replace: true });
      }}
    />
  );
}

interface DesignerProps {
  report: ReportRecord | undefined;
  onUnreadable(): void;
  onCreated(id: Id): void;
}

function Designer({ report, onUnreadable, onCreated }: DesignerProps) {
  const { t, i18n } = useTranslation(['pages/reportDesigner', 'common']);
  const firstName = report ? report.name || t('untitled') : t('newReport');
  const design = useRef<Design>(undefined);
  const [id, setId] = useState(report?.id as Id | undefined);
  // The callback reads name and isTyped, which are declared further down, so it may be called
  // after this render but not during it.
  const { known, left, before } = useKnownReport(report, id, () => ({
    engine: design.current,
    name,
    isChanged: isTyped,
  }));
  const [typed, setName] = useState(left?.name ?? firstName);
  // Blanks alone are not used as a name; the first one stands in.
  const name = typed.trim() || firstName;
  useWindowTitle(name);

  const place = useRef<HTMLDivElement>(null);
  const picker = useRef<CreatedDataHandle>(null);
  // What the engine gave back right after loading the server's setting: the starting point for
  // joining the work left over and, through useSaving, for saving.
  const begun = useRef<ReturnType<typeof dataOf>>(undefined);
  const exporting = useRef<ExportDialogHandle>(null);
  const targetDialog = useRef<PenetrationDialogHandle>(null);
  // Settles the promise of the askTarget call in progress: a link on submit, null on cancel.
  const answerTarget = useRef<(link: PenetrationConfig | null) => void>(undefined);
  const [isEdited, setEdited] = useState(false);
  const [canUndo, setUndoable] = useState(false);
  const [canRedo, setRedoable] = useState(false);
  /** Gives whether the report could be read: an empty sheet in its place must never be saved. */
  const open = useEffectEvent((engine: Design): boolean => {
    try {
      const load = (setting: unknown) => {
        const { config, datasets } = readSetting(setting);
        engine.load(config, datasets);
        return dataOf(engine);
      };
      // The order matters. The older setting is loaded first, just to have it in the engine's own
      // form. The server's is loaded after it, so that begun and the state beneath the work left
      // over are the server's.
      const first = before ? load(before) : undefined;
      begun.current = load(report?.setting);
      if (!left) return true;
      // With what a colleague has saved since. Where he has changed the same, the first save asks.
      const both = first && begun.current && joinReports(first, left as ReportParts, begun.current);
      // Without a clash the joined work already holds the colleague's changes, so his setting
      // becomes the known one. With a clash the known one stays, and the difference can still be
      // seen when saving.
      if (both?.clashes.length === 0 && known.current) known.current = { ...known.current, setting: report?.setting };
      const { config, datasets } = both?.value ?? left;
      // Replaced, not loaded, so that a step back leads to the server's state.
      engine.replace(config, [...datasets]);
      return true;
    } catch (error) {
      console.error(error);
      onUnreadable();
      return false;
    }
  });
  const { language } = i18n;
  useEffect(() => {
    // At the first run the engine is not there yet, as effects run in their order; this acts on
    // later changes of language.
    if (language) design.current?.speakAnew();
  }, [language]);
  useEffect(() => {
    const engine = new Design(place.current!, {
      readSheet: (id) => getColmunById(id, { skipErrorMessage: true }),
      readRows: onUpdateData,
      pickData: (select, submit) =>
        picker.current?.open({ select, lmBIDataSetSubmit: (data) => submit(data as never) }),
      askTarget: (link, columnsList) =>
        new Promise((resolve) => {
          answerTarget.current = resolve;
          targetDialog.current?.show({ ...link, columnsList });
        }),
      editData: (entry) => openAddress(buildDatasetEditorUrl({ ...entry, id: entry.id ?? entry.path })),
      serverAddress,
    });
    const release = engine.on('sheet', () => {
      const { history } = engine.spreadSheet;
      setEdited(engine.isChanged);
      setUndoable(history.canUndo);
      setRedoable(history.canRedo);
    });
    // Set after a successful read alone: otherwise undo and saving find no engine, and the empty
    // sheet has no way out.
    if (open(engine)) design.current = engine;
    return () => {
      release();
      engine.destroy();
    };
  }, []);

  // Shared by the assistant, which writes it, and useSaving, so that a new report can take it
  // along.
  const conversation = useRef<unknown>(report?.ai_conversation_id);
  const [hasAssistant, setAssistant] = useState(false);
  const { isSaving, save, isRenamed, isUnsure } = useSaving({
    report,
    known,
    begun,
    conversation,
    name,
    // Asked for when needed, as the engine does not exist during the first render.
    design: () => design.current,
    created: (own) => {
      setId(own);
      onCreated(own);
    },
  });
  const isTyped = isRenamed && typed !== firstName;
  const isUnsaved = isEdited || isTyped || isUnsure;
  useUnsavedChanges(isUnsaved);

  return (
    <EditorShell
      title={
        <Input
          variant="filled"
          maxLength={100}
          aria-label={t('name')}
          value={typed}
          onChange={({ target }) => setName(target.value)}
        />
      }
      state={isUnsaved ? t('unsaved') : ''}
      actions={
        <>
          <Button
            type="text"
            icon={<RobotOutlined />}
            aria-pressed={hasAssistant}
            onClick={() => setAssistant((last) => !last)}
          >
            {t('assistant')}
          </Button>
          <Button type="text" icon={<ExportOutlined />} onClick={() => exporting.current?.show()}>
            {t('exportTemplate')}
          </Button>
        </>
      }
      steps={{
        ...{ canUndo, canRedo },
        undo: () => design.current?.spreadSheet.sheet.undo(),
        redo: () => design.current?.spreadSheet.sheet.redo(),
      }}
      preview={{ savesFirst: true, disabled: isSaving, run: () => save(true) }}
      save={{ isBusy: isSaving, run: () => save() }}
      contentClassName="yqt-report-designer"
    >
      <div ref={place} className="yqt-report-designer-place" />
      <Assistant
        visible={hasAssistant}
        design={design}
        report={{ id, name }}
        conversation={conversation}
        onClose={() => setAssistant(false)}
      />
      <CreatedData ref={picker} rename />
      <ExportDialog ref={exporting} design={design} name={name} />
      <PenetrationDialog
        ref={targetDialog}
        onSubmit={(link) => answerTarget.current?.(link)}
        onCancel={() => answerTarget.current?.(null)}
      />
    </EditorShell>
  );
}
