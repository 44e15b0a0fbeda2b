import type { DataRequest, WidgetData } from '../../../contracts/dashboard';
import type { DataBlock } from '../../../contracts/widget';
import type { AdHocDataSet, AdHocPage } from '../../../contracts/workspace';
import { CannotAsk } from '../../runtime/data/CannotAsk';
import { isFilterWidget } from '../filters/targets';
import { t } from '../texts';
import { normalizeChartDataset } from './answer';
import { resolveAdHocChartBinding } from './binding';
import { controlRows } from './controlRows';
import { buildAdHocAnalysisRequest } from './request';

interface Workspace {
  pages: readonly AdHocPage[];
  dataSets: readonly AdHocDataSet[];
}

/**
 * The one road by which components get their rows, on their own page, on dashboards and in documents: a widget shows what its
 * component page asks for now, with the filters that hold for the widget. Those that ask for the same share one request. Filter
 * controls get what there is to choose from.
 */
export function createWidgetData(workspace: () => Workspace, ask: DataRequest): WidgetData {
  const underWay = new Map<string, Promise<DataBlock>>();
  const share = (request: Parameters<DataRequest>[0]): Promise<DataBlock> => {
    const key = JSON.stringify(request);
    const answer = underWay.get(key) ?? ask(request).finally(() => underWay.delete(key));
    underWay.set(key, answer);
    return answer;
  };
  return (widget, runtimeFilters) => {
    const { extensions, type } = widget;
    const { pages, dataSets } = workspace();
    if (isFilterWidget(widget)) return controlRows(widget, dataSets, share);
    const { pageId } = extensions.adHocSource ?? {};
    if (pageId === undefined) return undefined;
    const page = pages.find(({ id }) => String(id) === String(pageId));
    if (page?.pageKind !== 'component') return Promise.reject(new CannotAsk(t('componentGone')));
    const binding = resolveAdHocChartBinding(page.config.query, dataSets, page.config.chartType || type);
    if (binding.error) return Promise.reject(new CannotAsk(binding.error));
    if (binding.fieldNames.length === 0) return undefined;
    const request = {
      id: binding.dataSetId,
      params: buildAdHocAnalysisRequest(binding, { runtimeFilters, dataSets }),
    };
    const { row } = request.params;
    return share(request).then((rows) => {
      const named = normalizeChartDataset(rows, binding);
      return row > 0 && named.data.length >= row ? { ...named, isCut: true } : named;
    });
  };
}
