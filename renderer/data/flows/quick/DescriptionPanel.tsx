/*
 * Draws a floating panel with the label and description of a field, which can be dragged by its
 * header, resized by its handle and folded. Until it is first moved or resized, its class alone
 * places it; after that place holds its left and top within the window. Both gestures leave the
 * tracking of the pointer to follow, and inside limits the position.
 */
import { DownOutlined, InfoCircleOutlined, UpOutlined } from '@ant-design/icons';
import { Button } from 'antd';
import { type PointerEvent, useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Markup } from '../form/Markup';

interface DescriptionPanelProps {
  description: string;
  descriptionLabel: string;
}

const LEAST_WIDTH = 188;
const LEAST_HEIGHT = 32;
/** The resize handle is held a little inside the corner. */
const HANDLE = 4;

/** What a field is about, in a panel that the user can move and resize. It stays inside the window. */
export function DescriptionPanel({ description, descriptionLabel }: DescriptionPanelProps) {
  const { t } = useTranslation('pages/flowForm');
  const panel = useRef<HTMLElement>(null);
  const [isOpen, setOpen] = useState(true);
  const [place, setPlace] = useState<{ left: number; top: number }>();
  const [size, setSize] = useState({ width: 280, height: 220 });
  // A folded panel opens again when it gets another text.
  useEffect(() => setOpen(true), [description, descriptionLabel]);

  useEffect(() => {
    // A smaller window could leave the panel outside. One that was never moved has no place and
    // stays with its class. The updater gets the latest place, so the listener is added just once.
    const keepInside = () => setPlace((known) => known && inside(known, panel.current));
    window.addEventListener('resize', keepInside);
    return () => window.removeEventListener('resize', keepInside);
  }, []);

  if (!description && !descriptionLabel) return null;

  function move(event: PointerEvent) {
    // The folding button sits in the header, and pressing it must not start a drag.
    if ((event.target as Element).closest('button')) return;
    const box = panel.current!.getBoundingClientRect();
    // Where the pointer took hold within the panel. With left at 100 and the pointer at 130, x is
    // 30; moving to 200 puts left at 170, so the panel doesn't jump to the pointer.
    const [x, y] = [event.clientX - box.left, event.clientY - box.top];
    follow(event, ({ clientX, clientY }) => setPlace(inside({ left: clientX - x, top: clientY - y }, panel.current)));
  }

  function amplify(event: PointerEvent) {
    const { left, top } = panel.current!.getBoundingClientRect();
    // Fixes the top left corner first, so that the panel grows towards the pointer.
    setPlace({ left, top });
    // With left at 100 and the pointer at 396, the width is 396 - 100 + 4 = 300. At 150 it would
    // be 54, so LEAST_WIDTH applies.
    follow(event, ({ clientX, clientY }) =>
      setSize({
        width: Math.max(LEAST_WIDTH, Math.min(clientX, window.innerWidth) - left + HANDLE),
        height: Math.max(LEAST_HEIGHT, Math.min(clientY, window.innerHeight) - top + HANDLE),
      }),
    );
  }

  return (
    <aside
      ref={panel}
      className="yqt-quick-description"
      aria-label={t('quick.about')}
      style={{
        ...(place && { ...place, right: 'auto', bottom: 'auto' }),
        width: size.width,
        height: isOpen ? size.height : undefined,
      }}
    >
      <header onPointerDown={move}>
        <InfoCircleOutlined />
        <span>{t('quick.about')}</span>
        <Button
          type="text"
          size="small"
          icon={isOpen ? <DownOutlined /> : <UpOutlined />}
          aria-expanded={isOpen}
          aria-label={t('quick.about')}
          onClick={() => setOpen(!isOpen)}
        />
      </header>
      {isOpen && (
        <>
          <div className="yqt-quick-description-text">
            <Markup className="yqt-quick-description-label" text={descriptionLabel} />
            <Markup text={description} />
          </div>
          <div className="yqt-quick-description-handle" onPointerDown={amplify} />
        </>
      )}
    </aside>
  );
}

/** Until the button is released, wherever that is. */
function follow(event: PointerEvent, onMove: (event: globalThis.PointerEvent) => void): void {
  event.preventDefault();
  // One abort removes all three listeners, those that end the gesture included. They are on the
  // window because the pointer may leave the panel while it is held.
  const gesture = new AbortController();
  const { signal } = gesture;
  window.addEventListener('pointermove', onMove, { signal });
  for (const end of ['pointerup', 'pointercancel']) window.addEventListener(end, () => gesture.abort(), { signal });
}

/**
 * In a window 1000 wide, a panel of 280 asked to go to 900 gets 720, and one asked to go to -20
 * gets 0. If the panel is wider than the window, the outer max wins and its left edge stays
 * visible.
 */
function inside({ left, top }: { left: number; top: number }, panel: HTMLElement | null) {
  const { width = 0, height = 0 } = panel?.getBoundingClientRect() ?? {};
  return {
    left: Math.max(0, Math.min(left, window.innerWidth - width)),
    top: Math.max(0, Math.min(top, window.innerHeight - height)),
  };
}
