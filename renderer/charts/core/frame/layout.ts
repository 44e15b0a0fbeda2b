/*
 * Arranges and styles the frame around a drawing by writing inline styles on the widget's
 * elements. One step sets the direction of title and content, another gives the drawing the height
 * that the rest leaves, and a third picks the look: bare, from the theme, or from the widget's own
 * settings. All of them read the widget afresh and keep no state, so they can be run again after a
 * change of settings.
 */
import type { ComponentModule, ResolvedAppearance } from '../../contracts';
import { getFixedBackgroundStyles } from './backgrounds';
import { cssLength } from './cssValues';
import { type FilterStyle, getFilterThemeCSSVariables, resolveThemeFilterChartConfig } from './filterStyle';
import type { FrameHost } from './host';
import { getResolvedAppearanceStyles, updateRootStyle } from './root';
import { titleFontOf } from './Title';
import { applyTitleDecoration } from './titleDecoration';

const isTitleLeft = ({ container }: FrameHost) => container.title?.labelPosition === 'left';

/** Puts the title above the drawing or on its left. */
export function layOutFrame(widget: FrameHost): void {
  // Both positions write the same properties, so switching from left to top clears what the other
  // had set.
  const { bodyWrapper, controlEl, extensions, titleContainer } = widget;
  const isLeft = isTitleLeft(widget);
  bodyWrapper.css({ flexDirection: isLeft ? 'row' : 'column', gap: isLeft ? '2px' : '0', alignItems: 'stretch' });
  bodyWrapper.active(isLeft, 'title-left');
  // A flex item does not shrink below its content by default; the zero minimum lets the drawing
  // give way to the title.
  controlEl.css({ flex: isLeft ? '1 1 0%' : '', minWidth: isLeft ? '0' : '' });
  if (extensions.dashboardFilter) controlEl.css({ width: isLeft ? 'auto' : '100%', minWidth: '0', maxWidth: '100%' });
  titleContainer.update();
}

/**
 * Needs the current heights of title and breadcrumb, so it belongs after `layOutFrame`, which
 * updates the title. A title of 40px, selects of 30 and no breadcrumb give calc( 100% - 70px ). A
 * title on the left takes no height.
 */
export function layOutControl(widget: FrameHost, selectHeight: number): void {
  const { controlEl, errorContainer, titleContainer, breadEl } = widget;
  const isLeft = isTitleLeft(widget);
  const taken = titleContainer.height + selectHeight + breadEl.height;
  const height = isLeft ? '100%' : `calc( 100% - ${taken}px )`;
  controlEl.css({ height, flex: isLeft ? '1' : '' });
  // The error panel stands in for the drawing and so gets the same height.
  errorContainer.css({ height });
}

/** Styles the frame by the dashboard's theme, or by the widget's own settings where there is none. */
export function applyAppearance(widget: FrameHost): void {
  const { rootEl, controlEl, container, themeRuntime, appearance } = widget;
  if (widget.displayMode === 'bare') {
    rootEl.css({ background: 'transparent', border: '0', borderRadius: '0', boxShadow: 'none', padding: '' });
    controlEl.css('padding', '');
  } else if (themeRuntime) {
    applyResolvedAppearance(widget, themeRuntime.resolveWidgetAppearance(appearance));
  } else {
    updateRootStyle(rootEl, container, appearance?.component ?? {}, controlEl);
  }
}

function applyResolvedAppearance(widget: FrameHost, { component, filter }: ResolvedAppearance): void {
  const { rootEl, controlEl, container, definitions, chartConfig } = widget;
  const section = definitions.isFilterChart ? filter : component;
  rootEl.css(getResolvedAppearanceStyles(section, container));
  // With border-box the padding counts within the height from `layOutControl`; otherwise the
  // drawing would overflow by it.
  controlEl.css({ boxSizing: 'border-box', padding: cssLength(section.contentPadding) });
  styleTitle(widget, section);
  if (!definitions.isFilterChart) return;
  const { filterStyle } = resolveThemeFilterChartConfig(chartConfig, filter);
  // The popup hangs outside this element and cannot inherit these properties; it gets them through
  // `getFilterPopupThemeStyles`.
  controlEl.addClass('lm-theme-filter-control').css(getFilterThemeCSSVariables(filterStyle as FilterStyle));
}

function styleTitle({ titleContainer, container }: FrameHost, { titleFont, titleBackground }: ComponentModule): void {
  const { el } = titleContainer.titleEl;
  const { textAlign, align } = container.title ?? {};
  // Order matters: the font of this one title is spread last and so overrides the theme's.
  // Alignment goes from the title's own settings to the theme's and ends at left.
  el.css({
    ...getFixedBackgroundStyles(titleBackground),
    color: titleFont?.color,
    fontFamily: titleFont?.family,
    fontSize: cssLength(titleFont?.size),
    fontWeight: titleFont?.weight && String(titleFont.weight),
    fontStyle: titleFont?.italic ? 'italic' : 'normal',
    textDecoration: titleFont?.underline ? 'underline' : 'none',
    textAlign: textAlign || align || titleFont?.align || 'left',
    // A font that was chosen for this one title.
    ...titleFontOf(container, { withOlder: false }),
  });
  // Called for other backgrounds too, with 'none', as is a style without an id.
  applyTitleDecoration(el, titleBackground?.type === 'style' ? (titleBackground.styleId ?? 'none') : 'none');
}
