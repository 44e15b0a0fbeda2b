import { type DragEvent, memo, useMemo, useRef, useState } from 'react';
import { FLOW_MARKERS, type Markers, parseText, referenceText } from '../../../kernel/references/text';
import { useFormContext } from '../form/FieldHost';
import { ReferenceChip } from './ReferenceChip';
import { ReferenceEditor } from './ReferenceEditor';
import './references.css';

export interface ReferenceTextProps {
  value: unknown;
  onChange(value: string): void;
  label?: string;
  placeholder?: string;
  disabled?: boolean;
  isWrong?: boolean;
  /** The least height, in lines. */
  rows?: number;
  markers?: Markers;
}

/** Where the cursor, or what is selected, stands in the text. */
export interface TextRange {
  anchor: number;
  focus: number;
}

/**
 * A text that may refer to the outputs of earlier steps. It is drawn as plain text and becomes an editor when it gets
 * the focus, with the cursor where the user has put it: a form may have hundreds of them.
 */
export const ReferenceText = memo(function ReferenceText(props: ReferenceTextProps) {
  const { value, onChange, label, disabled, isWrong, rows = 1, markers = FLOW_MARKERS } = props;
  const { t, host } = useFormContext();
  const { earlier } = host;
  const [editing, setEditing] = useState<TextRange>();
  const isPointed = useRef(false);
  const text = typeof value === 'string' ? value : value === undefined || value === null ? '' : JSON.stringify(value);
  const parts = useMemo(() => (earlier.length ? parseText(text, markers) : [text]), [text, earlier.length, markers]);
  const placeholder = props.placeholder ?? t('enter');
  const atEnd = { anchor: text.length, focus: text.length };

  const states = [isWrong && 'wrong', disabled && 'off', text.length > LONG_TEXT && 'long'].filter(Boolean);
  const className = ['yqt-reference-text', ...states.map((state) => `yqt-reference-${state}`)].join(' ');
  const style = { minHeight: `calc(${rows} * 1lh + 10px)` };

  const plain = (
    // biome-ignore lint/a11y/useSemanticElements: references stand between the words
    <div
      role="textbox"
      aria-multiline
      aria-label={label}
      aria-disabled={disabled}
      aria-placeholder={placeholder}
      tabIndex={disabled ? undefined : 0}
      {...{ className, style }}
      onMouseDown={(event) => {
        if (disabled) return;
        const box = event.currentTarget;
        isPointed.current = true;
        const release = () => {
          isPointed.current = false;
          setEditing(selectedRange(box, markers) ?? atEnd);
        };
        window.addEventListener('mouseup', release, { once: true });
      }}
      onFocus={() => {
        if (!isPointed.current) setEditing(atEnd);
      }}
      onDragOver={(event) => !disabled && event.dataTransfer.types.includes('text/plain') && event.preventDefault()}
      onDrop={(event) => {
        if (disabled) return;
        event.preventDefault();
        const dropped = event.dataTransfer.getData('text/plain').replace(/\r\n?/g, '\n');
        const place = droppedAt(event, markers) ?? text.length;
        if (dropped) onChange(text.slice(0, place) + dropped + text.slice(place));
      }}
    >
      {text === '' && <span className="yqt-reference-empty">{placeholder}</span>}
      {parts.map((part, place) => (typeof part === 'string' ? part : <ReferenceChip key={place} path={part.path} />))}
      {text.endsWith('\n') && <br />}
    </div>
  );
  if (!editing || disabled) return plain;
  return (
    <ReferenceEditor
      {...{ className, style, text, onChange, label, placeholder, markers }}
      range={editing}
      onLeave={() => setEditing(undefined)}
    />
  );
});

/** Only such a text may need to scroll: boxes that can are slow to lay out. */
const LONG_TEXT = 200;

/** The length that a piece of the plain text has in the stored one. */
const lengthOf = (node: Node, markers: Markers): number =>
  node instanceof HTMLElement
    ? node.dataset.path === undefined
      ? 0
      : referenceText(node.dataset.path, markers).length
    : (node.textContent ?? '').length;

/** The place in the stored text of a place on the page. */
function offsetOf(box: Element, node: Node | null, offset: number, markers: Markers): number | undefined {
  if (!node || !box.contains(node)) return undefined;
  const children = [...box.childNodes];
  const before = (count: number) => children.slice(0, count).reduce((sum, child) => sum + lengthOf(child, markers), 0);
  if (node === box) return before(offset);
  const place = children.findIndex((child) => child.contains(node));
  const piece = children[place]!;
  return before(place) + (piece === node && node instanceof Text ? offset : lengthOf(piece, markers));
}

function selectedRange(box: Element, markers: Markers): TextRange | undefined {
  const { anchorNode, anchorOffset, focusNode, focusOffset } = document.getSelection() ?? {};
  const anchor = offsetOf(box, anchorNode ?? null, anchorOffset ?? 0, markers);
  const focus = offsetOf(box, focusNode ?? null, focusOffset ?? 0, markers);
  return anchor === undefined || focus === undefined ? undefined : { anchor, focus };
}

function droppedAt({ currentTarget: box, clientX, clientY }: DragEvent, markers: Markers): number | undefined {
  const caret = document.caretPositionFromPoint?.(clientX, clientY);
  return caret ? offsetOf(box, caret.offsetNode, caret.offset, markers) : undefined;
}
