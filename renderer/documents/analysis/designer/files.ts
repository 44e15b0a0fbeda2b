import type { EditorView } from 'prosemirror-view';
import { dataUrlToBytes } from '../../../kernel/dataUrl';
import { storePicture } from '../../../services/sheet';
import { documentSchema } from '../schema';
import { insertBlock, newPicture } from './commands';

const { attachment, image } = documentSchema.nodes;

/** Stores files, and puts them where the cursor is by then: pictures to look at, all others to fetch. */
export async function takeFiles(view: EditorView, files: readonly File[]): Promise<void> {
  for (const file of files) {
    // The shared client has told why one was refused; the others follow.
    const address = await storePicture(file).catch(() => undefined);
    if (!address || view.isDestroyed) continue;
    const isPicture = file.type.startsWith('image/');
    const node = isPicture ? newPicture(address, file.name) : attachment!.create({ address, name: file.name });
    insertBlock(node)(view.state, view.dispatch);
  }
}

const underWay = new Set<string>();

/** Until they are stored, the document holds such pictures whole. */
export const areStoringPictures = (): boolean => underWay.size > 0;

/** Pictures that were pasted along with a text go to the server, too. One that it refuses is taken out. */
export function storeInlinePictures(view: EditorView): void {
  const found = new Set<string>();
  view.state.doc.descendants(({ type, attrs }) => {
    if (type === image && String(attrs.src).startsWith('data:') && !underWay.has(attrs.src)) found.add(attrs.src);
  });
  for (const source of found) {
    underWay.add(source);
    const bytes = dataUrlToBytes(source);
    const type = source.slice('data:'.length).split(/[;,]/)[0] ?? '';
    const file = bytes && new File([bytes], `picture.${type.split('/')[1]?.split('+')[0]}`, { type });
    void (file ? storePicture(file) : Promise.reject())
      .catch(() => undefined)
      .then((address) => {
        underWay.delete(source);
        if (!view.isDestroyed) replacePicture(view, source, address);
      });
  }
}

function replacePicture(view: EditorView, source: string, address: string | undefined): void {
  const { tr, doc } = view.state;
  doc.descendants((node, position) => {
    if (node.type !== image || node.attrs.src !== source) return;
    const place = tr.mapping.map(position);
    if (address) tr.setNodeMarkup(place, undefined, { ...node.attrs, src: address });
    else tr.delete(place, place + node.nodeSize);
  });
  if (tr.docChanged) view.dispatch(tr);
}
