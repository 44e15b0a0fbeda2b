import type { PointEvent } from '../../../platform/drawing';
import { listen } from '../../../widgets/base/events';
import { type ElementWrapper, h } from '../../../widgets/base/h';
import { clickOutside } from '../../../widgets/base/outside';
import type { ClickEvent } from '../../contracts';
import { chartshow } from '../base/chartshow';
import { cssPrefix } from '../base/cssPrefix';
import { publishEvent, TRANSTION_EVENT } from '../base/topics';
import type { LinkedData } from './highlight';
import type { ClickHost } from './host';
import { type ClickedValue, jumpValues, linkValues } from './jumpValues';

type Done = () => void;

/** What a click on a widget means: the values of the clicked point, the clicked dimension first. */
export interface ClickData extends LinkedData {
  id: string;
  indexs: ClickedValue[];
  /** What only a jump takes along. */
  besides?: ClickedValue[];
}

export const CLICK_DIALOG = `${cssPrefix}_myDialog`;
const MARGIN = 4;

const DRILL = 2;

const CAPTIONS = { 1: 'liandong', 2: 'zuanqu', 3: 'chuantou' } as const;

/** The text of the button for a click event. */
export const captionOf = ({ eventType }: ClickEvent): string => chartshow.t(CAPTIONS[eventType]);

/** Hands the choice to the dashboard, which filters the linked widgets. */
export function linkageFn({ id, indexs }: ClickData, widget: ClickHost, done: Done): void {
  widget.emitSelectData({ id, indexs: linkValues(indexs, widget.dataHandler) });
  done();
}

/** Goes to the page that the click event names, with the clicked values. */
export function penetrate(
  { besides = [], ...clicked }: ClickData,
  _point: PointEvent | null,
  event: ClickEvent,
  done: Done,
  widget: ClickHost,
): void {
  const data = { ...clicked, indexs: [...clicked.indexs, ...besides] };
  const manager = widget.$parent?.penetrateManager;
  if (manager) manager.penetrate(data, event);
  else {
    const { content } = event;
    publishEvent(TRANSTION_EVENT, { content, values: data.indexs, controlType: widget.definitions.type });
  }
  done();
}

/** Closes the dialogs of all widgets in an element. */
function closeDialogs(element: Element): void {
  for (const dialog of element.querySelectorAll(`.${CLICK_DIALOG}`)) chart_event.resizeRemove(dialog.parentElement!);
}

interface EventButton {
  btnText: string;
  newDiv: ElementWrapper;
  data: ClickData;
  /** What it does, besides a drill. */
  btnClickFn?: (data: ClickData, widget: ClickHost, done: Done, event: ClickEvent) => void;
  self: ClickHost;
  item: ClickEvent;
}

interface Offer {
  point: PointEvent;
  data: ClickData;
  events: readonly ClickEvent[];
  others?: readonly ElementWrapper[];
}

/** Adds one button to the dialog of a click. */
export function createEventBtn({ btnText, newDiv, data, btnClickFn, self, item }: EventButton): void {
  const done = () => closeDialogs((self.$parent?.rootEl ?? self.controlEl).el);
  const button = h('button', `${cssPrefix}_chartbtn`).attr('type', 'button').innerText(btnText);
  newDiv.child(
    button.on('click.stop', () => {
      if (item.eventType === DRILL) self.breadEl.updateBread(data.indexs[0] ?? null, done);
      else btnClickFn?.(data, self, done, item);
    }),
  );
}

/** The values of the row behind a press; nothing for a mark that stands for none. */
function clickDataOf(widget: ClickHost, point: PointEvent): ClickData | undefined {
  const { dataHandler, id } = widget;
  const ownRow = isAxisLabel(point) ? -1 : widget.rowOf(point);
  if (ownRow === undefined) return undefined;
  const indexs = dataHandler.renderIndexs.toReversed().flatMap(({ name, field, uuid, type }): ClickedValue[] => {
    const [values, texts] = [dataHandler.getDataByColumn(uuid), dataHandler.getFormatDataByColumn(uuid)];
    // A label of an axis only says its text.
    const row = isAxisLabel(point) ? texts.indexOf(point.value) : ownRow;
    // Of several dimensions, the label names one.
    if (row < 0 && dataHandler.renderIndexs.length > 1) return [];
    const value = values[row] ?? point.name;
    return [{ name, realname: field ?? name, type, value, text: String(texts[row] ?? value) }];
  });
  const [dimension, ...others] = dataHandler.renderIndexs;
  const labelled = others.length > 0 || !dimension ? [] : dataHandler.getFormatDataByColumn(dimension.uuid);
  return { id, indexs, besides: jumpValues(dataHandler, isAxisLabel(point) ? labelled.indexOf(point.value) : ownRow) };
}

const isAxisLabel = ({ componentType }: PointEvent) => componentType === 'xAxis' || componentType === 'yAxis';

/** Takes an open dialog away, by the box that it lies in. */
const openDialogs = new WeakMap<Element, () => void>();

export const chart_event = {
  /** Offers what the widget does on a click, beside the clicked point. */
  createBtn(widget: ClickHost, point: PointEvent): void {
    const box = widget.controlEl.el;
    chart_event.resizeRemove(box);
    const position = isAxisLabel(point) ? 2 : 1;
    const data = clickDataOf(widget, point);
    if (!data) return;
    const [clicked] = data.indexs;
    const events = widget._clickEvents.filter(
      (event) =>
        Number(event.position) === position &&
        (event.eventType !== DRILL || (clicked && widget.dataHandler.isDrillable(clicked))),
    );
    if (events.length === 0) return;
    chart_event.offer(widget, { point, data, events });
  },

  /** Shows a button for each event beside the clicked point, and those that a type has besides. */
  offer(widget: ClickHost, { point, data, events, others = [] }: Offer): void {
    const dialog = h('div', CLICK_DIALOG);
    for (const item of events) {
      createEventBtn({
        btnText: captionOf(item),
        newDiv: dialog,
        data,
        btnClickFn:
          item.eventType === 1 ? linkageFn : (values, self, done, event) => penetrate(values, point, event, done, self),
        self: widget,
        item,
      });
    }
    dialog.children(...others);
    if (widget.chart && 'dispatchAction' in widget.chart) widget.chart.dispatchAction({ type: 'hideTip' });
    const { offsetX = 0, offsetY = 0 } = point.event ?? {};
    chart_event.show(dialog, widget.controlEl.el, { x: offsetX, y: offsetY });
  },

  /** Puts a dialog beside a place in a widget, until something in it is chosen, or a press elsewhere or Escape closes it. */
  show(dialog: ElementWrapper, box: HTMLElement, { x, y }: { x: number; y: number }): void {
    chart_event.resizeRemove(box);
    box.append(dialog.el);
    const within = (place: number, size: number, space: number) =>
      Math.max(MARGIN, Math.min(place, space - size - MARGIN));
    dialog.offset({
      left: within(x + MARGIN, dialog.el.offsetWidth, box.clientWidth),
      top: within(y + MARGIN, dialog.el.offsetHeight, box.clientHeight),
    });
    const close = () => chart_event.resizeRemove(box);
    const releases = [
      clickOutside(dialog.el, close),
      listen(document, 'keydown', (event) => event.key === 'Escape' && close()),
    ];
    const opener = box.contains(document.activeElement) ? (document.activeElement as HTMLElement) : null;
    if (opener) dialog.el.querySelector('button')?.focus({ preventScroll: true });
    openDialogs.set(box, () => {
      for (const release of releases) release();
      const hadFocus = dialog.el.contains(document.activeElement);
      dialog.el.remove();
      if (hadFocus) opener?.focus({ preventScroll: true });
    });
  },

  resizeRemove(element: HTMLElement): void {
    openDialogs.get(element)?.();
    openDialogs.delete(element);
  },
};
