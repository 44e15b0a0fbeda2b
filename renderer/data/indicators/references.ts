/** References between definitions: as they are stored, and as the editor and the pages show them. */
import { type Descendant, Editor, Element, Node, Path, Range, Text, Transforms } from 'slate';
import type { Id } from '../../contracts/widget';
import type { CaliberRefElement, ParagraphElement } from '../../shell/ui/editor/tokens';

const REF_PATTERN = /\{\{ref:([^|}]+)\|([^}]*)\}\}/g;

export type DefinitionPart = string | { id: string; name: string };

/** The text and the references of a stored definition, in their order. Of an empty one nothing comes. */
export function splitDefinition(definition: string): DefinitionPart[] {
  const parts: DefinitionPart[] = [];
  let end = 0;
  for (const found of definition.matchAll(REF_PATTERN)) {
    if (found.index > end) parts.push(definition.slice(end, found.index));
    parts.push({ id: found[1] ?? '', name: found[2] ?? '' });
    end = found.index + found[0].length;
  }
  if (end < definition.length) parts.push(definition.slice(end));
  return parts;
}

/** The names of those whose definitions refer to an indicator. */
export const usersOf = (id: Id, all: readonly { id: Id; indicator_name: string; definition?: string }[]): string[] =>
  all.flatMap(({ id: own, indicator_name, definition = '' }) => {
    const refers = splitDefinition(definition).some((part) => typeof part !== 'string' && part.id === String(id));
    return refers && String(own) !== String(id) ? [indicator_name] : [];
  });

const refElement = (id: unknown, name: unknown): CaliberRefElement => ({
  ...{ type: 'caliberRef', id: String(id ?? '').trim(), name: String(name ?? '').trim(), children: [{ text: '' }] },
});

const isCaliberRef = (node: unknown): node is CaliberRefElement =>
  Element.isElement(node) && (node as { type?: string }).type === 'caliberRef';

export function parseCaliberToEditorValue(definition = ''): Descendant[] {
  const children = splitDefinition(definition).map((part) =>
    typeof part === 'string' ? { text: part } : refElement(part.id, part.name),
  );
  return [{ type: 'paragraph', children: children.length ? children : [{ text: '' }] } as ParagraphElement];
}

/** A bracket in a name would end the reference in the middle of it. */
export const writeReference = (id: Id, name: string): string => `{{ref:${id}|${name.replaceAll('}', '｝')}}}`;

const textOf = (node: Descendant): string => {
  if (Text.isText(node)) return node.text;
  return isCaliberRef(node) ? writeReference(node.id, node.name) : (node.children as Descendant[]).map(textOf).join('');
};

/** The stored form of what the editor holds; paragraphs become lines. */
export const writeDefinition = (value: readonly Descendant[]): string => value.map(textOf).join('\n');

interface CaliberRefs {
  /** Records whether an input method is composing a word. */
  setCaliberRefComposing(isComposing: boolean): void;
  isCaliberRefComposing(): boolean;
}

/** References stand in the line like a character and keep their text to themselves. */
export function withCaliberRefs<Kind extends Editor>(editor: Kind, isComposing = () => false): Kind & CaliberRefs {
  const { isInline, isVoid, markableVoid } = editor;
  let isKnownToCompose = false;
  return Object.assign(editor, {
    isInline: (element: Element) => isCaliberRef(element) || isInline(element),
    isVoid: (element: Element) => isCaliberRef(element) || isVoid(element),
    markableVoid: (element: Element) => isCaliberRef(element) || markableVoid(element),
    setCaliberRefComposing(value: boolean) {
      isKnownToCompose = value;
    },
    isCaliberRefComposing: () => isKnownToCompose || isComposing(),
  });
}

/** Typing goes on behind a reference, never in it. Tells whether the cursor was inside one. */
export function moveSelectionAfterCaliberRef(editor: Editor): boolean {
  const { selection } = editor;
  if (!selection || !Range.isCollapsed(selection)) return false;
  const [found] = Editor.nodes(editor, { match: isCaliberRef, voids: true });
  const after = found && Editor.after(editor, found[1]);
  if (!after) return false;
  Transforms.select(editor, after);
  return true;
}

/** Puts a reference where the cursor is, with a space behind it. */
export function insertCaliberRefNode(editor: Editor, id: unknown, name: unknown): void {
  Transforms.insertNodes(editor, refElement(id, name));
  moveSelectionAfterCaliberRef(editor);
  editor.insertText(' ');
}

/** What was typed since the last "@" before the cursor, and where that stands. */
export function mentionAt(editor: Editor): { search: string; range: Range } | undefined {
  const { selection } = editor;
  if (!selection || !Range.isCollapsed(selection)) return undefined;
  const { anchor } = selection;
  const leaf = Node.has(editor, anchor.path) ? Node.get(editor, anchor.path) : undefined;
  if (!Text.isText(leaf) || isCaliberRef(Node.get(editor, Path.parent(anchor.path)))) return undefined;
  const [mark, search = ''] = /@([^@\s]{0,30})$/.exec(leaf.text.slice(0, anchor.offset)) ?? [];
  if (!mark) return undefined;
  const start = { path: anchor.path, offset: anchor.offset - mark.length };
  return { search, range: { anchor: start, focus: anchor } };
}
