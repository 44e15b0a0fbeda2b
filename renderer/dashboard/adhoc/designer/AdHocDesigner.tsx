/*
 * Opens one stored analysis by the id in the address and lets its pages be edited, undone,
 * previewed and saved. The outer component loads the record and shows an error, a loading page or
 * the designer. The designer starts from the stored setting or from work left behind earlier,
 * hands both to the workspace hook, and draws pages from the state that comes back. Edits return
 * through `update`, while saving and leaving share two refs: `known`, the stored setting that the
 * work builds on, and `finishing`, which is run before the work is read.
 */
import { DatabaseOutlined } from '@ant-design/icons';
import { Alert, Button } from 'antd';
import { Suspense, useEffect, useMemo, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useSearchParams } from 'react-router';
import type { AdHocDataSet, AdHocPage, AdHocSetting, DeviceMode } from '../../../contracts/workspace';
import { useDataSets } from '../../../portal';
import { getReportToDesign, type ReportRecord } from '../../../services/bi';
import { LoadingPage } from '../../../shell/core/pages/LoadingPage';
import { ResultPage } from '../../../shell/core/pages/ResultPage';
import { CreatedData, type CreatedDataHandle } from '../../../shell/ui/data/CreatedData';
import { useLoaded } from '../../../shell/ui/hooks/useLoaded';
import { useUnsavedChanges } from '../../../shell/ui/hooks/useUnsavedChanges';
import { EditorShell } from '../../../shell/ui/layout/EditorShell';
import { Loading } from '../../../shell/ui/page/Loading';
import { useLeftDesign } from '../../../shell/ui/saving/useLeftDesign';
import { dataSetsOf, mergeDataSets } from '../workspace/dataSets';
import { joinAnalyses } from '../workspace/join';
import { isReadable, normalizeAdHocSetting } from '../workspace/setting';
import { KeptPages } from './KeptPages';
import { Preview } from './Preview';
import { type DesignerPageProps, designerPageOf } from './pages';
import { type Kept, useSaving } from './save';
import { PageTabBar } from './tabs/PageTabBar';
import { useFollowing, useWorkspace, withConfig } from './useWorkspace';
import './designer.css';

/** The designer of one ad-hoc analysis, in a window of its own. Nothing can be saved before all has been read. */
export default function AdHocDesignerPage() {
  const [query] = useSearchParams();
  const id = query.get('id') ?? '';
  const { t } = useTranslation(['pages/adHocDesigner', 'common']);
  const { value: report, hasFailed, reload } = useLoaded(id, getReportToDesign('adHoc'));
  // While the report is still loading its setting is undefined, and that has to count as readable
  // here, or the error page would stand in place of the loading page.
  if (hasFailed || !isReadable(report?.setting)) {
    const retry = (
      <Button type="primary" onClick={() => void reload()}>
        {t('common:chongshi')}
      </Button>
    );
    return <ResultPage status="error" title={t('notOpened')} subTitle="" extra={retry} />;
  }
  // The key mounts a new designer for another id, so refs, undo steps and restored work of one
  // analysis never reach the next.
  return report ? <Designer key={id} report={report} /> : <LoadingPage />;
}

function Designer({ report }: { report: ReportRecord }) {
  const { t } = useTranslation('pages/adHocDesigner');
  const first = useMemo(() => normalizeAdHocSetting(report.setting), [report]);
  const known = useRef<Kept>({ setting: report.setting });
  const finishing = useRef<() => void>(undefined);
  // The callback reads `analysis`, `isChanged` and `setting`, which are declared further down, so
  // it must not be called before this render has passed them.
  const left = useLeftDesign<AdHocSetting>(`analysis ${report.id}`, report.setting, (isEnd) => {
    if (isEnd) finishing.current?.();
    // Without unsaved work from the workspace, the whole setting counts only if something has
    // changed; otherwise the result is falsy and there is nothing to keep.
    const work = analysis.unsaved() ?? (isChanged && setting);
    return work && { work, from: known.current.setting };
  });
  // As a state initializer this runs on mount and not on later renders, so a restored design is
  // joined once and `known` is not reset while somebody edits.
  const [begun] = useState(() => {
    const own = left && normalizeAdHocSetting(left.work);
    if (!own || !left.isOutdated) return own;
    // With what a colleague has saved since. Where he has changed the same, the first save asks.
    const before = left.before ? normalizeAdHocSetting(left.before) : undefined;
    const theirs = before && joinAnalyses({ before, own, known: before, latest: first });
    // With no clashes `known` stays the report's setting. With two clashes, or with no `before` to
    // compare against, the length is 2 or undefined, both differ from 0, and `known` becomes null.
    if (theirs?.clashes.length !== 0) known.current = { setting: null };
    if (!theirs) return own;
    const { workspace, data } = own;
    const dataConfig = theirs.dataSets(dataSetsOf(own));
    // Only pages and data sets are taken from the join; everything else stays as in the restored
    // work.
    return { ...own, workspace: { ...workspace, pages: theirs.pages(workspace.pages) }, data: { ...data, dataConfig } };
  });
  const analysis = useWorkspace(first, begun);
  const { workspace, setting, dataConfig, update, undo, redo } = analysis;
  const { isSaving, save, isChanged, hasFailed } = useSaving(report, known, analysis, finishing);
  useUnsavedChanges(isChanged);
  const { dataSets, isLoading, hasLost, retry } = useDataSets(dataConfig);
  useFollowing(dataSets, isLoading, analysis.learnDataSets);
  // Goes by the pages of the stored setting, so edits don't run it again. Kinds without a designer
  // page are skipped.
  useEffect(() => {
    for (const { pageKind } of first.workspace.pages) designerPageOf(pageKind)?.prepare();
  }, [first]);

  const [isPreviewed, setPreviewed] = useState(false);
  const [device, setDevice] = useState<DeviceMode>();
  const preview = () => {
    // Has to come first, so that what it completes can still reach the setting that the preview
    // shows.
    finishing.current?.();
    setPreviewed(true);
  };

  const picker = useRef<CreatedDataHandle>(null);
  const addData = () =>
    picker.current?.open({
      select: dataConfig,
      lmBIDataSetSubmit: (picked) => analysis.setDataSets(mergeDataSets(dataConfig, picked as AdHocDataSet[])),
    });

  // Changes are written by `page.id` and not to the active page, so each drawn page can alter only
  // its own configuration.
  const draw = (page: AdHocPage) => {
    const Page = designerPageOf(page.pageKind);
    if (!Page) return null;
    return (
      <Page
        page={page}
        componentPages={workspace.pages.filter(isComponent)}
        dataSets={dataSets}
        dataSetsLoading={isLoading}
        finishing={finishing}
        onAddData={addData}
        onUndo={undo}
        onRedo={redo}
        onDevice={setDevice}
        onEditComponent={analysis.select}
        onConfigChange={(config, ...step) => update((state) => withConfig(state, page.id, config), ...step)}
      />
    );
  };
  return (
    <EditorShell
      className="yqt-adhoc"
      title={report.name}
      state={t(hasFailed ? 'notSaved' : isChanged ? 'unsaved' : 'saved')}
      actions={
        <Button icon={<DatabaseOutlined />} onClick={addData}>
          {t('dataSets')}
        </Button>
      }
      // In one place for all pages: a step may lead to another one.
      steps={analysis}
      preview={{ run: preview }}
      save={{ isBusy: isSaving, run: save }}
      contentClassName="yqt-adhoc-work"
    >
      <main className="yqt-adhoc-page">
        {hasLost && (
          <Alert
            banner
            type="warning"
            title={t('lostDataSets')}
            action={
              <Button size="small" onClick={retry}>
                {t('common:chongshi')}
              </Button>
            }
          />
        )}
        <Suspense fallback={<Loading loading />}>
          <KeptPages pages={workspace.pages} activeId={workspace.activePageId}>
            {draw}
          </KeptPages>
        </Suspense>
      </main>
      <PageTabBar workspace={workspace} onChange={update} onSelect={analysis.select} />
      <CreatedData ref={picker} rename />
      {isPreviewed && <Preview setting={setting} isPhone={device === 'mobile'} onClose={() => setPreviewed(false)} />}
    </EditorShell>
  );
}

const isComponent = (page: AdHocPage): page is DesignerPageProps<'component'>['componentPages'][number] =>
  page.pageKind === 'component';
