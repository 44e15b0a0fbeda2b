import type { ReportV2Config, TemplateSheet } from '../../contracts/reportTemplate';
import type { ReportDataset, SpreadData } from '../../contracts/sheet';
import { parseRange } from '../../kernel/cells/addresses';
import { deepCopy, isMissing } from '../../kernel/records';
import { converters } from '../grid/legacy/converters';
import { type HeaderStates, withHeaderStates } from '../grid/loading/headerState';
import { addWarn } from '../grid/warnings';
import { ROOT_LEVEL_KEYS } from '../template/detect';
import { v2ToInternal } from '../template/toInternal';
import { _pivot } from './index';
import { ptox } from './output';

/** Ranges that can't be read would keep the whole report from opening. */
const readable = (sheet: TemplateSheet): TemplateSheet => ({
  ...sheet,
  merges: sheet.merges?.filter((range) => range && parseRange(range)),
  groups: sheet.groups?.filter((group) => typeof group?.range === 'string' && parseRange(group.range)),
});

/** Datasets that have another name since, under the one by which the cells of a sheet know them. */
function renamed(sheet: TemplateSheet | undefined, datasets: readonly ReportDataset[]): ReportDataset[] {
  const known = new Set(datasets.map(({ name }) => name));
  return (Array.isArray(sheet?.dataSources) ? sheet.dataSources : []).flatMap((source) => {
    const { displayName, sourceRef } = source ?? {};
    const isOwn = ({ name, id }: ReportDataset) =>
      (displayName !== undefined && name === displayName) || (!isMissing(id) && String(id) === String(sourceRef));
    const dataset = source?.name && !known.has(source.name) && datasets.find(isOwn);
    return dataset ? { ...dataset, name: source.name } : [];
  });
}

/** The sheets of a report that the newer engine has refused, over rows that have been read. */
export function expandOlder(
  config: ReportV2Config,
  datasets: readonly ReportDataset[],
  headers?: HeaderStates,
): SpreadData {
  const { sheets: shown } = withHeaderStates({ ...config, sheets: config.sheets.map(readable) }, headers);
  const entries = v2ToInternal({ ...config, sheets: shown });
  // What stands in the first sheet is true of all.
  const ofReport = Object.fromEntries(
    [...ROOT_LEVEL_KEYS, 'paramsConfig'].flatMap((key) => {
      const value = entries[0]?.SheetData[key];
      return value === undefined ? [] : [[key, deepCopy(value)]];
    }),
  );
  const sheets = entries.map(({ name, SheetData }, place) => {
    const option = converters({ name, SheetData: { ...SheetData, ...ofReport } });
    return _pivot(option, [...datasets, ...renamed(shown[place], datasets)]);
  });
  const [records, , hasWarnings] = ptox(sheets, 0, 'report');
  if (hasWarnings) addWarn(records);
  return records;
}
