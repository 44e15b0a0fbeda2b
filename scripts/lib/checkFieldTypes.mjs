import { Visitor } from 'vite';

const ADVICE = 'FieldType (renderer/contracts/widget.ts) has names for the kinds of fields';

/**
 * Finds where the kind of a field is compared with a number that only records should hold.
 * @param {import('./sources.mjs').Source[]} sources
 * @returns {string[]} what is wrong, a line each
 */
export function checkFieldTypes(sources) {
  return sources.flatMap(({ program, place, isTest }) => {
    /** @type {string[]} */
    const problems = [];
    if (isTest) return problems;
    new Visitor({
      BinaryExpression({ left, right, start }) {
        const sides = [left, right];
        if (sides.some((side) => nameOf(side) === 'data_type') && sides.some(isNumber)) {
          problems.push(`${place(start)} compares data_type with a number. ${ADVICE}.`);
        }
      },
    }).visit(program);
    return problems;
  });
}

/** Imports have a kind of their own, 4, for whole numbers. */
const isNumber = (/** @type {import('vite').ESTree.Node} */ node) =>
  node.type === 'Literal' && [1, 2, 3].includes(Number(node.value));

/**
 * The member or variable that is read, also as a number.
 * @param {import('vite').ESTree.Node | undefined} node
 * @returns {string | undefined}
 */
function nameOf(node) {
  if (node?.type === 'Identifier') return node.name;
  if (node?.type === 'ChainExpression') return nameOf(node.expression);
  if (node?.type === 'MemberExpression') return nameOf(node.property);
  return node?.type === 'CallExpression' && nameOf(node.callee) === 'Number' ? nameOf(node.arguments[0]) : undefined;
}
