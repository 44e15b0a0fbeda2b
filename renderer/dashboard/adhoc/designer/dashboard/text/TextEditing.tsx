/*
 * Runs the writing of texts on the dashboard and the double click on pictures and web pages. A
 * click on a text reports its id to the parent, which hands it back as the edited one; then a box
 * is laid over the widget and the toolbar appears. Letters and toolbar changes both go through the
 * board as keyed steps. A press elsewhere, Escape or the loss of the window's focus reports that
 * nothing is edited, and the box is taken away.
 */
import { type RefObject, useEffect, useEffectEvent, useLayoutEffect, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { recordOf } from '../../../../../kernel/records';
import { listen } from '../../../../../widgets/base/events';
import type { Board } from '../Board';
import { TextBox } from './TextBox';
import { TextToolbar } from './TextToolbar';
import type { Pictures } from './usePictures';

interface TextEditingProps {
  board: Board;
  frame: RefObject<HTMLElement | null>;
  /** The text that somebody writes. */
  edited: string | undefined;
  onEdit(id: string | undefined): void;
  pictures: Pictures;
  onSettings(): void;
}

/** So far a press moves before it is a drag. */
const DRAG = 4;

/** Where lists and pickers of the text toolbar open. */
const POPUPS = '.ant-select-dropdown, .ant-popover, .ant-dropdown';

/** Texts are written where they stand, pictures and web pages are chosen with a double click. */
export function TextEditing({ board, frame, edited, onEdit, pictures, onSettings }: TextEditingProps) {
  const { t } = useTranslation('pages/adHocDashboard');
  const { canvas } = board;
  const box = useRef<TextBox>(undefined);
  // Counts the openings of a box, to tell one spell of writing from the next.
  const session = useRef(0);
  // Bridges the time between the click and the box, which exists only after the parent has
  // rendered with the new id.
  const clicked = useRef<{ x: number; y: number }>(undefined);

  const widgetAt = (target: EventTarget | null, types: readonly string[]) =>
    board.config.charts.find(
      ({ id, type }) => types.includes(type) && canvas.getControlElement(id)?.contains(target as Node),
    );
  // All letters of one spell share a key, such as "text 7 3"; opening the same text again gives
  // "text 7 4", so the two don't run together.
  const write = useEffectEvent((id: string, text: string) =>
    board.run(
      () => canvas.updateControl(id, { chartConfig: { content: { text } } }),
      `text ${id} ${session.current}`,
      'always',
    ),
  );
  const leave = useEffectEvent(() => onEdit(undefined));

  // Before the text is drawn anew by anybody else.
  useLayoutEffect(() => {
    const view = canvas.getControl(edited ?? '');
    const element = view && canvas.getControlElement(view.chartId);
    if (!view || !element) return undefined;
    session.current++;
    // The text is read once, when the box opens. From then on the box holds what is written and
    // the record follows it.
    const { text } = recordOf(view.chart.chartConfig.content);
    const own = new TextBox(element, String(text ?? ''), t('text'), {
      write: (next) => write(view.chartId, next),
      hasPopup: () => [...document.querySelectorAll(POPUPS)].some((popup) => popup.checkVisibility()),
      leave: () => leave(),
    });
    own.focus(clicked.current);
    // Forgotten after use, so a box that opens without a click doesn't put its caret at an old
    // point.
    clicked.current = undefined;
    box.current = own;
    return () => {
      own.destroy();
      box.current = undefined;
    };
  }, [canvas, edited, t]);
  // With every record that comes: the widget may have another place or size.
  useEffect(() => {
    // The edited widget can vanish while its box is open, for example when it is removed; then the
    // writing ends too.
    if (edited && !canvas.getControl(edited)) leave();
    box.current?.dress();
  });

  // Lists and pickers count as inside, since they may stand outside the toolbar in the page. The
  // target can be the document itself, which has no closest method, hence the optional call.
  const press = useEffectEvent((event: PointerEvent) => {
    const isInText = edited !== undefined && canvas.getControlElement(edited)?.contains(event.target as Node);
    if (edited !== undefined && !isInText && !(event.target as Element).closest?.(`.yqt-adhoc-texttools, ${POPUPS}`))
      onEdit(undefined);
  });
  // Drags and clicks with Shift or Ctrl don't open a text. A click in the text that is already
  // open is left to the browser, which moves the caret itself.
  const click = useEffectEvent((event: MouseEvent, hasMoved: boolean) => {
    const text = hasMoved || event.shiftKey || event.ctrlKey ? undefined : widgetAt(event.target, ['Label']);
    if (!text || text.id === edited) return;
    clicked.current = { x: event.clientX, y: event.clientY };
    onEdit(text.id);
  });
  const choose = useEffectEvent((event: MouseEvent) => {
    const widget = widgetAt(event.target, ['ImageData', 'WebPage']);
    if (!widget) return;
    canvas.select(widget.id);
    if (widget.type === 'ImageData') pictures.choose(widget.id);
    else onSettings();
  });
  // The listeners stay for as long as the canvas does. They call effect events, which see the
  // latest props, so a new edited id needs no new listeners.
  useEffect(() => {
    const { el } = canvas;
    let from = { x: 0, y: 0 };
    // Each axis counts alone: from 100,100 to 104,104 is still a click, to 105,100 is a drag.
    const hasMoved = ({ clientX, clientY }: MouseEvent) =>
      Math.abs(clientX - from.x) > DRAG || Math.abs(clientY - from.y) > DRAG;
    const note = ({ clientX: x, clientY: y }: PointerEvent) => {
      from = { x, y };
    };
    // Capturing lets both pointerdown listeners run even if something deeper stops the event. The
    // window also blurs when the focus goes into an embedded frame, but then the document still
    // has focus and the writing goes on.
    const releases = [
      listen(document, 'pointerdown', (event) => press(event), { capture: true }),
      listen(el, 'pointerdown', (event) => note(event), { capture: true }),
      listen(el, 'click', (event) => click(event, hasMoved(event))),
      listen(el, 'dblclick', (event) => choose(event)),
      listen(window, 'blur', () => document.hasFocus() || leave()),
    ];
    return () => {
      for (const release of releases) release();
    };
  }, [canvas]);

  // The toolbar relies on the control being there, and the effect that ends the writing runs only
  // after this render.
  if (edited === undefined || !canvas.getControl(edited)) return null;
  return (
    <TextToolbar
      {...{ board, frame, id: edited }}
      onChange={(patch, key) => {
        board.run(() => canvas.updateControl(edited, { chartConfig: patch }), `text ${key} ${edited}`);
      }}
      onFocus={() => box.current?.focus()}
    />
  );
}
