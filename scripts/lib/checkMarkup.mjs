import { Visitor } from 'vite';
import { markupMakers, markupWriters } from '../importRules.mjs';

const ADVICE =
  'Texts go into a page with h().innerText() or as children. Markup is cleaned first (renderer/kernel/html/cleanHtml.ts) or our own (ownHtml), and then goes in with h().html() or innerHtml(). To look something up in markup, or to change it, take readMarkup or changeMarkup (renderer/kernel/html/markup.ts).';

/** Members that read a text as markup of a page. */
const WRITTEN = /^(innerHTML|outerHTML|srcdoc|srcDoc)$/;
const CALLED = /^(insertAdjacentHTML|createContextualFragment|setHTMLUnsafe|parseHTMLUnsafe|write|writeln)$/;

/**
 * Markup gets into a page in one way, so that nobody has to look for others.
 * @param {import('./sources.mjs').Source[]} sources
 * @returns {string[]} what is wrong, a line each
 */
export function checkMarkup(sources) {
  return sources.flatMap((source) => {
    const { path, isTest, program, place } = source;
    if (isTest || !path.startsWith('renderer/') || markupWriters.some((folder) => path.startsWith(folder))) return [];
    /** @type {string[]} */
    const problems = [];
    const report = (/** @type {{ start: number }} */ node, /** @type {string} */ what) =>
      problems.push(`${place(node.start)} ${what}. ${ADVICE}`);
    new Visitor({
      AssignmentExpression({ left }) {
        const name = left.type === 'MemberExpression' ? nameOf(left.property) : '';
        if (WRITTEN.test(name)) report(left, `writes ${name}`);
      },
      ObjectExpression({ properties }) {
        for (const property of properties) {
          const name = property.type === 'Property' ? nameOf(property.key) : '';
          if (WRITTEN.test(name)) report(property, `writes ${name}`);
        }
      },
      CallExpression(node) {
        const { callee } = node;
        const isMember = callee.type === 'MemberExpression';
        const name = isMember ? nameOf(callee.property) : '';
        const [first, second] = node.arguments.map(textOf);
        if (CALLED.test(name) && (!name.startsWith('write') || (isMember && isDocument(callee.object))))
          report(node, `calls ${name}`);
        if (name === 'setAttribute' && first && WRITTEN.test(first)) report(node, `writes ${first}`);
        if (name === 'createElement' && first === 'template') report(node, 'makes a template');
        if (name === 'parseFromString' && second !== 'text/xml' && second !== 'application/xml') {
          report(node, 'parses a page');
        }
      },
      JSXAttribute({ name, value, start }) {
        const own = value?.type === 'JSXExpressionContainer' && value.expression;
        const isClean = own && own.type === 'CallExpression' && nameOf(own.callee) === 'innerHtml';
        if (name.name === 'srcDoc') report({ start }, 'writes srcDoc');
        if (name.name === 'dangerouslySetInnerHTML' && !isClean) report({ start }, 'writes markup without innerHtml()');
      },
      TSAsExpression({ typeAnnotation, start }) {
        const type = typeAnnotation.type === 'TSTypeReference' ? nameOf(typeAnnotation.typeName) : '';
        if (type === 'CleanHtml' && !markupMakers.includes(path)) report({ start }, 'calls a text clean');
      },
    }).visit(program);
    return problems;
  });
}

/**
 * The name that an expression ends with, or the text that it is.
 * @param {{ type: string, name?: unknown, value?: unknown }} node
 */
const nameOf = (node) => String((node.type === 'Literal' ? node.value : node.name) ?? '');

/** @param {{ type: string, value?: unknown }} node */
const textOf = (node) => (node.type === 'Literal' ? String(node.value) : undefined);

/**
 * Streams are written to, too.
 * @param {import('vite').ESTree.Expression} object
 */
const isDocument = (object) => /document$/i.test(nameOf(object.type === 'MemberExpression' ? object.property : object));
