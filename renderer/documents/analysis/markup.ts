import { Fragment, type Node, Slice } from 'prosemirror-model';
import { readMarkup, writeBlocks } from '../../shell/ui/richText/schema';
import { cleanDocument } from './cleanDocument';
import { documentSchema, PLACE } from './schema';

const newTableId = (place: number): string => `table-${Date.now()}-${place}`;

/** Reads stored markup of any age, whoever wrote it. */
export const readDocument = (markup: string): Node =>
  readMarkup(cleanDocument(markup), documentSchema, (content) => {
    // The line break in an empty line only holds it open.
    for (const lineBreak of content.querySelectorAll('br:only-child')) {
      if (lineBreak.parentElement?.textContent === '') lineBreak.remove();
    }
    for (const place of content.querySelectorAll('[id]')) {
      place.setAttribute(PLACE, place.id);
      place.removeAttribute('id');
    }
    const known = new Set<string>();
    content.querySelectorAll('table').forEach((table, place) => {
      const { docTable } = table.dataset;
      if (!docTable || known.has(docTable)) table.dataset.docTable = newTableId(place);
      known.add(table.dataset.docTable!);
    });
  });

/** Copied tables are others than those that they were copied from. */
export function withNewTableIds(slice: Slice): Slice {
  let place = 0;
  const change = (content: Fragment): Fragment => {
    const nodes: Node[] = [];
    content.forEach((node) => {
      const inner = node.copy(change(node.content));
      const { attrs, marks } = node;
      nodes.push(
        node.type.name === 'table'
          ? node.type.create({ ...attrs, 'data-doc-table': newTableId(place++) }, inner.content, marks)
          : inner,
      );
    });
    return Fragment.from(nodes);
  };
  return new Slice(change(slice.content), slice.openStart, slice.openEnd);
}

export const newTable = (rows: number, columns: number): Node => {
  const { table, table_row, table_cell } = documentSchema.nodes;
  const cells = () => Array.from({ length: columns }, () => table_cell!.createAndFill()!);
  return table!.create(
    { 'data-doc-table': newTableId(0) },
    Array.from({ length: rows }, () => table_row!.create(null, cells())),
  );
};

const EMPTY_LINES = ':is(p, div, h1, h2, h3, h4, h5, h6, figcaption):empty:not([data-component-chart-mount])';

function finish(box: HTMLElement): void {
  for (const cell of box.querySelectorAll(':is(td, th):empty')) cell.append(document.createElement('p'));
  for (const line of box.querySelectorAll(EMPTY_LINES)) line.append(document.createElement('br'));
  for (const table of box.querySelectorAll('table')) {
    for (const row of table.rows) {
      for (const cell of row.cells) {
        cell.dataset.docRow = String(row.rowIndex);
        cell.dataset.docColumn = String(cell.cellIndex);
      }
    }
  }
  for (const place of box.querySelectorAll(`[${PLACE}]`)) {
    place.id = place.getAttribute(PLACE)!;
    place.removeAttribute(PLACE);
  }
}

/** Blocks that nobody has touched since are written already. */
const written = new WeakMap<Node, string>();

function writeBlock(block: Node): string {
  const own = written.get(block) ?? writeBlocks(Fragment.from(block), finish);
  written.set(block, own);
  return own;
}

/** The markup to store. */
export const writeDocument = ({ content }: Node): string => content.content.map(writeBlock).join('');

/** How long a letter may have to wait for `writeAhead`. */
const SLICE_MS = 3;

/** Writes while nobody needs the page, so that a writer's first pause is as short as all others. Returns what ends it. */
export function writeAhead({ content }: Node): () => void {
  let place = 0;
  const write = () => {
    const end = performance.now() + SLICE_MS;
    while (place < content.childCount && performance.now() < end) writeBlock(content.child(place++));
    if (place < content.childCount) request = requestIdleCallback(write);
  };
  let request = requestIdleCallback(write);
  return () => cancelIdleCallback(request);
}

/** Whether readers would see nothing. */
export function isDocumentEmpty(doc: Node): boolean {
  let isEmpty = true;
  doc.descendants(({ type, attrs, text = '' }) => {
    const says = type.isText
      ? text.replaceAll('\u200b', '').trim()
      : type.isLeaf
        ? type.name !== 'hard_break'
        : /table|list|media/.test(type.name) || attrs['data-doc-table-block'] != null;
    if (says) isEmpty = false;
    return isEmpty;
  });
  return isEmpty;
}
