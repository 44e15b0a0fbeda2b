import type { Hsb } from '../../kernel/colour/convert';
import type { Stop } from '../../kernel/colour/gradient';
import type { ColourInput, LmColor } from '../../kernel/colour/LmColor';
import type { ClassValue } from '../base/cls';
import type { KitSize } from '../base/config';
import type { Content } from '../base/content';
import type { StyleRecord } from '../base/styles';
import type { ValueOptions } from '../base/ValueWidget';

/** The text forms among which the user chooses. */
export const FORMAT_HEX = 'hex';
export const FORMAT_RGB = 'rgb';
export const FORMAT_HSB = 'hsb';

export type ColourFormat = typeof FORMAT_HEX | typeof FORMAT_RGB | typeof FORMAT_HSB;
export type ColourMode = 'single' | 'gradient';

export interface PresetGroup {
  key?: string;
  label?: string;
  colors: readonly ColourInput[];
  defaultOpen?: boolean;
}

export interface ColorPickerOptions extends ValueOptions {
  value?: ColourInput | null;
  defaultValue?: ColourInput;
  format?: ColourFormat;
  defaultFormat?: ColourFormat;
  disabledFormat?: boolean;
  disabledAlpha?: boolean;
  allowClear?: boolean;
  allowAuto?: boolean;
  autoSelected?: boolean;
  autoText?: string;
  size?: KitSize;
  showText?: boolean | ((colour: LmColor) => Content);
  trigger?: 'click' | 'hover';
  /** Groups of colours, or one plain list. */
  presets?: readonly PresetGroup[] | readonly string[] | null;
  /** When set, the owner decides whether the popup is open. */
  open?: boolean;
  placement?: string;
  getPopupContainer?: (() => HTMLElement | null | undefined) | null;
  /** The owner's trigger in place of the swatch. */
  children?: Content;
  mode?: ColourMode | readonly ColourMode[];
  onChange?: ((colour: LmColor, css: string) => void) | null;
  onChangeComplete?: ((colour: LmColor) => void) | null;
  onFormatChange?: ((format: ColourFormat) => void) | null;
  onOpenChange?: ((open: boolean) => void) | null;
  onClear?: (() => void) | null;
  onAuto?: (() => void) | null;
  className?: ClassValue;
  style?: StyleRecord | null;
  /** Older names: false for `disabledAlpha`, and the first alpha. */
  showAlpha?: boolean;
  alpha?: number;
}

/** What the parts of the panel see of the picker, and do with it. */
export interface PanelOwner {
  readonly options: ColorPickerOptions;
  readonly prefix: string;
  readonly popup: HTMLElement;
  readonly color: LmColor;
  readonly mode: ColourMode;
  readonly modes: readonly { value: ColourMode; label: string }[];
  readonly format: ColourFormat;
  readonly isAuto: boolean;
  /** The place of the active stop of a gradient. */
  readonly activeIndex: number;
  /** The colour that the panel shows and edits: the active stop's, or the only one. */
  readonly activeColor: LmColor;
  readonly activeHsb: Hsb;
  setColor(colour: LmColor): void;
  setHsb(hsb: Hsb): void;
  setStops(stops: Stop<LmColor>[], activeIndex: number): void;
  activateStop(index: number): void;
  switchMode(mode: ColourMode): void;
  setFormat(format: ColourFormat): void;
  clear(): void;
  chooseAuto(): void;
  complete(): void;
}

/** One part of the panel. It is built once for a mode and then follows the picker's colour. */
export interface PanelPart {
  el: HTMLElement;
  refresh(): void;
  destroy(): void;
}
