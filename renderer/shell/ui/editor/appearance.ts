import { syntaxHighlighting } from '@codemirror/language';
import type { Extension } from '@codemirror/state';
import { EditorView } from 'codemirror';
import './editor.css';

/** Kinds of tokens with a colour of their own in `editor.css`; a more special kind takes the colour of its general one. */
const COLOURED = new Set([
  'comment',
  'keyword',
  'atom',
  'bool',
  'null',
  'number',
  'color',
  'string',
  'escape',
  'propertyName',
  'attributeName',
  'tagName',
  'className',
  'typeName',
  'meta',
  'invalid',
]);

type Highlighter = Parameters<typeof syntaxHighlighting>[0];

const highlighter: Highlighter = {
  style(tags) {
    const kind = tags.flatMap((tag) => tag.set).find((tag) => COLOURED.has(String(tag)));
    return kind ? `yqt-code-${kind}` : null;
  },
};

/** The editor in the page's own colours, which follow its theme by themselves. */
export const editorAppearance: Extension = [syntaxHighlighting(highlighter), EditorView.theme({})];
