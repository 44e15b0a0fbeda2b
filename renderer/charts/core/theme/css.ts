import type { TokenValue } from './tokens';

/** "textColorPrimary" is the property "--lm-text-color-primary". */
const propertyOf = (token: string): string =>
  `--lm-${token
    .replace(/([A-Z])/g, '-$1')
    .replace(/[^a-zA-Z0-9-]+/g, '-')
    .toLowerCase()}`;

/** Writes every token on the element as a custom property, which all elements inside it read. */
export function applyCSS(
  element: HTMLElement | null | undefined,
  tokens: Readonly<Record<string, TokenValue>> | null | undefined,
): void {
  if (!element || !tokens) return;
  for (const [token, value] of Object.entries(tokens)) {
    const property = propertyOf(token);
    element.style.setProperty(property, Array.isArray(value) ? value.join() : String(value));
    if (Array.isArray(value)) {
      value.forEach((entry, position) => {
        element.style.setProperty(`${property}-${position}`, String(entry));
      });
    }
  }
}

/** @public */
export function removeCSS(element: HTMLElement | null | undefined): void {
  if (!element) return;
  for (const property of [...element.style].filter((name) => name.startsWith('--lm-'))) {
    element.style.removeProperty(property);
  }
}
