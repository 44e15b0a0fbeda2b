import type { LMChart } from '../../../../charts/core/LMChart';
import type { DataBlock } from '../../../../contracts/widget';
import type { AdHocChartBinding } from '../../../../contracts/workspace';
import { biAdHocAnalysisData } from '../../../../services/datasheet';
import { getShareUID } from '../../../../shell/core/shareIdentity';
import { exportAdHocComponentExcel } from '../../export/component';
import type { ChartPicture } from '../../export/sheets';
import { normalizeChartDataset } from '../../query/answer';
import { componentTable } from '../../query/exportTable';
import { buildAdHocAnalysisRequest, DEFAULT_CHART_DATA_ROWS } from '../../query/request';
import { t } from '../../texts';

/** The name of a page as that of a file. */
export const fileNameOf = (name: unknown): string =>
  String(name ?? '')
    .replace(/[\\/:*?"<>|]/g, '_')
    .trim() || t('componentData');

interface ComponentExport {
  name: string;
  binding: AdHocChartBinding;
  drawn: LMChart;
  image: ChartPicture | undefined;
  /** Whether nothing but the component itself says which rows it has. */
  isAlone: boolean;
}

/**
 * Saves what a component shows, and of one that shows the first rows alone all of them, unless a dashboard filters them. Answers how
 * many rows it has saved, of which it says whether there may be more.
 */
export async function exportComponent({ name, binding, drawn, image, isAlone }: ComponentExport) {
  const isLong = !binding.rawRows && drawn.dataHandler.originalData.data.length >= DEFAULT_CHART_DATA_ROWS;
  const table = componentTable(drawn, binding, isLong && isAlone ? await readAll(binding) : undefined);
  const count = table?.rows.length ?? 0;
  if (table && count > 0) await exportAdHocComponentExcel({ table, fileName: fileNameOf(name), image });
  return { count, isCut: isLong && !isAlone };
}

async function readAll(binding: AdHocChartBinding): Promise<DataBlock> {
  const params = buildAdHocAnalysisRequest(binding, { row: 0 });
  const answer = await biAdHocAnalysisData<DataBlock>({ id: binding.dataSetId, params }, getShareUID());
  return normalizeChartDataset(answer, binding);
}
