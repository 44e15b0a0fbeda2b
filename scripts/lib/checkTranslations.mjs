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
  const keys = new Map(Object.entries(texts).map(([file, content]) => [file, flatKeys(content)]));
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
  return problems;
}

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
 * @returns {string[]}
 */
function flatKeys(content) {
  return Object.entries(content).flatMap(([key, value]) =>
    typeof value === 'object' && value !== null
      ? flatKeys(/** @type {Record<string, unknown>} */ (value)).map((inner) => `${key}.${inner}`)
      : [key],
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
  /** @type {Map<string, string | undefined>[]} */
  const scopes = [new Map()];

  /** @param {{ params: unknown[] }} node */
  const enter = (node) => {
    const names = JSON.stringify(node.params).match(/"name":"t"/) ? ['t'] : [];
    scopes.push(new Map(names.map((name) => [name, undefined])));
  };
  const leave = () => void scopes.pop();

  /**
   * @param {Node | undefined} argument
   * @param {string | undefined} namespace
   * @param {number} offset
   */
  const addUse = (argument, namespace, offset) => {
    for (const key of keysIn(argument)) {
      const place = source.place(offset);
      const colon = typeof key === 'string' ? key.indexOf(':') : -1;
      if (typeof key !== 'string' || colon < 0) uses.push({ namespace, key, place });
      else uses.push({ namespace: key.slice(0, colon), key: key.slice(colon + 1), place });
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
      if (init?.type !== 'CallExpression' || init.callee.type !== 'Identifier') return;
      if (init.callee.name !== 'useTranslation' || id.type !== 'ObjectPattern') return;
      const [namespace] = init.arguments.length === 0 ? [DEFAULT_NAMESPACE] : keysIn(init.arguments[0]);
      for (const property of id.properties) {
        if (property.type !== 'Property' || property.key.type !== 'Identifier' || property.key.name !== 't') continue;
        if (property.value.type !== 'Identifier') continue;
        scopes.at(-1)?.set(property.value.name, typeof namespace === 'string' ? namespace : undefined);
      }
    },
    CallExpression({ callee, arguments: [first], start }) {
      if (callee.type === 'Identifier') {
        const scope = scopes.findLast((names) => names.has(callee.name));
        if (scope) addUse(first, scope.get(callee.name), start);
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
    return parts.join('').includes(':') ? [] : [new RegExp(`^${parts.join('.+')}$`)];
  }
  return [];
}
