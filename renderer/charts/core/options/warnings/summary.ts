import type { ChartOption } from '../../../../platform/drawing';
import type { BoundField, DataBinding, FilterCondition, WarningRule } from '../../../contracts';
import { getColumnName } from '../../base/texts';
import { columnRename, levelsOf } from '../../data/columns';
import { control_resolve_conditions, toCondition, typeOfValues } from '../../data/conditions';
import type { OptionTarget } from '../target';

/** A rule together with the field that it stands at. */
export interface FieldRule extends WarningRule {
  name: string;
  newName: string;
  aggregate: BoundField['aggregate'];
  uuid: string;
}

/** A rule with the rows that meet it. */
export interface WarningEntry {
  seriesDataIndex: number[];
  warnitem: FieldRule;
  condition: ReturnType<typeof toCondition>;
  dataConfig: DataBinding;
  chartOptions: ChartOption;
  that: OptionTarget;
}

/**
 * What the rules of a widget found: labels, colours, and looks for widgets that draw their values themselves. Each entry
 * is named by the number of its rule and the rows, as in "1:::0,2".
 */
export interface WarningSummary {
  label?: Record<string, WarningEntry>;
  color?: Record<string, WarningEntry>;
  RichtextWarn?: Record<string, WarningEntry>;
}

/** The rules that colour marks, in their order: maps also take the colour of those that older records have for texts. */
export function colouringRules({ color, RichtextWarn }: WarningSummary): Record<string, WarningEntry> {
  const entries = Object.entries({ ...RichtextWarn, ...color });
  return Object.fromEntries(entries.sort(([one], [other]) => Number.parseInt(one, 10) - Number.parseInt(other, 10)));
}

/** The rules of all fields, dimensions first. */
export const parseColumns = ({ indexs = [], columns = [] }: DataBinding): FieldRule[] =>
  [...indexs, ...columns].flatMap((field) =>
    (field.warn ?? [])
      .filter((rule) => rule !== null)
      .map((rule) => ({
        ...rule,
        name: field.name,
        newName: getColumnName(field),
        aggregate: field.aggregate,
        uuid: field.uuid,
      })),
  );

const namesOf = (field: BoundField) => [
  field.uuid,
  field.field,
  field.name,
  getColumnName(field),
  columnRename(field.name, field.aggregate),
];

/**
 * The id of the field that a condition tests. Authors may choose another one than that with the rule. One that is bound
 * but not drawn, such as the level above, has no column, so that no row meets the condition.
 */
function testedField(
  { column = '' }: FilterCondition,
  owner: string,
  drawn: readonly BoundField[],
  bound: readonly BoundField[],
): string {
  for (const name of [column, column.replace(/\([^()]*\)$/, '')]) {
    const isMeant = (field: BoundField) => name !== '' && namesOf(field).includes(name);
    const meant = drawn.filter(isMeant).map(({ uuid }) => uuid);
    if (meant.length > 0) return meant.includes(owner) ? owner : meant[0]!;
    if (bound.some(isMeant)) return '';
  }
  return owner;
}

const KINDS = { 1: 'label', 2: 'color' } as const;

/** Puts every rule to the rows that are drawn; nothing when there are no rules or no rows. */
export function summarizeWarnings(that: OptionTarget): WarningSummary | undefined {
  const { chartOptions, dataConfig, dataHandler } = that;
  const { df } = dataHandler;
  const rules = parseColumns(dataConfig);
  if (!df?.size || rules.length === 0) return undefined;
  const drawn = [...dataHandler.renderIndexs, ...dataHandler.bindMeasures];
  const bound = (dataConfig.indexs ?? []).flatMap(levelsOf);
  const summary: WarningSummary = {};
  rules.forEach((warnitem, position) => {
    const condition = toCondition(
      warnitem,
      (test) => testedField(test, warnitem.uuid, drawn, bound),
      (tested) => typeOfValues(drawn.find(({ uuid }) => uuid === tested) ?? {}),
    );
    const mask = control_resolve_conditions({ df, condition }).$data;
    const seriesDataIndex = mask.flatMap((holds, row) => (holds ? [row] : []));
    const { tableWarn, type } = warnitem.styleEffect ?? {};
    const kinds = [tableWarn && 'RichtextWarn', KINDS[Number(type) as keyof typeof KINDS]] as const;
    for (const kind of kinds) {
      if (!kind) continue;
      summary[kind] ??= {};
      if (seriesDataIndex.length === 0) continue;
      const key = `${position + 1}:::${seriesDataIndex.join()}`;
      summary[kind][key] = { seriesDataIndex, warnitem, condition, dataConfig, chartOptions, that };
    }
  });
  return summary;
}

/** The style of a rule without the settings whose switch is off. */
export const removeNoOpen = <Style extends Record<string, { isOpen?: boolean }>>(style: Style): Partial<Style> =>
  Object.fromEntries(Object.entries(style).filter(([, setting]) => setting?.isOpen)) as Partial<Style>;
