import type { EditorView } from 'codemirror';

/**
 * Puts another text into an editor. While it does, `applyingValueRef.current` is true, so that its owner can tell the
 * change from the user's own.
 */
export function replaceEditorValue(
  editor: EditorView,
  nextValue: string,
  applyingValueRef: { current: boolean },
  preserveViewState = false,
): void {
  const { scrollTop, scrollLeft } = editor.scrollDOM;
  const { ranges, mainIndex } = editor.state.selection;
  if (nextValue !== editor.state.doc.toString()) {
    applyingValueRef.current = true;
    try {
      editor.dispatch({ changes: { from: 0, to: editor.state.doc.length, insert: nextValue } });
    } finally {
      applyingValueRef.current = false;
    }
  }
  if (!preserveViewState) {
    resetEditorView(editor);
    return;
  }
  const within = (place: number) => Math.min(place, editor.state.doc.length);
  const main = ranges[mainIndex];
  if (main) editor.dispatch({ selection: { anchor: within(main.anchor), head: within(main.head) } });
  editor.scrollDOM.scrollTo({ top: scrollTop, left: scrollLeft });
}

/** The cursor goes to the first character, and the view to the top left. */
export function resetEditorView(editor: EditorView): void {
  editor.dispatch({ selection: { anchor: 0 } });
  editor.scrollDOM.scrollTo({ top: 0, left: 0 });
}
