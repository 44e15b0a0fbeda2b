import { Visitor } from 'vite';

const LANGUAGES = ['zh', 'en'];
/** The namespace of `useTranslation()` without a name. */
const DEFAULT_NAMESPACE = 'components/layout';

/** @typedef {Record<string, Record<string, unknown>>} Texts "zh/pages/login" to the content of that file */
/** @typedef {{ namespace?: string, key: RegExp | string, place: string }} Use without a namespace, any may have the key */

/**
 * Finds texts that pages use and a language lacks, and texts that only one language has.
 * @param {import('./sources.mjs').Source[]} sources
 * @param {Texts} texts
 * @returns {string[]} what is wrong, a line each
 */
export function checkTranslations(sources, texts) {
  const keys = new Map(
    Object.entries(texts).map(([file, content]) => [file, flatEntries(content).map(([key]) => key)]),
  );
  const namespaces = new Set([...keys.keys()].map((file) => file.slice(file.indexOf('/') + 1)));
  const usesOf = (/** @type {import('./sources.mjs').Source} */ source) => usesIn(source, namespaces);
  const keysOf = (/** @type {string} */ language, /** @type {string} */ namespace) =>
    keys.get(`${language}/${namespace}`) ?? [];

  /** @type {Map<string, string>} each missing text with the first place that uses it */
  const missing = new Map();
  for (const { namespace, key, place } of sources.filter(({ isTest }) => !isTest).flatMap(usesOf)) {
    const places = namespace === undefined ? [...namespaces] : [namespace];
    const without = LANGUAGES.filter(
      (language) => !places.some((name) => keysOf(language, name).some((known) => fits(known, key))),
    );
    if (without.length === 0) continue;
    const file = namespace === undefined ? 'any namespace' : `${namespace}.json`;
    const text = `the text "${typeof key === 'string' ? key : key.source}" is missing in ${without.join(' and ')}, ${file}`;
    if (!missing.has(text)) missing.set(text, place);
  }

  const problems = [...missing].map(([text, place]) => `${place}: ${text}`);
  for (const namespace of namespaces) {
    for (const [language, other] of [LANGUAGES, LANGUAGES.toReversed()]) {
      const known = new Set(keysOf(String(other), namespace).map(withoutPlural));
      const lonely = keysOf(String(language), namespace).filter((key) => !known.has(withoutPlural(key)));
      for (const key of lonely) problems.push(`renderer/locales/${other}/${namespace}.json lacks "${key}"`);
    }
  }
  for (const [file, content] of Object.entries(texts)) {
    if (!file.startsWith('en/')) continue;
    for (const [key, text] of flatEntries(content)) {
      if (withoutPlural(key) !== key || !SEVERAL.test(text)) continue;
      problems.push(`renderer/locales/${file}.json: "${key}" is for several; write "${key}_one" and "${key}_other"`);
    }
  }
  return problems;
}

/** "{{count}} rows", "{{count}} more rows" */
const SEVERAL = /\{\{count\}\} (more )?[a-z]+s\b/;

/**
 * @param {string} known
 * @param {string | RegExp} key A group of texts can be asked for as a whole.
 */
const fits = (known, key) =>
  typeof key === 'string'
    ? key === withoutPlural(known) || key === known || known.startsWith(`${key}.`)
    : key.test(known);

const withoutPlural = (/** @type {string} */ key) => key.replace(/_(zero|one|two|few|many|other)$/, '');

/**
 * @param {Record<string, unknown>} content
 * @returns {[key: string, text: string][]}
 */
function flatEntries(content) {
  return Object.entries(content).flatMap(([key, value]) =>
    typeof value === 'object' && value !== null
      ? flatEntries(/** @type {Record<string, unknown>} */ (value)).map(
          ([inner, text]) => /** @type {[string, string]} */ ([`${key}.${inner}`, text]),
        )
      : [/** @type {[string, string]} */ ([key, String(value)])],
  );
}

/** @typedef {import('vite').ESTree.Node} Node */

/**
 * Follows `t` from `useTranslation` to its calls, by function. A `t` that was handed in may belong to any namespace.
 * @param {import('./sources.mjs').Source} source
 * @param {Set<string>} namespaces
 */
function usesIn(source, namespaces) {
  /** @type {Use[]} */
  const uses = [];
  /**
   * What `t`, or a function that hands its argument on to it, asks for: texts of a namespace, with what it puts around a key.
   * @type {Map<string, { namespace: string | undefined, around?: [string, string] }>[]}
   */
  const scopes = [new Map()];
  const speakerOf = (/** @type {Node} */ callee) =>
    callee.type === 'Identifier' ? scopes.findLast((names) => names.has(callee.name))?.get(callee.name) : undefined;

  /** @param {{ params: unknown[] }} node */
  const enter = (node) => {
    const names = JSON.stringify(node.params).match(/"name":"t"/) ? ['t'] : [];
    scopes.push(new Map(names.map((name) => [name, { namespace: undefined }])));
  };
  const leave = () => void scopes.pop();

  /**
   * @param {Node | undefined} argument
   * @param {string | undefined} namespace
   * @param {number} offset
   * @param {[string, string]} [around]
   */
  const addUse = (argument, namespace, offset, [before, after] = ['', '']) => {
    for (const found of keysIn(argument)) {
      if (typeof found !== 'string' && (before || after)) continue;
      const key = typeof found === 'string' ? before + found + after : found;
      const place = source.place(offset);
      const written = typeof key === 'string' ? key : key.source.slice(1).replaceAll('\\/', '/');
      const colon = written.indexOf(':');
      const rest = written.slice(colon + 1);
      if (colon < 0) uses.push({ namespace, key, place });
      // A namespace that is computed itself may be any.
      else if (/[.+]/.test(written.slice(0, colon)))
        uses.push({ namespace: undefined, key: new RegExp(`^${rest}`), place });
      else
        uses.push({
          namespace: written.slice(0, colon),
          key: typeof key === 'string' ? rest : new RegExp(`^${rest}`),
          place,
        });
    }
  };

  new Visitor({
    FunctionDeclaration: enter,
    'FunctionDeclaration:exit': leave,
    FunctionExpression: enter,
    'FunctionExpression:exit': leave,
    ArrowFunctionExpression: enter,
    'ArrowFunctionExpression:exit': leave,
    VariableDeclarator({ id, init }) {
      if (id.type === 'Identifier' && init?.type === 'ArrowFunctionExpression') {
        const speaker = init.body.type === 'CallExpression' ? speakerOf(init.body.callee) : undefined;
        const around = speaker && !speaker.around && handedOn(init);
        if (around) scopes.at(-1)?.set(id.name, { namespace: speaker.namespace, around });
        return;
      }
      if (init?.type !== 'CallExpression' || init.callee.type !== 'Identifier') return;
      if (init.callee.name !== 'useTranslation' || id.type !== 'ObjectPattern') return;
      const [namespace] = init.arguments.length === 0 ? [DEFAULT_NAMESPACE] : keysIn(init.arguments[0]);
      for (const property of id.properties) {
        if (property.type !== 'Property' || property.key.type !== 'Identifier' || property.key.name !== 't') continue;
        if (property.value.type !== 'Identifier') continue;
        scopes.at(-1)?.set(property.value.name, { namespace: typeof namespace === 'string' ? namespace : undefined });
      }
    },
    CallExpression({ callee, arguments: [first], start }) {
      if (callee.type === 'Identifier') {
        const speaker = speakerOf(callee);
        if (speaker) addUse(first, speaker.namespace, start, speaker.around);
      } else if (callee.type === 'MemberExpression' && callee.property.type === 'Identifier') {
        const isI18n = callee.object.type === 'Identifier' && /^i18n(ext)?$/.test(callee.object.name);
        if (isI18n && callee.property.name === 't') addUse(first, DEFAULT_NAMESPACE, start);
      }
    },
    // The menu shows a route under its label.
    Property({ key, value }) {
      if (key.type !== 'Identifier' || key.name !== 'meta' || value.type !== 'ObjectExpression') return;
      for (const entry of value.properties) {
        if (entry.type !== 'Property' || entry.key.type !== 'Identifier' || entry.key.name !== 'label') continue;
        addUse(entry.value, 'router', entry.start);
      }
    },
    // Tables hold keys with their namespace, such as "common:baocun", and hand them to `t` later.
    Literal({ value, start }) {
      if (typeof value !== 'string') return;
      const [namespace, key] = value.split(':');
      if (namespace && key && namespaces.has(namespace)) uses.push({ namespace, key, place: source.place(start) });
    },
  }).visit(source.program);
  return uses;
}

/**
 * What a function puts before and behind its argument when it asks for a text: `(key) => t(`missing.${key}`)`.
 * @param {import('vite').ESTree.ArrowFunctionExpression} init
 * @returns {[string, string] | undefined}
 */
function handedOn({ params: [param], body }) {
  if (param?.type !== 'Identifier' || body.type !== 'CallExpression') return undefined;
  const [argument] = body.arguments;
  const key = argument?.type === 'TSAsExpression' ? argument.expression : argument;
  if (key?.type === 'Identifier') return key.name === param.name ? ['', ''] : undefined;
  if (key?.type !== 'TemplateLiteral' || key.expressions.length !== 1) return undefined;
  const [put] = key.expressions;
  const [before, after] = key.quasis.map(({ value }) => value.cooked ?? '');
  return put?.type === 'Identifier' && put.name === param.name ? [before ?? '', after ?? ''] : undefined;
}

/**
 * The keys that an argument can stand for; a pattern where a part of the key is computed.
 * @param {Node | undefined} node
 * @returns {(string | RegExp)[]}
 */
function keysIn(node) {
  if (node?.type === 'Literal' && typeof node.value === 'string') return [node.value];
  if (node?.type === 'ConditionalExpression') return [...keysIn(node.consequent), ...keysIn(node.alternate)];
  if (node?.type === 'ArrayExpression') return keysIn(node.elements[0] ?? undefined);
  if (node?.type === 'TemplateLiteral') {
    const parts = node.quasis.map(({ value }) => (value.cooked ?? '').replace(/[.*+?^${}()|[\]\\]/g, '\\$&'));
    return [new RegExp(`^${parts.join('.+')}$`)];
  }
  return [];
}
