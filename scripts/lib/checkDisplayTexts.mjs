import { Visitor } from 'vite';

/** The functions of the engines that say a text, by whichever name a folder knows them. */
const SPEAKERS = /^(?:displayText|say|tText|reportText|translateDialogText|translateDisplayText)$/;
/** What tables of buttons, dialogs and menus hold for them. */
const SAID = /^(?:title|label|tip|hint|placeholder|text|okText|cancelText|message|description|content|tooltip)$/;
/** Whose tables these are. Charts and the panels of dashboards have their texts in `chartshow.json`. */
const SPEAKING_FOLDERS = /^renderer\/(?:report|widgets|query|dashboard\/(?:designer|canvas))\//;
const isChinese = (/** @type {unknown} */ text) => typeof text === 'string' && /[\u3400-\u9fff]/.test(text);

/** @typedef {import('vite').ESTree.Node} Node */

/**
 * Finds what engines say without English, and texts with a second English: which one shows would depend on what was opened
 * before.
 * @param {import('./sources.mjs').Source[]} sources
 * @returns {string[]} what is wrong, a line each
 */
export function checkDisplayTexts(sources) {
  /** @type {Map<string, { english: unknown, place: string }>} */
  const known = new Map();
  /** @type {Map<string, string>} */
  const said = new Map();
  /** @type {string[]} */
  const problems = [];

  const learn = (/** @type {Node | undefined} */ table, /** @type {import('./sources.mjs').Source} */ { place }) => {
    if (table?.type !== 'ObjectExpression') return;
    for (const property of table.properties) {
      if (property.type !== 'Property' || property.value.type !== 'Literal') continue;
      const { key, value, start } = property;
      const chinese = key.type === 'Identifier' ? key.name : key.type === 'Literal' ? String(key.value) : '';
      const first = known.get(chinese);
      if (!first) known.set(chinese, { english: value.value, place: place(start) });
      else if (first.english !== value.value) {
        problems.push(
          `${place(start)}: "${chinese}" is "${first.english}" in ${first.place}; one text has one English`,
        );
      }
    }
  };

  for (const source of sources.filter(({ isTest }) => !isTest)) {
    new Visitor({
      CallExpression({ callee, arguments: [first], start }) {
        const name = callee.type === 'MemberExpression' ? callee.property : callee;
        if (name.type !== 'Identifier') return;
        if (name.name === 'extendDisplayTexts') learn(first, source);
        if (!SPEAKERS.test(name.name)) return;
        for (const text of textsIn(first)) if (!said.has(text)) said.set(text, source.place(start));
      },
      Property({ key, value, start }) {
        if (key.type !== 'Identifier' || !SAID.test(key.name) || !SPEAKING_FOLDERS.test(source.path)) return;
        for (const text of textsIn(value)) if (!said.has(text)) said.set(text, source.place(start));
      },
      // Choices stand in lists as pairs of a name and a value.
      ArrayExpression({ elements: [name, value, third], start }) {
        if (!name || !value || third || value.type === 'SpreadElement' || textsIn(value).length > 0) return;
        if (!SPEAKING_FOLDERS.test(source.path)) return;
        for (const text of textsIn(name)) if (!said.has(text)) said.set(text, source.place(start));
      },
      VariableDeclarator({ id, init }) {
        if (id.type === 'Identifier' && id.name === 'kitTexts') learn(init ?? undefined, source);
      },
    }).visit(source.program);
  }
  for (const [text, place] of said) {
    if (!known.has(text)) problems.push(`${place}: "${text}" has no English; extendDisplayTexts takes it`);
  }
  return problems;
}

/**
 * The texts that an argument can stand for.
 * @param {Node | undefined} node
 * @returns {string[]}
 */
function textsIn(node) {
  if (node?.type === 'Literal') return isChinese(node.value) ? [String(node.value)] : [];
  if (node?.type === 'ConditionalExpression') return [...textsIn(node.consequent), ...textsIn(node.alternate)];
  if (node?.type === 'LogicalExpression') return [...textsIn(node.left), ...textsIn(node.right)];
  return [];
}
