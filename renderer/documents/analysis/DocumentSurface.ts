import { DOMSerializer, type Node } from 'prosemirror-model';
import { EditorState, type Plugin, type Transaction } from 'prosemirror-state';
import { type EditorProps, EditorView } from 'prosemirror-view';
import { onBackOnline } from '../../shell/core/networkStatus';
import { serverAddress } from '../../shell/core/serverAddress';
import { imageView } from '../../shell/ui/richText/imageView';
import { followAddress } from '../../shell/ui/richText/RichText';
import type { ComponentDrawing, DrawingContext } from './components/ComponentDrawing';
import type { FieldValues } from './fields/FieldValues';
import { readToken } from './fields/token';
import { readDocument, writeDocument } from './markup';
import { documentSchema, PLACE } from './schema';
import { ComponentView } from './views/ComponentView';
import { FieldView, shownText } from './views/FieldView';
import { attachmentView, tableView } from './views/plainViews';
import '../texts';
import './document.css';

export interface SurfaceContext extends DrawingContext {
  values: FieldValues;
}

interface SurfaceOptions extends SurfaceContext {
  markup: string;
  /** Without plugins nobody can write. */
  plugins?: readonly Plugin[];
  /** What else the editor shall do. */
  props?: EditorProps;
  /** Hears of each step, also of those that only move the cursor. */
  onStep?(step: Transaction, isEdit: boolean): void;
}

/** Says of a change that it came from outside. */
const FROM_OUTSIDE = 'fromOutside';

/** An analysis document on the screen: the text, with its fields and components as the data are now. */
export class DocumentSurface {
  readonly view: EditorView;
  private readonly fields = new Set<FieldView>();
  private readonly components = new Set<ComponentView>();
  /** What the document stands for, as its owner knows it. */
  private known: string;
  private readonly stopListening: () => void;

  constructor(
    place: HTMLElement,
    private readonly options: SurfaceOptions,
  ) {
    const { markup, plugins, props } = options;
    this.known = markup;
    this.view = new EditorView(place, {
      state: EditorState.create({ doc: readDocument(markup), plugins: [...(plugins ?? [])] }),
      editable: () => plugins !== undefined,
      attributes: { class: 'yqt-document' },
      nodeViews: {
        image: imageView,
        attachment: attachmentView,
        table: tableView,
        field: (node) => this.keep(this.fields, new FieldView(node, options.values)),
        component: (node, { editable }, getPosition) =>
          this.keep(this.components, new ComponentView(node, options, editable, getPosition)),
      },
      clipboardSerializer: new DOMSerializer(
        { ...DOMSerializer.nodesFromSchema(documentSchema), field: (node) => this.writeValue(node) },
        DOMSerializer.marksFromSchema(documentSchema),
      ),
      clipboardTextSerializer: ({ content }) =>
        content.textBetween(0, content.size, '\n\n', (leaf) => this.textOf(leaf)),
      dispatchTransaction: (transaction) => {
        const state = this.view.state.apply(transaction);
        this.view.updateState(state);
        options.onStep?.(transaction, transaction.docChanged && !transaction.getMeta(FROM_OUTSIDE));
      },
      ...props,
      handleDOMEvents: { ...props?.handleDOMEvents, click: (_view, event) => this.followLink(event) },
    });
    this.stopListening = onBackOnline(() => this.retry());
  }

  /** The markup to store. */
  write(): string {
    const { doc } = this.view.state;
    this.known = writeDocument(doc);
    return this.known;
  }

  /** Takes what somebody else made of the document, and leaves all the rest of it as it stands. */
  read(markup: string): void {
    if (markup === this.known) return;
    this.known = markup;
    const { doc, tr } = this.view.state;
    const next = readDocument(markup);
    const start = doc.content.findDiffStart(next.content);
    if (start === null) return;
    let { a: end, b: nextEnd } = doc.content.findDiffEnd(next.content)!;
    // Where a letter repeats, the two ends may pass the start.
    const passed = start - Math.min(end, nextEnd);
    if (passed > 0) {
      end += passed;
      nextEnd += passed;
    }
    this.view.dispatch(tr.replace(start, end, next.slice(start, nextEnd)).setMeta(FROM_OUTSIDE, true));
  }

  /** Shows what has come of other data sets. */
  followData(): void {
    for (const field of this.fields) field.follow();
    this.followComponents();
  }

  /** Draws those anew whose pages have changed. */
  followComponents(): void {
    for (const { drawing } of this.components) drawing.follow();
  }

  /** Asks again for all that did not come. */
  retry(): void {
    this.options.values.retry();
    for (const { drawing } of this.components) drawing.retry();
  }

  /** Reads all data anew. */
  refresh(): void {
    this.options.values.refresh();
    for (const { drawing } of this.components) drawing.refresh();
  }

  /** Scrolls to a part of the document. */
  show(position: number): void {
    const element = this.view.nodeDOM(position);
    if (element instanceof Element) element.scrollIntoView({ behavior: 'smooth', block: 'start' });
  }

  get drawings(): ComponentDrawing[] {
    return [...this.components].map(({ drawing }) => drawing);
  }

  /** That of an element in it. */
  componentAt(element: Element | null | undefined): ComponentView | undefined {
    return [...this.components].find(({ dom }) => dom === element);
  }

  destroy(): void {
    this.stopListening();
    this.view.destroy();
  }

  private keep<View extends FieldView | ComponentView>(views: Set<View>, view: View): View {
    views.add(view);
    const destroy = view.destroy.bind(view);
    view.destroy = () => {
      views.delete(view);
      destroy();
    };
    return view;
  }

  /** What is copied says what was read. */
  private textOf(leaf: Node): string {
    if (leaf.type.name === 'hard_break') return '\n';
    if (leaf.type.name !== 'field') return leaf.type.spec.leafText?.(leaf) ?? '';
    const token = readToken(leaf.attrs.attributes);
    return shownText(this.options.values.read(token), token) ?? token.name;
  }

  private writeValue(node: Node) {
    const [tag, attributes] = documentSchema.nodes.field!.spec.toDOM!(node) as unknown as [string, object];
    return [tag, attributes, this.textOf(node)] as const;
  }

  private followLink(event: MouseEvent): boolean {
    const address = (event.target as Element).closest('a[href]')?.getAttribute('href');
    // Whoever writes presses a link to change it.
    if (!address || (this.view.editable && !event.ctrlKey && !event.metaKey)) return false;
    event.preventDefault();
    if (address.startsWith('#')) this.showPlace(decodeURIComponent(address.slice(1)));
    else followAddress(serverAddress(address));
    return true;
  }

  /** Scrolls to a place by its mark, or to the heading of that text. */
  private showPlace(name: string): void {
    const { dom } = this.view;
    const headings = [...dom.querySelectorAll('h1, h2, h3, h4, h5, h6')];
    const place =
      dom.querySelector(`[${PLACE}="${CSS.escape(name)}"]`) ?? headings.find(({ textContent }) => textContent === name);
    place?.scrollIntoView({ behavior: 'smooth', block: 'start' });
  }
}
