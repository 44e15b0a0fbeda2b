/*
 * Turns the list of calculations into menu entries for one measure and writes the choice back as
 * an edit of the session. An entry applies at once, asks in a dialog first, or opens a submenu of
 * directions, in some cases below a level of kinds. All ways end in apply(), which lays the new
 * details over those that the field had when the menu was built.
 */
import type { AdvancedCalculation, BoundField, CalculationDetails } from '../../../contracts/widget';
import { shortestIn } from '../../../kernel/periods';
import { advancedElOption, type CalculationEntry } from '../../designer-panels/calculations';
import { t as panelText } from '../../designer-panels/toolkit';
import { changeField, fieldsIn, levelsOf } from '../binding/fields';
import type { Session } from '../binding/Session';
import { choice, type MenuEntry } from '../menu/choice';
import { t } from '../texts';
import { askPeriods, askRank, type Direction } from './dialogs';

const NONE: Required<AdvancedCalculation> = { calculateType: 0, detailConfig: {} };

/**
 * Keys that the field lacks come from NONE, so callers can read detailConfig without a check.
 */
const calculationOf = ({ advancedCalculation }: BoundField) => ({ ...NONE, ...advancedCalculation });

/** Which way a calculation can run. One that was saved stays on offer where it is in force, also without its dimension. */
export function directionsOf({ chart, type }: Session, field: BoundField, entry: CalculationEntry): Direction[] {
  // Each level of a drill path counts as a dimension of its own, and the set drops names that
  // occur twice.
  const names = [
    ...new Set(
      fieldsIn(chart, 'indexs')
        .flatMap(levelsOf)
        .map(({ name }) => name),
    ),
  ];
  const { calculateType, detailConfig } = calculationOf(field);
  const { dimension, sortType } = detailConfig;
  // Directions along a column or row have a number as sortType, those along a dimension its name,
  // so a string tells that a dimension is in force.
  const isSaved = calculateType === entry.value && typeof sortType === 'string';
  if (isSaved && dimension && !names.includes(dimension)) names.push(dimension);
  return [
    { name: t('anlie'), sortType: 1, dimension: '' },
    ...(type.multiIndex ? [{ name: t('anxing'), sortType: 2, dimension: '' }] : []),
    ...names.map((name) => ({ name: t('anziduan', { name }), sortType: name, dimension: name })),
  ];
}

/** The fields whose days can be compared: dates first. */
export function dayFieldsOf({ chart }: Session, { uuid }: BoundField): string[] {
  const others = [...fieldsIn(chart, 'indexs').flatMap(levelsOf), ...fieldsIn(chart, 'columns')].filter(
    (field) => field.uuid !== uuid,
  );
  // The older type is asked only where data_type is null or undefined; Number lets a stored "1"
  // count as 1.
  const isDate = ({ data_type, type }: BoundField) => Number(data_type ?? type) === 1;
  const sorted = [...others.filter(isDate), ...others.filter((field) => !isDate(field))];
  // Names are made unique after sorting, so one found among both dates and others keeps its place
  // among the dates. The first name is what a new comparison starts with.
  return [...new Set(sorted.map(({ name }) => name))];
}

/** What is compared at first: the months of a date that shows months, as its days can't be. */
function cycleOf({ chart }: Session, name: string | undefined): CalculationDetails {
  const levels = fieldsIn(chart, 'indexs').flatMap(levelsOf);
  const format = levels.find((field) => field.name === name)?.format;
  const period = shortestIn(format?.date || format?.dateFormat || '');
  // The numbers are those of the period select in askPeriods. Any other period gives no cycle, and
  // the dialog then begins with 1, the day.
  const statisticalCycle = { month: 3, quarter: 4, year: 5 }[period as string];
  return statisticalCycle ? { statisticalCycle } : {};
}

/** The entry of a measure's menu with all calculations. */
export function calculationMenu(session: Session, field: BoundField): MenuEntry {
  const { calculateType, detailConfig } = calculationOf(field);
  const apply = ({ value }: CalculationEntry, details: CalculationDetails = {}) => {
    // Details of an earlier calculation stay unless the new ones have the same key.
    const advancedCalculation = { calculateType: value, detailConfig: { ...detailConfig, ...details } };
    session.edit(changeField(session.chart, field.uuid, { advancedCalculation }));
  };

  // The key joins the calculation, the kind and the direction, because the same directions recur
  // below each kind.
  const directions = (entry: CalculationEntry, kind: CalculationDetails, isKind: boolean): MenuEntry[] =>
    directionsOf(session, field, entry).map(({ name, ...direction }) =>
      choice(
        `calculation ${entry.value} ${Object.values(kind).join()} ${direction.sortType}`,
        name,
        isKind && detailConfig.sortType === direction.sortType,
        () => apply(entry, { ...kind, ...direction, showAllData: 1 }),
      ),
    );

  const askDetails = async (entry: CalculationEntry) => {
    const days = dayFieldsOf(session, field);
    const details =
      entry.dialog === 'period'
        ? await askPeriods({ ...cycleOf(session, days[0]), ...detailConfig }, days)
        : await askRank(detailConfig, directionsOf(session, field, entry));
    // Null changes nothing. A comparison gets a fixed sortType, which replaces a direction left by
    // another calculation.
    if (details) apply(entry, entry.dialog === 'period' ? { ...details, sortType: 5, showAllData: 1 } : details);
  };

  const children = advancedElOption.map((entry): MenuEntry => {
    const isActive = calculateType === entry.value;
    const label = panelText(entry.name);
    const run = () => (entry.dialog ? void askDetails(entry) : apply(entry));
    const shown = choice(`calculation ${entry.value}`, label, isActive, run);
    if (!entry.directions) return shown;
    const { kinds } = entry;
    // Without kinds the directions hang directly below the calculation, and being active is enough
    // to mark one.
    if (!kinds) return { ...shown, children: directions(entry, {}, isActive) };
    return {
      ...shown,
      children: kinds.names.map((name, place) => {
        const kind = { [kinds.key]: place + 1 };
        // Kinds count from 1, and a record without the key counts as the first: at place 0 the
        // test is 1 === 1.
        const isKind = isActive && (detailConfig[kinds.key] ?? 1) === place + 1;
        const key = `calculation ${entry.value} ${place}`;
        // Clicking a kind does nothing by itself; one of its directions has to be chosen.
        return { ...choice(key, panelText(name), isKind, () => {}), children: directions(entry, kind, isKind) };
      }),
    };
  });
  // A calculation that is not in the list, or has no showActiveName, is labelled like none.
  const active = advancedElOption.find(({ value }) => value === calculateType)?.showActiveName;
  return { key: 'calculation', label: t('gaojijisuan', { name: active ? panelText(active) : t('wu') }), children };
}
