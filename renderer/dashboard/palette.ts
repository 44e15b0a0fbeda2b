import { type Category, CategoryLabels, ChartMetaRegistry, pictureOf } from '../charts/types/catalogue';
import type { DesignerOptions, PaletteEntry, PaletteGroup } from '../contracts/designer';
import { displayLanguage } from '../widgets/base/texts';
import { widgetTypes } from './runtime/types';

/*
 * The one catalogue of what authors can place on a dashboard. Designers, editors of containers, names of layers and the
 * change of a widget's type read it.
 */

export type PaletteKey =
  Category | 'models' | 'tables' | 'filters' | 'selectors' | 'buttons' | 'navigation' | 'containers' | 'basic';

type Names = readonly [zh: string, en: string];

/** In the order of the menu, each with the number of its entry there. */
const GROUPS: readonly { key: PaletteKey; index: number; names: Names }[] = [
  { key: 'bar', index: 2, names: [CategoryLabels.bar, 'Bar charts'] },
  { key: 'line', index: 2, names: [CategoryLabels.line, 'Line charts'] },
  { key: 'pie', index: 2, names: [CategoryLabels.pie, 'Pie charts'] },
  { key: 'point', index: 2, names: [CategoryLabels.point, 'Scatter charts'] },
  { key: 'dial', index: 2, names: [CategoryLabels.dial, 'Gauges'] },
  { key: 'map', index: 2, names: [CategoryLabels.map, 'Maps'] },
  { key: 'statistics', index: 2, names: [CategoryLabels.statistics, 'Statistics'] },
  { key: 'relation', index: 2, names: [CategoryLabels.relation, 'Relations'] },
  { key: 'display', index: 3, names: [CategoryLabels.display, 'Pictures and texts'] },
  { key: 'tables', index: 4, names: ['表格', 'Tables'] },
  { key: 'filters', index: 5, names: ['过滤类', 'Filters'] },
  { key: 'selectors', index: 5, names: ['维度选择器类', 'Choice of dimensions'] },
  { key: 'buttons', index: 5, names: ['按钮', 'Buttons'] },
  { key: 'navigation', index: 6, names: ['导航', 'Navigation'] },
  { key: 'models', index: 7, names: ['立体图表', 'Solid charts'] },
  { key: 'containers', index: 8, names: ['容器', 'Containers'] },
  { key: 'basic', index: 8, names: ['基础类', 'Basic'] },
];

/** Charts that authors look for in another place than in that of their family. */
const ELSEWHERE: Readonly<Record<string, PaletteKey>> = { bar3D: 'models', pie3D: 'models', WebPage: 'basic' };

interface Placed {
  type: string;
  group: PaletteKey;
  names: Names;
}

const placed: readonly Placed[] = [
  ...ChartMetaRegistry.filter(({ deprecated }) => !deprecated).map(
    ({ type, category, displayName, displayNameEn }): Placed => ({
      type,
      group: Object.hasOwn(ELSEWHERE, type) ? ELSEWHERE[type]! : (category as Category),
      names: [displayName, displayNameEn],
    }),
  ),
  ...widgetTypes.flatMap(({ type, group, displayName, displayNameEn }): Placed[] =>
    group === 'standsForOthers' ? [] : [{ type, group, names: [displayName, displayNameEn] }],
  ),
];

const inLanguage = ([zh, en]: Names): string => (displayLanguage() === 'zh' ? zh : en);
const entryOf = ({ type, names }: Placed): PaletteEntry => ({ type, text: inLanguage(names) });

/** A group of the palette, with its key: containers offer some groups only. */
export interface KeyedGroup extends PaletteGroup {
  key: PaletteKey | 'custom';
}

/** What can be placed, in the language of the moment. Modules that the host page brings along stand last. */
export function paletteGroups(customModules: DesignerOptions['customModules'] = []): KeyedGroup[] {
  const groups = GROUPS.map(({ key, index, names }): KeyedGroup => {
    const childArr = placed.filter(({ group }) => group === key).map(entryOf);
    return { key, text: inLanguage(names), index, childArr };
  });
  if (customModules.length === 0) return groups;
  const childArr = customModules.map(
    ({ folder, text, type }): PaletteEntry => ({ type, text, url: folder, cType: 'custom' }),
  );
  return [...groups, { key: 'custom', text: inLanguage(['自定义', 'Custom']), index: 8, childArr }];
}

/** The entry of a type, also of one that no palette offers any more: layers and editors still name it. */
export function paletteEntry(type: string): PaletteEntry | undefined {
  const known = placed.find((entry) => entry.type === type);
  if (known) return entryOf(known);
  const older = [...ChartMetaRegistry, ...widgetTypes].find((entry) => entry.type === type);
  return older && { type, text: inLanguage([older.displayName, older.displayNameEn]) };
}

/** Where the picture of an entry lies. Modules that the host page brings along have their own. */
export const entryPicture = ({ type, url, cType }: PaletteEntry): string =>
  cType === 'custom' ? `/static/customcharts/${url}/icon.png` : pictureOf(type);
