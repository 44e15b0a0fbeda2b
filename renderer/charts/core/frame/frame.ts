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
  /** Has the remarks on the figures. */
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

/** What a reader has to know of the figures, each with its explanation. */
const REMARKS = {
  /** Equal names may be those of several people, whose figures would pass for those of one. */
  shared: ['tongminghebing', 'tongmingshuoming'],
  /** Fields that the reader may not see would pass for empty. */
  hidden: ['bufenwuquanxian', 'wuquanxianshuoming'],
  /** Without what is below zero, the shares of all else would pass for those of the whole. */
  belowZero: ['fuzhiweihua', 'fuzhishuoming'],
  /** Members that are too small to be drawn would pass for none at all. */
  crowded: ['jinhuazuida', 'jinhuazuidashuoming'],
} as const;

/** Says it beside the title, or in a corner where there is none. `names` has what each remark is about. */
export function remark({ sharedEl, rootEl, titleContainer }: Frame, names: Record<keyof typeof REMARKS, string>): void {
  const own = Object.entries(REMARKS).flatMap(([about, texts]) => {
    const name = names[about as keyof typeof REMARKS];
    return name ? [texts.map((text) => chartshow.t(text, { name }))] : [];
  });
  if (own.length === 0) {
    sharedEl.el.remove();
    return;
  }
  sharedEl
    .innerText(own.map(([text]) => text).join(chartshow.t('dunhao')))
    .attr('title', own.map(([, explanation]) => explanation).join('\n'));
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
