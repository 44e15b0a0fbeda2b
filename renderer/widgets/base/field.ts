import './field.css';
import { getPrefix, type KitSize } from './config';

export type FieldVariant = 'outlined' | 'filled' | 'borderless' | 'underlined';
export type FieldStatus = '' | 'error' | 'warning';

export interface FieldLook {
  size?: KitSize | 'medium' | 'default';
  variant?: FieldVariant;
}

interface FieldState {
  status?: FieldStatus;
  disabled?: boolean;
}

/** Gives the visible box of an input, select or picker the common look. May be called again to change parts of it. */
export function applyFieldLook(box: HTMLElement, look: FieldLook & FieldState): void {
  box.classList.add(`${getPrefix()}-field`);
  for (const [name, value] of Object.entries(look)) {
    if (value) box.dataset[name] = String(value);
    else delete box.dataset[name];
  }
}
