import type { TextAreaRef } from 'antd/es/input/TextArea';
import { useRef } from 'react';

/** Texts into which a click puts values: where the caret is, in the field that had it last. */
export function useInsertion<Name extends string>(first: Name) {
  const fields = useRef<Partial<Record<Name, HTMLTextAreaElement | null>>>({});
  const last = useRef(first);
  /** Where nobody has been yet, values come last. */
  const visited = useRef(new Set<Name>());
  return {
    /** For the text area of a field. */
    fieldProps: (name: Name) => ({
      ref: (area: TextAreaRef | null) => {
        fields.current[name] = area?.resizableTextArea?.textArea;
      },
      onFocus: () => {
        last.current = name;
        visited.current.add(name);
      },
    }),
    insert(token: string, textOf: (name: Name) => string, onChange: (name: Name, text: string) => void): void {
      const name = last.current;
      const text = textOf(name);
      const caret = visited.current.has(name) ? fields.current[name]?.selectionStart : undefined;
      const place = Math.min(caret ?? text.length, text.length);
      const behind = place + token.length;
      onChange(name, text.slice(0, place) + token + text.slice(place));
      requestAnimationFrame(() => {
        fields.current[name]?.focus();
        fields.current[name]?.setSelectionRange(behind, behind);
      });
    },
  };
}
