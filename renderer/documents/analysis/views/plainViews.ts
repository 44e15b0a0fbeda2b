/*
 * Builds two node views as plain objects, without a class. An attachment is a button that
 * downloads its file; a table is rendered by its own schema and then given the column widths kept
 * in its attributes.
 */
import { DOMSerializer, type Node } from 'prosemirror-model';
import type { NodeView } from 'prosemirror-view';
import { readMarkup } from '../../../kernel/html/markup';
import { serverAddress } from '../../../shell/core/serverAddress';
import { downloadItem } from '../../../shell/ui/files/fileEntries';
import { h } from '../../../widgets/base/h';
import { displayText } from '../../../widgets/base/texts';

/** A file in the document, which comes with a click. */
export function attachmentView({ attrs: { address, name } }: Node): NodeView {
  const save = h('button')
    .attr({ type: 'button', title: displayText('下载') })
    .innerText(name)
    .on('click', () => void downloadItem({ url: serverAddress(address), name }));
  const { el } = h('div', 'yqt-document-attachment')
    .attr({ 'data-doc-attachment': '', 'data-address': address })
    .child(save);
  // Only a click on the button itself is kept from the editor; other events, and clicks beside the
  // button, still reach it.
  return { dom: el, stopEvent: ({ target, type }) => type === 'click' && target === save.el };
}

/** A table whose columns have the widths that its author gave them. */
export function tableView(node: Node): NodeView {
  const { dom, contentDOM } = DOMSerializer.renderSpec(document, node.type.spec.toDOM!(node));
  const widths = readMarkup(String(node.attrs.columns ?? ''), (content) =>
    [...content.querySelectorAll('col')].map((column) => column.style.width || column.getAttribute('width') || ''),
  );
  if (widths.some(Boolean)) {
    // A bare number becomes pixels, so "120" turns into "120px" while "30%" stays. A column
    // without a width keeps its empty col, or later widths would move to the wrong columns.
    const columns = widths.map((width) => h('col').css('width', /^\d+$/.test(width) ? `${width}px` : width));
    (dom as HTMLElement).prepend(h('colgroup').children(...columns).el);
  }
  const { attrs } = node;
  return {
    dom,
    contentDOM,
    // Edits in the cells keep the same attrs object and so this DOM. New attributes refuse the
    // update, and the table is built again with its new widths.
    update: (next) => next.type === node.type && next.attrs === attrs,
    // Changes outside the cells, such as in the colgroup, are not read back as edits. Selection
    // changes still go to the editor.
    ignoreMutation: (change) => change.type !== 'selection' && !contentDOM!.contains(change.target),
  };
}
