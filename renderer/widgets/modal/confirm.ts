/*
 * Builds the body of a confirm dialog: an icon beside a text block that holds the title and the
 * description when they are present. The finished element goes back to the caller, who has to put
 * it into the page.
 */
import type { CleanHtml } from '../../kernel/html/markup';
import { getPrefix } from '../base/config';
import { type Content, hasContent, renderContent } from '../base/content';
import { h } from '../base/h';
import { icon, STATUS_ICONS } from '../base/icons';
import type { ModalOptions } from './LmModal';

/**
 * `confirm`, the default type, borrows the drawing of `warning`. The keys of this map are also the
 * values that `type` may take.
 */
const CONFIRM_ICONS = { ...STATUS_ICONS, confirm: STATUS_ICONS.warning };

export interface ConfirmConfig
  extends Pick<
    ModalOptions,
    'onOk' | 'onCancel' | 'centered' | 'okText' | 'cancelText' | 'okType' | 'footer' | 'className' | 'classNames'
  > {
  title?: Content;
  content?: Content;
  type?: keyof typeof CONFIRM_ICONS;
  /** The markup of another icon. */
  icon?: CleanHtml;
  width?: number | string;
}

export function renderConfirmBody({ type = 'confirm', title, content, icon: markup }: ConfirmConfig): HTMLElement {
  const prefix = `${getPrefix()}-modal-confirm`;
  const text = h('div', `${prefix}-content`);
  if (hasContent(title)) text.child(h('div', `${prefix}-title`).innerText(typeof title === 'string' ? title : ''));
  if (hasContent(content)) {
    const description = h('div', `${prefix}-desc`);
    renderContent(description.el, content);
    text.child(description);
  }
  // Markup that the caller gives wins over the type. A type without a drawing falls back to that
  // of `confirm`, though the icon's class still carries the type as given.
  const drawing = markup || CONFIRM_ICONS[type] || CONFIRM_ICONS.confirm;
  return h('div', `${prefix}-body`).children(icon(drawing, [`${prefix}-icon`, `${prefix}-icon-${type}`]), text).el;
}
