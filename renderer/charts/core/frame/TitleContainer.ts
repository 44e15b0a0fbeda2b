import { h } from '../../../widgets/base/h';
import { cssPrefix } from '../base/cssPrefix';
import type { FrameHost } from './host';
import { resolveTitleLayout, Title } from './Title';
import { TOOLBAR_HEIGHT, Toolbar } from './Toolbar';

/** The title of a widget with its toolbar. */
export class TitleContainer {
  readonly el = h('div', `${cssPrefix}-chart_title_container`);
  readonly titleEl: Title;
  readonly toolbar: Toolbar;

  constructor(private readonly widget: FrameHost) {
    this.titleEl = new Title({ that: widget });
    this.toolbar = new Toolbar({ that: widget });
    this.el.children(this.titleEl.el, this.toolbar.el);
  }

  /** Brings both up to date with the settings of the widget. */
  update(): void {
    const { container, interactions } = this.widget;
    this.titleEl.showTitle(container);
    this.titleEl.updateTitle(container);
    this.toolbar.updateItems(interactions);
    this.el.is_show(this.titleEl.needShow || this.toolbar.needShow);
  }

  /** Title and toolbar stand beside each other when both show. */
  get height(): number {
    const title = this.titleEl.needShow ? resolveTitleLayout(this.widget.container).height : 0;
    return Math.max(title, this.toolbar.needShow ? TOOLBAR_HEIGHT : 0);
  }
}
