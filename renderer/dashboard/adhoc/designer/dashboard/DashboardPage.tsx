/*
 * Shows one dashboard page in the designer, with a header, resource list, side panel and filter
 * dialog around one board. The state held here concerns the view: device, open panel, control in
 * the dialog, text being written. The page's record comes in through `page.config` and leaves
 * through `onConfigChange`, called for the board's steps and for the linkage switch. Elements that
 * are clicked or dropped pass through `add`, which sends components, filter controls and other
 * elements different ways. A filter control reaches the board only once its dialog is confirmed.
 */
import { useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { PaletteEntry } from '../../../../contracts/designer';
import type { ChartOptionV2 } from '../../../../contracts/widget';
import { feedback } from '../../../../shell/core/feedback';
import { listText } from '../../../../shell/core/translations';
import { Loading } from '../../../../shell/ui/page/Loading';
import { type ComponentPage, widgetOfPage } from '../../chart/component';
import { CHART_SIZE } from '../../dashboards/devices';
import { placedWidget } from '../../dashboards/follow';
import { withLinkageOfScope } from '../../dashboards/linkage';
import { normalizeDashboardPage, withDefaultLinkageOn, withDeviceMode } from '../../dashboards/pageConfig';
import { fitSize, withControlSize } from '../../dashboards/placement';
import { widgetName } from '../../filters/targets';
import { controlSize } from '../../filters/types';
import type { DesignerPageProps } from '../pages';
import type { Board } from './Board';
import { FilterDialog } from './filterDialog/FilterDialog';
import { Header, type PanelKey } from './Header';
import { SidePanel } from './panels/SidePanel';
import { isFilterType, newElement } from './resources/palette';
import { ResourcePanel } from './resources/ResourcePanel';
import { TextEditing } from './text/TextEditing';
import { usePictures } from './text/usePictures';
import { filtersWithout } from './toolbar/actions';
import { ComponentToolbar } from './toolbar/ComponentToolbar';
import { useBoard } from './useBoard';
import './dashboard.css';

interface Point {
  x: number;
  y: number;
}

/** A control whose dialog is open: one of the page, or a new one that comes with its confirmation. */
interface EditedFilter {
  chart: ChartOptionV2;
  /**
   * Decides what confirming does: a new control is added to the board, another one replaces the
   * chart with the same id.
   */
  isNew: boolean;
  /**
   * Where the new control was dropped, kept until the dialog is confirmed. Without it the board
   * looks for a place itself.
   */
  point?: Point;
}

/** One dashboard of the analysis: its components, filters and other elements, laid out for large screens and for phones. */
export default function DashboardPage(props: DesignerPageProps<'dashboard'>) {
  const { page, componentPages, dataSets, dataSetsLoading, onAddData, onDevice, onEditComponent, onConfigChange } =
    props;
  const { t } = useTranslation('pages/adHocDashboard');
  const config = normalizeDashboardPage(page.config);
  // Read from the record on the first render only; from then on the header's switch and
  // `showDevice` change it.
  const [mode, setMode] = useState(config.deviceMode);
  // The cleanup also runs before each following effect, so a switch from `pc` to `mobile` reports
  // `undefined` and then `mobile`. `onDevice` is a dependency: a callback that is new on each
  // render would report each time.
  useEffect(() => {
    onDevice(mode);
    return () => onDevice(undefined);
  }, [mode, onDevice]);
  const [panel, setPanel] = useState<PanelKey>();
  // The resources start open only if the large-screen layout has no charts on the first render.
  // After that only the buttons open and close them.
  const [hasResources, showResources] = useState(config.deviceConfigs.pc.charts.length === 0);
  const [filter, setFilter] = useState<EditedFilter>();
  // Id of the text that is being written, or `undefined` when none is.
  const [editedText, editText] = useState<string>();
  const frame = useRef<HTMLDivElement>(null);
  // The element handed to `useBoard`. It gets no React children, while the toolbar and the text
  // editing stand beside it in `frame`.
  const place = useRef<HTMLDivElement>(null);

  const { board, selection } = useBoard({
    ...{ place, mode, dataSets, page: config, pages: componentPages, isLoading: dataSetsLoading },
    store: onConfigChange,
    // The canvas point only tests whether the pointer is over the canvas; outside it nothing is
    // added. `add` gets the untouched x and y, because `board.add` passes them to the canvas's own
    // `drop`. `board` is read when something is dropped, not when this is created.
    drop: (entry, x, y) => board?.canvas.getCanvasPoint(x, y) && add(entry, { x, y }),
    showDevice: setMode,
  });
  const pictures = usePictures(board);

  // An entry with a `pageId` stands for a component page and is looked up by its id as a string;
  // if that page is gone, nothing happens. Without a point the board places the element itself.
  function add(entry: PaletteEntry, point?: Point): void {
    if (!board) return;
    if (entry.pageId !== undefined) {
      const component = componentPages.find(({ id }) => String(id) === entry.pageId);
      if (component) addComponent(board, component, point);
    } else if (isFilterType(entry.type)) {
      // The empty id marks a control that is not on the page yet. It is taken off again on
      // confirmation, when the board gives a real one.
      setFilter({ chart: { ...newElement(entry).chart, id: '' }, isNew: true, point });
    } else {
      // The id that comes back is needed at once: a new text is opened for writing under it.
      const id = board.add(newElement(entry), point);
      if (entry.type === 'Label') editText(id);
    }
  }

  // Both refusals return before the board is touched, so a component that can't be shown leaves no
  // step behind.
  function addComponent(target: Board, component: ComponentPage, point?: Point): void {
    const { binding } = widgetOfPage(component, dataSets);
    // Rich text is the one chart type that may come without fields. For the others the missing
    // fields are reported first, even if the binding has an error too.
    const hasNone = binding.fieldNames.length === 0 && component.config.chartType !== 'Richtext';
    if (hasNone || binding.error) {
      if (hasNone) feedback?.message.warning(t('needsFields'));
      else feedback?.message.error(binding.error);
      return;
    }
    // The id is left out because the board gives each added widget its own.
    const { id: _, extensions, ...widget } = placedWidget(component, dataSets);
    // A dropped component is marked `free`, one that was clicked `flow`. Other extensions of the
    // widget are kept.
    const chart = { ...widget, extensions: { ...extensions, dashboardPlacement: { mode: point ? 'free' : 'flow' } } };
    const id = target.add({ chart, ...fitSize(target.config, CHART_SIZE) }, point);
    // Asked after the add, as it needs the configuration in which the new widget already stands
    // under its id.
    const missed = filtersWithout(target.config, id, dataSets).map(widgetName);
    if (missed.length > 0) feedback?.message.info(t('notFiltered', { names: listText(missed) }));
  }

  // A second click on a panel's button closes it, except for the settings while widgets are
  // selected: then the selection is cleared and the panel stays open, now without a selection.
  // With nothing selected, the same click closes it.
  const openPanel = (next: PanelKey) => {
    const isSame = panel === next && (next !== 'settings' || selection.ids.length === 0);
    if (next === 'settings') board?.canvas.clearSelection();
    setPanel(isSame ? undefined : next);
  };
  const editFilter = (chart: ChartOptionV2) => setFilter({ chart, isNew: false });

  return (
    <div className="yqt-adhoc-board">
      <Header
        {...props}
        {...{ config, mode, board, panel, hasResources }}
        onMode={setMode}
        onPanel={openPanel}
        onResources={() => showResources(!hasResources)}
        onLinkage={(isOn) => onConfigChange(withDefaultLinkageOn(withDeviceMode(config, mode), isOn))}
      />
      <div className="yqt-adhoc-board-main">
        {hasResources && <ResourcePanel pages={componentPages} onAdd={add} onClose={() => showResources(false)} />}
        <div ref={frame} className="yqt-adhoc-board-frame">
          <div ref={place} className="yqt-adhoc-board-canvas" />
          {!board && <Loading loading minHeight={0} />}
          {board?.config.charts.length === 0 && <p className="yqt-adhoc-board-empty">{t('emptyPage')}</p>}
          {board && (
            <>
              <ComponentToolbar
                key={mode}
                {...{ board, selection, frame, componentPages, dataSets, pictures }}
                isWriting={editedText !== undefined}
                onSettings={() => setPanel('settings')}
                onEditComponent={onEditComponent}
                onEditFilter={editFilter}
                onEditText={editText}
              />
              <TextEditing
                {...{ board, frame, edited: editedText, onEdit: editText, pictures }}
                onSettings={() => setPanel('settings')}
              />
            </>
          )}
        </div>
        {board && panel && (
          <SidePanel key={`${mode} ${panel}`} {...{ panel, board, selection }} onClose={() => setPanel(undefined)} />
        )}
      </div>
      {board && filter && (
        <FilterDialog
          {...{ ...filter, dataSets, onAddData, config: board.config }}
          onCancel={() => setFilter(undefined)}
          onConfirm={(chart, relations) => {
            if (filter.isNew) {
              const { id: _, ...widget } = chart;
              board.add({ chart: widget, ...controlSize(chart.type) }, filter.point);
            } else {
              // Replaced where it stands, so the order of the charts stays as it was.
              const charts = board.config.charts.map((own) => (own.id === chart.id ? chart : own));
              // The dialog hands over a function, which is applied to the relations the board has
              // at this moment.
              const next = { ...board.config, charts, relations: relations(board.config.relations) };
              // `filter.chart` is still the control as it was before the dialog, so its former
              // type can be told from the one just chosen.
              const sized = withControlSize(next, chart, filter.chart.type);
              // Chart, relations, size and linkage go into a single edit and so make one step for
              // the author.
              board.edit({ kind: 'controlUpdate', chartIds: [chart.id] }, withLinkageOfScope(sized, chart));
            }
            // Unmounts the dialog and its draft. The next control starts with fresh state.
            setFilter(undefined);
          }}
        />
      )}
      {pictures.field}
    </div>
  );
}
