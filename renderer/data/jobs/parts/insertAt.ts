/** Puts a value where the caret of a field was, and the caret behind it. Without a field it goes to the end. */
export function insertAt(
  field: HTMLTextAreaElement | null,
  text: string,
  token: string,
  onChange: (text: string) => void,
): void {
  const place = Math.min(field?.selectionStart ?? text.length, text.length);
  onChange(text.slice(0, place) + token + text.slice(place));
  requestAnimationFrame(() => {
    field?.focus();
    field?.setSelectionRange(place + token.length, place + token.length);
  });
}
