import type { TextAreaRef } from 'antd/es/input/TextArea';
import { useRef } from 'react';

/** Texts into which a click puts values: where the caret was last, in the field that had it last. */
export function useInsertion<Name extends string>(first: Name) {
  const fields = useRef<Partial<Record<Name, HTMLTextAreaElement | null>>>({});
  const carets = useRef<Partial<Record<Name, number>>>({});
  const last = useRef(first);
  return {
    /** For the text area of a field. */
    fieldProps: (name: Name) => ({
      ref: (area: TextAreaRef | null) => {
        fields.current[name] = area?.resizableTextArea?.textArea;
      },
      onFocus: () => {
        last.current = name;
      },
      onSelect: ({ currentTarget }: { currentTarget: HTMLTextAreaElement }) => {
        carets.current[name] = currentTarget.selectionStart;
      },
    }),
    insert(token: string, textOf: (name: Name) => string, onChange: (name: Name, text: string) => void): void {
      const name = last.current;
      const text = textOf(name);
      const place = Math.min(carets.current[name] ?? text.length, text.length);
      const behind = place + token.length;
      onChange(name, text.slice(0, place) + token + text.slice(place));
      carets.current[name] = behind;
      requestAnimationFrame(() => {
        fields.current[name]?.focus();
        fields.current[name]?.setSelectionRange(behind, behind);
      });
    },
  };
}
