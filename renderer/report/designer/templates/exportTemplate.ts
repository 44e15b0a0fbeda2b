/*
 * Makes a template from a report's configuration and datasets in fixed steps, telling the progress
 * at each. It collects the sources, fetches sample rows for them one by one, and puts
 * configuration and samples together. A failed fetch becomes a warning and the work goes on; a
 * missing configuration ends it with an error.
 */
import type { ReportV2Config } from '../../../contracts/reportTemplate';
import type { ReportDatasetEntry } from '../../../contracts/sheet';
import type { SpreadsheetTemplate } from '../../../services/spreadsheetTemplates';
import { SAMPLE_ROWS, sampleRows } from './samples';
import { collectSources, type SourceRecord, templateConfig, templateData } from './sources';

type Step = 'read-config' | 'analyze-sources' | 'fetch-sample-data' | 'generate-template' | 'done';

export interface ExportProgress {
  step: Step;
  percent: number;
  message: string;
  current?: number;
  total?: number;
  source?: SourceRecord;
}

interface TemplateExport {
  designerData: { config?: ReportV2Config; data: readonly ReportDatasetEntry[] };
  name?: string;
  /** Gives rows of a dataset in any form. Without it those that the report has itself are taken. */
  fetchSampleRows?(source: SourceRecord, place: { limit: number; index: number; total: number }): unknown;
  sampleLimit?: number;
  onProgress?(progress: ExportProgress): void;
}

/** Makes a template of a report. A dataset whose rows don't come is in it without rows, with a warning. */
export async function exportSpreadsheetTemplate({
  designerData: { config, data },
  name,
  fetchSampleRows = ({ dataItem }) => dataItem,
  sampleLimit: limit = SAMPLE_ROWS,
  onProgress,
}: TemplateExport) {
  const tell = (step: Step, percent: number, message: string, more: Partial<ExportProgress> = {}) =>
    onProgress?.({ step, percent, message, ...more });
  tell('read-config', 5, '正在读取当前报表配置');
  if (!config) throw new Error('缺少电子表格配置');
  const dataSources = collectSources(config, data);
  const total = dataSources.length;
  tell('analyze-sources', 15, '正在分析数据源', { total });
  const samples = new Map<string, unknown[]>();
  const warnings: { source: string; message: string }[] = [];
  // One after the other: the server has other readers, too.
  for (const [index, source] of dataSources.entries()) {
    const current = index + 1;
    // Fetching takes the stretch from 15 to 75. Three datasets start at 15, 35 and 55. Without
    // datasets the loop doesn't run, so nothing is divided by 0.
    const percent = 15 + Math.round((60 * index) / total);
    tell('fetch-sample-data', percent, `正在获取样例数据 ${current}/${total}`, { current, total, source });
    try {
      // `sampleRows` stands inside the `try`, too, so rows that it can't read lead to a warning
      // like a failed request.
      samples.set(source.name, sampleRows(await fetchSampleRows(source, { limit, index, total }), limit));
    } catch (error) {
      // Anything thrown that isn't an `Error`, or has no message, gets the general text.
      const message = (error instanceof Error && error.message) || '样例数据获取失败';
      warnings.push({ source: source.name, message });
    }
  }
  tell('generate-template', 85, '正在转换为模板 JSON');
  // For a dataset that failed, `samples` has no entry and `templateData` receives undefined.
  const template: SpreadsheetTemplate = {
    name: name || '未命名电子表格模板',
    thumbnail: '',
    config: templateConfig(config),
    data: dataSources.map((source) => templateData(source, samples.get(source.name))),
  };
  tell('done', 100, '模板已生成');
  return { template, dataSources, warnings };
}
