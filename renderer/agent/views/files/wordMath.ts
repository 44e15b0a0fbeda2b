/** The formulas of a word-processor file as the page's own. */
import { childOf } from './wordStyles';

/**
 * Elements made without this namespace would be unknown HTML elements, which a browser doesn't lay
 * out as formulas.
 */
const MATH = 'http://www.w3.org/1998/Math/MathML';

/** Which element a part becomes, and of which of its parts it is made, in order. */
const PARTS: Record<string, [name: string, ...parts: string[]]> = {
  f: ['mfrac', 'num', 'den'],
  sSup: ['msup', 'e', 'sup'],
  sSub: ['msub', 'e', 'sub'],
  sSubSup: ['msubsup', 'e', 'sub', 'sup'],
  limLow: ['munder', 'e', 'lim'],
  limUpp: ['mover', 'e', 'lim'],
};

const make = (name: string, children: (Node | string)[]): Element => {
  const element = document.createElementNS(MATH, name);
  for (const child of children) element.append(child);
  return element;
};

/**
 * A missing part gives an empty row instead of nothing, as fractions, scripts and limits go by the
 * position of their children: without a lower limit the upper one would take its place.
 */
const rowOf = (element: Element | undefined): Element =>
  make('mrow', Array.from(element?.children ?? []).flatMap(drawPart));

export const drawFormula = (formula: Element): Element => make('math', [rowOf(formula)]);

/**
 * Turns one element into any number of nodes, calling itself through rowOf for the parts within.
 */
function drawPart(element: Element): Node[] {
  const name = element.localName;
  if (name === 't') return signsOf(element.textContent ?? '');
  // An own key is asked for, so that a name such as "constructor" doesn't find what every object
  // inherits.
  if (Object.hasOwn(PARTS, name)) {
    const [drawn, ...parts] = PARTS[name]!;
    return [
      make(
        drawn,
        parts.map((part) => rowOf(childOf(element, part))),
      ),
    ];
  }
  if (name === 'rad') return [make('msqrt', [rowOf(childOf(element, 'e'))])];
  if (name === 'd') return [make('mo', ['(']), rowOf(childOf(element, 'e')), make('mo', [')'])];
  if (name === 'nary') {
    // A sum or product names its sign; without one it is an integral.
    const sign = childOf(childOf(element, 'naryPr'), 'chr')?.getAttribute('m:val') ?? '∫';
    const limits = ['sub', 'sup'].map((part) => rowOf(childOf(element, part)));
    return [make('munderover', [make('mo', [sign]), ...limits]), rowOf(childOf(element, 'e'))];
  }
  // Runs and other wrappers vanish and their contents move up. Properties hold no "t", so nothing
  // of them is drawn.
  return Array.from(element.children).flatMap(drawPart);
}

/** Numbers, words and signs have their own spaces around them. */
const signsOf = (text: string): Element[] =>
  (text.match(/[\d.,]+|[\p{L}\s]+|[^\d\p{L}]/gu) ?? []).map((part) =>
    make(/^\d/.test(part) ? 'mn' : /^[\p{L}\s]/u.test(part) ? 'mi' : 'mo', [part]),
  );
