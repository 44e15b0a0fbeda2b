/*
 * Turns the bound dimensions into a tree of values and lets a reader choose a path through it.
 * _transData rebuilds the tree from the columns, and the other steps share it: the field offers
 * it, a text is looked up in it, and a chosen path becomes a condition on the leaves below. Before
 * _transData has run the tree is empty, so no text is found and no path is still offered.
 */
import { chartshow } from '../../../../charts/core/base/chartshow';
import { getFilterPopupThemeStyles } from '../../../../charts/core/frame/filterStyle';
import type { ControlCondition } from '../../../../contracts/dashboard';
import { LmCascader } from '../../../../widgets/cascader/LmCascader';
import { cascaderSchema } from './schema';
import { buildCascadeTree, type CascadeNode, leavesBelow } from './trees';
import { WaitingControl } from './WaitingControl';

const EQUAL = 1;

/** A path through levels of values, one dimension for each. A branch stands for all that lies below it. */
export class CascaderFilter extends WaitingControl<unknown[], LmCascader<CascadeNode>> {
  protected override boxClass = 'cascader-container';
  #tree: readonly CascadeNode[] = [];

  definition(): void {
    this.describe({ type: 'CascaderFilter', jsonConfig: cascaderSchema, indexCount: [0, -1], columnCount: 0 });
  }

  override _transData(): void {
    const { dataHandler } = this;
    const levels = dataHandler.bindDimensions.map(({ uuid }) => dataHandler.getDataByColumn(uuid));
    this.#tree = buildCascadeTree(levels);
  }

  protected readonly emptyValue: unknown[] = [];

  protected defaultValue(): unknown[] {
    return [];
  }

  /** The path to a value of any level. */
  protected readAddress(text: string): unknown[] | undefined {
    // Goes depth first, so the first match in tree order wins where a text occurs twice. With A
    // above x, 'x' gives ['A', 'x'] and 'A' gives ['A']: the empty list for a match counts as
    // found, undefined doesn't.
    const find = (nodes: readonly CascadeNode[]): unknown[] | undefined => {
      for (const { value, children = [] } of nodes) {
        const below = value === text ? [] : find(children);
        if (below) return [value, ...below];
      }
      return undefined;
    };
    return find(this.#tree);
  }

  get chosenText(): string {
    return this.value.join(' / ');
  }

  protected override stillOffered(path: unknown[]): unknown[] {
    // A path is kept or dropped as a whole: one step missing from the new tree leaves no leaves.
    return leavesBelow(this.#tree, path).length > 0 ? path : [];
  }

  protected conditionsOf(path: unknown[]): ControlCondition[] {
    const leaves = leavesBelow(this.#tree, path);
    // A single leaf goes out as a plain value, several as a list. With x and y below A, the path
    // ['A'] gives ['x', 'y'] and ['A', 'x'] gives 'x'.
    return [{ value: leaves.length === 1 ? leaves[0] : leaves, search_type: EQUAL }];
  }

  protected createField(place: HTMLElement): LmCascader<CascadeNode> {
    const { textTips, changeOnSelect } = this.effect;
    return new LmCascader<CascadeNode>(place, {
      options: this.#tree,
      placeholder: String(textTips || chartshow.t('qingxuanze')),
      showSearch: true,
      allowClear: true,
      changeOnSelect: Boolean(changeOnSelect),
      expandTrigger: 'click',
      popupClassName: 'lm-theme-filter-popup',
      popupStyle: getFilterPopupThemeStyles(this),
      onChange: (path) => this.choose(path),
    });
  }

  protected override updateField(field: LmCascader<CascadeNode>): void {
    field.setOptions(this.#tree);
  }
}
