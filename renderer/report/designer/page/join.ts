import isEqual from 'lodash/isEqual';
import pick from 'lodash/pick';
import type { ReportV2Config, TemplateSheet } from '../../../contracts/reportTemplate';
import type { ReportDatasetEntry } from '../../../contracts/sheet';
import { type Join, joinLists, joinRecords, joinWhole } from '../../../kernel/join';
import { recordOf, recordsIn } from '../../../kernel/records';
import { displayText } from '../../../widgets/base/texts';
import { joinSheet } from './joinSheet';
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

/**
 * Joins what two authors have made of one report: each sheet, each dataset and each setting for itself. Where both have
 * changed the same, the `own` work counts.
 */
export const joinReports: Join<ReportParts> = (before, own, theirs) => {
  const config = joinConfigs(before.config, own.config, theirs.config);
  const datasets = joinDatasets(before.datasets, own.datasets, theirs.datasets);
  const isThere = ({ name }: ReportDatasetEntry) => datasets.value.some((entry) => entry.name === name);
  const gone = [...own.datasets, ...theirs.datasets].filter((entry) => !isThere(entry));
  // One has taken out what a sheet of the other one reads.
  const text = gone.length > 0 ? JSON.stringify(config.value) : '';
  const needed = gone.filter(({ name }) => text.includes(JSON.stringify(name)));
  return {
    value: { config: config.value, datasets: [...datasets.value, ...needed] },
    clashes: [...config.clashes, ...datasets.clashes],
  };
};
