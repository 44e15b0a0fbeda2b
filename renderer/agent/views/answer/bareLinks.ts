/** What this reads of a parsed text. */
interface MarkdownNode {
  type: string;
  url?: string;
  value?: string;
  children?: MarkdownNode[];
}

// Chinese characters and full-width punctuation.
const CHINESE = /[\u2018-\u201f\u3000-\u303f\u4e00-\u9fff\uff00-\uffef]/;

/** An address written into Chinese text ends where the Chinese goes on: no blank stands between them. */
export function endBareLinks() {
  return (tree: MarkdownNode) => mend(tree);
}

function mend(node: MarkdownNode): void {
  node.children = node.children?.flatMap((child): MarkdownNode[] => {
    mend(child);
    const text = child.children?.[0]?.value;
    const isBare = child.type === 'link' && text !== undefined && Boolean(child.url?.endsWith(text));
    const end = isBare ? text.search(CHINESE) : -1;
    if (end <= 0 || !text) return [child];
    const address = text.slice(0, end);
    const url = /^www\./i.test(address) ? `http://${address}` : address;
    return [
      { type: 'link', url, children: [{ type: 'text', value: address }] },
      { type: 'text', value: text.slice(end) },
    ];
  });
}
