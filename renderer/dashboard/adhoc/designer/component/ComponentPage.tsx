/*
 * Lays out fields with filters, chart types with properties, and shelves above a preview in three
 * columns. The page's config is the single source: edits from shelves, menus, panels and preview
 * produce a new config, which is reported to the owner and comes back through the props. A binding
 * and a widget are derived from config and data sets; the preview draws the widget, and the export
 * uses both. Panel sizes and a config that a dialog is trying out stay here as local state and are
 * not reported.
 */
import { DownloadOutlined } from '@ant-design/icons';
import { Button, Tooltip } from 'antd';
import { type DragEvent, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { ShelfField } from '../../../../contracts/workspace';
import { feedback } from '../../../../shell/core/feedback';
import { useSingleRun } from '../../../../shell/ui/hooks/useSingleRun';
import { widgetOfPage } from '../../chart/component';
import { captureChartImage } from '../../export/component';
import { CROSS_TABLE, DETAIL_TABLE, type ShelfKey } from '../../query/aggregations';
import { describeConditions } from '../../query/describeConditions';
import { type AnyField, isMeasureColumn, nameOf } from '../../query/fields';
import type { DesignerPageProps } from '../pages';
import { AddField, fieldItems } from './AddField';
import { ChartTypes } from './ChartTypes';
import { DataPanel } from './data/DataPanel';
import { editMarks } from './dialogs/warnings';
import { readDraggedFields } from './drag';
import { EncodingPanel } from './encodings/EncodingPanel';
import { exportComponent } from './exportComponent';
import { channelMenu, shelfMenu } from './fieldMenu';
import { Preview, type PreviewHandle } from './preview/Preview';
import { panelContext } from './properties/context';
import { PropertyPanel } from './properties/PropertyPanel';
import { withChartType, withSettings } from './properties/store';
import { ResizeHandle } from './ResizeHandle';
import { getAggregateLabel } from './shelves/aggregateOptions';
import {
  dropDrillLevels,
  dropFields,
  getQueryDrillPath,
  type ShelfPlace,
  updateShelfField,
  viewOf,
} from './shelves/rules';
import { Shelf } from './shelves/Shelf';
import { useChipDrag } from './shelves/useChipDrag';
import { TableAttributes } from './table/TableAttributes';
import './component.css';

const TYPES = { size: 160, min: 90 };
const FILTERS = { size: 140, min: 72 };
/**
 * Its maximum is fixed, while the two heights above are capped by the column around them: one of
 * 700px allows 580px.
 */
const DATA = { size: 184, min: 160, max: 420 };
/** What the rest of a column keeps. */
const LEAST_REST = 120;

/** As high as the column around the panel allows. */
const restOf = (handle: HTMLElement): number =>
  (handle.closest<HTMLElement>('.yqt-adhoc-column')?.clientHeight ?? 0) - LEAST_REST;

/** One chart or table, made by dragging fields. */
export default function ComponentPage(props: DesignerPageProps<'component'>) {
  const { page, dataSets, dataSetsLoading, onAddData, onConfigChange } = props;
  const { t } = useTranslation(['pages/adHocDesigner', 'common']);
  const { config } = page;
  const { chartType } = config;
  const query = viewOf(config);
  const preview = useRef<PreviewHandle>(null);
  /** What a dialog shows in the chart before it holds. */
  const [tried, setTried] = useState<typeof config>();
  // A config on trial changes the binding and the widget, but shelves, menus and panels go on
  // showing the page's own config.
  const { binding, widget } = useMemo(
    () => widgetOfPage(tried ? { ...page, config: tried } : page, dataSets),
    [page, tried, dataSets],
  );
  const [typesHeight, setTypesHeight] = useState(TYPES.size);
  const [filtersHeight, setFiltersHeight] = useState(FILTERS.size);
  const [dataWidth, setDataWidth] = useState(DATA.size);

  // An edit that hands back the same object counts as no change and is not reported. Edits must
  // therefore return a new object and leave config itself untouched.
  const change = (next: typeof config, key?: string) => {
    if (next !== config) onConfigChange(next, key);
  };
  // Fields that don't belong in the drill path cause a warning, but whatever config the drop
  // results in is still applied.
  const dropDrill = (event: DragEvent, root: ShelfField) => {
    const { config: next, hasStrangers } = dropDrillLevels(config, root, readDraggedFields(event));
    if (hasStrangers) feedback?.message.warning(t('strangeDrillLevel'));
    change(next);
  };
  const drag = useChipDrag({ config, onChange: change, onDrillDrop: dropDrill });
  // These two serve callbacks that finish long after the render that made them, such as a
  // dialog's: their own config may be outdated by then, and writing it back would undo newer
  // edits.
  const latest = useRef(change);
  const latestConfig = useRef(config);
  // Without a dependency list this runs after every render, and as a layout effect it does so
  // before the browser paints, so the refs match what the user sees.
  useLayoutEffect(() => {
    latest.current = change;
    latestConfig.current = config;
  });
  // The edit is a function of the config, not a finished config, so that it can be applied to the
  // newest one.
  const onLatest = (edit: (own: typeof config) => typeof config) => latest.current(edit(latestConfig.current));
  const mark = async (field: ShelfField, place: ShelfPlace) => {
    // Used twice: for the trial in the chart and for the final result. Both replace the warn of
    // the field at this place and keep its other properties.
    const marked = (warn: ShelfField['warn']) => (own: typeof config) =>
      updateShelfField(own, place, (latestField) => ({ ...latestField, warn }));
    const context = panelContext(
      () => widget,
      () => preview.current?.widget(),
    );
    // An undefined value ends the trial, and the chart returns to the page's own config.
    const onTry = (warn: ShelfField['warn']) => setTried(warn && marked(warn)(latestConfig.current));
    const warn = await editMarks({ field, binding, context, onTry });
    // Without a result from the dialog, the config stays as it was.
    if (warn) onLatest(marked(warn));
  };
  const menus = { config, dataSets, onChange: change, onLatest, onMark: mark, t: t as never };
  // Row fields show their drill path, as in "Region › City", filters add their conditions, and
  // measures add their aggregate, as in "Sales (Sum)". A partition field on the measures shelf
  // shows its path alone.
  const textOf = (shelf: ShelfKey) => (field: ShelfField) => {
    // The first level is skipped because the field itself already leads the path.
    const levels = shelf === 'rows' ? getQueryDrillPath(query, field).slice(1) : [];
    const path = [field, ...levels].map(nameOf).join(' › ');
    if (shelf === 'filters') return `${path} ${describeConditions(field)}`.trim();
    const isValue = shelf === 'measures' && field.role !== 'partition';
    return isValue ? `${path} (${getAggregateLabel(field, shelf, chartType, t as never)})` : path;
  };
  // The index is the current length of the shelf, so the field goes to its end: with two fields
  // there, it is dropped at index 2. It takes the same path as a dragged field, so the rules of
  // dropping hold here too.
  const addTo = (queryKey: ShelfKey, field: AnyField) =>
    change(dropFields(config, { queryKey, index: query[queryKey].length }, [field]));
  const adder = (queryKey: ShelfKey, name: string) => (
    <AddField name={name} items={fieldItems(dataSets, (field) => addTo(queryKey, field))} />
  );
  // The filters shelf gets no button of its own, as the header above it already has one.
  const shelf = (queryKey: ShelfKey, label: string) => (
    <Shelf
      queryKey={queryKey}
      label={label}
      fields={query[queryKey]}
      drag={drag}
      add={queryKey !== 'filters' && adder(queryKey, label)}
      textOf={textOf(queryKey)}
      menuOf={(field, index) => shelfMenu(menus, queryKey, field, index)}
    />
  );
  const addField = (field: AnyField) => {
    // A detail table shows no rows or columns shelf, so there even a dimension goes to the
    // measures. In other types the kind of field decides.
    const isValue = chartType === DETAIL_TABLE || isMeasureColumn(field);
    addTo(isValue ? 'measures' : 'rows', field);
  };

  const [isExporting, exportExcel] = useSingleRun(async () => {
    const drawn = preview.current?.widget();
    // With nothing drawn, or a chart without data, the export ends without a message.
    if (!drawn?.getData().data.length) return;
    try {
      // The element is sure to be there, since the drawn widget was just read from the same handle
      // and nothing has been awaited in between.
      const image = await captureChartImage(preview.current!.element);
      const { count } = await exportComponent({ name: page.name, binding, drawn, image, isAlone: true });
      // An empty export is thrown into the catch below, so it counts as a failure: the user sees
      // the general message, and this text goes to the console.
      if (count === 0) throw new Error('没有可导出的组件数据');
      feedback?.message.success(t('exported'));
    } catch (error) {
      console.error('导出组件 Excel 失败:', error);
      feedback?.message.error(t('notExported'));
    }
  });

  // Tables get other names for their shelves and an extra panel of attributes.
  const isTable = [DETAIL_TABLE, 'GroupTable', CROSS_TABLE].includes(chartType);
  return (
    <div className="yqt-adhoc-component" style={{ gridTemplateColumns: `${dataWidth}px 240px minmax(560px, 1fr)` }}>
      <div className="yqt-adhoc-column">
        <DataPanel dataSets={dataSets} isLoading={dataSetsLoading} onAddData={onAddData} onAddField={addField}>
          <div className="yqt-adhoc-filters" style={{ height: filtersHeight }}>
            <ResizeHandle
              label={t('resizeFilters')}
              edge="top"
              size={filtersHeight}
              min={FILTERS.min}
              maxOf={restOf}
              onResize={setFiltersHeight}
            />
            <header>
              <h2>{t('filters')}</h2>
              {adder('filters', t('filters'))}
              <Button
                type="text"
                size="small"
                disabled={query.filters.length === 0}
                onClick={() => change({ ...config, query: { ...query, filters: [] } })}
              >
                {t('clear')}
              </Button>
            </header>
            {shelf('filters', t('filters'))}
          </div>
        </DataPanel>
        <ResizeHandle
          label={t('resizeData')}
          edge="right"
          size={dataWidth}
          min={DATA.min}
          maxOf={() => DATA.max}
          onResize={setDataWidth}
        />
      </div>
      <div className="yqt-adhoc-column">
        <section className="yqt-adhoc-chart-types" style={{ height: typesHeight }} aria-label={t('chartType')}>
          <h2>{t('chartType')}</h2>
          <ChartTypes chartType={chartType} onChange={(type) => change(withChartType(config, type))} />
          <ResizeHandle
            label={t('resizeTypes')}
            edge="bottom"
            size={typesHeight}
            min={TYPES.min}
            maxOf={restOf}
            onResize={setTypesHeight}
          />
        </section>
        <PropertyPanel config={config} widget={widget} drawn={() => preview.current?.widget()} onChange={change}>
          <EncodingPanel
            config={config}
            dataSets={dataSets}
            onChange={change}
            textOf={(field) => nameOf(field)}
            menuOf={(field, channel, index) => channelMenu(menus, channel, field, index)}
          />
          {isTable && <TableAttributes config={config} onChange={change} onLatest={onLatest} />}
        </PropertyPanel>
      </div>
      <div className="yqt-adhoc-column">
        {chartType !== 'Richtext' && (
          <div className="yqt-adhoc-shelves">
            {chartType !== DETAIL_TABLE && shelf('rows', t(isTable ? 'tableRows' : 'rows'))}
            {chartType !== DETAIL_TABLE && shelf('columns', t(isTable ? 'tableColumns' : 'columns'))}
            {shelf('measures', t(chartType === DETAIL_TABLE ? 'fields' : 'measures'))}
            <Tooltip title={t('exportExcel')}>
              <Button
                type="text"
                size="small"
                icon={<DownloadOutlined />}
                aria-label={t('exportExcel')}
                disabled={dataSetsLoading || binding.error !== '' || binding.fieldNames.length === 0}
                loading={isExporting}
                onClick={() => void exportExcel()}
              />
            </Tooltip>
          </div>
        )}
        <section className="yqt-adhoc-canvas" aria-label={t('preview')}>
          <Preview
            ref={preview}
            {...{ page, widget, dataSets }}
            error={binding.error}
            isLoading={dataSetsLoading}
            onColumns={(basic) => change(withSettings(config, 'chart', { basic }))}
          />
        </section>
      </div>
    </div>
  );
}
