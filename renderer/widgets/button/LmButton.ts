/*
 * Draws a button, or a link in the same looks when `href` is set, and passes its clicks on. The
 * constructor renders the root once from the options and the kit settings; after that
 * `setLoading`, `setDisabled` and `setChildren` store their value in `options` and change the same
 * root in place. The click handler reads `loading` and `disabled` from there, so a link or a
 * loading button marked only by its class would still report clicks.
 */
import './button.css';
import type { ClassValue } from '../base/cls';
import { getConfigValue, type KitSize } from '../base/config';
import { type Content, hasContent, renderContent } from '../base/content';
import { loadingOutlined } from '../base/icons';
import { KitWidget } from '../base/KitWidget';
import { applyElementStyles, type StyleRecord } from '../base/styles';

type ButtonColor = 'default' | 'primary' | 'danger';
type ButtonVariant = 'solid' | 'outlined' | 'dashed' | 'filled' | 'text' | 'link';

export const TYPE_MAP = {
  primary: { color: 'primary', variant: 'solid' },
  default: { color: 'default', variant: 'outlined' },
  dashed: { color: 'default', variant: 'dashed' },
  text: { color: 'default', variant: 'text' },
  link: { color: 'primary', variant: 'link' },
} as const satisfies Record<string, { color: ButtonColor; variant: ButtonVariant }>;

export type ButtonType = keyof typeof TYPE_MAP;

export interface ButtonOptions {
  type?: ButtonType;
  color?: ButtonColor;
  variant?: ButtonVariant;
  size?: KitSize;
  shape?: 'default' | 'circle' | 'round';
  ghost?: boolean;
  block?: boolean;
  loading?: boolean;
  disabled?: boolean;
  danger?: boolean;
  icon?: Content;
  iconPlacement?: 'start' | 'end';
  children?: Content;
  htmlType?: 'button' | 'submit' | 'reset';
  /** With an address the button is a link that looks like one. */
  href?: string;
  target?: string;
  onClick?: ((event: MouseEvent) => void) | null;
  classNames?: { root?: ClassValue; icon?: ClassValue };
  styles?: { root?: StyleRecord; icon?: StyleRecord };
}

export class LmButton extends KitWidget<ButtonOptions> {
  constructor(container: Node, options?: ButtonOptions) {
    // The kit settings are read here and not later: changing them leaves buttons that already
    // exist as they are.
    super(
      {
        type: 'default',
        size: getConfigValue('size') ?? 'middle',
        shape: 'default',
        disabled: getConfigValue('disabled') ?? false,
        iconPlacement: 'start',
        htmlType: 'button',
      },
      options,
    );
    this._render();
    container.appendChild(this.rootElement);
    this.listen(this.rootElement, 'click', (event) => this._onClick(event));
  }

  setLoading(loading: boolean): void {
    this.options.loading = loading;
    this.rootElement.classList.toggle(this._cls('-btn-loading'), loading);
    this._renderChildren();
  }

  /**
   * A link has no `disabled` of its own, so a class, `aria-disabled` and tabindex -1 stand in for
   * it, and without `href` it leads nowhere. Enabling it takes the address back from the options.
   */
  setDisabled(disabled: boolean): void {
    this.options.disabled = disabled;
    const root = this.rootElement;
    if (root instanceof HTMLButtonElement) {
      root.disabled = disabled;
      return;
    }
    root.classList.toggle(this._cls('-btn-disabled'), disabled);
    root.tabIndex = disabled ? -1 : 0;
    if (disabled) {
      root.setAttribute('aria-disabled', 'true');
      root.removeAttribute('href');
    } else {
      root.removeAttribute('aria-disabled');
      root.setAttribute('href', this.options.href!);
    }
  }

  setChildren(children: Content): void {
    this.options.children = children;
    this._renderChildren();
  }

  focus(): void {
    this.rootElement.focus();
  }

  blur(): void {
    this.rootElement.blur();
  }

  private _render(): void {
    const { size, shape, iconPlacement, block, ghost, loading, disabled, href, target, htmlType } = this.options;
    const { color, variant } = this._look();
    this._root = this._element(
      href ? 'a' : 'button',
      [
        '-btn',
        `-btn-color-${color}`,
        `-btn-variant-${variant}`,
        {
          '-btn-sm': size === 'small',
          '-btn-lg': size === 'large',
          '-btn-circle': shape === 'circle',
          '-btn-round': shape === 'round',
          '-btn-icon-end': iconPlacement === 'end',
          '-btn-block': block,
          '-btn-ghost': ghost,
          '-btn-loading': loading,
        },
      ],
      this.options.classNames?.root,
    );
    if (this._root instanceof HTMLAnchorElement) {
      if (target) this._root.target = target;
      // A page opened in a new tab gets neither a handle on this one nor its address as referrer.
      if (target === '_blank') this._root.rel = 'noopener noreferrer';
    } else {
      (this._root as HTMLButtonElement).type = htmlType || 'button';
    }
    // Also needed with false: this is what gives a link its `href` at first.
    this.setDisabled(Boolean(disabled));
    applyElementStyles(this._root, this.options.styles?.root);
    this._renderChildren();
  }

  /**
   * `{ type: 'link', danger: true }` finds primary and link, and becomes `dangerous` and `link`. A
   * `type` that is missing or not an own key of the map, such as `toString`, gets the default
   * entry.
   */
  private _look(): { color: string; variant: ButtonVariant } {
    const { type, color, variant, danger } = this.options;
    const entry = (Object.hasOwn(TYPE_MAP, type ?? '') && TYPE_MAP[type!]) || TYPE_MAP.default;
    const word = color || entry.color;
    return { color: danger || word === 'danger' ? 'dangerous' : word, variant: variant || entry.variant };
  }

  /**
   * Empties the root and draws it anew: spinner or icon first, then the label. The icon stays in
   * the options while the spinner has its place, so `setLoading(false)` brings it back.
   */
  private _renderChildren(): void {
    const { icon, children, loading, classNames, styles } = this.options;
    const root = this.rootElement;
    root.replaceChildren();
    root.classList.toggle(this._cls('-btn-icon-only'), hasContent(icon) && !hasContent(children));
    if (loading) {
      const spinner = loadingOutlined(this._cls('-btn-loading-icon'));
      applyElementStyles(spinner, styles?.icon);
      root.append(spinner);
    } else if (hasContent(icon)) {
      const holder = this._element('span', '-btn-icon', classNames?.icon);
      applyElementStyles(holder, styles?.icon);
      renderContent(holder, icon);
      root.append(holder);
    }
    if (!hasContent(children)) return;
    // The caller's own node is moved in, not copied, so it can stand in one button at a time.
    if (children instanceof Node) {
      root.append(children);
      return;
    }
    const label = document.createElement('span');
    label.textContent = String(children);
    root.append(label);
  }

  private _onClick(event: MouseEvent): void {
    if (this.options.loading || this.options.disabled) {
      // Keeps a loading link from being followed and a loading submit button from sending its
      // form.
      event.preventDefault();
      return;
    }
    this.options.onClick?.(event);
  }
}
