import type { LMChart } from '../LMChart';
import { themeManager } from '../theme/ThemeManager';
import { getResolvedAppearanceStyles, updateRootStyle } from './root';

const isTitleLeft = ({ container }: LMChart) => container.title?.labelPosition === 'left';

/** Puts the title above the drawing or on its left. */
export function layOutFrame(widget: LMChart): void {
  const { bodyWrapper, controlEl, extensions, titleContainer } = widget;
  const isLeft = isTitleLeft(widget);
  bodyWrapper.css({ flexDirection: isLeft ? 'row' : 'column', gap: isLeft ? '2px' : '0' });
  controlEl.css({ flex: isLeft ? '1 1 0%' : '', minWidth: isLeft ? '0' : '' });
  if (extensions.dashboardFilter) controlEl.css({ width: isLeft ? 'auto' : '100%', minWidth: '0', maxWidth: '100%' });
  titleContainer.update();
}

export function layOutControl(widget: LMChart, selectHeight: number): void {
  const { controlEl, titleContainer, breadEl } = widget;
  if (isTitleLeft(widget)) controlEl.css({ height: '100%', flex: '1' });
  else {
    const taken = titleContainer.height + selectHeight + breadEl.height;
    controlEl.css({ height: `calc( 100% - ${taken}px )`, flex: '' });
  }
}

/** Styles the frame by the dashboard's theme, or by the widget's own settings where there is none. */
export function applyAppearance(widget: LMChart): void {
  const { rootEl, container, themeRuntime, appearance } = widget;
  if (!themeRuntime) {
    themeManager.applyCSS(rootEl.el);
    updateRootStyle(rootEl, container);
    return;
  }
  themeRuntime.applyWidgetCSS(rootEl.el, appearance);
  rootEl.css(getResolvedAppearanceStyles(themeRuntime.resolveWidgetAppearance(appearance).component, container));
}
