import type { TokenValue } from './tokens';

/** "textColorPrimary" is the property "--lm-text-color-primary". */
const propertyOf = (token: string): string =>
  `--lm-${token
    .replace(/([A-Z])/g, '-$1')
    .replace(/[^a-zA-Z0-9-]+/g, '-')
    .toLowerCase()}`;

type Tokens = Readonly<Record<string, TokenValue>>;

/** The properties of tokens that many widgets have in common. */
const known = new WeakMap<Tokens, [property: string, value: string][]>();

function propertiesOf(tokens: Tokens): [property: string, value: string][] {
  let properties = known.get(tokens);
  if (!properties) {
    properties = Object.entries(tokens).flatMap(([token, value]): [string, string][] => {
      const property = propertyOf(token);
      const entries = Array.isArray(value) ? value : [];
      return [
        [property, String(value)],
        ...entries.map((entry, position): [string, string] => [`${property}-${position}`, String(entry)]),
      ];
    });
    known.set(tokens, properties);
  }
  return properties;
}

/** Writes every token on the element as a custom property, which all elements inside it read. */
export function applyCSS(element: HTMLElement | null | undefined, tokens: Tokens | null | undefined): void {
  if (!element || !tokens) return;
  for (const [property, value] of propertiesOf(tokens)) element.style.setProperty(property, value);
}

/** @public */
export function removeCSS(element: HTMLElement | null | undefined): void {
  if (!element) return;
  for (const property of [...element.style].filter((name) => name.startsWith('--lm-'))) {
    element.style.removeProperty(property);
  }
}
