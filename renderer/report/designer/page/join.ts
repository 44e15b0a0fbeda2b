import isEqual from 'lodash/isEqual';
import pick from 'lodash/pick';
import type { ReportV2Config, TemplateSheet } from '../../../contracts/reportTemplate';
import type { ReportDatasetEntry } from '../../../contracts/sheet';
import { isSameName, renameSheet } from '../../../kernel/cells/references';
import { type Join, joinLists, joinRecords, joinWhole } from '../../../kernel/join';
import { recordOf, recordsIn } from '../../../kernel/records';
import { displayText } from '../../../widgets/base/texts';
import { renameSheets } from '../templates/append';
import { hasMoved, isOneDecision, joinSheet } from './joinSheet';
import type { ReportSetting } from './records';

export interface ReportParts {
  config: ReportV2Config;
  datasets: readonly ReportDatasetEntry[];
}

/** Read from the server each time. */
const LEARNT = ['fields', 'columns', 'params'] as const;
const joinQuietly: Join<unknown> = (...versions) => ({ value: joinWhole(...versions).value, clashes: [] });

const joinDatasets = joinLists<ReportDatasetEntry>({
  keyOf: ({ name }) => name,
  nameOf: ({ name }) => name,
  join: joinRecords({ members: Object.fromEntries(LEARNT.map((member) => [member, joinQuietly])) }),
});

const joinSheets = joinLists<TemplateSheet>({
  keyOf: ({ name }) => name,
  nameOf: ({ name }) => name,
  join: joinSheet,
  isOrdered: true,
});

const joinConfigs = joinRecords<ReportV2Config>({
  members: { sheets: joinSheets as Join<TemplateSheet[]>, name: joinQuietly as Join<string | undefined> },
  nameOf: (name) => displayText({ parameters: '参数', toolbarButtonList: '按钮' }[name] ?? ''),
});

/**
 * What a colleague has saved, with all that he has left alone as this designer would save it. `known` is what the server had,
 * `begun` the same from this designer, which writes some things in another way.
 */
export function asDesigned(theirs: ReportParts, known: ReportSetting, begun: ReportParts): ReportParts {
  const keep = <Entry extends { name?: string }>(now: readonly Entry[], before: unknown, own: readonly Entry[]) => {
    const stored = new Map(recordsIn(before).map((entry) => [entry.name, entry]));
    const designed = new Map(own.map((entry) => [entry.name, entry]));
    return now.map((entry) => (isEqual(stored.get(entry.name), entry) && designed.get(entry.name)) || entry);
  };
  const before = recordOf(known.config);
  const untouched = Object.keys(before).filter((key) => isEqual(before[key], Reflect.get(theirs.config, key)));
  return {
    config: {
      ...theirs.config,
      ...pick(begun.config, untouched),
      sheets: keep(theirs.config.sheets, before.sheets, begun.config.sheets),
    },
    datasets: keep(theirs.datasets, known.datasets, begun.datasets),
  };
}

type Sheets = readonly TemplateSheet[];

/** The sheets that got another name: the same rows, or the place of the old one, are there under a new name. */
function newNames(before: Sheets, after: Sheets): Map<string, string> {
  const lacks = (list: Sheets, { name }: TemplateSheet) => !list.some((sheet) => isSameName(sheet.name, name));
  const added = after.filter((sheet) => lacks(before, sheet));
  const names = before.flatMap((sheet, place): [string, string][] => {
    if (!lacks(after, sheet)) return [];
    const inPlace = after.length === before.length ? after[place] : undefined;
    const heir = added.find(({ rows }) => isEqual(rows, sheet.rows)) ?? added.find((one) => one === inPlace);
    return heir ? [[sheet.name, heir.name]] : [];
  });
  return new Map(names);
}

function withNames(config: ReportV2Config, names: ReadonlyMap<string, string>): ReportV2Config {
  if (names.size === 0) return config;
  const renamed = renameSheets(config, names);
  return {
    ...renamed,
    sheets: renamed.sheets.map((sheet) => ({ ...sheet, name: names.get(sheet.name) ?? sheet.name })),
  };
}

function formulasIn(part: unknown): string[] {
  if (typeof part === 'string') return part.startsWith('=') ? [part] : [];
  return typeof part === 'object' && part !== null ? Object.values(part).flatMap(formulasIn) : [];
}

/**
 * The sheets of which the own version has to stay as a whole. Where one author has moved cells, the formulas of the other one
 * mean what stood there before: such a sheet and those that point to it come from the same author.
 */
function contested(before: Sheets, own: Sheets, theirs: Sheets): Set<string> {
  const find = (list: Sheets, name: string) => list.find((sheet) => sheet.name === name);
  const read = new Map<TemplateSheet | undefined, ReadonlySet<string>>();
  function formulasOf(list: Sheets, name: string): ReadonlySet<string> {
    const sheet = find(list, name);
    if (!read.has(sheet)) read.set(sheet, new Set(formulasIn(sheet)));
    return read.get(sheet)!;
  }
  const movedIn = (list: Sheets) =>
    before.filter((sheet) => {
      const after = find(list, sheet.name);
      return !after || hasMoved(sheet, after);
    });
  const movedHere = new Set(movedIn(own).map(({ name }) => name));
  const moved = new Set([...movedIn(theirs).map(({ name }) => name), ...movedHere]);
  const clashing = new Set<string>();
  if (moved.size === 0) return clashing;
  for (const sheet of before) {
    const [mine, other] = [find(own, sheet.name), find(theirs, sheet.name)];
    if (mine && other && isOneDecision(sheet, mine, other)) clashing.add(sheet.name);
  }

  /** Whether formulas of this sheet that come into the joined report mean other cells of the moved one. */
  function misreads(name: string, target: string, isOwnTarget: boolean): boolean {
    if (name === target || (isOwnTarget && clashing.has(name))) return false;
    const known = formulasOf(before, name);
    // A sheet that stays as a whole keeps older formulas, too, which the other author may have made to follow the cells.
    const followed = clashing.has(name) ? formulasOf(theirs, name) : known;
    return [...formulasOf(isOwnTarget ? theirs : own, name)].some(
      (formula) => !(known.has(formula) && followed.has(formula)) && renameSheet(formula, target) !== formula,
    );
  }
  let size: number;
  do {
    size = clashing.size;
    for (const target of moved) {
      const isOwnTarget = movedHere.has(target) || clashing.has(target);
      for (const { name } of isOwnTarget ? theirs : own)
        if (misreads(name, target, isOwnTarget)) clashing.add(target).add(name);
    }
  } while (clashing.size > size);
  return clashing;
}

/** As if nobody had touched these sheets. */
function untouched(sheets: Sheets, before: Sheets, names: ReadonlySet<string>): TemplateSheet[] {
  const kept = sheets.filter(({ name }) => !names.has(name));
  for (const [place, sheet] of before.entries()) if (names.has(sheet.name)) kept.splice(place, 0, sheet);
  return kept;
}

/**
 * Joins what two authors have made of one report: each sheet, each dataset and each setting for itself. Where both have
 * changed the same, the `own` work counts. So it does where one has moved cells to which the other one's new formulas point;
 * those follow another name of a sheet.
 */
export const joinReports: Join<ReportParts> = (before, own, theirs) => {
  const [ownNames, theirNames] = [own, theirs].map(({ config }) => newNames(before.config.sheets, config.sheets)) as [
    Map<string, string>,
    Map<string, string>,
  ];
  const first = withNames(before.config, new Map([...theirNames, ...ownNames]));
  const mine = withNames(own.config, theirNames);
  const others = withNames(
    theirs.config,
    new Map([...ownNames].map(([name, next]) => [theirNames.get(name) ?? name, next])),
  );
  const clashing = contested(first.sheets, mine.sheets, others.sheets);
  const config = joinConfigs(first, mine, { ...others, sheets: untouched(others.sheets, first.sheets, clashing) });
  const datasets = joinDatasets(before.datasets, own.datasets, theirs.datasets);
  const isThere = ({ name }: ReportDatasetEntry) => datasets.value.some((entry) => entry.name === name);
  const gone = [...own.datasets, ...theirs.datasets].filter((entry) => !isThere(entry));
  // One has taken out what a sheet of the other one reads.
  const text = gone.length > 0 ? JSON.stringify(config.value) : '';
  const needed = gone.filter(({ name }) => text.includes(JSON.stringify(name)));
  return {
    value: { config: config.value, datasets: [...datasets.value, ...needed] },
    clashes: [...new Set([...config.clashes, ...clashing, ...datasets.clashes])],
  };
};
