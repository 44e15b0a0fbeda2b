/*
 * Draws a strip of tools beside the selected widgets and starts what they lead to. `usePlace` says
 * where the strip stands, and `open` holds which dialog or overlay covers the page and the id of
 * its widget. Edits follow one path: a helper builds a whole new config from the current one, and
 * `board.edit` takes it together with a note of what kind of change it is. The jump dialog stands
 * apart from `open`: it is shown through a ref, and `jumping` remembers its widget until the link
 * is submitted.
 */
import { CopyOutlined, DeleteOutlined, EditOutlined, LinkOutlined, MoreOutlined } from '@ant-design/icons';
import type { MenuProps } from 'antd';
import { type RefObject, Suspense, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { LMChart } from '../../../../../charts/core/LMChart';
import type { ChartOptionV2 } from '../../../../../contracts/widget';
import type { AdHocDataSet } from '../../../../../contracts/workspace';
import { TitleDialog } from '../../../../../documents';
import { PenetrationDialog, type PenetrationDialogHandle } from '../../../../../portal';
import { feedback } from '../../../../../shell/core/feedback';
import { useSingleRun } from '../../../../../shell/ui/hooks/useSingleRun';
import { ChoiceMenu } from '../../../../../shell/ui/menu/ChoiceMenu';
import { ToolButton } from '../../../../../shell/ui/richText/tools';
import type { CanvasSelection } from '../../../../canvas/contracts';
import { groupLayers, newGroupId } from '../../../../canvas/edits/group';
import type { ComponentPage } from '../../../chart/component';
import { isLinkedByToolbar, targetOfJump, withJump, withoutToolbarLinkage } from '../../../dashboards/linkage';
import { captureChartImage } from '../../../export/component';
import { isFilterWidget, widgetName } from '../../../filters/targets';
import { bindingOfPage } from '../../../query/binding';
import { t as engineText } from '../../../texts';
import { editTitleOf, storeTitle } from '../../../titles/editorState';
import { exportComponent } from '../../component/exportComponent';
import type { Board } from '../Board';
import type { Pictures } from '../text/usePictures';
import { editedJump, hasHover, isHoverShown, isTitleShown, linkageOf, titleFieldsFor, withHover } from './actions';
import { ComponentDialog, type DialogKey } from './ComponentDialogs';
import { PickOverlay } from './PickOverlay';
import { placeStrip, STRIP_HEIGHT, usePlace } from './place';

interface ComponentToolbarProps {
  board: Board;
  selection: CanvasSelection;
  frame: RefObject<HTMLElement | null>;
  /**
   * Searched for the page behind a widget. A widget whose page is not in this list has no
   * component here, so it can be neither edited as one nor exported.
   */
  componentPages: readonly ComponentPage[];
  dataSets: readonly AdHocDataSet[];
  pictures: Pictures;
  /**
   * Hides the strip while true, without closing a dialog that is already open.
   */
  isWriting: boolean;
  onSettings(): void;
  onEditComponent(pageId: string): void;
  onEditFilter(chart: ChartOptionV2): void;
  onEditText(id: string): void;
}

/** What is open over the page, and the widget for which it was opened. */
type Open = { kind: 'title' | 'linkage' | 'group' | DialogKey; id: string };

/**
 * `more` is spread last, so it can add to an entry (`danger`, `disabled`) and would also win over
 * the first three keys.
 */
const item = (key: string, label: string, onClick: () => void, more: object = {}) => ({ key, label, onClick, ...more });

/** The tools beside the selection. */
export function ComponentToolbar(props: ComponentToolbarProps) {
  const { board, selection, frame, componentPages, dataSets, pictures, isWriting } = props;
  const { onSettings, onEditComponent, onEditFilter, onEditText } = props;
  const { t } = useTranslation('pages/adHocDashboard');
  const { canvas, config } = board;
  const [open, setOpen] = useState<Open>();
  const jumpDialog = useRef<PenetrationDialogHandle>(null);
  // A ref and not state, because nothing drawn depends on it. It is set before the dialog is
  // shown, since the submitted link does not say to which widget it belongs.
  const jumping = useRef('');

  const { ids } = selection;
  // Ids without a control are dropped, so `charts` can be shorter than `ids`.
  const charts = ids.flatMap((id) => canvas.getControl(id)?.chart ?? []);
  // Undefined for several widgets and also for a group, even one that yields a single chart. Tools
  // for one widget depend on it.
  const single = charts.length === 1 && !selection.chartGroupId ? charts[0] : undefined;
  const isText = single?.type === 'Label';
  // The height decides how far down the strip may stand. In a frame 600 high a text strip can
  // start at 600 - 68 - 2 = 530, the taller one of other widgets only at 442.
  const place = usePlace(board, frame, (box, size) =>
    placeStrip(box, size, isText ? STRIP_HEIGHT.text : STRIP_HEIGHT.widget),
  );
  // Ids are compared as strings, so 7 and "7" are the same page. A widget without `adHocSource`
  // matches no page and gives undefined.
  const componentOf = ({ extensions }: ChartOptionV2) =>
    componentPages.find(({ id }) => extensions.adHocSource && String(id) === String(extensions.adHocSource.pageId));
  // The id is fixed at the moment of opening, so a dialog keeps its widget even if the selection
  // changes meanwhile. The entries that call this are offered for a single widget only.
  const show = (kind: Open['kind']) => setOpen({ kind, id: String(single?.id ?? '') });

  // The order of the cases matters: a component opens its own editor only if its page is found.
  // Otherwise it falls through to the filter, text and settings cases, and settings take whatever
  // is left, several widgets included.
  const edit = () => {
    if (!single) return onSettings();
    const { pageId } = single.extensions.adHocSource ?? {};
    if (pageId !== undefined && componentOf(single)) onEditComponent(pageId);
    else if (isFilterWidget(single)) onEditFilter(single);
    else if (isText) onEditText(single.id);
    else onSettings();
  };

  // Serves both a first jump and changes to an existing one, because `editedJump` starts from the
  // link that is stored, if there is one.
  const openJump = (chart: ChartOptionV2) => {
    jumping.current = chart.id;
    const params = config.paramsConfig.paramsManagement?.paramsConfig;
    jumpDialog.current?.show(editedJump(config, chart), true, params);
  };
  // The two directions differ. Turning a jump on only opens the dialog, and nothing is stored
  // until it is submitted; turning it off stores null at once.
  const toggleJump = (chart: ChartOptionV2) => {
    if (!targetOfJump(config, chart)) return openJump(chart);
    board.edit({ kind: 'relationsUpdate' }, withJump(config, chart.id, null));
    feedback?.message.success(t('jumpOff'));
  };

  // `isExporting` disables the menu entry while an export is under way. The picture of the chart
  // is taken first, then the data binding is resolved, and both go into the file.
  const [isExporting, exportExcel] = useSingleRun(async () => {
    const component = single && componentOf(single);
    if (!single || !component) return;
    try {
      const image = await captureChartImage(canvas.getControlElement(single.id));
      const binding = bindingOfPage(component.config, dataSets);
      // Thrown so that a binding that can't be resolved ends in the same `catch` as a failed
      // export and shows its own message there.
      if (binding.error) throw new Error(binding.error);
      const drawn = board.dashboard.charts[single.id] as LMChart;
      const { count, isCut } = await exportComponent({
        name: widgetName(single),
        binding,
        drawn,
        image,
        isAlone: false,
      });
      // `isCut` is tested first: a cut export that has rows would otherwise be reported as a plain
      // success. A count of 0 is a warning, not an error.
      if (isCut) feedback?.message.warning(engineText('doneCut', { count }));
      else if (count > 0) feedback?.message.success(t('exported'));
      else feedback?.message.warning(t('nothingToExport'));
    } catch (error) {
      console.error('导出组件 Excel 失败:', error);
      // An error with an empty message falls back to the general text.
      feedback?.message.error((error as Error).message || t('notExported'));
    }
  });

  // Those inside a container are no neighbours of those beside it.
  const neighboursOf = (first: string) =>
    config.charts.filter(({ id }) => String(id) === first || groupLayers(config, [first, String(id)], ''));
  // `neighboursOf` counts the widget itself, so fewer than 2 means there is no partner. It calls
  // `groupLayers` with an empty group id merely to ask whether two widgets can be joined; that
  // result is never stored.
  const openGroup = () => {
    const [first = ''] = ids;
    if (neighboursOf(first).length < 2) feedback?.message.warning(t('groupNeedsTwo'));
    else setOpen({ kind: 'group', id: first });
  };
  // Runs when the picks are confirmed. One pick, or picks that `groupLayers` can't join, give a
  // warning and leave the overlay open for another try. The edit has to come before the selection,
  // because the new group id is not on the page until then.
  const group = (members: string[]) => {
    const groupId = newGroupId(config);
    const next = members.length > 1 ? groupLayers(config, members, groupId) : undefined;
    if (!next) return void feedback?.message.warning(t('pickTwo'));
    board.edit({ kind: 'group', groupId, chartIds: members }, next);
    canvas.select(groupId);
    feedback?.message.success(t('grouped'));
    setOpen(undefined);
  };

  /** Only what the selection can do. */
  const menu = (): NonNullable<MenuProps['items']> => {
    // One widget that shows its hover is enough to offer hiding. With one shown and one hidden,
    // the first click hides both and the next shows both.
    const isHover = charts.some(isHoverShown);
    const toggleHover = () => board.edit({ kind: 'controlUpdate', chartIds: ids }, withHover(config, ids, !isHover));
    // Three sections. The second offers the hover switch only if all selected widgets are
    // components and at least one has a tooltip to show.
    const parts = [
      [...(single ? menuOf(single) : []), item('settings', t('panels.settings'), onSettings)],
      [
        ...(charts.every(({ extensions }) => extensions.adHocSource) && charts.some(({ id }) => hasHover(board, id))
          ? [item('toggleHover', t(isHover ? 'hideHover' : 'showHover'), toggleHover)]
          : []),
        selection.chartGroupId
          ? item('ungroup', t('ungroup'), () => canvas.ungroupSelection())
          : item('group', t('group'), openGroup),
      ],
      // The strip of a text is short.
      isText
        ? [
            item('copy', t('copy'), () => canvas.duplicateSelection()),
            item('delete', t('delete'), () => void canvas.deleteSelection(), { danger: true }),
          ]
        : [],
    ];
    // Empty sections go first, so that no divider stands beside nothing. A chart keeps two
    // sections with one divider, `line1`; a text keeps three with `line1` and `line2`. The inner
    // `place` is an index and hides the outer one.
    return parts
      .filter(({ length }) => length > 0)
      .flatMap((items, place) => [...(place > 0 ? [{ key: `line${place}`, type: 'divider' as const }] : []), ...items]);
  };
  // Call it with `single` only, since `isText` was worked out for that widget and not for the
  // argument.
  const menuOf = (chart: ChartOptionV2) => {
    const isComponent = chart.extensions.adHocSource !== undefined;
    const isPicture = chart.type === 'ImageData';
    // Texts, pictures and web pages get no title entries.
    const hasTitle = !isText && !isPicture && chart.type !== 'WebPage';
    const hasJump = targetOfJump(config, chart) !== undefined;
    // The switch goes through the canvas, while the text of a title is stored by the title dialog
    // through `board.edit`.
    const toggleTitle = () => canvas.updateControlTitle(chart.id, { title: { show: !isTitleShown(chart) } });
    const unlink = () => {
      board.edit({ kind: 'relationsUpdate' }, withoutToolbarLinkage(config, chart.id));
      feedback?.message.success(t('unlinked'));
    };
    return [
      ...(isPicture ? [item('uploadImage', t('uploadPicture'), () => pictures.choose(chart.id))] : []),
      ...(hasTitle
        ? [
            {
              key: 'title',
              label: t('title'),
              children: [
                item('toggleTitle', t(isTitleShown(chart) ? 'hideTitle' : 'showTitle'), toggleTitle),
                item('editTitle', t('editTitle'), () => show('title')),
              ],
            },
          ]
        : []),
      ...(isLinkedByToolbar(config, chart.id) ? [item('unlink', t('unlink'), unlink)] : []),
      ...(isComponent || isPicture || isText
        ? [
            item('toggleJump', t(hasJump ? 'jumpTurnOff' : 'jumpTurnOn'), () => toggleJump(chart)),
            ...(hasJump ? [item('jumpSettings', t('jumpSettings'), () => openJump(chart))] : []),
          ]
        : []),
      ...(isComponent
        ? [
            {
              key: 'data',
              label: t('data'),
              children: [
                ...(['info', 'filter', 'detail'] as const).map((key) =>
                  item(key, t(`dialogs.${key}`), () => show(key)),
                ),
                item('export', t('exportExcel'), () => void exportExcel(), { disabled: isExporting }),
              ],
            },
            item('enlarge', t('dialogs.enlarge'), () => show('enlarge')),
          ]
        : []),
    ];
  };

  // Looked up again on every render. If the widget disappears while its dialog is open, this
  // becomes undefined and the dialog is no longer drawn.
  const opened = open && canvas.getControl(open.id)?.chart;
  // Worked out only while linkage is being picked, because it goes through the widgets of the page
  // on each render.
  const linking = open?.kind === 'linkage' && opened ? linkageOf(config, opened, dataSets) : undefined;
  // `place` is undefined before the first measurement and when the selection is out of view. The
  // two kinds that use the pick overlay hide the strip; the other dialogs leave it standing.
  const isShown = place && charts.length > 0 && !isWriting && open?.kind !== 'linkage' && open?.kind !== 'group';
  return (
    <>
      {isShown && (
        <div className="yqt-adhoc-strip" role="toolbar" aria-label={t('tools')} style={place}>
          {!isText && <ToolButton label={t('edit')} icon={<EditOutlined />} onClick={edit} />}
          {!isText && (
            <ToolButton
              label={t('linkage')}
              icon={<LinkOutlined />}
              disabled={!single?.extensions.adHocSource && !(single && isFilterWidget(single))}
              onClick={() => show('linkage')}
            />
          )}
          {!isText && (
            <ToolButton label={t('copy')} icon={<CopyOutlined />} onClick={() => canvas.duplicateSelection()} />
          )}
          <ToolButton label={t('delete')} icon={<DeleteOutlined />} onClick={() => void canvas.deleteSelection()} />
          <ChoiceMenu placement="bottomRight" menu={{ items: menu() }}>
            <span>
              <ToolButton label={t('more')} icon={<MoreOutlined />} onClick={() => {}} />
            </span>
          </ChoiceMenu>
        </div>
      )}
      {open?.kind === 'title' && opened && (
        <Suspense>
          <TitleDialog
            editor={editTitleOf(opened, widgetName(opened))}
            fields={titleFieldsFor(config, opened)}
            onClose={() => setOpen(undefined)}
            onSave={(editor) => {
              // Matched by identity: `opened` must be the very object held in `config.charts`. A
              // copy would match nothing, and the title would stay as it was.
              const next = config.charts.map((own) =>
                own === opened ? { ...own, container: storeTitle(own.container, editor) } : own,
              );
              board.edit({ kind: 'controlTitleUpdate', chartIds: [opened.id] }, { ...config, charts: next });
              setOpen(undefined);
            }}
          />
        </Suspense>
      )}
      {linking && opened && (
        <PickOverlay
          {...{ board, frame }}
          title={t('linkageOf', { name: widgetName(opened) })}
          empty={t('nothingToLink')}
          source={opened.id}
          options={linking.options}
          first={linking.targets}
          onCancel={() => setOpen(undefined)}
          onConfirm={(targets) => {
            // For a filter widget `store` rewrites its scope as well as the linkage; for other
            // widgets it changes the linkage alone.
            board.edit({ kind: 'relationsUpdate' }, linking.store(targets));
            // Confirming with no picks is valid and switches the linkage off.
            feedback?.message.success(t(targets.length > 0 ? 'linkageSaved' : 'linkageOff'));
            setOpen(undefined);
          }}
        />
      )}
      {open?.kind === 'group' && opened && (
        <PickOverlay
          {...{ board, frame }}
          title={t('groupTitle')}
          empty=""
          options={neighboursOf(open.id)}
          first={ids}
          onCancel={() => setOpen(undefined)}
          onConfirm={group}
        />
      )}
      {open && opened && open.kind !== 'title' && open.kind !== 'linkage' && open.kind !== 'group' && (
        <ComponentDialog
          {...{ board, dataSets, chart: opened, component: componentOf(opened) }}
          kind={open.kind}
          onClose={() => setOpen(undefined)}
        />
      )}
      <PenetrationDialog
        ref={jumpDialog}
        onSubmit={(link) => {
          // The dialog does not close with its widget, so the widget may be gone by the time of
          // submission.
          if (!canvas.getControl(jumping.current)) return void feedback?.message.warning(engineText('componentGone'));
          // Reads `board.config` at submission and not the `config` of the render, so the link is
          // added to the page as it is by then.
          board.edit({ kind: 'relationsUpdate' }, withJump(board.config, jumping.current, link));
          feedback?.message.success(t('jumpSaved'));
        }}
      />
    </>
  );
}
