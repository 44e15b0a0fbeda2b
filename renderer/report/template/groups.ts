import type { TemplateGroup } from '../../contracts/reportTemplate';
import type { Others } from '../../contracts/sheet';
import type { Json } from '../../contracts/widget';
import { areaOf, cellName, parseCell, rangeName } from '../../kernel/cells/addresses';
import { othersOf, withOthers } from '../../kernel/others';
import { isRecord, recordOf, recordsIn } from '../../kernel/records';
import { groupName } from '../engine/analyze/groups';
import { columnsGroupIndex } from '../engine/analyze/reportSettings';
import { filled, present } from '../engine/read/styles';
import { rangeToRect } from '../engine/read/validate';

/** Data groups and frozen panes in both forms. */

const isSet = (value: unknown) => Boolean(value);

/** Settings that a data group of the designer hands to its first range. */
const GROUP_SETTINGS = ['filter', 'headerFilter', 'repeat', 'order', 'header', 'joinConfig'] as const;

const LIST_MODE = 2;

/** The ranges of the designer's data groups, in place of the older list. Only the first of each has its settings. */
export function flattenDataGroupConfig(sheetData: Json): void {
  const groups = recordsIn(sheetData.dataGroupConfig);
  if (groups.length === 0) return;
  sheetData.groupConfig = rangesOf(groups).map(({ range, mode }) => applyDataGroupMode(range, mode));
}

const rangesOf = (groups: readonly Json[]): { range: Json; mode: number }[] =>
  groups.flatMap((entry) => {
    const group: Json = recordOf(entry.group);
    const settings = GROUP_SETTINGS.filter((key) => isSet(entry[key])).map((key) => [key, entry[key]]);
    return recordsIn(group.manger).map((range, place) => ({
      range: place === 0 ? { ...range, ...Object.fromEntries(settings) } : range,
      mode: Number(group.type),
    }));
  });

/**
 * The ranges of a designed sheet. Whether a group lists its records is written only where its author has chosen other
 * than what it does by itself: groups within it may differ.
 */
export function designedRanges(groups: unknown, columnsReport: unknown, view: unknown): Json[] {
  const ranges = rangesOf(recordsIn(groups));
  const inColumns = columnsGroupIndex(
    ranges.map(({ range }) => ({ range: rangeOf(range) })),
    columnsReport,
    view,
  );
  return ranges.map(({ range, mode }, place) => {
    const isList = mode === LIST_MODE;
    return isList === listsRecords(range, place === inColumns) ? range : withMode(range, isList);
  });
}

/** What a group does that says nothing itself depends on its layout. */
const listsRecords = ({ no_agg, noAggregate }: Json, isInColumns: boolean): boolean =>
  no_agg === true || noAggregate === true || (isInColumns && noAggregate !== false);

const withMode = (range: Json, isList: boolean): Json => ({
  ...range,
  no_agg: isList,
  noAggregate: isList,
  ...(Array.isArray(range.children) && {
    children: recordsIn(range.children).map((child) => withMode(child, isList)),
  }),
});

/** Whether a group lists its records or adds them up holds for all groups within it. */
function applyDataGroupMode({ no_agg, noAggregate, ...range }: Json, mode: number): Json {
  const children = Array.isArray(range.children)
    ? { children: recordsIn(range.children).map((child) => applyDataGroupMode(child, mode)) }
    : {};
  return { ...range, ...children, ...(mode === LIST_MODE && { no_agg: true }) };
}

export function groupToV2(group: Json): TemplateGroup {
  const { ownLabel, label, repeat, filter, headerFilter, header, join, joinConfig = join } = group;
  const repeatSettings = recordOf(repeat);
  const repeats = [repeatSettings.isRepeat, repeatSettings.repeatKey, repeatSettings.repeatValue].some(isSet);
  const children = recordsIn(group.children);
  const known: Json = present({
    range: rangeOf(group),
    label: ownLabel ?? label,
    // Cards that add up say so: without a word they are a list.
    noAggregate:
      group.no_agg === true || group.noAggregate === true || (group.noAggregate === false ? false : undefined),
    repeat: repeats ? repeatSettings : undefined,
    filter,
    headerFilter,
    header: header || undefined,
    join: joinConfig || undefined,
    sort: sortToV2(group),
    bgColor: group.bgColor,
    borderColor: group.borderColor,
    children: children.length > 0 ? children.map(groupToV2) : undefined,
  });
  return withOthers(known, group.others as Others) as TemplateGroup;
}

function rangeOf({ sri, sci, eri, eci, range, position }: Json): string {
  if ([sri, sci, eri, eci].every(Number.isInteger)) {
    return rangeName({ sr: sri as number, sc: sci as number, er: eri as number, ec: eci as number });
  }
  return [range, position].find((text): text is string => typeof text === 'string' && text.includes(':')) ?? 'A1:A1';
}

function sortToV2({ sortConfig, sort, order }: Json): unknown {
  if (sortConfig) return sortConfig;
  if (Array.isArray(sort)) return sort;
  const rules = recordsIn(order);
  if (rules.length === 0) return undefined;
  return rules.map(({ column, order: code, ...others }) => ({
    ...others,
    field: String(column ?? ''),
    direction: code === 'desc' || Number(code) === 2 ? 'desc' : 'asc',
  }));
}

export function groupToInternal(group: TemplateGroup): Json {
  const { range = 'A1:A1', noAggregate, repeat, filter, headerFilter, header, join, sort, children = [] } = group;
  return {
    ...areaOf(rangeToRect(range)),
    label: range.replace(':', '-'),
    no_agg: noAggregate === true,
    ...(noAggregate === false && { noAggregate }),
    repeat: isRecord(repeat) ? repeat : { isRepeat: false, repeatKey: '', repeatValue: '' },
    filter: filter ?? null,
    ...present({
      headerFilter,
      bgColor: group.bgColor,
      borderColor: group.borderColor,
      header,
      joinConfig: join,
      sortConfig: sort,
    }),
    children: children.map(groupToInternal),
  };
}

/** The group with all that only the template knows of it and of those within it, as the name that its author gave it. */
export function groupToDesigner(group: TemplateGroup): Json {
  const { children = [], ...own } = group;
  const older = groupToInternal(own);
  const others = othersOf(own, groupToV2(older));
  const isNamed = own.label && groupName(own.label) !== groupName(own.range);
  return {
    ...older,
    ...(isNamed && { ownLabel: own.label }),
    ...(others && { others }),
    children: children.map(groupToDesigner),
  };
}

/**
 * The designer's data groups: one for each range, whose settings move from the range to the group. `inColumns`: the place
 * of the one that is laid out in columns. Templates keep no names of groups: they are called `word` and their number.
 */
export function groupsToDesignerDataGroupConfig(ranges: readonly Json[], inColumns = -1, word = '分组'): Json[] {
  return ranges.map((range, place) => {
    const { filter, headerFilter, repeat, header, joinConfig, sortConfig, order, ...own } = range;
    const rules = recordsIn(sortConfig).map(({ field, direction, ...others }) => ({
      ...others,
      column: field ?? '',
      order: direction === 'desc' ? 'desc' : 'asc',
    }));
    const orders = rules.length > 0 ? rules : recordsIn(order);
    return {
      name: `${word}${place + 1}`,
      id: place + 1,
      group: { type: listsRecords(own, place === inColumns) ? LIST_MODE : 1, manger: [own] },
      ...Object.fromEntries(
        Object.entries({ filter, headerFilter, repeat, header, joinConfig }).filter(([, value]) => isSet(value)),
      ),
      ...(orders.length > 0 && { order: orders }),
    };
  });
}

interface FrozenRows {
  start: number;
  end: number;
  type: number;
  enable: boolean;
}

/** The designer counts the frozen rows and columns; a v2 sheet names the first cell that scrolls. */
export function freezeToPageFreezeConfig(freeze: unknown): Json | undefined {
  const cell = parseCell(String(freeze ?? ''));
  const frozen = (count: number | undefined, type: number): FrozenRows | undefined =>
    count ? { start: 1, end: count, type, enable: true } : undefined;
  const config = filled({ repeatRowHead: frozen(cell?.row, 1), repeatColHead: frozen(cell?.col, 2) });
  return config && { config, freeze: Object.values(config).map((block) => block!.type) };
}

export function pageFreezeConfigToFreeze(settings: unknown): string | undefined {
  const { config, freeze } = recordOf(settings);
  if (!isRecord(config)) return undefined;
  const count = (block: unknown, type: number) => {
    const { end, enable } = recordOf(block) as Partial<FrozenRows>;
    const isChecked = !Array.isArray(freeze) || freeze.map(Number).includes(type);
    return isChecked && enable !== false ? Math.max(0, Number(end) || 0) : 0;
  };
  const [rows, columns] = [count(config.repeatRowHead, 1), count(config.repeatColHead, 2)];
  return rows + columns > 0 ? cellName(rows, columns) : undefined;
}
