/*
 * Joins the editor of an analysis document with its toolbar, resource panel, outline and the menu
 * of whatever is chosen. Edits go through run, which comes from useWriting, and return as markup
 * in onCommit, from where they are stored in the page config. The other way, pages and data sets
 * are put into the workspace ref, and effects then tell the surface to follow. The context handed
 * to the surface is made once and reads that ref with each call.
 */
import { type RefObject, useCallback, useEffect, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { Json } from '../../../contracts/widget';
import type { AdHocDataSet, AdHocPage } from '../../../contracts/workspace';
import type { ComponentPage } from '../../../dashboard/adhoc/chart/component';
import { createWidgetData } from '../../../dashboard/adhoc/query/widgetData';
import { biAdHocAnalysisData } from '../../../services/datasheet';
import { getShareUID } from '../../../shell/core/shareIdentity';
import { markupOf, withMarkup } from '../config';
import type { SurfaceContext } from '../DocumentSurface';
import { ExportButton } from '../export/ExportButton';
import { FieldValues } from '../fields/FieldValues';
import type { TokenAttributes } from '../fields/token';
import type { ComponentAttrs } from '../schema';
import { insertBlock, insertInline } from './commands';
import { ComponentMenu } from './menus/ComponentMenu';
import { FieldMenu } from './menus/FieldMenu';
import { TableBar } from './menus/TableBar';
import { Outline } from './Outline';
import { createPiece, type Resource } from './resource';
import { ResourcePanel } from './resources/ResourcePanel';
import { Toolbar } from './toolbar/Toolbar';
import { useWriting } from './useWriting';
import './designer.css';

interface DocumentPageProps {
  page: Extract<AdHocPage, { pageKind: 'analysis_document' }>;
  componentPages: readonly ComponentPage[];
  dataSets: readonly AdHocDataSet[];
  /**
   * While true, the data sets are withheld from the drawings, but the resource panel still gets
   * them.
   */
  dataSetsLoading: boolean;
  onAddData(): void;
  onUndo(): void;
  onRedo(): void;
  finishing: RefObject<(() => void) | undefined>;
  onEditComponent(pageId: string): void;
  onConfigChange(config: Json): void;
}

/** The page on which an analysis document is written. */
export default function DocumentPage(props: DocumentPageProps) {
  const { page, dataSets, dataSetsLoading, onAddData, onEditComponent } = props;
  // The designer makes the list of components anew with each change.
  const [componentPages, setComponentPages] = useState(props.componentPages);
  // Setting state while rendering makes React render again at once; the comparison ends that after
  // one round. As long as the entries are the same, the old array stays, and the effects that
  // depend on it do not run.
  if (!isSameList(componentPages, props.componentPages)) setComponentPages(props.componentPages);
  const { t } = useTranslation('pages/analysisDocument');
  const [showsResources, setShowsResources] = useState(true);
  const place = useRef<HTMLDivElement>(null);

  const latest = useRef(onAddData);
  useLayoutEffect(() => {
    latest.current = onAddData;
  });
  // Keeps one identity for the life of the page and still calls the newest onAddData, through the
  // ref that is set after each render.
  const addData = useCallback(() => latest.current(), []);

  // Undefined data sets mean that they are still being read: a drawing then waits instead of
  // drawing with an empty list.
  const workspace = useRef({ pages: componentPages, dataSets: dataSetsLoading ? undefined : dataSets });
  const [context] = useState((): SurfaceContext => {
    // Questions for rows need a list in any case, so here the data sets still being read count as
    // none.
    const current = () => ({ ...workspace.current, dataSets: workspace.current.dataSets ?? [] });
    const ask = (request: Parameters<typeof biAdHocAnalysisData>[0]) =>
      biAdHocAnalysisData<never>(request, getShareUID());
    return {
      workspace: () => workspace.current,
      widgetData: createWidgetData(current, ask),
      values: new FieldValues(ask, () => workspace.current.dataSets),
    };
  });

  const { surface, shown, headings, run, insertFiles } = useWriting(place, {
    markup: markupOf(page.config),
    context,
    // Markup equal to what the page already holds is not stored. A config with the blocks
    // '<p>a</p>' and '<p>b</p>' reads as '<p>a</p><p>b</p>'; the first commit that differs from
    // this moves the whole text to documentHtml and empties blocks.
    onCommit: (markup) => markup !== markupOf(page.config) && props.onConfigChange(withMarkup(page.config, markup)),
    onUndo: props.onUndo,
    onRedo: props.onRedo,
    finishing: props.finishing,
  });
  // A layout effect, so that the ref is current before the two effects below run; otherwise the
  // surface would follow the previous pages and data sets.
  useLayoutEffect(() => {
    workspace.current = { pages: componentPages, dataSets: dataSetsLoading ? undefined : dataSets };
  }, [componentPages, dataSets, dataSetsLoading]);
  // Fields do not depend on pages, so only the components follow. Those whose config, data sets
  // and size are unchanged return early and are not drawn again.
  useEffect(() => surface.current?.followComponents(), [surface, componentPages]);
  // Also runs when loading ends, which is when the components that waited for data sets get drawn.
  useEffect(() => surface.current?.followData(), [surface, dataSets, dataSetsLoading]);

  const insert = useCallback(
    (resource: Resource) => {
      const piece = createPiece(resource);
      if (piece) run(piece.isInline ? insertInline(piece) : insertBlock(piece));
    },
    [run],
  );
  // Until shown has a value there are no looks and nothing is chosen, so neither toolbar nor menus
  // appear.
  const { looks, chosen, isEmpty } = shown ?? {};
  const { name } = page;
  // Made once: the toolbar is drawn again only when something in it has changed.
  const exporting = useMemo(() => <ExportButton name={name} surface={() => surface.current} />, [name, surface]);
  const toggleResources = useCallback(() => setShowsResources((isShown) => !isShown), []);
  // The component menu is keyed by position: choosing another component mounts a new menu, and no
  // state of the former one is carried over.
  return (
    <div className="yqt-document-page">
      {looks && (
        <Toolbar {...{ looks, run, showsResources }} onResources={toggleResources} onFiles={insertFiles}>
          {exporting}
        </Toolbar>
      )}
      <div className="yqt-document-work">
        {showsResources && (
          <ResourcePanel
            {...{ componentPages, dataSets }}
            onAddData={addData}
            isLoading={dataSetsLoading}
            onInsert={insert}
            onClose={toggleResources}
          />
        )}
        <div className="yqt-document-room">
          <div className="yqt-document-stage">
            <div ref={place} data-placeholder={isEmpty ? t('beginHere') : undefined} />
            {chosen?.kind === 'table' && <TableBar tools={chosen.tools} run={run} />}
            {chosen?.kind === 'field' && (
              <FieldMenu
                anchor={chosen.element}
                position={chosen.position}
                attributes={chosen.attrs.attributes as TokenAttributes}
                run={run}
              />
            )}
            {chosen?.kind === 'component' && (
              <ComponentMenu
                {...{ componentPages, dataSets, context, run }}
                key={chosen.position}
                anchor={chosen.element}
                position={chosen.position}
                attrs={chosen.attrs as unknown as ComponentAttrs}
                onEdit={onEditComponent}
              />
            )}
          </div>
        </div>
        <Outline headings={headings} onPick={(position) => surface.current!.show(position)} />
      </div>
    </div>
  );
}

/**
 * Compares entries by identity and order: a new array with the same page objects counts as the
 * same, one with a replaced or moved page does not.
 */
const isSameList = (one: readonly unknown[], other: readonly unknown[]): boolean =>
  one.length === other.length && one.every((entry, place) => entry === other[place]);
