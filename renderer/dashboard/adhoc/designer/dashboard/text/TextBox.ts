import { listen, type Release } from '../../../../../widgets/base/events';
import { h } from '../../../../../widgets/base/h';

/** What of the look of a text its box takes over. */
const LOOK = [
  ...['display', 'justifyContent', 'alignItems', 'color', 'fontFamily', 'fontSize', 'fontWeight', 'fontStyle'],
  ...['textDecoration', 'letterSpacing', 'lineHeight', 'textAlign'],
] as const;

interface BoxHost {
  write(text: string): void;
  /** Whether a list or picker of the tools is open, which Escape closes first. */
  hasPopup(): boolean;
  leave(): void;
}

/**
 * The place where somebody writes the text of a widget. It lies over that text with the same look, since the widget draws
 * itself anew with every letter.
 */
export class TextBox {
  readonly #field = h('p').attr({ contenteditable: 'plaintext-only', spellcheck: false, role: 'textbox' });
  readonly #el = h('div', 'yqt-adhoc-textbox').child(this.#field);
  readonly #releases: Release[];
  /** Where the caret was last: the fields of toolbars take the focus. */
  #caret?: Range;

  constructor(
    /** The whole widget: what it draws itself takes no pointer. */
    private readonly widget: HTMLElement,
    text: string,
    label: string,
    host: BoxHost,
  ) {
    const { el } = this.#field.attr('aria-label', label).innerText(text);
    widget.classList.add('is-writing');
    widget.append(this.#el.el);
    this.dress();
    // The text gets another look some time after its record.
    const observer = new MutationObserver(() => this.dress());
    const drawn = widget.querySelector('.lmdashboard-chart_control');
    if (drawn) observer.observe(drawn, { subtree: true, childList: true, attributeFilter: ['style'] });
    this.#releases = [
      () => observer.disconnect(),
      listen(el, 'input', () => host.write((el.textContent ?? '').replace(/\n$/, ''))),
      listen(el, 'keydown', (event) => {
        if (event.key !== 'Escape' || event.isComposing || host.hasPopup()) return;
        event.stopPropagation();
        host.leave();
      }),
      listen(document, 'selectionchange', () => {
        const selection = getSelection()!;
        if (selection.rangeCount && el.contains(selection.anchorNode))
          this.#caret = selection.getRangeAt(0).cloneRange();
      }),
    ];
  }

  /** Follows the text below, which may have another look or place by now. */
  dress(): void {
    const text = this.widget.querySelector<HTMLElement>('.lmdashboard-label');
    if (!text) return;
    const look = getComputedStyle(text);
    const place = { left: 0, top: 0 };
    for (let at: HTMLElement | null = text; at && at !== this.widget; at = at.offsetParent as HTMLElement | null) {
      place.left += at.offsetLeft;
      place.top += at.offsetTop;
    }
    this.#el.css({
      ...Object.fromEntries(LOOK.map((key) => [key, look[key as keyof CSSStyleDeclaration] as string])),
      ...{ left: `${place.left}px`, top: `${place.top}px` },
      ...{ width: `${text.offsetWidth}px`, height: `${text.offsetHeight}px` },
    });
  }

  /** Puts the caret where the author has clicked, to where it was last, or behind the text. */
  focus(point?: { x: number; y: number }): void {
    const { el } = this.#field;
    const last = this.#caret;
    el.focus({ preventScroll: true });
    const at = point ? document.caretRangeFromPoint(point.x, point.y) : last;
    const range = at && el.contains(at.startContainer) ? at : document.createRange();
    if (range !== at) {
      range.selectNodeContents(el);
      range.collapse(false);
    }
    getSelection()?.removeAllRanges();
    getSelection()?.addRange(range);
  }

  destroy(): void {
    for (const release of this.#releases) release();
    this.widget.classList.remove('is-writing');
    this.#el.el.remove();
  }
}
