import { DOMSerializer, type Node } from 'prosemirror-model';
import { serverAddress } from '../../core/serverAddress';
import { normalizeLocalMediaUrl } from './richTextCleaner';

/** Pictures are stored by the server's address and shown by the one that this page can load. */
export function imageView(node: Node) {
  const { dom } = DOMSerializer.renderSpec(document, node.type.spec.toDOM!(node));
  (dom as HTMLImageElement).src = serverAddress(normalizeLocalMediaUrl(String(node.attrs.src)));
  return { dom };
}
