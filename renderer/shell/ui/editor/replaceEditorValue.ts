import { EditorSelection } from '@codemirror/state';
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
  const isSame = nextValue === editor.state.doc.toString();
  if (isSame && preserveViewState) return;
  const { scrollTop, scrollLeft } = editor.scrollDOM;
  const { ranges, mainIndex } = editor.state.selection;
  if (!isSame) {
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
  const kept = ranges.map(({ anchor, head }) => EditorSelection.range(within(anchor), within(head)));
  editor.dispatch({ selection: EditorSelection.create(kept, mainIndex) });
  editor.scrollDOM.scrollTo({ top: scrollTop, left: scrollLeft });
}

/** The cursor goes to the first character, and the view to the top left. */
export function resetEditorView(editor: EditorView): void {
  editor.dispatch({ selection: { anchor: 0 } });
  editor.scrollDOM.scrollTo({ top: 0, left: 0 });
}
