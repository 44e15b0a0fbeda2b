/*
 * Keeps the relations between the widgets of a dashboard, and the actions on a click that depend
 * on them. Default linkage and the toolbar put their own mark in generatedBy, by which they later
 * find and replace what they made. Changing relations doesn't touch the click: withClickActions
 * has to run afterwards to bring the two together. Jumps are actions of the widget itself, though
 * older dashboards have them as relations, so reading looks in both places and writing clears the
 * older one. Nothing is changed in place; each function returns a config.
 */
import type {
  DashboardConfig,
  DashboardRelation,
  PenetrationConfig,
  RelationTarget,
} from '../../../contracts/dashboard';
import type { ChartOptionV2 } from '../../../contracts/widget';
import { isRecord, listOf, type PlainRecord } from '../../../kernel/records';
import { dataSetIdOfWidget, isFilterWidget, readScope, withScope } from '../filters/targets';
import { titleFields } from '../titles/tokens';

/*
 * Who follows whom on a page of an analysis. Each tool marks the relations that it makes, and leaves all others alone. Which
 * widgets answer a click follows from these relations.
 */

export const DEFAULT_LINKAGE = 'default-linkage';
export const TOOLBAR_LINKAGE = 'toolbar-linkage';

/**
 * The relations with a list of targets, as opposed to those that lead elsewhere, such as
 * drillthrough.
 */
type Linked = Extract<DashboardRelation, { targets: unknown }>;

export const isLinkage = (relation: DashboardRelation): relation is Linked =>
  relation.type === 'crossFilter' || relation.type === 'filter';

/**
 * A target is either an id or a record with the id under chart. Ids are compared as strings
 * throughout, so 7 and "7" are the same widget.
 */
const idOf = (target: RelationTarget): string => String(isRecord(target) ? target.chart : target);

/**
 * Empty for relations of other types, so callers needn't check the type first.
 */
export const targetsOf = (relation: DashboardRelation): string[] =>
  isLinkage(relation) ? listOf(relation.targets).map(idOf) : [];

// Default linkage.

/** Everybody filters all others that ask the same data set. */
export function defaultLinkage(charts: readonly ChartOptionV2[]): DashboardRelation[] {
  const groups = new Map<string, string[]>();
  for (const chart of charts) {
    // Controls get an empty key and are left out, like widgets that name no data set.
    const dataSetId = isFilterWidget(chart) ? '' : dataSetIdOfWidget(chart);
    if (dataSetId && chart.id) groups.set(dataSetId, [...(groups.get(dataSetId) ?? []), String(chart.id)]);
  }
  // A widget alone with its data set has nobody to filter. Widgets a, b and c of one set give
  // three relations: a to b and c, b to a and c, c to a and b.
  return [...groups.values()]
    .filter(({ length }) => length > 1)
    .flatMap((ids) =>
      ids.map((source) => ({
        type: 'crossFilter' as const,
        source,
        targets: ids.filter((id) => id !== source),
        generatedBy: DEFAULT_LINKAGE,
      })),
    );
}

export function withDefaultLinkage(config: DashboardConfig, isOn: boolean): DashboardConfig {
  const isOwn = ({ generatedBy }: DashboardRelation) => generatedBy === DEFAULT_LINKAGE;
  // Switching off is the same as wanting no relations, so both ways share the comparison below.
  const next = isOn ? defaultLinkage(config.charts) : [];
  const before = config.relations.filter(isOwn);
  const isSame =
    next.length === before.length &&
    next.every(({ source }, place) => {
      // The lengths were compared first, so there is a relation at each place.
      const known = before[place]!;
      // Order counts here: after widgets changed places in the list, the relations are written
      // again.
      return source === known.source && targetsOf(next[place]!).join() === targetsOf(known).join();
    });
  if (isSame) return config;
  // Relations of other origin keep their order and come first; those made here are replaced as a
  // whole.
  return { ...config, relations: [...config.relations.filter((relation) => !isOwn(relation)), ...next] };
}

// What a click on a data point does.

const LINK = 'crossFilter';

export const actionsOf = ({ interactions }: Pick<ChartOptionV2, 'interactions'>): unknown[] =>
  listOf(interactions?.click?.dataPoint);

/**
 * Copies each level down to the click, so that other interactions and other settings of the click
 * stay.
 */
export const withActions = (chart: ChartOptionV2, dataPoint: readonly unknown[]): ChartOptionV2 => ({
  ...chart,
  interactions: { ...chart.interactions, click: { ...chart.interactions?.click, dataPoint } },
});

/**
 * An action is stored either as a bare name or as a record with a type.
 */
const typeOfAction = (action: unknown): unknown => (isRecord(action) ? action.type : action);

/** A click links exactly while somebody follows it: a widget, or a title that names what was chosen. */
export function withClickActions(config: DashboardConfig): DashboardConfig {
  // Relations of the type filter don't count, and neither does a link without targets.
  const sources = new Set([
    ...config.relations.flatMap((relation) =>
      relation.type === LINK && relation.source && targetsOf(relation).length > 0 ? [String(relation.source)] : [],
    ),
    ...config.charts.flatMap((chart) => titleFields(chart.container?.title).map(({ sourceChartId }) => sourceChartId)),
  ]);
  let hasChanged = false;
  const charts = config.charts.map((chart) => {
    const before = actionsOf(chart);
    // A control doesn't get the action, even if it is named as a source.
    const isSource = sources.has(String(chart.id)) && !isFilterWidget(chart);
    const others = before.filter((action) => typeOfAction(action) !== LINK);
    const place = before.findIndex((action) => typeOfAction(action) === LINK);
    // The link goes back to where the first one was, and to the end if there was none. Several
    // links become one, and a record such as one with type crossFilter and position 2 becomes the
    // bare name.
    const next = isSource ? others.toSpliced(place < 0 ? others.length : place, 0, LINK) : others;
    // Compared item by item, so a second run returns the same chart.
    if (next.length === before.length && next.every((action, at) => action === before[at])) return chart;
    hasChanged = true;
    return withActions(chart, next);
  });
  return hasChanged ? { ...config, charts } : config;
}

// The linkage that authors draw.

export const relationsOfToolbar = ({ relations }: Pick<DashboardConfig, 'relations'>, source: string) =>
  relations.filter((relation) => relation.generatedBy === TOOLBAR_LINKAGE && String(relation.source) === source);

export function withToolbarLinkage(
  config: DashboardConfig,
  source: string,
  targets: readonly string[],
): DashboardConfig {
  // All that the toolbar has made for this source is replaced by one relation, so targets are the
  // full new list and not an addition.
  const own = relationsOfToolbar(config, source);
  const chart = config.charts.find(({ id }) => String(id) === source);
  // Controls filter, other widgets link by a click. A source that isn't on the page is treated
  // like a widget.
  const type = chart && isFilterWidget(chart) ? 'filter' : LINK;
  const relations: DashboardRelation[] = config.relations.filter((relation) => !own.includes(relation));
  // An empty list only removes.
  if (targets.length > 0) relations.push({ type, source, targets: [...targets], generatedBy: TOOLBAR_LINKAGE });
  return { ...config, relations };
}

/** What the tools have linked to a control is what its scope names, also after its dialog. */
export function withLinkageOfScope(config: DashboardConfig, control: ChartOptionV2): DashboardConfig {
  const id = String(control.id);
  // A control that the toolbar hasn't linked stays as it is: its scope alone doesn't make a
  // relation.
  if (relationsOfToolbar(config, id).length === 0) return config;
  // An entry counts as used unless isuse is exactly false. If none is left, the relation goes
  // away.
  const driven = readScope(control).filter(({ isuse }) => isuse !== false);
  return withToolbarLinkage(
    config,
    id,
    driven.map((entry) => String(entry.id)),
  );
}

/** Whether authors have let some widget filter this one. */
export const isLinkedByToolbar = ({ relations }: Pick<DashboardConfig, 'relations'>, id: string): boolean =>
  relations.some((relation) => relation.generatedBy === TOOLBAR_LINKAGE && targetsOf(relation).includes(id));

/** Nobody whom authors have linked filters the widget any longer. Default linkage and selectors still do. */
export function withoutToolbarLinkage(config: DashboardConfig, id: string): DashboardConfig {
  // The controls that the toolbar has linked to this widget. Their scope names it as well, and has
  // to be changed along with the relation.
  const controls = new Set(
    config.relations.flatMap((relation) =>
      relation.generatedBy === TOOLBAR_LINKAGE && relation.type === 'filter' && targetsOf(relation).includes(id)
        ? [String(relation.source)]
        : [],
    ),
  );
  const charts =
    controls.size === 0
      ? config.charts
      : config.charts.map((chart) => {
          if (!controls.has(String(chart.id))) return chart;
          // The entry is switched off and not removed. Left on, it would bring the target back the
          // next time withLinkageOfScope reads the scope.
          const scope = readScope(chart).map((entry) => (String(entry.id) === id ? { ...entry, isuse: false } : entry));
          return withScope(chart, scope);
        });
  const relations = config.relations.flatMap((relation): DashboardRelation[] => {
    if (relation.generatedBy !== TOOLBAR_LINKAGE || !isLinkage(relation)) return [relation];
    const targets = listOf(relation.targets);
    const left = targets.filter((target) => idOf(target) !== id);
    // A relation that doesn't name the widget stays the same record.
    if (left.length === targets.length) return [relation];
    // With targets b and c, taking away b leaves c; taking away c as well removes the relation, so
    // no link without targets remains.
    return left.length > 0 ? [{ ...relation, targets: left }] : [];
  });
  return { ...config, charts, relations };
}

// Jumps.

const JUMP = 'navigate';

/**
 * The action as it is stored in a widget. It extends a plain record, so further keys may be there.
 */
export interface Jump extends PlainRecord {
  type: typeof JUMP;
  position?: unknown;
  /**
   * May be missing or null; targetOfJump then gives an empty record, which still says that there
   * is a jump.
   */
  content?: PenetrationConfig | null;
}

export const jumpOf = (chart: Pick<ChartOptionV2, 'interactions'>): Jump | undefined =>
  actionsOf(chart).find((action): action is Jump => typeOfAction(action) === JUMP);

/** Where older dashboards keep the jump of a widget. */
const isOlderJump = (relation: DashboardRelation, id: string): boolean =>
  relation.type === 'drillthrough' && Boolean(relation.generatedBy) && String(relation.source) === id;

/** Where a click on the widget leads; nothing where it leads nowhere. */
export function targetOfJump(config: DashboardConfig, chart: ChartOptionV2): PenetrationConfig | undefined {
  const jump = jumpOf(chart);
  // The widget's own action goes first, even without content; the older relation is asked only
  // where there is none.
  if (jump) return jump.content ?? {};
  const older = config.relations.find((relation) => isOlderJump(relation, String(chart.id)));
  const { url, target } = older?.type === 'drillthrough' ? (older.target ?? {}) : {};
  // An older jump knows only an address and a window: _self becomes openType 2, anything else 1.
  // Without an address there is no jump.
  return url ? { linkType: 2, linkUrl: url, openType: target === '_self' ? 2 : 1 } : undefined;
}

/** Lets a click on a widget lead somewhere else, or nowhere. */
export function withJump(config: DashboardConfig, id: string, content: PenetrationConfig | null): DashboardConfig {
  // Removed when setting and when clearing: otherwise targetOfJump would find the older jump again
  // once the action is gone.
  const relations = config.relations.filter((relation) => !isOlderJump(relation, id));
  const charts = config.charts.map((chart) => {
    if (String(chart.id) !== id) return chart;
    const actions = actionsOf(chart);
    const isJump = (action: unknown) => typeOfAction(action) === JUMP;
    // Clearing returns the same chart if it had no jump.
    if (!content)
      return actions.some(isJump)
        ? withActions(
            chart,
            actions.filter((action) => !isJump(action)),
          )
        : chart;
    // The position of the former jump is kept, and 1 is used where there was none.
    const jump: Jump = { type: JUMP, position: jumpOf(chart)?.position ?? 1, content };
    const place = actions.findIndex(isJump);
    // Replaced where it stood, so the order of the other actions doesn't change; a first jump goes
    // to the end.
    return withActions(chart, place < 0 ? [...actions, jump] : actions.with(place, jump));
  });
  return { ...config, charts, relations };
}
