/*
 * Lets the user pick several widgets where they stand on the canvas. A bar shows the count with
 * cancel and confirm, while a portal puts one button per option into the canvas's layer of marks,
 * laid out from measured rectangles. Picks live in this component alone until `onConfirm` hands
 * them over, so cancelling changes nothing.
 */
import { CheckCircleFilled } from '@ant-design/icons';
import { Button } from 'antd';
import { type ReactNode, type RefObject, useCallback, useEffect, useEffectEvent, useState } from 'react';
import { createPortal } from 'react-dom';
import { useTranslation } from 'react-i18next';
import type { ChartOptionV2 } from '../../../../../contracts/widget';
import { classes } from '../../../../../shell/ui/classes';
import { listen } from '../../../../../widgets/base/events';
import { widgetName } from '../../../filters/targets';
import type { Board } from '../Board';
import { usePlace } from './place';

interface PickOverlayProps {
  board: Board;
  frame: RefObject<HTMLElement | null>;
  title: ReactNode;
  /** Said where there is nothing to pick. */
  empty: string;
  /** From which the links go out. */
  source?: string;
  options: readonly ChartOptionV2[];
  /**
   * Read once, when the overlay appears. Later changes of this prop don't touch the picks.
   */
  first: readonly string[];
  onCancel(): void;
  onConfirm(ids: string[]): void;
}

/** Lies over the page while widgets are picked: each is one large button in its place. */
export function PickOverlay(props: PickOverlayProps) {
  const { board, frame, title, empty, source, options, first, onCancel, onConfirm } = props;
  const { t } = useTranslation(['pages/adHocDashboard', 'common']);
  const [picked, setPicked] = useState(first);
  const layer = board.canvas.el.querySelector('.lm-canvas_marks');
  // Another zoom moves all of them.
  usePlace(board, frame, () => ({ scale: board.canvas.getScale() }));
  // Measured again on each render. The call above is there for the render it causes, not for its
  // result: `usePlace` keeps its old value while the scale is equal, so plain scrolling causes
  // none.
  const origin = layer?.getBoundingClientRect();
  // Positions are relative to the layer: a widget at 340 on screen in a layer that starts at 300
  // gets left 40. Both move together when scrolled, so the difference holds.
  const placeOf = (id: string) => {
    const box = board.canvas.getControlElement(id)?.getBoundingClientRect();
    // A widget without an element or without width has no place, and its button is hidden instead
    // of being drawn at a wrong spot.
    if (!box?.width || !origin) return undefined;
    return { left: box.left - origin.left, top: box.top - origin.top, width: box.width, height: box.height };
  };
  // New picks go to the end, so the confirmed ids come in the order of picking.
  const toggle = (id: string) => setPicked(picked.includes(id) ? picked.filter((own) => own !== id) : [...picked, id]);
  // The canvas below would select what is pressed.
  const keepPresses = useCallback((element: HTMLElement | null) => {
    // `useCallback` keeps this ref the same function; a new one on each render would be called
    // again and add another listener. Clicks are events of their own and still reach the buttons.
    element?.addEventListener('pointerdown', (event) => event.stopPropagation());
  }, []);
  // So do its keys: Delete would take away what is selected there.
  const press = useEffectEvent((event: KeyboardEvent) => {
    // These keys are left alone because they move between the buttons and press them, and because
    // inputs need their typing.
    if (['Tab', 'Enter', ' '].includes(event.key) || event.target instanceof HTMLInputElement) return;
    event.preventDefault();
    if (event.key === 'Escape') onCancel();
  });
  // Capturing on the window comes before handlers on the elements below. The effect runs once, yet
  // `press` sees the latest `onCancel`.
  useEffect(() => listen(window, 'keydown', (event) => press(event), { capture: true }), []);
  const sourcePlace = source && placeOf(source);
  return (
    <>
      <div className="yqt-adhoc-pick-bar" role="dialog" aria-label={t('pickWidgets')}>
        <span>{title}</span>
        <span aria-live="polite">{t('picked', { count: picked.length })}</span>
        <Button size="small" onClick={onCancel}>
          {t('common:quxiao')}
        </Button>
        <Button size="small" type="primary" onClick={() => onConfirm([...picked])}>
          {t('common:queding')}
        </Button>
      </div>
      {options.length === 0 && <p className="yqt-adhoc-pick-empty">{empty}</p>}
      {layer &&
        createPortal(
          <div ref={keepPresses} className="yqt-adhoc-pick">
            {sourcePlace && <div className="yqt-adhoc-pick-source" style={sourcePlace} />}
            {options.map((chart) => {
              // Picks are strings and `includes` compares strictly, so a numeric id would never
              // match.
              const id = String(chart.id);
              const isPicked = picked.includes(id);
              return (
                <button
                  key={id}
                  type="button"
                  aria-pressed={isPicked}
                  className={classes(isPicked && 'is-picked')}
                  style={placeOf(id) ?? { display: 'none' }}
                  onClick={() => toggle(id)}
                >
                  {isPicked && <CheckCircleFilled />}
                  <span>{widgetName(chart)}</span>
                </button>
              );
            })}
          </div>,
          layer,
        )}
    </>
  );
}
