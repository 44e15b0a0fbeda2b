import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { parseSync, Visitor } from 'vite';
import { projectFolder } from './console.mjs';

/**
 * The sample data are written once, in Chinese. `sample-server/english.json` has their English, and this puts it in when
 * the sample server is built for an English demo: data, formulas, SQL and comparisons change together.
 *
 * The list is asked for a whole text first, in which `{1}` stands for a value that is put in, then for each of its lines,
 * and else for each run of Chinese characters. What stands in `keep` is a word that the client compares, and stays.
 */

/** @typedef {{ keep: string[], texts: Record<string, string> }} EnglishList */

const RUN = /[\u3400-\u9fff]+/g;
/** A text with such signs is a sentence, whose English no list of words makes. */
const SIGNS = /[，。、：；？！“”（）「」《》…]/;
const isChinese = (/** @type {string} */ text) => /[\u3400-\u9fff]/.test(text);

/** Files that stay as they are: regions are named as in the outlines of the maps. */
const KEPT_FILES = /\/storePlaces\.ts$/;

/** @returns {EnglishList} */
export const readEnglish = () => JSON.parse(readFileSync(join(projectFolder, 'sample-server', 'english.json'), 'utf8'));

/**
 * @param {string} path
 * @param {string} code
 * @param {EnglishList} list
 * @param {{ missing(text: string, offset: number): void, used?(text: string): void }} report
 * @returns {string} the source in English
 */
export function toEnglish(path, code, { keep, texts }, { missing, used }) {
  if (!isChinese(code) || KEPT_FILES.test(path)) return code;
  /** @type {{ start: number, end: number, text: string }[]} */
  const edits = [];
  const put = (/** @type {number} */ start, /** @type {number} */ end, /** @type {string} */ text) => {
    if (code.slice(start, end) !== text) edits.push({ start, end, text });
  };
  const known = (/** @type {string} */ text) => {
    if (!keep.includes(text) && !Object.hasOwn(texts, text)) return undefined;
    used?.(text);
    return keep.includes(text) ? text : texts[text];
  };
  const english = (/** @type {string} */ text, /** @type {number} */ offset, whole = text) => {
    const found = isChinese(text) ? known(text) : text;
    if (found !== undefined) return found;
    const lines = text.split('\n');
    return lines.map((line) => lineOf(line, offset, lines.length > 1 ? line : whole)).join('\n');
  };
  const lineOf = (/** @type {string} */ line, /** @type {number} */ offset, /** @type {string} */ whole) => {
    const indent = line.slice(0, line.length - line.trimStart().length);
    const found = isChinese(line) ? known(line.trim()) : line.trimStart();
    if (found !== undefined) return indent + found;
    const isSentence = SIGNS.test(line);
    if (isSentence) missing(whole.trim(), offset);
    return line.replace(RUN, (run) => {
      const word = known(run);
      if (word === undefined && !isSentence) missing(whole.trim(), offset);
      return word ?? run;
    });
  };

  /** What stands in both languages already. */
  const skipped = new Set();
  const isSkipped = (/** @type {{ start: number }} */ { start }) =>
    [...skipped].some((node) => node.start <= start && start < node.end);
  new Visitor({
    ObjectExpression({ properties }) {
      const named = (/** @type {string} */ name) =>
        properties.find((one) => one.type === 'Property' && one.key.type === 'Identifier' && one.key.name === name);
      if (named('zh') && named('en')) skipped.add(named('zh'));
    },
    CallExpression({ callee, arguments: [first, second] }) {
      if (callee.type === 'Identifier' && callee.name === 'say' && second) skipped.add(first);
    },
    Literal(node) {
      if (isSkipped(node)) return;
      if ('regex' in node && node.regex) {
        const { pattern, flags } = node.regex;
        put(node.start, node.end, `/${english(pattern, node.start)}/${flags}`);
      } else if (typeof node.value === 'string' && isChinese(node.value)) {
        const text = english(node.value, node.start);
        if (text !== node.value) put(node.start, node.end, JSON.stringify(text));
      }
    },
    TemplateLiteral({ quasis, expressions, start }) {
      if (isSkipped({ start })) return;
      const key = quasis.map(({ value }, place) => (place ? `{${place}}` : '') + value.cooked).join('');
      if (!isChinese(key)) return;
      const whole = expressions.length > 0 ? known(key) : undefined;
      const parts = whole?.split(/\{\d+\}/) ?? quasis.map(({ value }) => english(String(value.cooked), start, key));
      for (const [place, quasi] of quasis.entries()) {
        // Its own bounds include the signs around it in some versions of the parser.
        const from = place === 0 ? start + 1 : code.indexOf('}', expressions[place - 1]?.end) + 1;
        const written = (parts[place] ?? '').replace(/[`\\]|\$\{/g, (sign) => `\\${sign}`);
        if (parts[place] !== quasi.value.cooked) put(from, from + quasi.value.raw.length, written);
      }
    },
    Property({ key, computed, shorthand, value }) {
      if (computed || key.type !== 'Identifier' || !isChinese(key.name)) return;
      const name = JSON.stringify(english(key.name, key.start));
      if (!shorthand) put(key.start, key.end, name);
      else if (value.type === 'Identifier') put(key.start, key.end, `${name}: ${key.name}`);
    },
    MemberExpression({ property, computed, optional, object, end }) {
      if (computed || property.type !== 'Identifier' || !isChinese(property.name)) return;
      put(object.end, end, `${optional ? '?.' : ''}[${JSON.stringify(english(property.name, property.start))}]`);
    },
  }).visit(parseSync(path, code).program);

  let result = code;
  for (const { start, end, text } of edits.toSorted((one, other) => other.start - one.start)) {
    result = result.slice(0, start) + text + result.slice(end);
  }
  return result;
}

/**
 * Puts the English in while the sample server is bundled.
 * @returns {import('vite').Plugin}
 */
export function inEnglish() {
  const list = readEnglish();
  return {
    name: 'sample-data-in-english',
    enforce: 'pre',
    transform(code, id) {
      const path = id.split('?', 1)[0]?.replaceAll('\\', '/') ?? '';
      if (!/\/sample-server\/.*\.ts$/.test(path)) return undefined;
      return { code: toEnglish(path, code, list, { missing: () => {} }), map: null };
    },
  };
}

/**
 * Finds texts of the sample server that have no English, and entries of the list that nothing uses.
 * @param {Record<string, string>} files the sources by their paths
 * @param {EnglishList} list
 * @returns {string[]} what is wrong, a line each
 */
export function checkEnglish(files, list) {
  /** @type {Map<string, string>} each missing text with the first place that has it */
  const missing = new Map();
  const used = new Set();
  for (const [path, code] of Object.entries(files)) {
    toEnglish(path, code, list, {
      used: (text) => used.add(text),
      missing: (text, offset) => {
        if (!missing.has(text)) missing.set(text, `${path}:${code.slice(0, offset).split('\n').length}`);
      },
    });
  }
  const unused = Object.keys(list.texts).filter((text) => !used.has(text));
  return [
    ...Array.from(missing, ([text, place]) => `${place}: sample-server/english.json lacks ${JSON.stringify(text)}`),
    ...unused.map((text) => `sample-server/english.json: nothing uses ${JSON.stringify(text)}`),
  ];
}
