const characters = new Intl.Segmenter(undefined, { granularity: 'grapheme' });

/** As much of a text as fits, without half a character at its end. */
function beginningOf(text: string, room: number): string {
  if (text.length <= room) return text;
  let end = 0;
  for (const { index, segment } of characters.segment(text)) {
    if (index + segment.length > room) break;
    end = index + segment.length;
  }
  return text.slice(0, end);
}

/** Cuts a text with looks off behind so many letters. What can't be edited, such as a field, stays as a whole or goes. */
export function cutText(root: Element, most: number): void {
  let room = most;
  const cut = (node: Node): void => {
    const text = node.textContent ?? '';
    if (text.length <= room) room -= text.length;
    else if (node instanceof Text) {
      node.data = beginningOf(text, room);
      room = 0;
    } else if (node instanceof HTMLElement && node.contentEditable === 'false') {
      node.remove();
      room = 0;
    } else for (const child of [...node.childNodes]) cut(child);
  };
  cut(root);
}
