/** The first characters of a text, without half a surrogate pair at the end, which no server could store. */
export function cutText(text: string, length: number): string {
  return text.slice(0, length).replace(/[\uD800-\uDBFF]$/, '');
}
