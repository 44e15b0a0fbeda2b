/*
 * Joins a template to a report without letting their names collide. The datasets get free names
 * first, then the sheets, and the template's contents are rewritten with both maps before the
 * sheets are put together. Names in the report stay as they are; those of the template give way.
 * The layout that a report sets for all its sheets is written into each sheet, since the two may
 * differ in it.
 */
import type { ParamsConfig, QueryParam } from '../../../contracts/query';
import type { ReportV2Config, TemplateSheet } from '../../../contracts/reportTemplate';
import type { ReportDatasetEntry } from '../../../contracts/sheet';
import type { Json } from '../../../contracts/widget';
import { isSameName, renameSheet } from '../../../kernel/cells/references';
import { isRecord, recordOf } from '../../../kernel/records';
import { isAsTree, isInColumns } from '../../engine/analyze/reportSettings';
import { freeName as freeSheetName } from '../../grid/workbook/sheetNames';
import { freeName, isTaken, renameDatasets } from '../engine/sources';

interface Report {
  config: ReportV2Config;
  datasets: readonly ReportDatasetEntry[];
}

/** Formulas, links to sheets and all else that names a sheet, with the new names. */
export function renameSheets<Value>(value: Value, names: ReadonlyMap<string, string>): Value {
  const rename = (text: string) => {
    let renamed = text;
    // The names are replaced one after the other, each in the result of the last. This works only
    // if no new name is also an old one, which `appendTemplate` sees to.
    for (const [before, after] of names) renamed = renameSheet(renamed, before, after);
    return renamed;
  };
  const walk = (part: unknown): unknown => {
    // Only texts that begin with "=" are formulas. Other text stays, even if it happens to contain
    // the name of a sheet.
    if (typeof part === 'string') return part.startsWith('=') ? rename(part) : part;
    if (Array.isArray(part)) return part.map(walk);
    if (!isRecord(part)) return part;
    const copy = Object.fromEntries(Object.entries(part).map(([key, member]) => [key, walk(member)]));
    const isSheetLink = Number(part.type) === 3 && typeof part.url === 'string' && 'openType' in part;
    // The link holds the bare name and not a formula, so the walk above has left it alone. It is
    // looked up by the original `url`.
    const target = isSheetLink && [...names].find(([before]) => isSameName(before, String(part.url)));
    return target ? { ...copy, url: target[1] } : copy;
  };
  return walk(value) as Value;
}

/** A sheet that says itself how it is laid out, whatever report it comes into. */
function withOwnStyle(sheet: TemplateSheet, view: unknown): TemplateSheet {
  const { columnsReport, treeReport } = sheet;
  // Columns go before the tree: a sheet for which both would hold gets only the columns enabled.
  // Settings that a sheet doesn't have are not added.
  const inColumns = isInColumns(columnsReport, view);
  return {
    ...sheet,
    ...(columnsReport && { columnsReport: { ...columnsReport, enabled: inColumns } }),
    ...(treeReport && { treeReport: { ...treeReport, enabled: !inColumns && isAsTree(treeReport, view) } }),
  };
}

const parametersOf = ({ parameters }: ReportV2Config): readonly QueryParam[] =>
  (parameters as Partial<ParamsConfig> | undefined)?.paramsManagement?.paramsConfig ?? [];

/** The parameters of both. One that both have keeps the settings of the report. */
function joinParameters(report: ReportV2Config, template: ReportV2Config): unknown {
  const known = parametersOf(report);
  const added = parametersOf(template).filter(({ name }) => !known.some((entry) => entry.name === name));
  // Nothing to add, so the report's parameters go back untouched, undefined included.
  if (added.length === 0) return report.parameters;
  // New ids lie above the clock and above all known ones; an id that isn't a number counts as 0.
  // With the ids 5 and 8 and a clock of 1000, two added parameters get 1001 and 1002.
  const first = Math.max(Date.now(), ...known.map(({ id }) => Number(id) || 0)) + 1;
  const paramsConfig = [...known, ...added.map((entry, place) => ({ ...entry, id: first + place }))];
  // The report is spread last and wins where both have a setting.
  const base: Json = { ...recordOf(template.parameters), ...recordOf(report.parameters) };
  return { ...base, paramsManagement: { ...recordOf(base.paramsManagement), paramsConfig } };
}

/** Puts the sheets and datasets of a template behind those of a report, under names that are free there. */
export function appendTemplate(report: Report, template: Report): Report & { firstSheet: number } {
  const sources = new Map<string, string>();
  const datasets = [...report.datasets];
  for (const { oname, ...entry } of template.datasets) {
    // The template's other names are avoided as well, or a new name could meet a dataset that is
    // still to come.
    const others = template.datasets.filter(({ name }) => name !== entry.name);
    const name = isTaken(entry.name, datasets) ? freeName(entry.name, [...datasets, ...others]) : entry.name;
    if (name !== entry.name) sources.set(entry.name, name);
    // Formulas may call it by this one, too.
    const isFree = oname !== undefined && !isTaken(oname, datasets);
    // The second name is taken in the report, so formulas that use it are led to `name` and the
    // entry loses it.
    if (oname !== undefined && !isFree) sources.set(oname, name);
    datasets.push({ ...entry, name, ...(isFree && { oname }), ...{ id: name, path: name, sourceRef: name } });
  }

  const own = template.config.sheets.map(({ name }) => name);
  const taken = report.config.sheets.map(({ name }) => name);
  const names = new Map<string, string>();
  for (const name of own) {
    if (!taken.some((other) => isSameName(other, name))) {
      taken.push(name);
      continue;
    }
    // `own` is in the list so that no new name equals another one of the template. If it has both
    // 账单 and 账单(1), the first can't become 账单(1), which the next replacement might rename again.
    const next = freeSheetName(name, [...taken, ...own]);
    names.set(name, next);
    taken.push(next);
  }
  const renamed = renameSheets(renameDatasets(template.config, sources), names);
  // A sheet's own name is plain text, which `renameSheets` passes over, so the new one is set
  // here.
  const sheets = renamed.sheets.map((sheet) => ({
    ...withOwnStyle(sheet, renamed.viewReportType),
    name: names.get(sheet.name) ?? sheet.name,
  }));
  const all = [...report.config.sheets.map((sheet) => withOwnStyle(sheet, report.config.viewReportType)), ...sheets];
  const styles = new Set(
    all.flatMap(({ columnsReport, treeReport }) => [
      ...(columnsReport?.enabled ? [1] : []),
      ...(treeReport?.enabled ? [2] : []),
    ]),
  );
  const { viewReportType: _, ...root } = report.config;
  // With columns in one sheet and a tree in another there is no common setting, and the sheets
  // speak for themselves. Columns alone give 1, a tree alone 2, neither 0.
  const view = styles.size > 1 ? {} : { viewReportType: [...styles][0] ?? 0 };
  const parameters = joinParameters(report.config, renamed);
  // With two sheets in the report `firstSheet` is 2, the index of the first one that was added.
  return {
    config: { ...root, ...view, ...(parameters !== undefined && { parameters }), sheets: all },
    datasets,
    firstSheet: report.config.sheets.length,
  };
}
