/*
 * Draws one component node of a ProseMirror document as a section with a title header and a chart
 * area. The constructor builds the elements once; after that each accepted node goes through
 * update, which rewrites the attributes and tells the drawing to follow only when the page
 * differs.
 */
import type { Node } from 'prosemirror-model';
import type { NodeView } from 'prosemirror-view';
import { h } from '../../../widgets/base/h';
import { ComponentDrawing, type DrawingContext } from '../components/ComponentDrawing';
import { clampDocumentComponentHeight, SIZES } from '../components/size';
import type { ComponentAttrs } from '../schema';

/** A component in the document: its title, by which it is dragged, and its chart. */
export class ComponentView implements NodeView {
  readonly title = h('span').attr('data-component-title', '').el;
  readonly preview = h('div').attr('data-component-preview', '').el;
  readonly dom: HTMLElement;
  readonly drawing: ComponentDrawing;
  private readonly mount = h('div').attr('data-component-chart-mount', '').el;

  constructor(
    private node: Node,
    context: DrawingContext,
    isEditable: boolean,
    private readonly getPosition: () => number | undefined,
  ) {
    this.dom = h('section', 'yqt-document-component').children(
      h('header').attr('draggable', isEditable).child(this.title),
      this.preview,
    ).el;
    this.preview.append(this.mount);
    this.dress();
    // The page is handed over as a function, so the drawing reads it from whichever node update
    // stored last.
    this.drawing = new ComponentDrawing(this.preview, this.mount, () => this.attrs.page, context);
  }

  get attrs(): ComponentAttrs {
    return this.node.attrs as ComponentAttrs;
  }

  /** In the document. */
  get position(): number {
    return this.getPosition() ?? -1;
  }

  update(node: Node): boolean {
    if (node.type !== this.node.type) return false;
    // Compared before the node is replaced, because attrs reads from this.node; afterwards the two
    // would be equal whatever came in.
    const isSame = node.attrs.page === this.attrs.page;
    this.node = node;
    this.dress();
    if (!isSame) this.drawing.follow();
    return true;
  }

  /** Charts have a pointer and keys of their own; the title belongs to the document. */
  stopEvent({ type, target }: Event): boolean {
    // Drag and drop events reach the editor from anywhere in the section, other events only from
    // inside the header, which is the title's parent.
    return !/^drag|^drop/.test(type) && !this.title.parentElement!.contains(target as HTMLElement);
  }

  ignoreMutation = () => true;

  destroy(): void {
    this.drawing.destroy();
  }

  /** Shows it in another height, until it is given that or another one. */
  stretch(height: number): void {
    h(this.dom).css({ height: `${height}px`, minHeight: `${height}px` });
  }

  private dress(): void {
    const { page, size, height, title, titleStyle, isTitleHidden } = this.attrs;
    h(this.dom).attr({
      'data-doc-component': page,
      'data-component-size': size,
      'data-title-hidden': isTitleHidden ? 'true' : null,
    });
    // A null height takes the default of the size, a stored one is clamped. This also ends a
    // height that stretch had shown for a while.
    this.stretch(height === null ? SIZES[size] : clampDocumentComponentHeight(height));
    this.title.textContent = title;
    this.title.style.cssText = titleStyle ?? '';
  }
}
