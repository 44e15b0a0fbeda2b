import {
  type KeyboardEvent,
  type MouseEvent,
  type Ref,
  useEffect,
  useImperativeHandle,
  useLayoutEffect,
  useMemo,
} from 'react';
import { createEditor, type Descendant, Editor, type NodeEntry, Path, Range, Transforms } from 'slate';
import { withHistory } from 'slate-history';
import { Editable, ReactEditor, type RenderElementProps, Slate, useSlateStatic, withReact } from 'slate-react';
import { isToken, withTokens } from '../../shell/ui/editor/tokens';
import { createEmptySlateValue, editorText } from './templates';
import './TokenEditor.css';

export interface TokenEditorHandle {
  focus(): void;
  getText(): string;
  /** Replaces the whole text, and selects the first slot to be filled in. */
  setValue(value: Descendant[]): void;
  /** Adds a text at the cursor. */
  insertText(text: string): void;
  clear(): void;
}

interface TokenEditorProps {
  ref?: Ref<TokenEditorHandle>;
  /** The text to begin with; later ones are set through the handle. */
  initialValue?: Descendant[];
  label: string;
  placeholder: string;
  /** Takes the focus at first, unless the user is writing elsewhere: a new name in a list, for instance. */
  autoFocus?: boolean;
  onChange?(value: Descendant[]): void;
  /** Enter, or Ctrl + Enter. */
  onSubmit?(): void;
  onEscape?(): void;
  /** Images from the clipboard and dropped files. */
  onFiles?(files: File[], source: 'pasted' | 'picked'): void;
}

/** A text of several lines with slots in it. Typing on a chosen slot fills it in, and Tab goes to the next one. */
export function TokenEditor({
  ref,
  initialValue,
  label,
  placeholder,
  autoFocus,
  onChange,
  onSubmit,
  onEscape,
  onFiles,
}: TokenEditorProps) {
  const editor = useMemo(createTextEditor, []);
  const firstValue = useMemo(() => initialValue ?? createEmptySlateValue(), []);

  useImperativeHandle(ref, () => {
    const replace = (value: Descendant[]) =>
      Editor.withoutNormalizing(editor, () => {
        Transforms.select(editor, Editor.range(editor, []));
        Transforms.removeNodes(editor, { at: [0] });
        while (editor.children.length) Transforms.removeNodes(editor, { at: [0] });
        Transforms.insertNodes(editor, value, { at: [0] });
      });
    return {
      focus: () => ReactEditor.focus(editor),
      getText: () => editorText(editor.children),
      setValue(value) {
        replace(value);
        Transforms.select(editor, Editor.end(editor, []));
        selectToken(editor, tokensOf(editor)[0]);
        ReactEditor.focus(editor);
      },
      insertText: (text) => editor.insertText(text),
      clear() {
        replace(createEmptySlateValue());
        Transforms.select(editor, Editor.start(editor, []));
        editor.history = { undos: [], redos: [] };
      },
    };
  }, [editor]);

  // The cursor stands behind a text that was begun earlier, and the focus always has a place to go.
  useLayoutEffect(() => {
    if (!editor.selection) Transforms.select(editor, Editor.end(editor, []));
  }, [editor]);

  useEffect(() => {
    // The editor's own way to the focus is a detour, on which the user may have begun to write elsewhere.
    if (autoFocus && !document.activeElement?.matches('input, textarea')) ReactEditor.toDOMNode(editor, editor).focus();
  }, []);

  function onKeyDown(event: KeyboardEvent<HTMLDivElement>) {
    // Enter also ends the choice of a Chinese word.
    if (event.nativeEvent.isComposing || event.keyCode === 229) return;
    if (event.key === 'Enter') {
      event.preventDefault();
      if (event.shiftKey || event.altKey) editor.insertText('\n');
      else onSubmit?.();
    } else if (event.key === 'Escape' && onEscape) {
      event.preventDefault();
      onEscape();
    } else if (event.key === 'Tab') {
      const next = nextToken(editor, event.shiftKey);
      if (!next) return;
      event.preventDefault();
      selectToken(editor, next);
    }
  }

  /** True when the files were taken, so that nothing of them lands in the text. */
  function takeFiles(data: DataTransfer | null, source: 'pasted' | 'picked'): boolean {
    const files = Array.from(data?.files ?? []).filter((file) => source === 'picked' || isImage(file));
    if (!files.length || !onFiles || data?.types.includes('text/plain')) return false;
    onFiles(files, source);
    return true;
  }

  return (
    <Slate editor={editor} initialValue={firstValue} onValueChange={onChange}>
      <Editable
        className="chat-sdk-editor"
        role="textbox"
        aria-multiline
        aria-label={label}
        placeholder={placeholder}
        spellCheck={false}
        renderElement={renderElement}
        onKeyDown={onKeyDown}
        // After a click on a slot the editor would put the cursor into it, where no letter goes.
        onClick={({ target }) => (target as Element).closest('.chat-sdk-token') !== null}
        onPaste={(event) => {
          if (takeFiles(event.clipboardData, 'pasted')) event.preventDefault();
        }}
        onDrop={(event) => {
          if (takeFiles(event.dataTransfer, 'picked')) event.preventDefault();
        }}
      />
    </Slate>
  );
}

const isImage = (file: File) => file.type.startsWith('image/');

function createTextEditor() {
  const editor = withTokens(withHistory(withReact(createEditor())));
  editor.insertBreak = () => editor.insertText('\n');
  // One paragraph, however many lines are pasted.
  editor.insertTextData = (data) => {
    const text = data.getData('text/plain').replace(/\r\n?/g, '\n');
    if (text) editor.insertText(text);
    return Boolean(text);
  };
  return editor;
}

const renderElement = ({ element, attributes, children }: RenderElementProps) =>
  isToken(element) ? (
    <Token attributes={attributes} element={element}>
      {children}
    </Token>
  ) : (
    <div {...attributes}>{children}</div>
  );

function Token({ attributes, element, children }: RenderElementProps) {
  const editor = useSlateStatic();
  if (!isToken(element)) return null;
  const choose = (event: MouseEvent) => {
    event.preventDefault();
    selectToken(editor, [element, ReactEditor.findPath(editor, element)]);
    ReactEditor.focus(editor);
  };
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the keyboard reaches it with Tab, through the editor
    <span {...attributes} className="chat-sdk-token" contentEditable={false} onMouseDown={choose}>
      {element.value}
      {children}
    </span>
  );
}

function tokensOf(editor: Editor): NodeEntry[] {
  return Array.from(Editor.nodes(editor, { at: [], match: isToken, voids: true }));
}

/** The selection goes around the slot, so that the next word takes its place. Texts always stand on both sides of it. */
function selectToken(editor: Editor, token: NodeEntry | undefined): void {
  if (!token) return;
  const [, path] = token;
  Transforms.select(editor, {
    anchor: Editor.end(editor, Path.previous(path)),
    focus: Editor.start(editor, Path.next(path)),
  });
}

function nextToken(editor: Editor, isBackwards: boolean): NodeEntry | undefined {
  if (!editor.selection) return undefined;
  const [start, end] = Range.edges(editor.selection);
  return isBackwards
    ? tokensOf(editor).findLast(([, path]) => Path.isBefore(path, start.path))
    : tokensOf(editor).find(([, path]) => Path.isAfter(path, end.path));
}
