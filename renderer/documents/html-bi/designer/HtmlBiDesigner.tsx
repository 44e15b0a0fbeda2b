/*
 * Loads a report and lets its page be edited: a list of components at the left, the page in the
 * middle and the panel of the chosen component, or of the page, at the right. `useEditedPage`
 * holds the document and its saving state, and panels, dialog and widget designer all make their
 * changes through it. Unfinished work lives apart from that, as text drafts in a store and as
 * editors that report unsaved changes. Both count towards the warning on leaving and the state
 * that is shown.
 */
import { FileTextOutlined, PlusOutlined } from '@ant-design/icons';
import { Alert, Button, Empty } from 'antd';
import { useEffect, useMemo, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useSearchParams } from 'react-router';
import { useStore } from 'zustand';
import { useShallow } from 'zustand/react/shallow';
import { openAddress } from '../../../platform/openAddress';
import { getReportToDesign } from '../../../services/bi';
import type { HtmlBiReport } from '../../../services/htmlBi';
import { feedback } from '../../../shell/core/feedback';
import { LoadingPage } from '../../../shell/core/pages/LoadingPage';
import { ResultPage } from '../../../shell/core/pages/ResultPage';
import { loadDashboardEngine } from '../../../shell/ui/charts/loadChartEngine';
import { LoadFailed } from '../../../shell/ui/feedback/LoadFailed';
import { useLoaded } from '../../../shell/ui/hooks/useLoaded';
import { useUnsavedChanges } from '../../../shell/ui/hooks/useUnsavedChanges';
import { EditorShell } from '../../../shell/ui/layout/EditorShell';
import { SplitterLayout } from '../../../shell/ui/layout/SplitterLayout';
import { AddComponent } from './AddComponent';
import { ComponentPanel, PagePanel } from './ComponentPanel';
import { DraftsContext, placesOf, takeDrafts, useDrafts } from './drafts';
import { withComponent } from './editComponent';
import { PageStop } from './PageStop';
import { componentOf } from './texts';
import { type EditedPage, useEditedPage } from './useEditedPage';
import { useSources } from './useSources';
import type { openWidgetDesigner } from './widgetDesigner';
import './designer.css';

/** The designer of one live page, in a window of its own. */
export default function HtmlBiDesignerPage() {
  // The id comes from the address. It is also the key of the designer below, so another id starts
  // with fresh state instead of taking over that of the page before.
  const [query] = useSearchParams();
  const id = query.get('id') ?? '';
  const { value: report, hasFailed, reload } = useLoaded(id || undefined, getReportToDesign<HtmlBiReport>('html'));
  // Reading it again, after the connection was lost, replaces nothing that somebody works on.
  const opened = useRef<HtmlBiReport>(undefined);
  // Only a report with another id replaces the one held here; the same report read again leaves it
  // alone.
  if (report && opened.current?.id !== report.id) opened.current = report;
  if (!id) return <ResultPage status={404} />;
  if (hasFailed) return <LoadFailed onRetry={reload} />;
  return report ? <HtmlBiDesigner key={id} report={opened.current!} /> : <LoadingPage />;
}

export function HtmlBiDesigner({ report }: { report: HtmlBiReport }) {
  const { t } = useTranslation('pages/htmlBi');
  // The widget designer opened last, if there is one. It is kept in a ref because the callback
  // given to `useEditedPage` must find the current one whenever it is called; without one, the
  // document passes through unchanged.
  const designer = useRef<ReturnType<typeof openWidgetDesigner>>(undefined);
  const page = useEditedPage(report, (edited) => designer.current?.withDraft(edited) ?? edited);
  // The panels and the list work on `document`, whereas the page in the middle is drawn from
  // `stored`.
  const { document, stored, state } = page;
  const sources = useSources(document);
  const drafts = useDrafts(report.id);
  /** The components with texts that are still being written. */
  const begun = useStore(
    drafts,
    useShallow((all) => placesOf(all).map(componentOf)),
  ).filter((id) => !id || Object.hasOwn(document.components, id));
  // Starts at the first component with an unfinished text. For a text of the page this is '',
  // which is no component and therefore shows the page panel, just as undefined does.
  const [chosen, setChosen] = useState<string | undefined>(begun[0]);
  const [isAdding, setAdding] = useState(false);
  // Holds the editors themselves and not a count, so an editor that reports twice is still listed
  // once.
  const [unsaved, setUnsaved] = useState<readonly object[]>([]);
  const isUnsaved = unsaved.length > 0 || begun.length > 0;
  useUnsavedChanges(state !== 'saved' || isUnsaved);
  // Drafts are taken first, and a refused one is named to the user. `begun` is from the render
  // before they were taken: if there were none and the state is not saved, what remains is to
  // retry the page itself.
  const save = () => {
    const refused = takeDrafts(drafts, page, t);
    if (refused) feedback?.message.error(t('refused', { name: refused }));
    else if (begun.length === 0 && state !== 'saved') page.retry();
  };
  // The widget designer is not part of this tree, so it has to be destroyed when the page goes.
  useEffect(() => () => designer.current?.destroy(), []);
  // Keeps the same object between renders, so that the page in the middle does not receive a new
  // resource with every keystroke.
  const resource = useMemo(() => ({ type: 'report' as const, id: report.id }), [report.id]);
  // `hasOwn` matters because an id such as `constructor` is allowed and would be found on the
  // prototype of any object. A chosen component that has been removed gives undefined here, and
  // the page panel appears.
  const component =
    chosen !== undefined && Object.hasOwn(document.components, chosen) ? document.components[chosen] : undefined;
  // The code of the designer and the chart engine are loaded side by side, and both are needed
  // before it opens. The former designer is destroyed only then, so it stays in use during the
  // loading.
  const design = async (id: string) => {
    const [{ openWidgetDesigner }] = await Promise.all([import('./widgetDesigner'), loadDashboardEngine()]);
    designer.current?.destroy();
    designer.current = openWidgetDesigner({
      ...{ id, document, component: document.components[id]! },
      sourceName: sources.get(String(document.components[id]!.query.source))?.name ?? '',
      // Saving can happen many edits after opening. The component is therefore put into the latest
      // document; the one captured at the click would undo what was changed since.
      onSave: (next) => void latest.current.edit(withComponent(latest.current.document, id, next)),
      onUnsaved: (editor, isUnsaved) =>
        setUnsaved((known) => [...known.filter((one) => one !== editor), ...(isUnsaved ? [editor] : [])]),
    });
  };
  // Refreshed after every render, for callbacks that outlive the render they were made in.
  const latest = useRef(page);
  useEffect(() => {
    latest.current = page;
  });

  const preview = () => openAddress(`/html-bi-preview?id=${encodeURIComponent(report.id)}`);
  // A body of blanks counts as empty and gets a hint in place of the page.
  const isEmpty = !stored.page.body_html.trim();
  // A saved page with unfinished work is shown as `failed`, since something is still not saved.
  // Saving by hand is possible with any begun text, or in a state other than `saved` and `saving`:
  // after a failure it is enabled even without drafts. The panel has the chosen id as its key, so
  // its first states and its focus are worked out for each component.
  return (
    <EditorShell
      title={report.name}
      state={t(`states.${state === 'saved' && isUnsaved ? 'failed' : state}`)}
      actions={
        <Button icon={<PlusOutlined />} onClick={() => setAdding(true)}>
          {t('add')}
        </Button>
      }
      steps={page}
      preview={{ run: preview }}
      // Steps are saved by themselves: that leaves texts which are still being written, and what was refused.
      save={{ disabled: begun.length === 0 && (state === 'saved' || state === 'saving'), run: save }}
      contentClassName="yqt-html-bi-designer"
    >
      <nav aria-label={t('components')}>
        <button type="button" aria-current={!component} onClick={() => setChosen(undefined)}>
          <FileTextOutlined aria-hidden />
          <span>{t('page')}</span>
          {begun.includes('') && <small>{t('states.failed')}</small>}
        </button>
        {Object.entries(document.components).map(([id, { kind }]) => (
          <button key={id} type="button" aria-current={id === chosen} onClick={() => setChosen(id)}>
            <span>{id}</span>
            <small>{begun.includes(id) ? t('states.failed') : t(`kinds.${kind}`)}</small>
          </button>
        ))}
      </nav>
      <SplitterLayout
        rightDefaultSize={360}
        rightMinSize={280}
        rightMaxSize="60%"
        leftPanel={
          <main>
            <Trouble page={page} />
            {isEmpty ? (
              <Empty description={t('empty')} />
            ) : (
              <PageStop
                document={stored}
                resource={resource}
                title={report.name}
                marked={component ? chosen : undefined}
              />
            )}
          </main>
        }
        rightPanel={
          <DraftsContext value={drafts}>
            {component ? (
              <ComponentPanel
                key={chosen}
                {...{ id: chosen!, component, page, sources }}
                onDesign={() => void design(chosen!)}
              />
            ) : (
              <PagePanel page={page} />
            )}
          </DraftsContext>
        }
      />
      <AddComponent
        open={isAdding}
        page={page}
        onLeft={() => setAdding(true)}
        onClose={() => setAdding(false)}
        onAdded={setChosen}
      />
    </EditorShell>
  );
}

/** What keeps the page from being saved, and the ways on. */
function Trouble({ page }: { page: EditedPage }) {
  const { t } = useTranslation(['pages/htmlBi', 'common']);
  const { state, reason } = page;
  // A failure offers the same retry as the save button, with the reason beside it.
  if (state === 'failed') {
    const again = (
      <Button size="small" onClick={page.retry}>
        {t('common:chongshi')}
      </Button>
    );
    return <Alert banner type="error" title={t('notSaved', { reason })} action={again} />;
  }
  // A conflict is no matter of trying again: the user chooses between keeping a copy and loading
  // the latest page. Every other state shows nothing.
  if (state !== 'conflict') return null;
  const ways = (
    <>
      <Button size="small" onClick={() => void page.keepCopy()}>
        {t('keepCopy')}
      </Button>
      <Button size="small" onClick={() => void page.load()}>
        {t('loadLatest')}
      </Button>
    </>
  );
  return <Alert banner type="warning" title={t('conflict')} action={ways} />;
}
