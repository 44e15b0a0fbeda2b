import './message.css';
import { getPrefix } from '../base/config';
import { type Content, renderContent } from '../base/content';
import { h } from '../base/h';
import { icon, LOADING_SVG, STATUS_ICONS } from '../base/icons';

/** One record for the whole page. */
export const messageSettings = {
  /** Pixels from the top of the page to the first notice. */
  top: 8,
  /** Seconds that a notice stays. */
  duration: 3,
  /** The most notices at a time; 0 sets no limit. */
  maxCount: 0,
};

const MESSAGE_ICONS = { ...STATUS_ICONS, loading: LOADING_SVG };

type MessageType = keyof typeof MESSAGE_ICONS;

/** The shown notices, the oldest first, each with its way out. */
const notices = new Map<HTMLElement, () => void>();

/** How long a notice takes to fade. */
const FADE_TIME = 300;

let container: HTMLElement | null = null;

export function getContainer(): HTMLElement {
  if (container && document.body.contains(container)) return container;
  container = h('div', `${getPrefix()}-message-container`).el;
  if (messageSettings.top) container.style.top = `${messageSettings.top}px`;
  document.body.append(container);
  return container;
}

/** Shows a notice and returns the function that takes it away early. A duration of 0 leaves it until then. */
function show(type: MessageType, text: Content, duration = messageSettings.duration): () => void {
  const prefix = `${getPrefix()}-message`;
  const spin = type === 'loading' && `${getPrefix()}-icon-spin`;
  const box = h('div', `${prefix}-notice-content`).child(
    icon(MESSAGE_ICONS[type], [`${prefix}-icon`, `${prefix}-icon-${type}`, spin]),
  );
  const line = h('span', `${prefix}-text`);
  renderContent(line.el, text);
  const notice = h('div', `${prefix}-notice`)
    .attr('role', type === 'error' || type === 'warning' ? 'alert' : 'status')
    .child(box.child(line)).el;

  let timer = 0;
  const close = () => {
    window.clearTimeout(timer);
    if (!notices.delete(notice)) return;
    notice.classList.add(`${prefix}-leave`);
    window.setTimeout(() => notice.remove(), FADE_TIME);
  };
  getContainer().append(notice);
  notices.set(notice, close);
  if (duration > 0) timer = window.setTimeout(close, duration * 1000);
  if (messageSettings.maxCount > 0 && notices.size > messageSettings.maxCount) [...notices.values()][0]?.();
  return close;
}

type Show = (text: Content, seconds?: number) => () => void;

/** Short notices at the top of the page. */
export const LmMessage: Record<MessageType, Show> & { destroy(): void } = {
  success: (text, seconds) => show('success', text, seconds),
  error: (text, seconds) => show('error', text, seconds),
  warning: (text, seconds) => show('warning', text, seconds),
  info: (text, seconds) => show('info', text, seconds),
  loading: (text, seconds) => show('loading', text, seconds),
  /** Takes all notices away. */
  destroy() {
    for (const close of [...notices.values()]) close();
    container?.remove();
  },
};
