import type { Expansion, ReportV2Config } from '../../contracts/reportTemplate';
import type { Json } from '../../contracts/widget';
import { deepCopy, isAbsent, isRecord, type PlainRecord, recordOf, recordsIn } from '../../kernel/records';
import { PARAMS_LEGACY_KEY, ROOT_LEVEL_KEYS, SHEET_LEVEL_KEYS } from './detect';
import { type Loss, readSheet } from './readSheet';

/** The order of the codes by which older templates name an expansion. */
export const EXPANSIONS: readonly Expansion[] = ['none', 'down', 'right', 'both'];

/** What a code or name of an expansion means for a cell. */
export function expansionToFlags(value: unknown): { expandDown: boolean; expandRight: boolean } {
  const name = EXPANSIONS[Number(value)] ?? value;
  return { expandDown: name === 'down' || name === 'both', expandRight: name === 'right' || name === 'both' };
}

/** A stored cell has two flags. A name or code beside them says nothing more. */
function normalizeCellExpansion(cell: PlainRecord): void {
  const expansion = cell.expansion ?? cell.Expansion;
  if (!('expandDown' in cell || 'expandRight' in cell) && !isAbsent(expansion)) {
    for (const [flag, isSet] of Object.entries(expansionToFlags(expansion))) if (isSet) cell[flag] = true;
  }
  delete cell.expansion;
  delete cell.Expansion;
}

/** The query's parameters and the buttons: gaps in these lists, and what is no list, say nothing. */
function readLists(config: PlainRecord): void {
  if ('toolbarButtonList' in config) {
    if (Array.isArray(config.toolbarButtonList)) config.toolbarButtonList = recordsIn(config.toolbarButtonList);
    else delete config.toolbarButtonList;
  }
  const { paramsManagement } = recordOf(config.parameters) as { paramsManagement?: unknown };
  if (isRecord(paramsManagement) && 'paramsConfig' in paramsManagement) {
    paramsManagement.paramsConfig = recordsIn(paramsManagement.paramsConfig);
  }
}

/**
 * A v2 template in the one shape in which it is stored. What is no record comes back as it is. `lose` hears of the parts
 * that can't be read.
 */
export function normalizeV2Config<Config>(
  config: Config,
  lose: Loss = () => {},
): Config extends object ? ReportV2Config : Config {
  type Result = Config extends object ? ReportV2Config : Config;
  if (!isRecord(config)) return config as Result;
  const copy: PlainRecord = deepCopy(config);
  copy.version = '2.0';
  if (!isAbsent(copy[PARAMS_LEGACY_KEY])) copy.parameters ??= copy[PARAMS_LEGACY_KEY];
  delete copy[PARAMS_LEGACY_KEY];
  readLists(copy);

  const meta: Json = recordOf(copy.meta);
  const sheets = recordsIn(copy.sheets);
  copy.sheets = sheets;
  for (const key of SHEET_LEVEL_KEYS) {
    const value = copy[key] ?? meta[key];
    if (!isAbsent(value)) for (const sheet of sheets) if (!(key in sheet)) sheet[key] = deepCopy(value);
    delete copy[key];
    delete meta[key];
  }
  for (const key of ROOT_LEVEL_KEYS) {
    if (!(key in copy) && !isAbsent(meta[key])) copy[key] = meta[key];
    delete meta[key];
  }
  if (isRecord(copy.meta) && Object.keys(meta).length === 0) delete copy.meta;

  for (const [place, sheet] of sheets.entries()) {
    readSheet(sheet, place, lose);
    for (const row of recordsIn(sheet.rows)) recordsIn(row.cells).forEach(normalizeCellExpansion);
  }
  return copy as unknown as Result;
}
