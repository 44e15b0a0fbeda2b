/**
 * Makes opening tags in a parsed tree text again if they name no element and their closing tag is
 * found nowhere in the tree.
 */
interface MarkdownNode {
  type: string;
  value?: string;
  children?: MarkdownNode[];
}

const OPENING = /^<([a-z][\w-]*)>$/i;

/** "List<String>" and "<your-name>" are text: no element has such a name, and nothing closes it. */
export function keepUnknownTags() {
  return (tree: MarkdownNode) => {
    const tags = tagsIn(tree);
    const closed = new Set(tags.map(({ value }) => value?.toLowerCase()));
    for (const tag of tags) {
      const name = OPENING.exec(tag.value ?? '')?.[1]?.toLowerCase();
      if (name && !isElement(name) && !closed.has(`</${name}>`)) tag.type = 'text';
    }
  };
}

const tagsIn = (node: MarkdownNode): MarkdownNode[] =>
  node.type === 'html' ? [node] : (node.children ?? []).flatMap(tagsIn);

/**
 * The hyphen is checked apart, because createElement gives a plain HTMLElement for such names, not
 * an HTMLUnknownElement.
 */
const isElement = (name: string) =>
  !name.includes('-') && !(document.createElement(name) instanceof HTMLUnknownElement);
