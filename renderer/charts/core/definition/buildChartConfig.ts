import { deepCopy } from '../../../kernel/records';
import type { DataBinding } from '../../contracts';
import { chartshow } from '../base/chartshow';
import { type Block, translateBlock } from './Block';
import type { JsonConfig, SchemaBlock } from './ChartDefinition';
import { CONTAINER_MIXIN_MAP, DYNAMIC_MIXIN_MAP, EVENT_MIXIN_MAP, MIXIN_MAP, type MixinTable } from './mixins';

/** Values to set in the blocks of a mixin, by the path of their keys joined with ".": "show.default". */
export type MixinOverrides = Readonly<Record<string, unknown>>;

interface SchemaParts {
  mixins?: string[];
  /** The blocks that only this type has. */
  chartConfig?: Block[];
  dataConfig?: DataBinding;
  overrides?: Readonly<Record<string, MixinOverrides>>;
  /** Without a list of these, the designers show what all widgets have. */
  containerMixins?: string[];
  dynamicMixins?: string[];
  eventMixins?: string[];
}

/** Older types name it; it has no settings any more. */
const ANIMATION = 'animation';

const STYLE_TARGETS = ['barStyle', 'chartStyle', 'progressStyle'];
/** Blocks that stand in the same tab as the style of the type. */
const STYLE_SIBLINGS = ['seriesColors', 'barBackground'];

/** Composes the settings of a widget type from shared blocks and its own, in the language of the page. */
export function buildChartConfig(parts: SchemaParts): JsonConfig & { chartConfig: SchemaBlock[] } {
  const { mixins = [], chartConfig = [], dataConfig, overrides = {} } = parts;
  const { containerMixins, dynamicMixins, eventMixins } = parts;
  const blocks = mixins
    .filter((name) => name !== ANIMATION)
    .flatMap((name) => blocksOf(name, MIXIN_MAP, '').map((block) => applyOverrides(block, overrides[name])));
  const extensions: SchemaBlock[] = [];
  for (const block of chartConfig.map(copyOf)) {
    if (block.key === 'extensions' && block.children) extensions.push(...block.children);
    else blocks.push(block);
  }
  const schema: JsonConfig & { chartConfig: SchemaBlock[] } = {
    chartConfig: [...blocks, ...extensionTabs(extensions)],
    dataConfig: deepCopy(dataConfig),
  };
  if (containerMixins) schema.containerConfig = buildContainerConfig(containerMixins);
  if (dynamicMixins) schema.dynamicConfig = buildMixinConfig(dynamicMixins, DYNAMIC_MIXIN_MAP, 'dynamic');
  if (eventMixins) schema.eventConfig = buildMixinConfig(eventMixins, EVENT_MIXIN_MAP, 'event');
  return schema;
}

export const buildContainerConfig = (names: readonly string[]): SchemaBlock[] =>
  names.flatMap((name) => blocksOf(name, CONTAINER_MIXIN_MAP, ''));

export const buildMixinConfig = (names: readonly string[], table: MixinTable, category: string): SchemaBlock[] =>
  names.flatMap((name) => blocksOf(name, table, `${category} `));

const copyOf = (block: Block): SchemaBlock => deepCopy(translateBlock(block));

function blocksOf(name: string, table: MixinTable, category: string): SchemaBlock[] {
  const mixin = Object.hasOwn(table, name) ? table[name] : undefined;
  if (!mixin) throw new Error(`Unknown ${category}mixin: "${name}"`);
  return mixin().map(copyOf);
}

function applyOverrides(block: SchemaBlock, overrides: MixinOverrides = {}): SchemaBlock {
  for (const [path, value] of Object.entries(overrides)) setByPath(block, path.split('.'), value);
  return block;
}

/** One tab for each extension. The colours of the series stand in the tab of the type's style. */
function extensionTabs(extensions: readonly SchemaBlock[]): SchemaBlock[] {
  const style = extensions.find(({ key }) => STYLE_TARGETS.includes(key ?? ''));
  const siblings = style ? extensions.filter(({ key }) => STYLE_SIBLINGS.includes(key ?? '')) : [];
  return extensions
    .filter((block) => !siblings.includes(block))
    .map((block) => ({
      title: `${chartshow.t('kuozhanpeizhi')}-${block.title ?? ''}`,
      key: 'extensions',
      children: block === style ? [block, ...siblings] : [block],
    }));
}

/** Sets a property of a block, found by the keys that lead to it. A step may leave out one level of grouping. */
export function setByPath(node: SchemaBlock, path: readonly string[], value: unknown): boolean {
  const [key, ...rest] = path;
  if (key === undefined) return false;
  if (rest.length === 0) {
    node[key] = value;
    return true;
  }
  for (const child of node.children ?? []) {
    const found = child.key === key ? child : child.children?.find((inner) => inner.key === key);
    if (found) return setByPath(found, rest, value);
  }
  return false;
}
