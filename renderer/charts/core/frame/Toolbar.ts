import { type ElementWrapper, h } from '../../../widgets/base/h';
import type { Interactions } from '../../contracts';
import { cssPrefix } from '../base/cssPrefix';
import type { LMChart } from '../LMChart';

export const TOOLBAR_HEIGHT = 30;

/** The buttons of a widget. */
export class Toolbar {
  readonly el: ElementWrapper = h('div', `${cssPrefix}-chart_toolbar`);
  needShow: boolean;

  constructor({ that }: { that: LMChart }) {
    this.needShow = this.showToolbar(that.interactions);
    this.ToolbarDisplay();
  }

  showToolbar({ toolbar }: Interactions): boolean {
    this.needShow = Boolean(toolbar?.length);
    return this.needShow;
  }

  ToolbarDisplay(): void {
    this.el.css('display', this.needShow ? 'block' : 'none');
  }

  updateItems(interactions: Interactions): void {
    this.showToolbar(interactions);
    this.ToolbarDisplay();
  }

  /** Takes its menus off the page. */
  destroyDropdowns(): void {}
}
