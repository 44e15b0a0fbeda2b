/*
 * Shows dialogs about one component on the dashboard: its facts, the conditions that narrow it,
 * its detail rows and an enlarged drawing. One frame picks the content and width by kind and
 * passes the same props to whichever content it shows. Facts come from the chart's settings and
 * the component's page, conditions and the enlarged drawing from the running dashboard, and detail
 * rows from a fresh query. The component may be gone while its widget still stands, so the
 * contents that use it have an answer for that case.
 */
import { Descriptions, Empty, Table } from 'antd';
import { useEffect, useMemo, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import type { LMChart } from '../../../../../charts/core/LMChart';
import type { BoundField, ChartOptionV2, DataBlock } from '../../../../../contracts/widget';
import type { AdHocDataSet } from '../../../../../contracts/workspace';
import { recordsIn } from '../../../../../kernel/records';
import { biAdHocAnalysisData } from '../../../../../services/datasheet';
import { getShareUID } from '../../../../../shell/core/shareIdentity';
import { BasicModal } from '../../../../../shell/ui/dialog/BasicModal';
import { LoadFailed } from '../../../../../shell/ui/feedback/LoadFailed';
import { useLoaded } from '../../../../../shell/ui/hooks/useLoaded';
import { Loading } from '../../../../../shell/ui/page/Loading';
import { displayText } from '../../../../../widgets/base/texts';
import { paletteEntry } from '../../../../palette';
import { LMDashboard } from '../../../../runtime/LMDashboard';
import { activeScope, isFilterControl } from '../../../../runtime/routing/filters';
import { asDashboard } from '../../../chart/asDashboard';
import type { ComponentPage } from '../../../chart/component';
import { widgetName } from '../../../filters/targets';
import { normalizeChartDataset } from '../../../query/answer';
import { bindingOfPage } from '../../../query/binding';
import { describeConditions } from '../../../query/describeConditions';
import { buildAdHocExcelExportModel } from '../../../query/exportTable';
import { nameOf } from '../../../query/fields';
import { buildAdHocAnalysisRequest } from '../../../query/request';
import { t as engineText } from '../../../texts';
import { chosenText } from '../../../titles/showValues';
import type { Board } from '../Board';

export type DialogKey = 'info' | 'filter' | 'detail' | 'enlarge';

interface DialogProps {
  board: Board;
  chart: ChartOptionV2;
  /** None: the component is gone. */
  component: ComponentPage | undefined;
  dataSets: readonly AdHocDataSet[];
}

/**
 * Pixels for the short lists, shares of the window for the table and the drawing, which need the
 * room.
 */
const WIDTHS: Readonly<Record<DialogKey, number | string>> = {
  info: 520,
  filter: 520,
  detail: '80vw',
  enlarge: '90vw',
};
/**
 * Keys match DialogKey, so a new kind needs an entry here and in WIDTHS, besides its texts.
 */
const CONTENTS = { info: Info, filter: Filters, detail: Details, enlarge: Enlarged };

/** What else there is to know of a component on the dashboard. */
export function ComponentDialog({ kind, onClose, ...props }: DialogProps & { kind: DialogKey; onClose(): void }) {
  const { t } = useTranslation('pages/adHocDashboard');
  const Content = CONTENTS[kind];
  return (
    <BasicModal
      open
      title={t('dialogOf', { name: widgetName(props.chart), kind: t(`dialogs.${kind}`) })}
      width={WIDTHS[kind]}
      showFooter={false}
      maskClosable
      onCancel={onClose}
    >
      <Content {...props} />
    </BasicModal>
  );
}

function Info({ chart, component, dataSets }: DialogProps) {
  const { t } = useTranslation('pages/adHocDashboard');
  // No fields at all give an empty string, which turns into a dash.
  const names = (fields: unknown) =>
    (recordsIn(fields) as unknown as BoundField[]).map(({ name }) => name).join(displayText('、')) || '—';
  // Ids are compared as strings, so a data set with the number 12 matches "12". A chart without a
  // source has undefined here, which equals no string, and the row shows a dash.
  const dataSet = dataSets.find(({ id }) => String(id) === chart.extensions.adHocSource?.dataSetId);
  // The keys also pick the labels from the texts under "infos".
  const rows = [
    ['component', component?.name ?? engineText('componentGone')],
    ['chartType', paletteEntry(chart.type)?.text ?? chart.type],
    ['dataSet', dataSet?.name ?? '—'],
    ['dimensions', names(chart.dimensions)],
    ['measures', names(chart.measures)],
  ] as const;
  return (
    <Descriptions
      column={1}
      size="small"
      bordered
      items={rows.map(([key, children]) => ({ key, children, label: t(`infos.${key}`) }))}
    />
  );
}

/** What leaves rows out at the moment: the component itself, controls of the dashboard, and clicks in other widgets. */
function Filters({ board, chart, component }: DialogProps) {
  const { t } = useTranslation('pages/adHocDashboard');
  const dashboard = board.dashboard as LMDashboard;
  // Expects the widget to be drawn on the dashboard, since the router is asked about the live
  // widget and not about its settings.
  const widget = dashboard.charts[chart.id]!;
  const own = component?.config.query.filters ?? [];
  // Only filter controls are asked for their scope, and a control counts if this chart is among
  // its present targets. Ids are compared as strings here too.
  const controls = Object.values(dashboard.charts).filter(
    (control) => isFilterControl(control) && activeScope(control).some(({ id }) => String(id) === String(chart.id)),
  );
  // The order is the component's own conditions, then controls, then clicks in other widgets.
  // Entries whose text is empty are left out, so if none has a text the dialog says that there are
  // no filters.
  const rows = [
    ...own.map((field) => [nameOf(field), describeConditions(field)]),
    ...controls.map((control) => [widgetName(control.getOption()), chosenText(control.getCurrentValue?.() ?? [])]),
    ...dashboard.linkageRouter.questionsFor(widget).map(({ filed, conditions }) => [filed, chosenText(conditions)]),
  ].filter(([, text]) => text);
  if (rows.length === 0) return <Empty image={Empty.PRESENTED_IMAGE_SIMPLE} description={t('noFilters')} />;
  // The index serves as key because two sources can name the same field.
  return (
    <Descriptions
      column={1}
      size="small"
      bordered
      items={rows.map(([label, children], key) => ({ key, label, children }))}
    />
  );
}

/** The rows behind the component, whatever the dashboard leaves of them. */
function Details({ component, dataSets }: DialogProps) {
  const { t } = useTranslation('pages/adHocDashboard');
  // Kept between renders, so the binding is worked out again only when the component or the data
  // sets change.
  const binding = useMemo(() => component && bindingOfPage(component.config, dataSets), [component, dataSets]);
  // The first reason that applies is shown: no component, an error of the binding, or no fields.
  // An empty string means that the rows can be asked for, and only then may the binding be used
  // without a check.
  const refusal = !binding
    ? engineText('componentGone')
    : binding.error || (binding.fieldNames.length === 0 ? t('needsFields') : '');
  // The request is built from the component's binding alone, so what is chosen on the dashboard
  // has no part in it.
  const { value, hasFailed, reload } = useLoaded(refusal ? undefined : binding!.dataSetId, async (id) => {
    const params = buildAdHocAnalysisRequest(binding!);
    const answer = await biAdHocAnalysisData<DataBlock>({ id, params }, getShareUID());
    // The rows take the form of the Excel export, which gives a list of titles and rows whose
    // cells stand in the same order.
    return buildAdHocExcelExportModel(normalizeChartDataset(answer, binding!), binding!);
  });
  // Must come before the check for a value: with a refusal no rows are asked for, and the loading
  // sign would never go away.
  if (refusal) return <Empty image={Empty.PRESENTED_IMAGE_SIMPLE} description={refusal} />;
  if (hasFailed) return <LoadFailed title={t('detailsNotLoaded')} onRetry={() => void reload()} />;
  if (!value) return <Loading loading />;
  // A virtual table needs its scroll sizes as numbers. The width follows the columns: 6 of them at
  // 140 give 840.
  return (
    <Table<{ key: number; row: readonly unknown[] }>
      size="small"
      virtual
      scroll={{ y: 480, x: value.columns.length * 140 }}
      pagination={false}
      columns={value.columns.map((title, place) => ({
        key: place,
        title,
        width: 140,
        ellipsis: true,
        // Null and undefined become an empty cell, while 0 and false keep their text.
        render: (_, { row }) => String(row[place] ?? ''),
      }))}
      dataSource={value.rows.map((row, key) => ({ key, row }))}
    />
  );
}

/** The widget alone, with the rows that it shows on the dashboard. */
function Enlarged({ board, chart }: DialogProps) {
  const place = useRef<HTMLDivElement>(null);
  // Runs once the dialog's element is in the page, because its measured width and height become
  // the size of the new dashboard.
  useEffect(() => {
    const element = place.current!;
    // Taken from the board, so that the copy follows the same theme as the page.
    const { appearanceVersion, visualTheme } = board.config;
    const size = { width: element.clientWidth, height: element.clientHeight };
    // The rows are read once from the live widget and then answer the copy's request for data, so
    // no query is sent and what others have filtered stays filtered.
    const rows = (board.dashboard.charts[chart.id] as unknown as LMChart).getData();
    const own = LMDashboard.create(
      element,
      { ...asDashboard(chart, size), appearanceVersion, visualTheme },
      { options: { staticPath: '/static', widgetData: () => Promise.resolve(rows) } },
    );
    void own.updateData([]);
    // The copy is a dashboard of its own and must be destroyed when the dialog closes, and also
    // before another chart is drawn into the same element.
    return () => own.destroy();
  }, [board, chart]);
  return <div ref={place} className="yqt-adhoc-enlarged" />;
}
