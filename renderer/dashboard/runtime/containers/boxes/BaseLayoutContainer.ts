/*
 * Gives a box one content element, in which other widgets stand, and styles both from the same
 * layout settings. The settings are read by `layoutConfigOf` and become styles through
 * `contentStyles` for the element and `childStyles` for the widgets. A widget is registered with
 * its place once, and a later render places it again under the settings of that moment. The
 * concrete boxes differ only in their `chartType`, which selects their entry in `configs`.
 */
import './boxes.css';
import { cssPrefix } from '../../../../charts/core/base/cssPrefix';
import type { DashboardWidget, LayoutContainer, LayoutItem } from '../../../../contracts/dashboard';
import type { ChartConfig } from '../../../../contracts/widget';
import { h } from '../../../../widgets/base/h';
import { PlainWidget } from '../../PlainWidget';
import { type BoxTypeKey, getLayoutContainerDefinition, getLayoutContainerJsonConfig, layoutConfigOf } from './configs';
import { childStyles, contentStyles } from './place';

/** Holds other widgets where they say, in a row or column, or in a grid. */
abstract class BaseLayoutContainer extends PlainWidget implements LayoutContainer {
  static readonly chartType: BoxTypeKey;

  /**
   * Has to stand before `#content`, whose initial styles are made from it.
   */
  layoutConfig = layoutConfigOf(this.boxType, this.chartConfig.layout);
  readonly #content = h('div', `${cssPrefix}-box`).css(contentStyles(this.layoutConfig));
  /** The widgets inside, each with its place. */
  readonly #children = new Map<DashboardWidget, LayoutItem>();

  /**
   * Read through the constructor, so it gives the subclass's own type even while the fields of
   * this base class are being set.
   */
  private get boxType(): BoxTypeKey {
    return (this.constructor as typeof BaseLayoutContainer).chartType;
  }

  definition(): void {
    const { width, height } = getLayoutContainerDefinition(this.boxType);
    this.describe({
      type: this.boxType,
      width,
      height,
      jsonConfig: () => getLayoutContainerJsonConfig(this.boxType),
    });
  }

  override _transOption({ layout }: ChartConfig): void {
    this.layoutConfig = layoutConfigOf(this.boxType, layout);
  }

  render(): void {
    h(this.getContentElement()).css(contentStyles(this.layoutConfig));
    for (const [child, item] of this.#children) {
      // A widget whose element has left the content is forgotten here. `Map` allows its current
      // entry to be deleted during the loop.
      if (this.#content.contains(child.targetEl.el)) this.#place(child, item);
      else this.#children.delete(child);
    }
    this.closeLoading();
  }

  getContentElement(): HTMLElement {
    // Attached on first request, and again if `controlEl` has lost it, so widgets can be put
    // inside before the box renders.
    if (!this.controlEl.contains(this.#content)) this.controlEl.child(this.#content);
    return this.#content.el;
  }

  applyChildLayout(child: DashboardWidget, item: LayoutItem): void {
    this.#children.set(child, item);
    child.targetEl.el.dataset.layoutParentId = this.id;
    this.#place(child, item);
  }

  #place({ targetEl }: DashboardWidget, item: LayoutItem): void {
    h(targetEl.el).css(childStyles(this.layoutConfig, item));
  }
}

export class PanelContainer extends BaseLayoutContainer {
  static override readonly chartType = 'PanelContainer';
}

export class FlexContainer extends BaseLayoutContainer {
  static override readonly chartType = 'FlexContainer';
}

export class LayoutGrid extends BaseLayoutContainer {
  static override readonly chartType = 'LayoutGrid';
}
