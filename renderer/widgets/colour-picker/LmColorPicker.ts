/*
 * Ties a trigger and a popup panel to one colour. The panel's parts read the state through the
 * getters of a `PanelOwner` and change it through its callbacks. A colour from the user goes
 * through `_setColor` or `_setStops` to `_commit`, which stores it, redraws and then reports it;
 * one from the owner goes through `_show`, which redraws without reporting. The panel is built at
 * the first opening and again whenever its mode or format changes. `_given` and `_hsb` keep what
 * the colour alone can't tell: how the owner wrote it, and which hue the user chose.
 */
import './colour-picker.css';
import type { Hsb } from '../../kernel/colour/convert';
import type { Stop } from '../../kernel/colour/gradient';
import { type ColourInput, genAlphaColor, generateColor, getColorAlpha, LmColor } from '../../kernel/colour/LmColor';
import { type Content, hasContent, renderContent, replaceContent } from '../base/content';
import type { Release } from '../base/events';
import { FOCUSABLE } from '../base/focusable';
import { whenPointerLeaves } from '../base/outside';
import { type PlacementRules, Popup } from '../base/popup';
import { applyElementStyles } from '../base/styles';
import { displayText } from '../base/texts';
import { ValueWidget } from '../base/ValueWidget';
import { createGradientBar } from './gradientBar';
import { createInputs } from './inputs';
import { createOperations } from './operations';
import { createBars, createPalette } from './palette';
import { createPresets } from './presets';
import { clearedColour, savedColour } from './savedColour';
import { applyColorSurface } from './surface';
import {
  type ColorPickerOptions,
  type ColourFormat,
  type ColourMode,
  FORMAT_HEX,
  FORMAT_HSB,
  FORMAT_RGB,
  type PanelOwner,
  type PanelPart,
} from './types';

/**
 * Also the start colour when the owner gives null or an empty text.
 */
export const DEFAULT_COLOUR = '#1677ff';

const MODE_LABELS: Record<ColourMode, string> = { single: '单色', gradient: '渐变' };

/**
 * Pixels between trigger and panel; `_placement` counts them in the room it needs.
 */
const GAP = 4;
const EDGE_MARGIN = 8;

/** A swatch, or the owner's element, that opens a panel to edit one colour or a gradient. */
export class LmColorPicker extends ValueWidget<string, ColorPickerOptions> {
  readonly _popupEl: HTMLElement;
  private _color: LmColor;
  /** The text that the owner has set: it stays as it was written until the user chooses another colour. */
  private _given: string | null = null;
  private _format: ColourFormat;
  private _modes: { value: ColourMode; label: string }[];
  /**
   * Kept in step with `_color`: it is 'gradient' while the colour is a gradient, and 'single'
   * otherwise.
   */
  private _mode: ColourMode;
  /**
   * The stop that palette, bars and inputs edit in gradient mode.
   */
  private _activeIndex = 0;
  /** The gradient to return to when the mode was only switched to single and back. */
  private _remembered: LmColor | null = null;
  /**
   * Ends as soon as the user sets a colour or moves stops; `setValue` leaves it alone.
   */
  private _isAuto: boolean;
  /** What the user last chose on palette or bars: its hue outlives black, white and grey. */
  private _hsb: Hsb | null = null;
  private _trigger!: HTMLElement;
  /**
   * Stays null when the owner brings the trigger's content, and so tells the two cases apart
   * later.
   */
  private _swatch: HTMLElement | null = null;
  private _text: HTMLElement | null = null;
  /**
   * Empty until the first opening, which is how `_showPopup` knows that it has to build the panel.
   */
  private _parts: PanelPart[] = [];
  private readonly _popup: Popup;
  private _unwatchPointer: Release | null = null;

  /**
   * The order matters: colour and mode are settled first, `_render` then makes the trigger, and
   * the popup needs that as its anchor. `setDisabled` touches the popup element and the swatch, so
   * it comes after both.
   */
  constructor(container: Node, options?: ColorPickerOptions) {
    super(
      {
        defaultValue: DEFAULT_COLOUR,
        defaultFormat: FORMAT_HEX,
        autoText: displayText('自动'),
        size: 'middle',
        trigger: 'click',
        placement: 'bottomLeft',
      },
      options,
    );
    const { value, defaultValue, alpha, format, defaultFormat, mode, showAlpha } = this.options;
    if (showAlpha === false) this.options.disabledAlpha = true;
    // Only an undefined value gives way to `defaultValue`. With `value: ''` the start is
    // '#1677ff', even if another default was given.
    const start = (value === undefined ? defaultValue : value) || DEFAULT_COLOUR;
    this._color = savedColour(start);
    // A separate alpha changes the colour, so the owner's text would no longer describe it and
    // isn't kept.
    if (alpha !== undefined) this._color = this._color.setAlpha(alpha);
    else if (typeof start === 'string') this._given = start;
    this._format = format ?? defaultFormat ?? FORMAT_HEX;
    this._isAuto = Boolean(this.options.autoSelected);

    this._modes = [mode ?? 'single'].flat().map((entry) => ({ value: entry, label: displayText(MODE_LABELS[entry]) }));
    // A gradient as the value wins over the `mode` option; otherwise the first listed mode counts,
    // and in gradient mode a plain colour becomes two equal stops.
    this._mode = this._color.isGradient() ? 'gradient' : (this._modes[0]?.value ?? 'single');
    if (this._mode === 'gradient' && !this._color.isGradient()) this._color = evenGradient(this._color);

    this._render();
    this._popupEl = this._element('div', '-color-picker-popup');
    const { getPopupContainer } = this.options;
    this._popup = new Popup({
      anchor: this._trigger,
      owner: this.rootElement,
      element: this._popupEl,
      getPopupContainer: () => getPopupContainer?.(),
      rules: () => this._placement(),
      onDismiss: () => this._setOpen(false),
    });
    this._refresh();
    container.appendChild(this.rootElement);
    this._bindEvents();
    this._setFields(container, this._trigger);
    this.setDisabled(Boolean(this.options.disabled));
    this.setStatus(this.options.status);
    // Goes past `_setOpen`, so that the owner isn't told of an opening that it asked for itself.
    if (this.options.open) this._showPopup(true);
  }

  getValue(): string {
    // An empty `_given` is not null, so a picker that the owner has cleared reads as ''.
    return this._given ?? this._color.toCssString();
  }

  /** An empty value changes nothing: for no colour there is `setCleared`. */
  setValue(value: ColourInput | null | undefined): void {
    if (!value) return;
    const colour = savedColour(value);
    // An owner may give back each colour that it hears of: the text doesn't say all that the picker knows about it.
    const isKnown = colour.toCssString() === this._color.toCssString() && this._given !== '';
    // Stored even if the colour is the same, so that the value reads as the owner last wrote it.
    this._given = typeof value === 'string' ? value : null;
    // Going on to `_show` would forget the hue. After a drag from blue to black, an owner that
    // gives back '#000000' would otherwise turn hue 240 into that of plain black.
    if (isKnown) return;
    this._show(colour);
  }

  /** Shows that there is no colour, and reads as an empty text until there is one. */
  setCleared(cleared = true): void {
    // Compares with what the owner last set, so a repeated call redraws nothing. Taking the
    // clearing back makes the colour opaque again.
    if (cleared === (this._given === '')) return;
    this._given = cleared ? '' : null;
    this._show(cleared ? clearedColour(this._color) : genAlphaColor(this._color));
  }

  /**
   * Takes a colour from the owner. Hue and remembered gradient belonged to the old colour and go
   * with it; the active index is held within the new stops, so index 2 becomes 1 if only two are
   * left.
   */
  private _show(colour: LmColor): void {
    this._color = colour;
    this._hsb = null;
    this._remembered = null;
    this._activeIndex = Math.min(this._activeIndex, this._color.getColors().length - 1);
    this._followColour();
  }

  /** Shows the colour, in a panel of its kind. */
  private _followColour(): void {
    const mode = this._color.isGradient() ? 'gradient' : 'single';
    if (mode !== this._mode) {
      // Set before the panel is built, because `_renderPanel` decides by it whether there is a
      // gradient bar.
      this._mode = mode;
      if (this._parts.length > 0) this._renderPanel();
    }
    this._refresh();
  }

  /**
   * Stops the user from opening the panel through the trigger. It doesn't close an open panel, and
   * `setOpen` still works.
   */
  setDisabled(disabled: boolean): void {
    this.options.disabled = disabled;
    this.rootElement.classList.toggle(this._cls('-color-picker-disabled'), disabled);
    this._popupEl.toggleAttribute('data-disabled', disabled);
    // The owner's own trigger knows itself how the keyboard reaches it.
    if (this._swatch) this._trigger.tabIndex = disabled ? -1 : 0;
  }

  setOpen(open: boolean): void {
    this._setOpen(open);
  }

  setAutoSelected(selected: boolean): void {
    this._isAuto = selected;
    this._refresh();
  }

  /**
   * Parts go before the popup that they hang in. The check at the top lets a second call pass
   * without effect.
   */
  override destroy(): void {
    if (this._destroyed) return;
    this._unwatchPointer?.();
    for (const part of this._parts) part.destroy();
    this._popup.destroy();
    super.destroy();
  }

  private _render(): void {
    const { size, className, style, children, showText } = this.options;
    const modifiers = { '-color-picker-sm': size === 'small', '-color-picker-lg': size === 'large' };
    this._root = this._element('div', ['-color-picker', modifiers], className);
    applyElementStyles(this._root, style);
    if (hasContent(children)) {
      // An element of the owner becomes the trigger itself and is moved into the root; other
      // content is wrapped in a span.
      this._trigger = children instanceof HTMLElement ? children : document.createElement('span');
      if (children !== this._trigger) renderContent(this._trigger, children);
    } else {
      const hasText = { '-color-picker-trigger-has-text': showText };
      this._trigger = this._element('div', ['-color-picker-trigger', hasText]);
      this._swatch = this._element('div', '-color-picker-color-block');
      this._trigger.append(this._swatch);
      this._trigger.setAttribute('role', 'button');
      if (showText) {
        this._text = this._element('span', '-color-picker-trigger-text');
        this._trigger.append(this._text);
      }
    }
    this._trigger.setAttribute('aria-haspopup', 'dialog');
    this._root.append(this._trigger);
  }

  private _bindEvents(): void {
    this._guard(this._popupEl);
    this.listen(this._trigger, 'click', () => this._onTrigger(!this._popup.isOpen));
    if (this.options.trigger === 'hover') this.listen(this._trigger, 'mouseenter', () => this._onTrigger(true));
    this.listen(this._popupEl, 'keydown', (event) => this._typeOn(event));
    this.listen(this._trigger, 'keydown', (event) => {
      // A key that `_typeOn` has handled must not toggle the panel too. Keys from controls inside
      // the owner's trigger are left to them.
      if (this._typeOn(event) || event.target !== this._trigger || (event.key !== 'Enter' && event.key !== ' ')) return;
      // Otherwise Space could scroll the page, and Enter on an owner's own button would also click
      // it and toggle the panel straight back.
      event.preventDefault();
      this._onTrigger(!this._popup.isOpen);
      // The panel hangs far from here, where the Tab key would come last.
      if (this._popup.isOpen) this._fields[0]?.focus();
    });
  }

  /** Who has chosen a colour for a text with the mouse types on there: "Process" is the key of an input method. */
  private _typeOn({ key, ctrlKey, metaKey, altKey, target }: KeyboardEvent): boolean {
    // Keys that write a character have a name of length 1, such as 'a'; 'Enter', 'Tab' and
    // 'ArrowDown' are longer and don't count.
    const isTyping = (key.length === 1 || key === 'Process') && !ctrlKey && !metaKey && !altKey;
    // Inside the panel, Space presses buttons and inputs need their own characters. On the
    // trigger, no typed key is kept back.
    const isOurs = target !== this._trigger && (key === ' ' || (target as Element).matches('input'));
    // `returnFocus` stands last because it moves the focus, which may happen only once all else is
    // settled. The key's default isn't prevented, so its character can land where the focus has
    // gone.
    if (!this._popup.isOpen || !isTyping || isOurs || !this._popup.returnFocus()) return false;
    this._setOpen(false);
    return true;
  }

  private _onTrigger(open: boolean): void {
    if (!this.options.disabled) this._setOpen(open);
  }

  /**
   * With a controlled `open`, a differing wish is only reported and nothing on screen changes.
   * Otherwise the panel changes first, so the owner finds the new state when it is told, and a
   * wish for the present state is not reported.
   */
  private _setOpen(open: boolean): void {
    const controlled = this.options.open;
    if (controlled !== undefined && controlled !== open) {
      this.options.onOpenChange?.(open);
      return;
    }
    if (open === this._popup.isOpen) return;
    this._showPopup(open);
    this.options.onOpenChange?.(open);
  }

  private _showPopup(open: boolean): void {
    this.rootElement.classList.toggle(this._cls('-color-picker-open'), open);
    if (open) {
      // Most pickers of a panel with many settings are never opened.
      if (this._parts.length === 0) this._renderPanel();
      // Comes after the building, since placing the panel needs its real height.
      this._popup.open();
    } else {
      // Has to be read before closing, because a hidden element can't keep the focus.
      const hadFocus = this._popupEl.contains(document.activeElement);
      this._popup.close();
      // The focus goes back to where it was before if it can, else to the trigger, but only if it
      // was in the panel: a click elsewhere must keep its own focus.
      if (!this._popup.returnFocus() && hadFocus) this._trigger.focus({ preventScroll: true });
    }
    // Released on opening as well, so that there are never two watches at once.
    this._unwatchPointer?.();
    this._unwatchPointer = null;
    if (open && this.options.trigger === 'hover') {
      this._unwatchPointer = whenPointerLeaves(this.rootElement, () => this._setOpen(false));
    }
  }

  /** In the page body on the preferred side if there is room, else below, else above; in another element always below. */
  private _placement(): PlacementRules {
    if (this._popup.isHeld) return { placement: 'bottomLeft', gap: GAP };
    const { top, bottom } = this._trigger.getBoundingClientRect();
    const needed = this._popupEl.offsetHeight + GAP;
    const fitsBelow = window.innerHeight - bottom >= needed;
    const prefersBelow = this.options.placement?.startsWith('bottom');
    // With a panel of 300 px, 304 are needed. In a window of 800, a trigger from 500 to 532 leaves
    // 268 below, so the panel goes above. From 100 to 132 there is room below but not above, so it
    // goes below even if the top is preferred.
    const isBelow = fitsBelow && (prefersBelow || top < needed);
    return { placement: isBelow ? 'bottomLeft' : 'topLeft', gap: GAP, clamp: EDGE_MARGIN, shift: true };
  }

  /** Builds the panel for the present mode and format. */
  private _renderPanel(): void {
    // What had the focus is built anew at the same place: all that changes comes after it.
    const place = this._fields.indexOf(document.activeElement as HTMLElement);
    // Parts are destroyed while their elements are still in the popup. If the focus was elsewhere,
    // `place` is -1 and nothing gets it at the end.
    for (const part of this._parts) part.destroy();
    this._popupEl.replaceChildren();
    const owner = this._panelOwner();
    const presets = createPresets(owner);
    const content = [
      createOperations(owner),
      this._mode === 'gradient' ? createGradientBar(owner) : null,
      createPalette(owner),
      createBars(owner),
      createInputs(owner),
    ].filter((part) => part !== null);
    const inner = this._element('div', '-color-picker-inner');
    const box = this._element('div', '-color-picker-inner-content');
    box.append(...content.map((part) => part.el));
    inner.append(box);
    if (presets) inner.append(presets.el);
    // Before what the parts have hung into the popup.
    this._popupEl.prepend(inner);
    // Must be set before `_refresh`, which fills the parts by walking this list. The popup is then
    // updated because the new panel may have another height.
    this._parts = presets ? [...content, presets] : content;
    this._refresh();
    this._popup.update();
    this._fields[place]?.focus();
  }

  private get _fields(): HTMLElement[] {
    return [...this._popupEl.querySelectorAll<HTMLElement>(FOCUSABLE)];
  }

  /**
   * The changing state is given as getters, so parts that live through many changes read the
   * present values and not those of the time they were built. `picker` is needed because `this`
   * inside a getter is the returned object.
   */
  private _panelOwner(): PanelOwner {
    const picker = this;
    return {
      options: this.options,
      prefix: this._cls('-color-picker'),
      popup: this._popupEl,
      modes: this._modes,
      get color() {
        return picker._color;
      },
      get mode() {
        return picker._mode;
      },
      get format() {
        return picker._format;
      },
      get isAuto() {
        return picker._isAuto;
      },
      get activeIndex() {
        return picker._activeIndex;
      },
      get activeColor() {
        return picker._activeColor;
      },
      get activeHsb() {
        return picker._activeHsb;
      },
      setColor: (colour) => this._setColor(colour),
      setHsb: (hsb) => {
        // Stored first: `_setColor` redraws the parts, and they already read the hue from here.
        this._hsb = hsb;
        this._setColor(generateColor(hsb));
      },
      setStops: (stops, activeIndex) => this._setStops(stops, activeIndex),
      // Changes which stop is edited but no colour, so nothing is reported.
      activateStop: (index) => {
        this._activeIndex = index;
        this._refresh();
      },
      switchMode: (mode) => this._switchMode(mode),
      setFormat: (format) => {
        this._format = format;
        this._renderPanel();
        this.options.onFormatChange?.(format);
      },
      clear: () => {
        this._setColor(clearedColour(this._color));
        this.options.onClear?.();
      },
      chooseAuto: () => {
        this.setAutoSelected(true);
        this.options.onAuto?.();
      },
      complete: () => this.options.onChangeComplete?.(this._color),
    };
  }

  private get _activeColor(): LmColor {
    if (this._mode !== 'gradient') return this._color;
    const stops = this._color.getColors();
    // An index past the end falls back to the last stop.
    return (stops[this._activeIndex] ?? stops.at(-1)!).color;
  }

  private get _activeHsb(): Hsb {
    const colour = this._activeColor;
    // The stored hue counts only while it still gives the active colour. Hue 240 at brightness 0
    // gives black, so black keeps 240; a stop of another colour doesn't match and uses its own.
    const isSame = this._hsb && generateColor(this._hsb).toRgbString() === colour.toRgbString();
    return isSame ? this._hsb! : colour.toHsb();
  }

  /** Every colour that the user sets in the panel comes through here. */
  private _setColor(colour: LmColor): void {
    this._isAuto = false;
    let next = colour;
    // A cleared colour is meant to be transparent.
    if (!next.cleared) {
      // Two cases lose their transparency: alpha is switched off, as when '#ff000080' with 50%
      // becomes '#ff0000', or the colour before was cleared, whose alpha of 0 would leave the new
      // one invisible.
      const mustBeOpaque = (this.options.disabledAlpha && getColorAlpha(next) < 100) || this._color.cleared;
      if (mustBeOpaque) next = genAlphaColor(next);
    }
    // A plain colour goes into the active stop, which keeps its place, while a whole gradient,
    // such as a preset, replaces the old one. The index is limited because `with` throws beyond
    // the end.
    if (this._mode === 'gradient' && this._color.isGradient() && !next.isGradient()) {
      const stops = this._color.getColors();
      const index = Math.min(this._activeIndex, stops.length - 1);
      next = this._color.withStops(stops.with(index, { percent: stops[index]!.percent, color: next }));
    }
    this._commit(next);
  }

  /**
   * The caller passes the index along since sorting can move the stop: one that is dragged past
   * its right neighbour goes from 1 to 2.
   */
  private _setStops(stops: Stop<LmColor>[], activeIndex: number): void {
    this._isAuto = false;
    this._activeIndex = activeIndex;
    this._commit(this._color.withStops(stops));
  }

  /**
   * The state is complete before `onChange` runs, because an owner may call `setValue` from there,
   * and that compares with `_color`.
   */
  private _commit(colour: LmColor): void {
    this._color = colour;
    this._given = null;
    this._remembered = null;
    this._followColour();
    this._notify();
  }

  /**
   * Doesn't use `_commit`, which would drop the remembered gradient. Going to single keeps the
   * first stop's colour and remembers the rest; going back restores it, or makes an even gradient
   * if a colour was set in between. Both ways are reported as a change.
   */
  private _switchMode(mode: ColourMode): void {
    if (mode === this._mode) return;
    this._mode = mode;
    const colour = this._color;
    if (mode === 'single' && colour.isGradient()) {
      this._remembered = colour;
      this._activeIndex = 0;
      this._color = colour.getColors()[0]!.color;
    } else if (mode === 'gradient' && !colour.isGradient()) {
      this._color = this._remembered ?? evenGradient(this.options.disabledAlpha ? genAlphaColor(colour) : colour);
      this._remembered = null;
    }
    this._given = null;
    this._renderPanel();
    this._notify();
  }

  private _notify(): void {
    this.options.onChange?.(this._color, this._color.toCssString());
  }

  private _refresh(): void {
    for (const part of this._parts) part.refresh();
    if (this._swatch) {
      const css = this._color.toCssString();
      if (this._color.isGradient()) {
        Object.assign(this._swatch.style, {
          backgroundColor: 'transparent',
          backgroundImage: css,
          backgroundSize: 'auto',
          backgroundRepeat: 'no-repeat',
        });
      } else {
        // The theme's variables are known to the page alone.
        const isVariable = this._given?.startsWith('var(');
        applyColorSurface(this._swatch, isVariable ? this._given! : css, this._color.toRgb().a, this._color.cleared);
      }
    }
    if (this._text) replaceContent(this._text, this._triggerText());
  }

  private _triggerText(): Content {
    const { showText } = this.options;
    const colour = this._color;
    // The owner's function comes first and so also decides what a cleared colour shows.
    if (typeof showText === 'function') return showText(colour);
    if (colour.cleared) return '';
    if (colour.isGradient()) return colour.toCssString();
    if (this._format === FORMAT_RGB) return colour.toRgbString();
    if (this._format === FORMAT_HSB) return colour.toHsbString();
    const [hex, alpha] = [colour.toHexString().toUpperCase(), getColorAlpha(colour)];
    // The hex text can carry alpha as two more digits, so it is cut to '#' and six:
    // half-transparent '#1677FF80' reads '#1677FF,50%'.
    return alpha < 100 ? `${hex.slice(0, 7)},${alpha}%` : hex;
  }
}

/**
 * Both ends have the same colour, so switching to gradient mode looks like no change until a stop
 * is edited.
 */
const evenGradient = (colour: LmColor): LmColor =>
  new LmColor([
    { percent: 0, color: colour },
    { percent: 100, color: colour },
  ]);
