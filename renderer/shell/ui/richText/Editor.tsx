/*
 * Runs a ProseMirror editor inside React and keeps its document in step with a markup string that
 * the owner holds. Markup is cleaned and parsed into an EditorState; each transaction then updates
 * the view and a copy of the state in React, from which the toolbar is drawn. If the document
 * changed, it is written back as markup and given to onChange. The view is made once per mount, so
 * its callbacks read the newest props through a ref.
 */
import { baseKeymap, chainCommands, exitCode } from 'prosemirror-commands';
import { history, redo, undo } from 'prosemirror-history';
import { keymap } from 'prosemirror-keymap';
import { liftListItem, sinkListItem, splitListItem } from 'prosemirror-schema-list';
import { type Command, EditorState } from 'prosemirror-state';
import { goToNextCell, tableEditing } from 'prosemirror-tables';
import { EditorView } from 'prosemirror-view';
import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import { storePicture } from '../../../services/sheet';
import { insertImage, toggle } from './commands';
import { imageView } from './imageView';
import { pasteCells } from './pasteCells';
import type { RichTextEditorProps } from './RichTextEditor';
import { cleanRichText } from './richTextCleaner';
import { readMarkup, schema, writeMarkup } from './schema';
import { Toolbar } from './Toolbar';
import './richText.css';

const { hard_break, list_item } = schema.nodes;

/**
 * ProseMirror calls a command without dispatch just to ask whether it applies; the answer here is
 * yes, and nothing changes.
 */
const insertBreak: Command = (state, dispatch) => {
  dispatch?.(state.tr.replaceSelectionWith(hard_break!.create()).scrollIntoView());
  return true;
};

/**
 * Order counts: these keys are asked before baseKeymap. Enter splits a list item and, outside a
 * list, falls through to the ordinary Enter. Tab goes to the next cell in a table, else it indents
 * a list item; if neither applies, the browser gets the key.
 */
const plugins = [
  history(),
  keymap({
    'Mod-z': undo,
    'Mod-y': redo,
    'Mod-Shift-z': redo,
    'Mod-b': toggle('strong'),
    'Mod-i': toggle('em'),
    'Mod-u': toggle('underline'),
    Enter: splitListItem(list_item!),
    'Shift-Enter': chainCommands(exitCode, insertBreak),
    Tab: chainCommands(goToNextCell(1), sinkListItem(list_item!)),
    'Shift-Tab': chainCommands(goToNextCell(-1), liftListItem(list_item!)),
  }),
  keymap(baseKeymap),
  tableEditing(),
];

/**
 * A fresh state has an empty history, so undo can't lead back into the text of the record shown
 * before.
 */
const openDocument = (markup: string) => EditorState.create({ doc: readMarkup(cleanRichText(markup)), plugins });

const picturesIn = (data: DataTransfer | null) =>
  [...(data?.files ?? [])].filter(({ type }) => type.startsWith('image/'));

export default function Editor(props: RichTextEditorProps) {
  const { value, disabled, placeholder, id, className = '', uploadImage = storePicture } = props;
  const box = useRef<HTMLDivElement>(null);
  const view = useRef<EditorView>(undefined);
  /** What the document stands for, as its owner knows it. */
  const known = useRef(value ?? '');
  const latest = useRef({ ...props, uploadImage });
  // Set on each render, or the view would go on calling the handlers of the first one.
  latest.current = { ...props, uploadImage };
  const [state, setState] = useState(() => openDocument(known.current));

  // One file after another, so that the pictures land in their order. The view is looked up after
  // the wait, because the text may have changed or the editor may be gone by then. A failed upload
  // doesn't hold up the next file.
  const insertPictures = useRef(async (files: readonly File[]) => {
    for (const file of files) {
      try {
        const address = await latest.current.uploadImage(file);
        if (view.current) insertImage(address, file.name)(view.current.state, view.current.dispatch);
      } catch {
        // the shared client has told why
      }
    }
  });

  useLayoutEffect(() => {
    const editor = new EditorView(box.current, {
      state,
      editable: () => !latest.current.disabled,
      nodeViews: { image: imageView },
      transformPastedHTML: (markup) => cleanRichText(markup),
      dispatchTransaction(transaction) {
        const next = editor.state.apply(transaction);
        editor.updateState(next);
        setState(next);
        // Moving the cursor is a transaction too: the toolbar needs it, the owner doesn't.
        if (!transaction.docChanged) return;
        // Must come before onChange: the value that the owner hands back then equals it, and the
        // effect below leaves the cursor and the history alone.
        known.current = writeMarkup(next.doc);
        latest.current.onChange?.(known.current);
      },
      // True ends the handling of the paste; false passes it on, first to pasteCells and then to
      // ProseMirror itself.
      handlePaste: (view, event, slice) => takePictures(event, event.clipboardData) || pasteCells(view, event, slice),
      handleDrop: (_view, event) => takePictures(event, event.dataTransfer),
      handleDOMEvents: { blur: () => latest.current.onBlur?.() },
    });
    const takePictures = (event: Event, data: DataTransfer | null) => {
      const files = picturesIn(data);
      // A copied table brings a picture of itself along.
      if (!files.length || data?.types.includes('text/html')) return false;
      event.preventDefault();
      void insertPictures.current(files);
      return true;
    };
    view.current = editor;
    return () => {
      view.current = undefined;
      editor.destroy();
    };
  }, []);

  // Another record, or a value that a rule has set.
  useEffect(() => {
    // If typing gave '<p>ab</p>' and the owner returns just that, nothing happens. Any other
    // string opens a new document; null and undefined count as ''.
    if ((value ?? '') === known.current || !view.current) return;
    known.current = value ?? '';
    const next = openDocument(known.current);
    // This goes past dispatchTransaction, so onChange isn't called for a value from outside, and
    // the copy in React has to be set here as well.
    view.current.updateState(next);
    setState(next);
  }, [value]);

  const label = props['aria-label'];
  useEffect(() => {
    // The view asks for editable only when it updates, so a change of disabled has to be pushed to
    // it.
    view.current?.setProps({
      editable: () => !latest.current.disabled,
      attributes: {
        class: 'yqt-rich-text',
        role: 'textbox',
        'aria-multiline': 'true',
        ...(id && { id }),
        ...(label && { 'aria-label': label }),
        ...(disabled && { 'aria-disabled': 'true' }),
      },
    });
  }, [disabled, id, label]);

  const run = (command: Command) => {
    if (!view.current) return;
    command(view.current.state, view.current.dispatch, view.current);
    view.current.focus();
  };
  // True for a single text block without content. An empty list or table isn't a text block, so
  // the placeholder stays away there.
  const isEmpty = state.doc.childCount === 1 && state.doc.firstChild?.isTextblock && !state.doc.firstChild.childCount;
  return (
    <div className={`yqt-rich-text-editor ${disabled ? 'yqt-rich-text-disabled' : ''} ${className}`}>
      {!disabled && <Toolbar state={state} run={run} onPictures={(files) => void insertPictures.current(files)} />}
      <div
        ref={box}
        className="yqt-rich-text-page"
        data-placeholder={isEmpty && placeholder ? placeholder : undefined}
      />
    </div>
  );
}
