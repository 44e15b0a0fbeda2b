/*
 * Merges two edited pages with the version they both started from. Each page is split into three
 * parts that are joined separately: the widgets, the nesting of the layers, and the remaining
 * settings. Afterwards the parts are put together again, data sources that a surviving widget
 * still needs are added, and `withLayers` brings stacking numbers and tree into line. The order of
 * the versions is fixed throughout: before, own, theirs.
 */
import omit from 'lodash/omit';
import pick from 'lodash/pick';
import type { ControlLayerNode, DashboardConfig, DataSource, LayoutItem } from '../../../contracts/dashboard';
import type { ChartOptionV2 } from '../../../contracts/widget';
import { type Join, joinLists, joinRecords, joinWhole } from '../../../kernel/join';
import { MAX_LAYERS } from '../../layers/layerTree';
import { walkLayers } from '../../layers/nodes';
import { sourceOf } from '../../records/widget';
import { say } from '../texts';
import { chartsById, layersOf, withLayers } from './layers';

/** Joining what two authors have made of one dashboard. */

/** What an author sets of a layer; the rest of its node follows from the page. */
const SET = ['name', 'chartShow', 'chartLock'] as const;
interface Layer extends Partial<Pick<ControlLayerNode, 'id' | (typeof SET)[number]>> {
  children?: Layer[];
}

const nodesOf = (config: DashboardConfig) =>
  new Map(Array.from(walkLayers(layersOf(config), MAX_LAYERS), ({ node }) => [String(node.id), node]));

/** All that there is of a widget. Its number and order in the picture follow from the tree of layers. */
interface Widget {
  chart: ChartOptionV2;
  place: LayoutItem;
  layer: Layer;
}

/**
 * `zIndex` and `order` are left out because one new widget on top can renumber others; compared as
 * they are, these would look like changes by that author and cause clashes.
 */
function widgetsOf(config: DashboardConfig): Widget[] {
  const nodes = nodesOf(config);
  return config.charts.map((chart) => ({
    chart,
    place: omit(config.layout.items[chart.id], 'zIndex', 'order'),
    layer: pick(nodes.get(chart.id), SET),
  }));
}

/** For what the program completes by itself: the own one counts. */
const joinQuietly: Join<unknown> = (...versions) => ({ value: joinWhole(...versions).value, clashes: [] });

/**
 * A widget in conflict is named by its title, else by its layer name, else by its type.
 */
const joinWidgets = joinLists<Widget>({
  keyOf: ({ chart }) => chart.id,
  nameOf: ({ chart, layer }) => String(chart.container?.title?.text || layer.name || chart.type),
  join: joinRecords(),
});

/** The tree as it nests, with the names and flags of groups; those of widgets stand with these. */
function nesting(config: DashboardConfig): Layer[] {
  // Names and flags of widgets are skipped here since `widgetsOf` carries them already; read
  // twice, one change could be reported as two clashes.
  const charts = chartsById(config);
  const read = (nodes: readonly ControlLayerNode[]): Layer[] =>
    nodes.map(({ id, children, ...node }) => ({
      id,
      ...(!charts.has(id) && pick(node, SET)),
      ...(children && { children: read(children) }),
    }));
  return read(layersOf(config));
}

/**
 * The list is built inside a function because it refers to itself for the children. By the time of
 * the call `joinLayers` is set, whereas a direct definition would fail on reading it too early.
 */
const joinLayers: Join<Layer[]> = (...versions) =>
  joinLists<Layer>({
    keyOf: ({ id }) => id,
    nameOf: ({ name }) => name,
    join: joinRecords<Layer>({ members: { children: joinLayers as Join<Layer[] | undefined> } }),
    isOrdered: true,
  })(...versions);

/**
 * Missing parts stay as empty places in the key: type 2 with id 1 and no `source` gives '2,,1'.
 * The name counts only for a source without an id.
 */
const keyOfSource = ({ type, source, id, name }: DataSource) => [type, source, id ?? name].join();
const joinSources = joinLists<DataSource>({
  keyOf: keyOfSource,
  nameOf: ({ name }) => name,
  join: joinRecords<DataSource>({
    members: { fields: joinQuietly as Join<unknown[] | undefined>, params: joinQuietly },
  }),
});

type Page = Omit<DashboardConfig, 'charts' | 'layout' | 'controlLayer'>;
const pageOf = (config: DashboardConfig): Page => omit(config, 'charts', 'layout', 'controlLayer');
/**
 * The given name fills in just for clashes that have none, so a data source that is named itself
 * keeps its own name.
 */
const named = <Value>(join: Join<Value>, name: string): Join<Value> => {
  return (...versions) => {
    const { value, clashes } = join(...versions);
    return { value, clashes: clashes.map((part) => part || say(name)) };
  };
};
const joinPage = joinRecords<Page>({
  members: {
    canvas: named(joinRecords<DashboardConfig['canvas']>({ members: { style: joinRecords() as never } }), '看板设置'),
    visualTheme: named(joinWhole, '主题'),
    theme: named(joinWhole, '主题'),
    toolbar: named(joinWhole, '工具栏'),
    relations: joinLists<DashboardConfig['relations'][number]>({
      // Relations count as the same when source and type agree, for example 'a crossFilter';
      // different targets are then a change, not a second relation.
      keyOf: ({ source, type }) => `${source} ${type}`,
    }) as Join<DashboardConfig['relations']>,
    paramsConfig: named(
      joinRecords<DashboardConfig['paramsConfig']>({
        members: {
          panelStyles: joinRecords() as never,
          paramsManagement: joinRecords({
            members: {
              paramsConfig: joinLists<{ id: unknown; name: string }>({
                keyOf: ({ id }) => id,
                nameOf: ({ name }) => name,
                isOrdered: true,
              }),
            },
          }) as never,
        },
      }),
      '查询参数',
    ),
    data: named(
      joinRecords<DashboardConfig['data']>({ members: { dataConfig: joinSources as Join<DataSource[]> } }),
      '数据集',
    ),
    name: joinQuietly as Join<string | undefined>,
    config: joinQuietly as Join<DashboardConfig['config']>,
  },
});

/** Widgets that only one of the two has made or changed take their data along. */
function lostSources(joined: DashboardConfig, side: DashboardConfig, other: DashboardConfig): DataSource[] {
  const { dataConfig: sources } = joined.data;
  // A chart that is the very same object in `other` has its data from there and is left to the
  // second call with the sides swapped. A source that is found in the joined list needs nothing
  // either.
  const charts = chartsById(other);
  return joined.charts.flatMap((chart) => {
    const binding = chart.option?.dataConfig ?? undefined;
    if (charts.get(chart.id) === chart || sourceOf(binding, sources)) return [];
    return sourceOf(binding, side.data.dataConfig) ?? [];
  });
}

/**
 * Each widget is joined for itself: its chart, its place and its layer. Where both authors have changed the same, the
 * `own` work counts, and the widget is named.
 */
export const joinDashboards: Join<DashboardConfig> = (...versions) => {
  const [, own, theirs] = versions;
  const [before, mine, others] = versions.map(widgetsOf) as [Widget[], Widget[], Widget[]];
  const widgets = joinWidgets(before, mine, others);
  const trees = versions.map(nesting) as [Layer[], Layer[], Layer[]];
  const layers = joinLayers(...trees);
  const page = joinPage(...(versions.map(pageOf) as [Page, Page, Page]));

  // The later entries win, so the own node is the base where both have one, and theirs fills in
  // layers that the own page lacks.
  const nodes = new Map([...nodesOf(theirs), ...nodesOf(own)]);
  const set = new Map(widgets.value.map(({ chart, layer }) => [chart.id, layer]));
  // Later spreads win: first the full old node, then the joined names and flags of a widget, then
  // the joined tree. The old `children` are dropped, or layers that were moved or deleted would
  // return with them.
  const complete = (list: readonly Layer[]): ControlLayerNode[] =>
    list.map((node) => ({
      ...omit(nodes.get(String(node.id)), 'children'),
      ...set.get(String(node.id)),
      ...node,
      ...(node.children && { children: complete(node.children) }),
    })) as ControlLayerNode[];
  // The places have no `zIndex` yet; `withLayers` has to follow before the page is used.
  const joined: DashboardConfig = {
    ...page.value,
    charts: widgets.value.map(({ chart }) => chart),
    layout: { mode: 'free', items: Object.fromEntries(widgets.value.map(({ chart, place }) => [chart.id, place])) },
    controlLayer: complete(layers.value),
  };
  // Both directions are needed, as either author may have bound a widget to a source that the
  // other removed. Two widgets with one source yield it twice, which the set reduces to one.
  const lost = [...lostSources(joined, own, theirs), ...lostSources(joined, theirs, own)];
  const dataConfig = [...joined.data.dataConfig, ...new Set(lost)];
  return {
    value: withLayers({ ...joined, data: { ...joined.data, dataConfig } }, joined.controlLayer),
    clashes: [...new Set([...widgets.clashes, ...layers.clashes, ...page.clashes])],
  };
};
