import {
  createEditor,
  type Descendant,
  Editor,
  type NodeEntry,
  Path,
  type Point,
  Range,
  Text,
  Transforms,
} from 'slate';
import { withHistory } from 'slate-history';
import { withReact } from 'slate-react';
import { FLOW_MARKERS, findReferences, type Markers, parseText, referenceText } from '../../../kernel/references/text';
import { isToken, type ParagraphElement, withTokens } from '../../../shell/ui/editor/tokens';

export interface EditorOptions {
  markers?: Markers;
  /** While there are no steps to refer to, references stay text. */
  holdsReferences(): boolean;
}

export function textToNodes(text: string, { markers, holdsReferences }: EditorOptions): Descendant[] {
  const parts = holdsReferences() ? parseText(text, markers) : [text];
  // A text stands before, between and behind references, so that the cursor can go there.
  const children: ParagraphElement['children'] = [{ text: '' }];
  for (const part of parts) {
    if (typeof part === 'string') children[children.length - 1] = { text: part };
    else children.push({ type: 'token', value: part.path, children: [{ text: '' }] }, { text: '' });
  }
  return [{ type: 'paragraph', children }];
}

export function nodesToText(nodes: readonly Descendant[], markers: Markers = FLOW_MARKERS): string {
  const textOf = (node: Descendant): string => {
    if (Text.isText(node)) return node.text;
    return isToken(node) ? referenceText(node.value, markers) : node.children.map(textOf).join('');
  };
  return nodes.map(textOf).join('\n');
}

/** An editor of one text in which references are single pieces: typed, pasted or picked, they become one at once. */
export function createReferenceEditor(options: EditorOptions): Editor {
  const { markers = FLOW_MARKERS, holdsReferences } = options;
  const editor = withTokens(withHistory(withReact(createEditor())));
  const { normalizeNode, deleteBackward, deleteForward } = editor;

  editor.insertBreak = () => editor.insertText('\n');
  editor.insertSoftBreak = editor.insertBreak;
  // The clipboard carries the stored text, so that another field, or another program, takes over the same.
  editor.setFragmentData = (data) => data.setData('text/plain', nodesToText(editor.getFragment(), markers));
  editor.insertData = (data) => {
    const text = data.getData('text/plain').replace(/\r\n?/g, '\n');
    if (text) editor.insertText(text);
  };

  editor.normalizeNode = (entry, normalizing) => {
    const [node, path] = entry;
    const found = Text.isText(node) && holdsReferences() ? findReferences(node.text, markers) : [];
    if (found.length === 0) return normalizeNode(entry, normalizing);
    // The last one first: the others stay where they are.
    for (const { start, end, path: value } of found.reverse()) {
      const range = { anchor: { path, offset: start }, focus: { path, offset: end } };
      const { selection } = editor;
      const isTyped = selection && Range.isCollapsed(selection) && Range.includes(range, selection);
      Transforms.insertNodes(editor, { type: 'token', value, children: [{ text: '' }] }, { at: range });
      if (isTyped) moveBehind(editor, findToken(editor, path, value));
    }
  };
  // A text with many references takes many steps, more than the editor allows by itself.
  editor.shouldNormalize = () => true;

  /** References go as a whole. */
  const remove = (isBackwards: boolean, otherwise: () => void) => {
    const beside = editor.selection && Range.isCollapsed(editor.selection) && tokenBeside(editor, isBackwards);
    if (beside) Transforms.removeNodes(editor, { at: beside[1] });
    else otherwise();
  };
  editor.deleteBackward = (unit) => remove(true, () => deleteBackward(unit));
  editor.deleteForward = (unit) => remove(false, () => deleteForward(unit));
  return editor;
}

/** The reference next to the cursor, when no character lies between. */
export function tokenBeside(editor: Editor, isBackwards: boolean): NodeEntry | undefined {
  const { selection } = editor;
  if (!selection) return undefined;
  const inside = Editor.above(editor, { at: selection.focus, match: isToken, voids: true });
  if (inside) return inside;
  const { path, offset } = selection.focus;
  const isAtEdge = isBackwards ? offset === 0 : offset === Editor.end(editor, path).offset;
  if (!isAtEdge || (isBackwards && path.at(-1) === 0)) return undefined;
  const next = isBackwards ? Path.previous(path) : Path.next(path);
  const node = Editor.hasPath(editor, next) ? Editor.node(editor, next) : undefined;
  return node && isToken(node[0]) ? node : undefined;
}

function findToken(editor: Editor, near: Path, value: string): NodeEntry | undefined {
  const tokens = Editor.nodes(editor, { at: [], match: (node) => isToken(node) && node.value === value, voids: true });
  return Array.from(tokens).find(([, path]) => !Path.isBefore(path, near));
}

/** The cursor steps over a reference, never into it. */
export function stepOver(editor: Editor, isBackwards: boolean, extend: boolean): boolean {
  const beside = tokenBeside(editor, isBackwards);
  if (!beside || !editor.selection) return false;
  const [, path] = beside;
  const focus = isBackwards ? Editor.end(editor, Path.previous(path)) : Editor.start(editor, Path.next(path));
  Transforms.select(editor, { anchor: extend ? editor.selection.anchor : focus, focus });
  return true;
}

export function moveBehind(editor: Editor, token: NodeEntry | undefined): void {
  if (!token) return;
  const next = Path.next(token[1]);
  if (!Editor.hasPath(editor, next)) Transforms.insertNodes(editor, { text: '' }, { at: next });
  Transforms.select(editor, Editor.start(editor, next));
}

/** The place in the editor of a place in the text. */
export function pointAt(editor: Editor, offset: number, markers: Markers = FLOW_MARKERS): Point {
  let left = offset;
  const [paragraph] = editor.children as [ParagraphElement];
  for (const [place, node] of paragraph.children.entries()) {
    if (isToken(node)) {
      left -= referenceText(node.value, markers).length;
      if (left < 0) left = 0;
    } else if (left <= node.text.length) {
      return { path: [0, place], offset: left };
    } else {
      left -= node.text.length;
    }
  }
  return Editor.end(editor, []);
}
