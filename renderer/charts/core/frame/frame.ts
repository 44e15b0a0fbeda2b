import './frame.css';
import { type ElementWrapper, h } from '../../../widgets/base/h';
import { chartshow } from '../base/chartshow';
import { cssPrefix } from '../base/cssPrefix';
import { Breadcrumb } from './Breadcrumb';
import type { FrameHost } from './host';
import { LoadingCover } from './LoadingCover';
import { TitleContainer } from './TitleContainer';

/**
 * The elements of a widget, from the outside in: the frame, then title and content beside or above each other, and in
 * the content the selector bar, the breadcrumb and the drawing with what may lie over it.
 */
export interface Frame {
  rootEl: ElementWrapper;
  bodyWrapper: ElementWrapper;
  titleContainer: TitleContainer;
  /** Holds the selector bar. */
  selectorSlot: ElementWrapper;
  breadEl: Breadcrumb;
  controlEl: ElementWrapper;
  /** Says that names in the widget are shared. */
  sharedEl: ElementWrapper;
  errorContainer: ElementWrapper;
  loading: LoadingCover;
}

export function createFrame(widget: FrameHost): Frame {
  const frame: Frame = {
    rootEl: h('div', `${cssPrefix}-chart_item`).attr('id', widget.id),
    bodyWrapper: h('div', `${cssPrefix}-chart_body`),
    titleContainer: new TitleContainer(widget),
    selectorSlot: h('div', `${cssPrefix}-chart_selectors`),
    breadEl: new Breadcrumb(widget),
    controlEl: h('div', `${cssPrefix}-chart_control`),
    sharedEl: h('span', `${cssPrefix}-chart_shared`),
    errorContainer: h('div', `${cssPrefix}-chart_error`).hide(),
    loading: new LoadingCover(),
  };
  const content = h('div', `${cssPrefix}-chart_content`).children(
    frame.selectorSlot,
    frame.breadEl.el,
    frame.controlEl,
    frame.errorContainer,
  );
  frame.rootEl.children(frame.bodyWrapper.children(frame.titleContainer.el, content), frame.loading.el);
  return frame;
}

/**
 * Says beside the title, or in a corner where there is none, which fields the reader may not see, as they would pass for empty,
 * and where equal names may be those of several people, whose figures would pass for those of one.
 */
export function markMasked(frame: Frame, { hidden, shared }: Record<'hidden' | 'shared', string>): void {
  const { sharedEl, rootEl, titleContainer } = frame;
  if (!hidden && !shared) {
    sharedEl.el.remove();
    return;
  }
  const both = (ofShared: string, ofHidden: string, between: string) =>
    [shared && ofShared, hidden && ofHidden].filter(Boolean).join(between);
  sharedEl
    .innerText(both(chartshow.t('tongminghebing'), chartshow.t('bufenwuquanxian'), chartshow.t('dunhao')))
    .attr(
      'title',
      both(
        chartshow.t('tongmingshuoming', { name: shared }),
        chartshow.t('wuquanxianshuoming', { name: hidden }),
        '\n',
      ),
    );
  if (titleContainer.titleEl.needShow) titleContainer.toolbar.el.el.before(sharedEl.el);
  else rootEl.child(sharedEl);
}

/** Says in a corner of the widget that it shows an example. */
export function markExample(rootEl: ElementWrapper, isExample: boolean): void {
  const name = `${cssPrefix}-chart_example`;
  const mark = rootEl.el.querySelector(`:scope > .${name}`);
  if (!isExample) mark?.remove();
  else if (!mark) rootEl.child(h('div', name).innerText(chartshow.t('shilishuju')));
}
