import type { SchemaBlock } from '../../../charts/core/definition/ChartDefinition';
import { deepCopy, isRecord, type PlainRecord, recordOf } from '../../../kernel/records';
import { kindOf } from './kinds';
import { firstOf } from './layOver';
import { _stripUnit } from './values';

/** What older records keep beside the text of a title, and the panel in its one font. */
const TITLE_TEXT_STYLE_KEYS = ['color', 'fontFamily', 'fontSize', 'fontWeight', 'fontStyle', 'textDecoration'];

const withPixels = (value: unknown) => (typeof value === 'number' ? `${value}px` : value);

function findBlock(blocks: readonly SchemaBlock[] = [], key: string): SchemaBlock | undefined {
  for (const block of blocks) {
    const found = block.key === key ? block : findBlock(block.children, key);
    if (found) return found;
  }
  return undefined;
}

/** Panels that edit the font of a title together with its text find it there. */
function titleOf({ title, titleStyle }: PlainRecord, { children }: SchemaBlock): unknown {
  const item = findBlock(children, 'titleTextStyle');
  if (!item || !isRecord(titleStyle)) return title;
  const merged: PlainRecord = { ...titleStyle, ...(isRecord(titleStyle.textStyle) && titleStyle.textStyle) };
  const kept = TITLE_TEXT_STYLE_KEYS.filter((key) => ![undefined, null, ''].includes(merged[key] as null));
  if (kept.length === 0) return title;
  const own = recordOf(title);
  const titleTextStyle = {
    ...(isRecord(item.default) && item.default),
    ...(isRecord(own.titleTextStyle) && own.titleTextStyle),
    ...Object.fromEntries(kept.map((key) => [key, key === 'fontSize' ? withPixels(merged[key]) : merged[key]])),
  };
  return { ...own, titleTextStyle };
}

const COLOUR = /^(#[0-9a-f]{3,8}|(rgba?|hsla?|var)\(.*\)|[a-z]+)$/i;
const NO_COLOURS = ['none', 'inherit', 'initial', 'unset'];

/** Whether a background is a plain colour, and no picture or gradient. */
export function _isCssBackgroundColorValue(background: unknown): background is string {
  const text = typeof background === 'string' ? background.trim() : '';
  return COLOUR.test(text) && !/gradient|url\(/i.test(text) && !NO_COLOURS.includes(text.toLowerCase());
}

/** Older records have a colour where panels have a gradient, and it lies over the one beside it. */
function withGround(record: PlainRecord, blocks: readonly SchemaBlock[]): PlainRecord {
  const hasGradient = blocks.some((block) => block.key === 'background' && kindOf(block) === 'gradient');
  if (!hasGradient || !_isCssBackgroundColorValue(record.background)) return record;
  return { ...record, background: '', backgroundColor: record.background };
}

/** Notes the stored value too: as long as nobody changes what is shown of it, it is saved as it was. */
function show(block: SchemaBlock, value: unknown): void {
  block.default = _stripUnit(block, value);
  block._saved = value;
  block._shown = block.default;
}

/** A group reads the record under its key; the settings below a control stand beside it. */
function fill(blocks: readonly SchemaBlock[], given: PlainRecord): void {
  const record = withGround(given, blocks);
  for (const block of blocks) {
    const value = block.key === undefined ? undefined : record[block.key];
    // Without a control and without children, a block holds what another one's dialog edits.
    if (block.widget !== undefined || !block.children) {
      if (value !== undefined) show(block, value);
      fill(block.children ?? [], record);
    } else if (isRecord(value)) fill(block.children ?? [], value);
  }
}

/** Fills a schema, in place, with the values of a record. What the record lacks keeps its default. */
export function echoConfig(schema: SchemaBlock[], config: unknown): SchemaBlock[] {
  if (!schema?.length || !isRecord(config)) return schema;
  for (const section of schema) {
    const own = config[section.key ?? ''];
    const value =
      section.key === 'title' ? titleOf(config, section) : section.widget === undefined ? firstOf(own) : own;
    if (value === undefined) continue;
    if (section.widget === undefined) section.default = value;
    else show(section, value);
    if (section.children && isRecord(value)) fill(section.children, value);
  }
  return schema;
}

/** The settings of a section, at any depth. */
export const itemsOf = (blocks: readonly SchemaBlock[] = []): SchemaBlock[] =>
  blocks.flatMap((block) => [block, ...itemsOf(block.children)]);

/**
 * Fills a schema, in place, with the values of a theme and then with the widget's own. What the theme manages notes its
 * value there and whether the widget has its own, so that one that only shows the theme is not saved.
 */
export function echoOverTheme(
  schema: SchemaBlock[],
  themed: PlainRecord,
  own: PlainRecord,
  isManaged: (section: string, key: string) => boolean | undefined,
): SchemaBlock[] {
  echoConfig(schema, themed);
  for (const { key: section = '', children } of schema) {
    for (const item of itemsOf(children)) {
      if (item.key === undefined || !isManaged(section, item.key)) continue;
      item._themeDefault = deepCopy(item.default);
      item.isOwn = recordOf(own[section])[item.key] !== undefined;
    }
  }
  return echoConfig(schema, own);
}
