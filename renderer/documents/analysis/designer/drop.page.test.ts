/*
 * Checks where a component lands when it is dropped. Each case reads markup into a document, asks
 * componentTarget for the place, lets placeComponent change an editor state without any view, and
 * compares a short outline of the result.
 */
import type { Node } from 'prosemirror-model';
import { EditorState } from 'prosemirror-state';
import { expect, test } from 'vitest';
import { setConfig } from '../../../widgets/base/config';
import { readDocument } from '../markup';
import { componentTarget, placeComponent } from './drop';
import { createPiece } from './resource';

setConfig({ language: 'zh' });
const CHART = '<section data-doc-component="c"></section>';

/** The parts of a document in their order: cells in brackets, a component as "*", an empty line as "_". */
function outline(node: Node): string {
  if (node.type.name === 'component') return '*';
  if (node.isTextblock) return node.textContent || '_';
  const inner = node.children.map(outline).join('');
  return node.type.name === 'table_cell' ? `(${inner})` : inner;
}

/**
 * An empty cell, one with text and one that holds the component: "(_)(x)(*)" in the outline.
 */
const TABLE = `<table><tr><td></td><td>x</td><td>${CHART}</td></tr></table>`;

test.each([
  ['before a line', `<p>a</p><p>b</p>${CHART}`, { block: 0, isLower: false }, '*ab'],
  ['after it', `<p>a</p><p>b</p>${CHART}`, { block: 0, isLower: true }, 'a*b'],
  ['after the last line, from below the text', `${CHART}<p>a</p><p>b</p>`, { isLower: true }, 'ab*'],
  ['nowhere beside itself', `<p>a</p>${CHART}`, { isLower: true }, 'a*'],
  [
    'into an empty cell, in place of its line',
    `${CHART}<table><tr><td></td><td>x</td></tr></table>`,
    { cell: 0, isLower: false },
    '(*)(x)',
  ],
  [
    'into a cell below its text',
    `${CHART}<table><tr><td></td><td>x</td></tr></table>`,
    { cell: 1, isLower: false },
    '(_)(x*)',
  ],
  ['from a cell, which gets a line again', `<p>a</p>${TABLE}`, { block: 0, isLower: false }, '*a(_)(x)(_)'],
  ['not into its own cell', TABLE, { cell: 2, isLower: false }, '(_)(x)(*)'],
] as const)('a component that is moved lands %s', (_, markup, below, expected) => {
  const doc = readDocument(markup);
  // The cases name cells by their number. The walk collects the real positions in the same order,
  // to be put in their place below.
  const cells: number[] = [];
  let moved = -1;
  doc.descendants((node, position) => {
    if (node.type.name === 'table_cell') cells.push(position);
    if (node.type.name === 'component') moved = position;
  });
  // A block is given by its position, and 0 is the first one. With neither cell nor block the last
  // block counts: in "nowhere beside itself" that is the component at 3, so there is no target and
  // the document stays as it is.
  const target = componentTarget(doc, { ...below, ...('cell' in below && { cell: cells[below.cell] }) }, moved);
  let state = EditorState.create({ doc });
  if (target)
    placeComponent(
      doc.nodeAt(moved)!,
      target,
      moved,
    )(state, (tr) => {
      state = state.apply(tr);
    });
  expect(outline(state.doc)).toBe(expected);
});

test('a new component stands in a cell that takes it, and nowhere else by itself', () => {
  const doc = readDocument(`<p>a</p>${TABLE}`);
  const piece = createPiece({ kind: 'component', id: '', name: '' })!;
  expect(piece.attrs).toMatchObject({
    title: '未命名组件',
    page: expect.stringMatching(/^component-\d+$/),
    size: 'medium',
  });
  // Beside a line a new component gets no target, which leaves its place to the caller.
  expect(componentTarget(doc, { block: 0, isLower: true })).toBeUndefined();
});
