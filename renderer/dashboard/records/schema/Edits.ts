import type { SchemaBlock } from '../../../charts/core/definition/ChartDefinition';
import { isMissing, isRecord } from '../../../kernel/records';
import { isAlike } from './collect';
import { itemsOf } from './echo';

const isEmpty = (value: unknown): boolean =>
  isMissing(value) || (Array.isArray(value) ? value : Object.keys(isRecord(value) ? value : { value })).length === 0;

/** What has a value of its own: all but groups. */
export const settingsIn = (blocks: readonly SchemaBlock[]): SchemaBlock[] =>
  itemsOf(blocks).filter(({ widget, children }) => widget !== undefined || !children);

/** Some settings of a schema, each in its groups. */
const pick = (blocks: readonly SchemaBlock[], choose: (item: SchemaBlock) => SchemaBlock | undefined): SchemaBlock[] =>
  blocks.flatMap((block) => {
    const children = block.children && pick(block.children, choose);
    if (block.widget === undefined && children) return children.length > 0 ? [{ ...block, children }] : [];
    const own = choose(block);
    if (own) return [{ ...own, ...(children && { children }) }];
    // What stands below a control is stored beside it.
    return children?.length ? [{ children }] : [];
  });

/** What comes into view with the value of a setting, and belongs to the same record. */
const broughtBy = ({ children = [], default: value }: SchemaBlock): SchemaBlock[] =>
  children
    // biome-ignore lint/suspicious/noDoubleEquals: a number and its digits are the same value, and so are true and 1
    .filter(({ widget, show }) => widget !== undefined && [show].flat().some((one) => one == value))
    .flatMap((item) => [item, ...broughtBy(item)]);

/** Each setting behind the controls that it depends on. */
const chainsOf = (
  blocks: readonly SchemaBlock[],
  above: readonly SchemaBlock[] = [],
): [SchemaBlock, readonly SchemaBlock[]][] =>
  blocks.flatMap((block) => {
    const chain = [...above, block];
    return [[block, chain], ...chainsOf(block.children ?? [], block.widget === undefined ? above : chain)];
  });

/** A setting that follows what is around it again. */
const released = (item: SchemaBlock): SchemaBlock => ({ ...item, isOwn: false, _themeDefault: item.default });

/** Knows which of the settings that a panel shows its author has touched. */
export class Edits {
  readonly all: readonly SchemaBlock[];
  readonly #opened: Map<SchemaBlock, unknown>;
  readonly #chains: ReadonlyMap<SchemaBlock, readonly SchemaBlock[]>;

  constructor(private readonly items: readonly SchemaBlock[]) {
    this.all = settingsIn(items);
    this.#opened = new Map(this.all.map((item) => [item, item.default]));
    this.#chains = new Map(chainsOf(items));
  }

  get touched(): SchemaBlock[] {
    return this.all.filter((item) => item.isOwn === true || !Object.is(item.default, this.#opened.get(item)));
  }

  /** Those that say something, with those that they count beside. */
  get told(): Set<SchemaBlock> {
    const told = new Set<SchemaBlock>();
    for (const item of this.touched.flatMap((one) => [one, ...broughtBy(one)])) {
      if (!isEmpty(item.default)) this.tell(item, told);
    }
    return told;
  }

  tell(item: SchemaBlock, told: Set<SchemaBlock>): void {
    for (const one of this.#chains.get(item) ?? []) told.add(one);
  }

  /** Shows what follows from an edit, in settings that nobody has touched. Answers which these are. */
  follow(filled: readonly SchemaBlock[]): SchemaBlock[] {
    const [again, touched] = [settingsIn(filled), this.touched];
    const moved = this.all.filter(
      (item, place) => !touched.includes(item) && !isAlike(item.default, again[place]?.default),
    );
    for (const item of moved) {
      item.default = again[this.all.indexOf(item)]?.default;
      this.#opened.set(item, item.default);
    }
    return moved;
  }

  /** The schema to store: what is told, and what was emptied, which follows its type or theme again. */
  schemaOf(told: ReadonlySet<SchemaBlock> = this.told): SchemaBlock[] {
    const touched = new Set(this.touched);
    return pick(this.items, (item) => {
      if (told.has(item)) return { ...item, isOwn: true };
      return touched.has(item) ? released(item) : undefined;
    });
  }
}
