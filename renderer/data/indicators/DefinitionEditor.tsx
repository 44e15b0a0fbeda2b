/*
 * Edits a definition as a Slate document in which references to other indicators are chips, while
 * the form outside sees plain text. Typing goes through writeDefinition to the form; a value from
 * outside that differs from the last written text replaces the document. On each editor change
 * mentionAt looks for a mention at the cursor, and its search text filters the names on offer. The
 * keyboard or the mouse then swaps the mention for a chip.
 */
import { type KeyboardEvent, useContext, useEffect, useMemo, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { createEditor, type Descendant, Editor, type Range, Transforms } from 'slate';
import { withHistory } from 'slate-history';
import { Editable, ReactEditor, type RenderElementProps, Slate, withReact } from 'slate-react';
import type { CaliberRefElement } from '../../shell/ui/editor/tokens';
import { IndicatorNames, ReferenceChip } from './Definition';
import {
  insertCaliberRefNode,
  mentionAt,
  moveSelectionAfterCaliberRef,
  parseCaliberToEditorValue,
  withCaliberRefs,
  writeDefinition,
} from './references';

interface DefinitionEditorProps {
  id?: string;
  value?: string;
  onChange?(definition: string): void;
  /** The indicator that is edited: it can't name itself. */
  own?: string;
}

/**
 * Caps the list after filtering, so a match further down is reached by typing more of its name.
 */
const MOST_OFFERED = 50;

/** Writes a definition. After an "@" it offers the other indicators by name. */
export function DefinitionEditor({ id, value = '', onChange, own }: DefinitionEditorProps) {
  const { t } = useTranslation('caliber');
  const names = useContext(IndicatorNames);
  // Made once: a new editor on a later render would lose the content, the cursor and the undo
  // history.
  const editor = useMemo(() => {
    const made = withHistory(withReact(createEditor()));
    return withCaliberRefs(made, () => ReactEditor.isComposing(made));
  }, []);
  // Slate reads initialValue on mount only; later values come in through the effect below.
  const first = useMemo(() => parseCaliberToEditorValue(value), []);
  // The text that the editor and the form last agreed on. It tells the editor's own change, coming
  // back as value, from a foreign one.
  const written = useRef(value);
  const [mention, setMention] = useState<{ search: string; range: Range }>();
  const [active, setActive] = useState(0);

  // Another record was opened: what the form hands in is not what was written here.
  useEffect(() => {
    // Without this stop each keystroke would come back and rebuild the document, and the cursor
    // would be lost.
    if (value === written.current) return;
    written.current = value;
    // Normalizing waits until the new nodes are in, so it never works on the emptied document in
    // between.
    Editor.withoutNormalizing(editor, () => {
      while (editor.children.length) Transforms.removeNodes(editor, { at: [0] });
      Transforms.insertNodes(editor, parseCaliberToEditorValue(value), { at: [0] });
    });
    // Undo would otherwise bring the previous record's text into this one.
    editor.history = { undos: [], redos: [] };
  }, [value]);

  // Ignores case: "re" finds "Revenue". An empty search matches all names, so the list opens
  // before a letter is typed.
  const offered = useMemo(() => {
    if (!mention) return [];
    const search = mention.search.toLowerCase();
    return [...names]
      .filter(([key, name]) => key !== own && name.toLowerCase().includes(search))
      .slice(0, MOST_OFFERED);
  }, [mention, names, own]);

  function take([key, name]: [string, string]): void {
    if (!mention) return;
    // The range belongs to the document as it was when the mention was found, so the text goes
    // before the chip is put in.
    Transforms.delete(editor, { at: mention.range });
    insertCaliberRefNode(editor, key, name);
    setMention(undefined);
    ReactEditor.focus(editor);
  }

  function onValueChange(next: Descendant[]): void {
    // Set before onChange, so the value that the form returns is recognized as already shown.
    written.current = writeDefinition(next);
    onChange?.(written.current);
  }

  function onKeyDown(event: KeyboardEvent<HTMLDivElement>): void {
    // Enter and the arrows also belong to the input method while it composes a word.
    if (editor.isCaliberRefComposing() || event.nativeEvent.isComposing || event.keyCode === 229) return;
    // A key name of one character is text about to be typed: "a" passes, "Enter" and Ctrl+C don't.
    // The cursor has to be moved before the character goes in.
    if (event.key.length === 1 && !event.ctrlKey && !event.metaKey) moveSelectionAfterCaliberRef(editor);
    if (mention && offered.length) {
      const step = { ArrowDown: 1, ArrowUp: -1 }[event.key];
      if (step) {
        event.preventDefault();
        // Adding the length keeps the remainder from going negative: of 3 entries, up from 0 gives
        // 2 and down from 2 gives 0.
        setActive((active + step + offered.length) % offered.length);
        return;
      }
      if (event.key === 'Enter' || event.key === 'Tab') {
        event.preventDefault();
        // The list can shrink under an unchanged search when the names change; the first entry
        // then stands in for the missing one.
        take(offered[active] ?? offered[0]!);
        return;
      }
    }
    if (event.key === 'Escape' && mention) {
      event.stopPropagation(); // it closes the list, not the dialog around it
      setMention(undefined);
    } else if (event.key === 'Enter') {
      // Also reached with a mention that matches nothing, so Enter isn't blocked by an empty list.
      event.preventDefault();
      event.stopPropagation(); // a new line, and no save of the form
      editor.insertText('\n');
    }
  }

  const listId = `${id}-list`;
  return (
    <div className="yqt-caliber-editor">
      <Slate
        editor={editor}
        initialValue={first}
        onValueChange={onValueChange}
        onChange={() => {
          // Runs on cursor moves too, so leaving the mention closes the list. While a word is
          // being composed there is no mention.
          const found = editor.isCaliberRefComposing() ? undefined : mentionAt(editor);
          // A move within the same search keeps the highlighted entry; a new search starts at the
          // top.
          if (found?.search !== mention?.search) setActive(0);
          setMention(found);
        }}
      >
        <Editable
          id={id}
          role="textbox"
          aria-multiline
          aria-label={t('definition')}
          aria-controls={offered.length ? listId : undefined}
          aria-activedescendant={offered.length ? `${listId}-${active}` : undefined}
          placeholder={t('definitionHint')}
          spellCheck={false}
          renderElement={renderElement}
          onKeyDown={onKeyDown}
          onBlur={() => setMention(undefined)}
          onCompositionStart={() => {
            moveSelectionAfterCaliberRef(editor);
            editor.setCaliberRefComposing(true);
          }}
          onCompositionEnd={() => editor.setCaliberRefComposing(false)}
        />
      </Slate>
      {offered.length > 0 && (
        <div id={listId} role="listbox" aria-label={t('offered')}>
          {offered.map((entry, place) => (
            // biome-ignore lint/a11y/useFocusableInteractive: the text keeps the focus and names the active entry
            <div
              key={entry[0]}
              id={`${listId}-${place}`}
              role="option"
              aria-selected={place === active}
              ref={place === active ? (row) => row?.scrollIntoView({ block: 'nearest' }) : undefined}
              onMouseDown={(event) => {
                // Keeps the focus in the text; a blur would clear the mention.
                event.preventDefault();
                take(entry);
              }}
            >
              {entry[1]}
            </div>
          ))}
        </div>
      )}
    </div>
  );
}

/**
 * Slate needs children rendered for chips too, or it can't map the cursor to the DOM.
 */
const renderElement = ({ element, attributes, children }: RenderElementProps) => {
  if (element.type !== 'caliberRef') return <p {...attributes}>{children}</p>;
  const { id, name } = element as CaliberRefElement;
  return (
    <ReferenceChip {...attributes} id={id} name={name}>
      {children}
    </ReferenceChip>
  );
};
