import { type ElementWrapper, h } from '../../../widgets/base/h';
import type { BoundField, ContainerSettings, SelectorValue } from '../../contracts';
import { cssPrefix } from '../base/cssPrefix';
import type { DataHandler } from '../data/DataHandler';
import type { LMChart } from '../LMChart';

interface SelectorBarChange {
  selectors?: BoundField[];
  dataHandler?: DataHandler;
  container?: ContainerSettings;
}

/** The bar of selects above a drawing, one for each selector field. */
export class XSelect {
  readonly el: ElementWrapper = h('div', `${cssPrefix}-chart_select`).hide();
  readonly selects: unknown[] = [];
  selectConfig = { show: true, height: '32px' };

  constructor(
    readonly $parent: LMChart,
    rootEl: ElementWrapper,
    public selectors: BoundField[],
    public dataHandler: DataHandler,
    public container: ContainerSettings,
  ) {
    rootEl.child(this.el);
  }

  /** Shows the given values in new selects. */
  update(_change: SelectorBarChange, _values?: readonly SelectorValue[]): void {}

  setStyle(): void {}

  destroy(): void {}
}
