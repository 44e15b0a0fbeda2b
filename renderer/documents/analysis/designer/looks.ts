/*
 * Gathers what a toolbar shows of the selection into one plain object, read afresh from the given
 * editor state on each call.
 */
import type { EditorState } from 'prosemirror-state';
import { around, blockStyleOf, hasMark, headingOf, linkAt, styleOf } from '../../../shell/ui/richText/commands';
import { type BlockStyle, type ListKind, listKindOf } from './commands';

/** What the toolbar shows of the selected text. */
export interface Looks {
  block: BlockStyle;
  strong: boolean;
  em: boolean;
  underline: boolean;
  strike: boolean;
  colour: string;
  align: string;
  list: ListKind | undefined;
  link: string;
}

/**
 * A heading wins over a quote: the quote is looked for only when headingOf gives a falsy value,
 * and 0 is left when neither applies.
 */
export const looksOf = (state: EditorState): Looks => ({
  block: headingOf(state) || (around(state, 'blockquote') ? 'quote' : 0),
  strong: hasMark(state, 'strong'),
  em: hasMark(state, 'em'),
  underline: hasMark(state, 'underline'),
  strike: hasMark(state, 'strike'),
  colour: styleOf(state, 'color'),
  align: blockStyleOf(state, 'text-align'),
  list: listKindOf(state),
  link: String(linkAt(state)?.href ?? ''),
});
