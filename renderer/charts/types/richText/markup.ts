import { changeMarkup } from '../../../kernel/html/markup';

/** The text of an author: HTML with places for values, such as "${销售额}", and a script. */
export interface AuthorText {
  html: string;
  script: string;
}

const SCRIPT = /function\(\)\{([\s\S]*?)\};/;

export function getHtmlAndJsCode(text: string): AuthorText {
  const [block, script = ''] = SCRIPT.exec(text) ?? [];
  return { html: (block ? text.replaceAll(block, '') : text).trim(), script: script.trim() };
}

const PLACE = /\$\{([^}]*)\}/g;

/** Editors leave tags inside the places: these keep their plain names. */
const withPlainPlaces = (html: string): string => html.replace(PLACE, (place) => place.replace(/<[^>]*>/g, ''));

/** A value within a text of a script: whatever could end that text is written by its number. */
const inScript = (value: string): string =>
  value.replace(/[!-,/:-@[-^`{-~\n\r\u2028\u2029]/g, (character) => {
    return `\\u${character.charCodeAt(0).toString(16).padStart(4, '0')}`;
  });

export interface Values {
  /** The value of that name as a plain text. */
  text(name: string): string;
  /** The same in the look that it has on the page. */
  node(name: string): Node;
}

/**
 * The HTML with values in its attributes and styles. Those of the texts come later, with `fillTexts`, so that nobody takes
 * what the page made for what the author wrote.
 */
export const buildMarkup = (html: string, values: Values | null, confine: (css: string) => string | null): string =>
  changeMarkup(withPlainPlaces(html), (content) => {
    const asText = (text: string, safe = (value: string) => value) =>
      values ? text.replace(PLACE, (_, name: string) => safe(values.text(name.trim()))) : text;
    for (const element of content.querySelectorAll('*')) {
      if (element.localName === 'script') {
        element.remove();
        continue;
      }
      for (const { name, value } of [...element.attributes]) {
        if (value.includes('${'))
          element.setAttribute(name, asText(value, name.startsWith('on') ? inScript : undefined));
      }
      if (element.localName === 'style') {
        const css = asText(element.textContent);
        const confined = element.attributes.length > 0 ? css : confine(css);
        // No text of the data may end the sheet where the markup is read again.
        element.textContent = (confined ?? css).replaceAll('</', '<\\/');
        // As one of those that are left alone, it keeps the text out of the page.
        if (confined === null) element.setAttribute('media', 'all');
      }
    }
  });

/** Puts the values into the texts. */
export function fillTexts(content: Node, { node }: Values): void {
  const texts: Text[] = [];
  const walker = document.createTreeWalker(content, NodeFilter.SHOW_TEXT);
  while (walker.nextNode()) {
    const text = walker.currentNode as Text;
    if (text.parentElement?.localName !== 'style' && text.data.includes('${')) texts.push(text);
  }
  for (const text of texts) {
    // Names stand at the odd places.
    const parts = text.data.split(PLACE);
    text.replaceWith(...parts.map((part, place) => (place % 2 ? node(part.trim()) : part)));
  }
}
