import './message.css';
import { type ClassValue, cls } from '../base/cls';
import { getPrefix } from '../base/config';
import { type Content, renderContent } from '../base/content';
import { h } from '../base/h';
import { CLOSE_OUTLINED_SVG, icon, LOADING_SVG, STATUS_ICONS } from '../base/icons';
import { overlayPlace } from '../base/layers';
import { displayText } from '../base/texts';

/** One record for the whole page. */
export const messageSettings = {
  /** Pixels from the top of the page to the first notice. */
  top: 8,
  /** Seconds that a notice stays. */
  duration: 3,
  /** The most notices at a time; 0 sets no limit. */
  maxCount: 0,
};

export interface MessageLook {
  className?: ClassValue;
  /** The part of the page at whose top the notice shows, in place of the window's. */
  container?: HTMLElement | null;
  /** With a cross that sends the notice away. */
  closable?: boolean;
}

const MESSAGE_ICONS = { ...STATUS_ICONS, loading: LOADING_SVG };

type MessageType = keyof typeof MESSAGE_ICONS;

/** The shown notices, the oldest first, each with its way out. */
const notices = new Map<HTMLElement, () => void>();

/** How long a notice takes to fade. */
const FADE_TIME = 300;

let container: HTMLElement | null = null;

/** The place of all notices that name none. */
export function getContainer(): HTMLElement {
  if (container && document.body.contains(container)) return container;
  container = h('div', `${getPrefix()}-message-container`).el;
  if (messageSettings.top) container.style.top = `${messageSettings.top}px`;
  document.body.append(container);
  return container;
}

function placeWithin(part: HTMLElement): HTMLElement {
  const name = `${getPrefix()}-message-container`;
  const found = part.querySelector<HTMLElement>(`:scope > .${name}`);
  if (found) return found;
  const place = h('div', `${name} ${name}-inner`).css('top', `${part.scrollTop}px`).el;
  if (getComputedStyle(part).position === 'static') part.style.position = 'relative';
  part.append(place);
  return place;
}

/** Shows a notice and returns the function that takes it away early. A duration of 0 leaves it until then. */
function show(
  type: MessageType,
  text: Content,
  duration = messageSettings.duration,
  { className, container: part, closable }: MessageLook = {},
): () => void {
  const prefix = `${getPrefix()}-message`;
  const spin = type === 'loading' && `${getPrefix()}-icon-spin`;
  const box = h('div', `${prefix}-notice-content`).child(
    icon(MESSAGE_ICONS[type], [`${prefix}-icon`, `${prefix}-icon-${type}`, spin]),
  );
  const line = h('span', `${prefix}-text`);
  renderContent(line.el, text);
  const notice = h('div', cls(`${prefix}-notice`, className))
    .attr('role', type === 'error' || type === 'warning' ? 'alert' : 'status')
    .child(box.child(line)).el;

  let timer = 0;
  const close = () => {
    window.clearTimeout(timer);
    if (!notices.delete(notice)) return;
    notice.classList.add(`${prefix}-leave`);
    window.setTimeout(() => {
      const place = notice.parentElement;
      notice.remove();
      if (place !== container && place?.childElementCount === 0) place.remove();
    }, FADE_TIME);
  };
  if (closable) {
    const cross = h('button', `${prefix}-close`).attr({ type: 'button', 'aria-label': displayText('关闭') });
    box.child(cross.child(icon(CLOSE_OUTLINED_SVG)).on('click', close));
  }
  if (part) {
    placeWithin(part).append(notice);
  } else {
    const place = getContainer();
    if (!overlayPlace().contains(place)) overlayPlace().append(place);
    place.append(notice);
  }
  notices.set(notice, close);
  if (duration > 0) timer = window.setTimeout(close, duration * 1000);
  if (messageSettings.maxCount > 0 && notices.size > messageSettings.maxCount) [...notices.values()][0]?.();
  return close;
}

type Show = (text: Content, seconds?: number, look?: MessageLook) => () => void;

/** Short notices at the top of the page. */
export const LmMessage: Record<MessageType, Show> & { destroy(): void } = {
  success: (text, seconds, look) => show('success', text, seconds, look),
  error: (text, seconds, look) => show('error', text, seconds, look),
  warning: (text, seconds, look) => show('warning', text, seconds, look),
  info: (text, seconds, look) => show('info', text, seconds, look),
  loading: (text, seconds, look) => show('loading', text, seconds, look),
  /** Takes all notices away. */
  destroy() {
    for (const close of [...notices.values()]) close();
    container?.remove();
  },
};
