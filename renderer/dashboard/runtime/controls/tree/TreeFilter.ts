/*
 * Builds a tree from a column of ids and a column of parents, and filters by the nodes chosen in
 * it. The value is a list of ids in both modes; only the select itself takes a bare value when one
 * node can be chosen. New rows replace the shared tree, updateField passes it to an existing
 * field, and stillOffered drops ids that it no longer holds.
 */
import { chartshow } from '../../../../charts/core/base/chartshow';
import { convertTreeData } from '../../../../charts/core/base/filterControls';
import { getFilterPopupThemeStyles } from '../../../../charts/core/frame/filterStyle';
import type { ControlCondition } from '../../../../contracts/dashboard';
import { listOf } from '../../../../kernel/records';
import { LmTreeSelect } from '../../../../widgets/tree-select/LmTreeSelect';
import type { ControlField } from '../base/BaseFilterControl';
import { treeSchema } from './schema';
import { buildTree, type TreeNode } from './trees';
import { WaitingControl } from './WaitingControl';

type Keys = string[];

interface TreeField extends ControlField<Keys> {
  setTree(tree: readonly TreeNode[]): void;
}

const EQUAL = 1;

/** One node of a hierarchy, or several. The first dimension names the nodes, the second the parent of each. */
export class TreeFilter extends WaitingControl<Keys, TreeField> {
  protected override boxClass = 'treeselect-container';
  #tree: readonly TreeNode[] = [];

  definition(): void {
    this.describe({ type: 'TreeFilter', jsonConfig: treeSchema, indexCount: [0, 2], columnCount: 0 });
  }

  override _transData(): void {
    const { dataHandler } = this;
    // The order of the dimensions decides their roles. Without a second one parents is empty, and
    // each id becomes a root.
    const [ids = [], parents = []] = dataHandler.bindDimensions.map(({ uuid }) => dataHandler.getDataByColumn(uuid));
    this.#tree = buildTree(ids, parents);
  }

  protected readonly emptyValue: Keys = [];

  protected defaultValue(): Keys {
    const { setDefault, defaultValue } = this.effect;
    // The default counts only while its switch is on. Its entries become strings because the ids
    // in the tree are strings, and stillOffered compares them strictly.
    return setDefault && defaultValue ? listOf(defaultValue).map(String) : [];
  }

  get #isMultiple(): boolean {
    return this.effect.selectMode === 'multiple';
  }

  protected readAddress(text: string): Keys {
    // 'a,b' means the two ids a and b where several can be chosen, but one id with a comma in it
    // where only one can.
    return this.#isMultiple ? text.split(',') : [text];
  }

  protected override stillOffered(value: Keys): Keys {
    // Gathers the ids of all depths first, so a chosen child is found as well as a root. What
    // remains keeps its order: ['c', 'x', 'a'] becomes ['c', 'a'] when x is gone.
    const offered = new Set<string>();
    const add = ({ id, children }: TreeNode) => {
      offered.add(id);
      children.forEach(add);
    };
    this.#tree.forEach(add);
    return value.filter((id) => offered.has(id));
  }

  protected conditionsOf(value: Keys): ControlCondition[] {
    return [{ value, search_type: EQUAL }];
  }

  protected createField(place: HTMLElement): TreeField {
    const { showSearch, textTips } = this.effect;
    // Read once, so the select, its callbacks and setValue agree on the mode as long as this field
    // lives.
    const isMultiple = this.#isMultiple;
    let isOpen = false;
    let isChanged = false;
    const report = () => {
      // Lowered before the choice is passed on, so a closing that follows doesn't report the same
      // change again.
      isChanged = false;
      this.choose(listOf(select.getValue()).map(String));
    };
    const select = new LmTreeSelect(place, {
      treeData: convertTreeData(this.#tree),
      showSearch: showSearch !== false,
      multiple: isMultiple,
      treeCheckable: isMultiple,
      treeDefaultExpandAll: false,
      placeholder: String(textTips || chartshow.t('qingxuanze')),
      allowClear: true,
      popupClassName: 'lm-theme-filter-popup',
      popupStyle: getFilterPopupThemeStyles(this),
      onChange: () => {
        isChanged = true;
        // A single choice counts at once. With several, ticks made in the open panel wait and go
        // out together when it closes; a change while it is closed can't wait for that.
        if (!isMultiple || !isOpen) report();
      },
      onOpenChange: (open) => {
        isOpen = open;
        if (!open && isChanged) report();
      },
    });
    return {
      // An empty list gives undefined in single mode, which leaves nothing selected.
      setValue: (value) => select.setValue(isMultiple ? value : value[0]),
      setTree: (tree) => select.setTreeData(convertTreeData(tree)),
      setDisabled: (disabled) => select.setDisabled(disabled),
      setStatus: (status) => select.setStatus(status),
      destroy: () => select.destroy(),
    };
  }

  protected override updateField(field: TreeField): void {
    field.setTree(this.#tree);
  }
}
