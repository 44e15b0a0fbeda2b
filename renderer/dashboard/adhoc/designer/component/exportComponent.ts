import type { DataBlock } from '../../../../contracts/widget';
import type { AdHocChartBinding } from '../../../../contracts/workspace';
import { biAdHocAnalysisData } from '../../../../services/datasheet';
import { getShareUID } from '../../../../shell/core/shareIdentity';
import type { ComponentPage } from '../../chart/component';
import { exportAdHocComponentExcel } from '../../export/component';
import type { ChartPicture } from '../../export/sheets';
import { normalizeChartDataset } from '../../query/answer';
import { forExport } from '../../query/binding';
import { buildAdHocAnalysisRequest } from '../../query/request';
import { t } from '../../texts';

/** The name of a page as that of a file. */
export const fileNameOf = (name: unknown): string =>
  String(name ?? '')
    .replace(/[\\/:*?"<>|]/g, '_')
    .trim() || t('componentData');

/** Saves all data of a component, of which its page may show the first rows alone. Without any it saves nothing and says so. */
export async function exportComponent(
  { name, config }: ComponentPage,
  binding: AdHocChartBinding,
  image: ChartPicture | undefined,
): Promise<boolean> {
  if (binding.error || !binding.dataSetId) throw new Error(binding.error || t('noDataSet'));
  const asked = forExport(binding, config.chartType);
  const params = buildAdHocAnalysisRequest(asked, { row: 0 });
  const answer = await biAdHocAnalysisData<DataBlock>({ id: binding.dataSetId, params }, getShareUID());
  const dataset = normalizeChartDataset(answer, asked);
  if (dataset.data.length === 0) return false;
  await exportAdHocComponentExcel({ dataset, binding: asked, fileName: fileNameOf(name), image });
  return true;
}
