import { Compartment, EditorState, type Extension, type Text } from '@codemirror/state';
import { keymap, placeholder as placeholderText } from '@codemirror/view';
import { basicSetup, EditorView, minimalSetup } from 'codemirror';
import { type CSSProperties, type Ref, useEffect, useImperativeHandle, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { editorAppearance } from './appearance';
import { findLanguage } from './languages';
import { replaceEditorValue } from './replaceEditorValue';

export interface CodeEditorHandle {
  editor(): EditorView | undefined;
  getValue(): string;
  /** Replaces the whole text; the cursor goes back to its start. */
  setValue(text: string): void;
  /** Puts a text where the cursor is, in place of the selection. */
  insert(text: string): void;
  /** Formats the text where its language can; one with mistakes stays as it is. */
  format(): void;
  focus(): void;
}

interface CodeEditorProps {
  value?: string;
  /** Called for the user's own changes. */
  onChange?(value: string): void;
  /** An id, a file extension or a MIME type. */
  language?: string;
  /** What it is for, to those who hear the page. Fields of forms have their labels. */
  label?: string;
  readOnly?: boolean;
  placeholder?: string;
  /** Leaves out line numbers and folding, for a small view. */
  minimal?: boolean;
  height?: number | string;
  /** For what a page adds, such as completions. It is read once. */
  extensions?: Extension;
  className?: string;
  style?: CSSProperties;
  ref?: Ref<CodeEditorHandle>;
}

/** Texts that the page has been told and has not handed back yet; a page that never does so needs none. */
const MOST_UNDER_WAY = 20;

/** An editor for code such as SQL or JSON. */
export function CodeEditor(props: CodeEditorProps) {
  const { value, language = 'json', readOnly = false, height = 240, className = '', style, ref } = props;
  const { t } = useTranslation('components/codeEditor');
  const box = useRef<HTMLDivElement>(null);
  const view = useRef<EditorView>(undefined);
  const applying = useRef(false);
  const underWay = useRef<Text[]>([]);
  const slots = useRef({ language: new Compartment(), access: new Compartment(), texts: new Compartment() });
  const current = useRef(props);
  useEffect(() => {
    current.current = props;
  });

  useEffect(() => {
    const { value: text = '', minimal, placeholder = '', extensions = [] } = current.current;
    const label = current.current.label ?? language.toUpperCase();
    const editor = new EditorView({
      parent: box.current ?? undefined,
      state: EditorState.create({
        doc: text,
        extensions: [
          extensions,
          EditorState.tabSize.of(2),
          minimal ? minimalSetup : basicSetup,
          editorAppearance,
          EditorView.contentAttributes.of({ 'aria-label': label }),
          slots.current.language.of([]),
          slots.current.access.of([]),
          slots.current.texts.of([]),
          placeholderText(placeholder),
          keymap.of([{ key: 'Shift-Alt-f', run: (target) => format(target, current.current.language) }]),
          EditorView.updateListener.of(({ docChanged, state }) => {
            if (!docChanged || applying.current) return;
            underWay.current = [...underWay.current.slice(-MOST_UNDER_WAY), state.doc];
            current.current.onChange?.(state.doc.toString());
          }),
        ],
      }),
    });
    view.current = editor;
    return () => editor.destroy();
  }, []);

  useEffect(() => {
    if (value === undefined || !view.current) return;
    // A busy page hands back what the user typed a moment ago: the text has gone on since.
    const place = underWay.current.findIndex((doc) => isText(doc, value));
    const isLate = place >= 0 && !isText(view.current.state.doc, value);
    underWay.current = isLate ? underWay.current.slice(place + 1) : [];
    if (!isLate) replaceEditorValue(view.current, value, applying, true);
  }, [value]);

  useEffect(() => {
    const access = [EditorState.readOnly.of(readOnly), EditorView.editable.of(!readOnly)];
    view.current?.dispatch({ effects: slots.current.access.reconfigure(access) });
  }, [readOnly]);

  useEffect(() => {
    const texts = t('phrases', { returnObjects: true }) as Record<string, string>;
    view.current?.dispatch({ effects: slots.current.texts.reconfigure(EditorState.phrases.of(texts)) });
  }, [t]);

  useEffect(() => {
    let isCurrent = true;
    const apply = (grammar: Extension) => {
      if (isCurrent) view.current?.dispatch({ effects: slots.current.language.reconfigure(grammar) });
    };
    void (findLanguage(language)?.load() ?? Promise.resolve([])).then(apply);
    return () => {
      isCurrent = false;
    };
  }, [language]);

  useImperativeHandle(ref, () => ({
    editor: () => view.current,
    getValue: () => view.current?.state.doc.toString() ?? '',
    setValue: (text) => view.current && replaceEditorValue(view.current, text, applying),
    insert(text) {
      view.current?.dispatch(view.current.state.replaceSelection(text));
      view.current?.focus();
    },
    format: () => void (view.current && format(view.current, current.current.language)),
    focus: () => view.current?.focus(),
  }));

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: only keeps a key from the page around the editor
    <div
      ref={box}
      className={`yqt-code-editor ${className}`}
      style={{ height, ...style }}
      onKeyDown={({ key, nativeEvent }) => {
        // It has closed the editor's own list or search, and should not close the dialog around it too.
        if (key === 'Escape' && nativeEvent.defaultPrevented) nativeEvent.stopPropagation();
      }}
    />
  );
}

const isText = (doc: Text, text: string) => doc.length === text.length && doc.toString() === text;

/** Tells whether the language has a format. */
function format(editor: EditorView, language = 'json'): boolean {
  const { doc, tabSize } = editor.state;
  const { format: formatText } = findLanguage(language) ?? {};
  const replace = (formatted: string) => {
    if (editor.state.doc !== doc || isText(doc, formatted)) return; // the user has gone on, or nothing changes
    editor.dispatch({ changes: { from: 0, to: doc.length, insert: formatted } });
  };
  try {
    const formatted = formatText?.(doc.toString(), tabSize);
    if (typeof formatted === 'string') replace(formatted);
    else formatted?.then(replace, () => {});
  } catch {
    // a text that can't be read stays as the user left it
  }
  return Boolean(formatText);
}
