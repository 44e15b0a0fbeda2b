/** Texts in which some pieces are one: slots to fill in, references to data. */
import type { BaseEditor } from 'slate';
import type { HistoryEditor } from 'slate-history';
import type { ReactEditor } from 'slate-react';
import { isRecord } from '../../../kernel/records';

export interface ParagraphElement {
  type: 'paragraph';
  children: (TextLeaf | TokenElement)[];
}

export interface TokenElement {
  type: 'token';
  /** What belongs into a slot, or the path of a reference. */
  value: string;
  children: TextLeaf[];
}

/** A reference to the definition of an indicator. */
export interface CaliberRefElement {
  type: 'caliberRef';
  id: string;
  name: string;
  children: TextLeaf[];
}

interface TextLeaf {
  text: string;
}

declare module 'slate' {
  interface CustomTypes {
    Editor: BaseEditor & ReactEditor & HistoryEditor;
    Element: ParagraphElement | TokenElement | CaliberRefElement;
    Text: TextLeaf;
  }
}

export const isToken = (node: unknown): node is TokenElement => isRecord(node) && node.type === 'token';

/** Tokens stand in the line like a character and keep their text to themselves. */
export function withTokens<Kind extends BaseEditor>(editor: Kind): Kind {
  const { isInline, isVoid, markableVoid } = editor;
  editor.isInline = (element) => isToken(element) || isInline(element);
  editor.isVoid = (element) => isToken(element) || isVoid(element);
  editor.markableVoid = (element) => isToken(element) || markableVoid(element);
  return editor;
}
