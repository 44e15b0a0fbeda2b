import { Popover, type PopoverProps } from 'antd';
import {
  type CSSProperties,
  type FocusEvent,
  type KeyboardEvent,
  useCallback,
  useEffect,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
} from 'react';
import { Editor, Range, Transforms } from 'slate';
import { Editable, ReactEditor, type RenderElementProps, Slate } from 'slate-react';
import { type Markers, referenceText } from '../../../kernel/references/text';
import { isToken } from '../../../shell/ui/editor/tokens';
import { useFieldHost } from '../form/FieldHost';
import { createReferenceEditor, moveBehind, nodesToText, pointAt, stepOver, textToNodes } from './editor';
import { Picker, type PickerHandle } from './Picker';
import { ReferenceChip } from './ReferenceChip';
import type { TextRange } from './ReferenceText';

interface ReferenceEditorProps {
  text: string;
  range: TextRange;
  onChange(text: string): void;
  onLeave(): void;
  markers: Markers;
  label?: string;
  placeholder: string;
  className: string;
  style: CSSProperties;
}

/** The text while someone writes in it, with the outputs of earlier steps beside it. */
export function ReferenceEditor(props: ReferenceEditorProps) {
  const { text, range, onChange, onLeave, markers, label, placeholder, className, style } = props;
  const { earlier } = useFieldHost();
  const hasSteps = earlier.length > 0;
  const stepsKnown = useRef(hasSteps);
  const options = useMemo(() => ({ markers, holdsReferences: () => stepsKnown.current }), [markers]);
  const editor = useMemo(() => createReferenceEditor(options), [options]);
  const first = useMemo(() => textToNodes(text, options), []);
  const told = useRef(text);
  const picker = useRef<PickerHandle>(null);
  const [isPicking, setPicking] = useState(true);

  const [placement, setPlacement] = useState<PopoverProps>({ placement: 'bottomLeft' });
  useLayoutEffect(() => {
    setPlacement(besideForm(ReactEditor.toDOMNode(editor, editor)));
    const [anchor, focus] = [range.anchor, range.focus].map((offset) => pointAt(editor, offset, markers));
    // Set without an operation: the editor takes the focus only when none is open, and would miss the first letter.
    editor.selection = { anchor: anchor!, focus: focus! };
    ReactEditor.focus(editor);
  }, [editor]);

  useEffect(() => {
    if (stepsKnown.current === hasSteps) return;
    stepsKnown.current = hasSteps;
    if (hasSteps) Editor.normalize(editor, { force: true });
  }, [editor, hasSteps]);

  // Another text from outside takes the place of this one; the editor's own comes back as it was told.
  useEffect(() => {
    if (text === told.current) return;
    told.current = text;
    Editor.withoutNormalizing(editor, () => {
      Transforms.deselect(editor);
      Transforms.removeNodes(editor, { at: [0] });
      Transforms.insertNodes(editor, textToNodes(text, options), { at: [0] });
    });
    Transforms.select(editor, Editor.end(editor, []));
  }, [editor, text, options]);

  function tell() {
    const next = nodesToText(editor.children, markers);
    if (next === told.current) return;
    told.current = next;
    onChange(next);
  }

  const pick = useCallback(
    (path: string) => {
      if (!editor.selection) Transforms.select(editor, Editor.end(editor, []));
      editor.insertText(referenceText(path, markers));
      ReactEditor.focus(editor);
    },
    [editor, markers],
  );
  const goBack = useCallback(() => {
    setPicking(false);
    ReactEditor.focus(editor);
  }, [editor]);

  function onKeyDown(event: KeyboardEvent) {
    if (event.nativeEvent.isComposing || event.keyCode === 229) return;
    const { key, altKey, ctrlKey, metaKey, shiftKey } = event;
    if (altKey && key === 'ArrowDown' && hasSteps) {
      event.preventDefault();
      setPicking(true);
      requestAnimationFrame(() => picker.current?.focus());
    } else if (key === 'Escape' && hasSteps && isPicking) {
      event.stopPropagation(); // the dialog around it stays open
      setPicking(false);
    } else if ((key === 'ArrowLeft' || key === 'ArrowRight') && !altKey && !ctrlKey && !metaKey) {
      const selection = readSelection(editor);
      if (!selection || (!shiftKey && Range.isExpanded(selection))) return;
      if (stepOver(editor, key === 'ArrowLeft', shiftKey)) event.preventDefault();
    }
  }

  /** The picker belongs to the text: going there and back keeps both open. */
  function onBlur({ currentTarget, relatedTarget }: FocusEvent) {
    if (currentTarget.contains(relatedTarget) || picker.current?.holds(relatedTarget)) return;
    if (document.activeElement === ReactEditor.toDOMNode(editor, editor)) return; // only the window has lost it
    onLeave();
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only sees the focus go
    <div onBlur={onBlur}>
      <Popover
        open={hasSteps && isPicking}
        trigger={[]}
        {...placement}
        arrow={false}
        classNames={{ root: 'yqt-picker-popover' }}
        content={<Picker ref={picker} earlier={earlier} onPick={pick} onLeave={goBack} />}
      >
        <div>
          <Slate editor={editor} initialValue={first} onValueChange={tell}>
            <Editable
              className={className}
              style={style}
              role="textbox"
              aria-multiline
              aria-label={label}
              placeholder={placeholder}
              spellCheck={false}
              disableDefaultStyles
              renderElement={(element) => renderElement(element, editor)}
              onKeyDown={onKeyDown}
              onClick={(event) => {
                // The editor itself would put the cursor into a reference.
                if ((event.target as Element).closest('.yqt-reference')) event.preventDefault();
              }}
              onCopy={() => void readSelection(editor)}
              onCut={() => void readSelection(editor)}
            />
          </Slate>
        </div>
      </Popover>
    </div>
  );
}

const LEAST_ROOM = 320;

/** The picker lies beside the whole form, where the page has room there: the next fields stay in reach. */
function besideForm(text: HTMLElement): PopoverProps {
  const own = text.getBoundingClientRect();
  const form = text.closest('[role="dialog"], .yqt-flow-form')?.getBoundingClientRect() ?? own;
  const rooms = [form.left, window.innerWidth - form.right] as const;
  const room = Math.max(...rooms);
  if (room < LEAST_ROOM) return { placement: 'bottomLeft' };
  const isLeft = room === rooms[0];
  return {
    placement: isLeft ? 'leftTop' : 'rightTop',
    align: { offset: [isLeft ? form.left - own.left - 4 : form.right - own.right + 4, 0] },
    styles: { container: { maxWidth: room - 24 } },
  };
}

/** Where the cursor is now: the editor itself learns that a moment later, which quick keys don't wait for. */
function readSelection(editor: Editor): Range | null {
  const shown = document.getSelection();
  const range = shown && ReactEditor.toSlateRange(editor, shown, { exactMatch: false, suppressThrow: true });
  if (range) Transforms.select(editor, range);
  return editor.selection;
}

function renderElement({ element, attributes, children }: RenderElementProps, editor: Editor) {
  if (!isToken(element)) return <div {...attributes}>{children}</div>;
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the keyboard steps over it, through the editor
    <span
      {...attributes}
      contentEditable={false}
      onMouseDown={(event) => {
        event.preventDefault();
        moveBehind(editor, [element, ReactEditor.findPath(editor, element)]);
        ReactEditor.focus(editor);
      }}
    >
      <ReferenceChip path={element.value} />
      {children}
    </span>
  );
}
