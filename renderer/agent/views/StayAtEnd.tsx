import { ArrowDownOutlined } from '@ant-design/icons';
import { type RefObject, useCallback, useLayoutEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';

/** This close to the end counts as there. */
const NEAR_END = 48;

interface StayAtEndProps {
  scroller: RefObject<HTMLElement | null>;
  isOn: boolean;
  /** Changes when another conversation is shown. */
  opened: string | undefined;
  /** Changes when the user has asked something. */
  asked: string | undefined;
}

/** Keeps the newest words in view until the user scrolls away from them, and offers the way back. */
export function StayAtEnd({ scroller, isOn, opened, asked }: StayAtEndProps) {
  const { t } = useTranslation('components/agentChat');
  const isAtEnd = useRef(true);
  const top = useRef(0);
  const [isAway, setAway] = useState(false);

  const showEnd = useCallback(() => {
    const element = scroller.current;
    if (!element) return;
    element.scrollTop = element.scrollHeight;
    top.current = element.scrollTop;
  }, [scroller]);

  const goToEnd = useCallback(() => {
    isAtEnd.current = true;
    setAway(false);
    showEnd();
  }, [showEnd]);

  useLayoutEffect(() => {
    const element = scroller.current;
    const content = element?.firstElementChild;
    if (!element || !content) return;
    top.current = element.scrollTop;
    const distanceToEnd = () => element.scrollHeight - element.clientHeight - element.scrollTop;
    const offerWayBack = () => setAway(!isAtEnd.current && distanceToEnd() > element.clientHeight / 2);
    const follow = () => {
      const moved = element.scrollTop - top.current;
      if (moved === 0) return; // showEnd has done it, not the user
      top.current = element.scrollTop;
      const isNear = distanceToEnd() <= NEAR_END;
      // What grows below moves the end away, but only the user moves up.
      const isUp = moved < -1;
      if (isNear && !isUp) isAtEnd.current = true;
      else if (isUp && !isNear) isAtEnd.current = false;
      offerWayBack();
    };
    // While an answer grows fast, no single movement of the wheel would get away from its end.
    const leave = (event: WheelEvent | KeyboardEvent) => {
      const isUp = 'deltaY' in event ? event.deltaY < 0 : ['ArrowUp', 'PageUp', 'Home'].includes(event.key);
      if (isUp && element.scrollTop > 0 && !scrollsInside(event, element)) isAtEnd.current = false;
    };
    // Who unfolds something reads on from there.
    const stayHere = ({ target }: MouseEvent) => {
      if (target instanceof Element && target.closest('[aria-expanded="false"], details:not([open]) > summary')) {
        isAtEnd.current = false;
      }
    };
    const stay = new ResizeObserver(() => {
      if (isOn && isAtEnd.current) showEnd();
      else offerWayBack();
    });
    element.addEventListener('wheel', leave, { passive: true });
    element.addEventListener('keydown', leave);
    element.addEventListener('click', stayHere, { capture: true });
    element.addEventListener('scroll', follow, { passive: true });
    stay.observe(content);
    stay.observe(element);
    return () => {
      element.removeEventListener('scroll', follow);
      element.removeEventListener('wheel', leave);
      element.removeEventListener('keydown', leave);
      element.removeEventListener('click', stayHere, { capture: true });
      stay.disconnect();
    };
  }, [scroller, isOn, showEnd]);

  useLayoutEffect(() => {
    if (isOn) goToEnd();
  }, [opened, asked, isOn, goToEnd]);

  if (!isAway) return null;
  return (
    <button
      type="button"
      className="chat-sdk-to-end"
      title={t('huidaozuixin')}
      aria-label={t('huidaozuixin')}
      onClick={goToEnd}
    >
      <ArrowDownOutlined />
    </button>
  );
}

/** Something in the conversation scrolls by itself, or is written into. */
function scrollsInside(event: Event, scroller: HTMLElement): boolean {
  const path = event.composedPath().filter((part) => part instanceof HTMLElement);
  return path
    .slice(0, path.indexOf(scroller))
    .some((part) => part.scrollTop > 0 || part.matches('input, textarea, [contenteditable]'));
}
