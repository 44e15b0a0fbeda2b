/*
 * Wires keys, presses, pastes and drops of the document editor to commands. Plugins hold the key
 * maps and the moving of components, while the props take in what comes from outside: cleaned
 * markup, files and resources. A component dragged within the text passes through the state of
 * componentDrops, which marks the target, and is placed on the drop; a resource from the panel
 * goes through dropResource. Handlers answer true only for what they have taken, so that the next
 * one gets its turn otherwise.
 */
import { baseKeymap, chainCommands, exitCode } from 'prosemirror-commands';
import { dropCursor } from 'prosemirror-dropcursor';
import { keymap } from 'prosemirror-keymap';
import { type Node, Slice } from 'prosemirror-model';
import { liftListItem, splitListItem } from 'prosemirror-schema-list';
import { type Command, type EditorState, NodeSelection, Plugin, PluginKey, TextSelection } from 'prosemirror-state';
import { addRowAfter, goToNextCell, isInTable, tableEditing } from 'prosemirror-tables';
import { Decoration, DecorationSet, type EditorProps, type EditorView } from 'prosemirror-view';
import { toggle } from '../../../shell/ui/richText/commands';
import { pasteCells } from '../../../shell/ui/richText/pasteCells';
import { cleanPasted } from '../cleanDocument';
import { withNewTableIds } from '../markup';
import { CHECK_LIST, documentSchema } from '../schema';
import { indentItems, positionOf, toggleCheck } from './commands';
import { componentTarget, type DropTarget, placeComponent, readBelow } from './drop';

/** What comes from the panel of resources, as the data of a drag. */
export const RESOURCE = 'application/x-ad-hoc-document-resource';
/** Says of it, while it is dragged, that it is a component. */
export const COMPONENT = 'application/x-ad-hoc-document-component';

const { nodes } = documentSchema;

export interface EditingOptions {
  /** Commits what waits, and goes a step back or forward in the analysis. */
  undo(): void;
  redo(): void;
  /** A node for what was dragged; nothing for what is no resource. */
  readResource(data: string): Node | undefined;
  /** Files that were pasted or dropped. */
  takeFiles(files: readonly File[]): void;
}

/**
 * Undo and redo belong to the analysis, not to the editor state. True keeps the browser from
 * undoing by itself; the action runs even when the command is called without a dispatch.
 */
const run =
  (action: () => void): Command =>
  () => {
    action();
    return true;
  };

const insertBreak: Command = (state, dispatch) => {
  dispatch?.(state.tr.replaceSelectionWith(nodes.hard_break!.create()).scrollIntoView());
  return true;
};

/** The text below a picture is one line. */
const leaveCaption: Command = ({ selection: { $from }, tr }, dispatch) => {
  if ($from.parent.attrs.tag !== 'figcaption') return false;
  // One level above the line is the picture as a whole. Going behind the line itself would put the
  // new paragraph inside the picture.
  const below = $from.after($from.depth - 1);
  tr.insert(below, nodes.paragraph!.create());
  dispatch?.(tr.setSelection(TextSelection.create(tr.doc, below + 1)).scrollIntoView());
  return true;
};

const checkOff: Command = (state, dispatch) => {
  const { $from } = state.selection;
  // Goes from the innermost item outwards. An item of a plain list is passed over, so within a
  // checked thing the outer item is the one that changes. It stops at 2 because an item needs its
  // list around it.
  for (let depth = $from.depth; depth > 1; depth--) {
    if ($from.node(depth).type !== nodes.list_item || !$from.node(depth - 1).attrs.isChecklist) continue;
    return toggleCheck($from.before(depth))(state, dispatch);
  }
  return false;
};

/** Behind the last cell a new row begins. */
const goOnInTable: Command = (state, dispatch, view) => {
  if (!isInTable(state)) return false;
  if (goToNextCell(1)(state, dispatch)) return true;
  addRowAfter(state, dispatch);
  // The new row is only in the state of the view by now. The state given to this command still
  // ends with the old last cell.
  if (view) goToNextCell(1)(view.state, view.dispatch);
  return true;
};

/**
 * The order within a chain decides. Tab in a table goes to the next cell even from a list in it,
 * and Enter splits an item before it looks for a caption. The new item gets no check, whatever the
 * old one had. Where a chain does nothing, the base key map that follows takes the key.
 */
const keys = ({ undo, redo }: EditingOptions) =>
  keymap({
    'Mod-z': run(undo),
    'Mod-y': run(redo),
    'Mod-Shift-z': run(redo),
    'Mod-b': toggle('strong'),
    'Mod-i': toggle('em'),
    'Mod-u': toggle('underline'),
    'Mod-Enter': checkOff,
    Enter: chainCommands(splitListItem(nodes.list_item!, { 'data-checked': null }), leaveCaption),
    'Shift-Enter': chainCommands(exitCode, insertBreak),
    Tab: chainCommands(goOnInTable, indentItems),
    'Shift-Tab': chainCommands(goToNextCell(-1), liftListItem(nodes.list_item!)),
  });

const dropKey = new PluginKey<DropTarget | undefined>('dropTarget');

const isSameTarget = (one?: DropTarget, other?: DropTarget) =>
  one?.position === other?.position && one?.side === other?.side;

function markTarget(view: EditorView, target: DropTarget | undefined): void {
  // A drag reports many times a second, so a transaction goes out only when the target is another
  // one. The target is wrapped in an object, since undefined has to be told apart from a
  // transaction that says nothing of it.
  if (!isSameTarget(dropKey.getState(view.state), target)) view.dispatch(view.state.tr.setMeta(dropKey, { target }));
}

/** The component that is being moved, and its position. */
function movedComponent({ dragging, state }: EditorView): { node: Node; position: number } | undefined {
  if (!dragging) return undefined;
  // One that was chosen before is dragged as the selection.
  const { node = state.selection } = dragging as { node?: NodeSelection };
  const isOne = node instanceof NodeSelection && node.node.type === nodes.component;
  // The document may have changed during the drag. Only if the very same node still stands at the
  // position can it be deleted there.
  return isOne && state.doc.nodeAt(node.from) === node.node ? { node: node.node, position: node.from } : undefined;
}

/** Shows where a component would land, and puts it there. */
const componentDrops = () =>
  new Plugin<DropTarget | undefined>({
    key: dropKey,
    state: {
      init: () => undefined,
      apply: (tr, known) => {
        const meta = tr.getMeta(dropKey) as { target?: DropTarget } | undefined;
        // A target is a bare position, which may point elsewhere after a change, so it is
        // forgotten and the next dragover finds it again.
        return meta ? meta.target : tr.docChanged ? undefined : known;
      },
    },
    props: {
      decorations(state) {
        const target = dropKey.getState(state);
        const node = target && state.doc.nodeAt(target.position);
        if (!node) return null;
        const end = target.position + node.nodeSize;
        return DecorationSet.create(state.doc, [
          Decoration.node(target.position, end, { 'data-doc-drop-position': target.side }),
        ]);
      },
      handleDOMEvents: {
        dragover(view, event) {
          const moved = movedComponent(view);
          // While something is dragged the browser shows only the types of its data, not the data.
          // That is why a component from the panel has a type of its own.
          if (!moved && !event.dataTransfer?.types.includes(COMPONENT)) return false;
          markTarget(view, componentTarget(view.state.doc, readBelow(view, event), moved?.position));
          return false;
        },
        dragleave(view, { relatedTarget }) {
          // This event also comes when the pointer passes from one element of the text to another.
          // Only leaving the text altogether takes the mark away.
          if (!view.dom.contains(relatedTarget as HTMLElement | null)) markTarget(view, undefined);
          return false;
        },
        dragend(view) {
          markTarget(view, undefined);
          return false;
        },
      },
      handleDrop(view, event) {
        const moved = movedComponent(view);
        if (!moved) return false;
        // Read from the drop itself, as the mark may already be gone or out of date.
        const target = componentTarget(view.state.doc, readBelow(view, event), moved.position);
        event.preventDefault();
        markTarget(view, undefined);
        if (target) placeComponent(moved.node, target, moved.position)(view.state, view.dispatch);
        // Taken even without a target, or the default handling would move the component after all.
        return true;
      },
    },
  });

/** A resource lands where it is dropped: a component in a cell or a line of its own, a field within the text. */
function dropResource(view: EditorView, event: DragEvent, { readResource }: EditingOptions): boolean {
  const data = event.dataTransfer?.getData(RESOURCE);
  if (!data) return false;
  event.preventDefault();
  const node = readResource(data);
  const place = view.posAtCoords({ left: event.clientX, top: event.clientY });
  // Still counts as handled, so that nothing tries to insert the raw data.
  if (!node || !place) return true;
  const { state } = view;
  // No moved component is given, so the target can only be a cell. Elsewhere the block goes in at
  // the pointer.
  const target = node.isBlock ? componentTarget(state.doc, readBelow(view, event)) : undefined;
  if (target) placeComponent(node, target)(state, view.dispatch);
  else {
    // A field takes on the marks of the text where it lands, bold for instance.
    const own = node.isInline ? node.mark(state.doc.resolve(place.pos).marks()) : node;
    const tr = state.tr.replaceRangeWith(place.pos, place.pos, own);
    // The replacement may shift a block to the edge of a line, so its place is looked up by the
    // node itself and not taken from the pointer.
    const start = positionOf(tr.doc, own);
    const end = TextSelection.create(tr.doc, start + own.nodeSize);
    view.dispatch(tr.setSelection(own.isInline ? end : NodeSelection.create(tr.doc, start)));
  }
  view.focus();
  return true;
}

const filesIn = (data: DataTransfer | null): File[] =>
  // A copied table brings a picture of itself along.
  data?.types.includes('text/html') ? [] : [...(data?.files ?? [])];

/** Below the last block a new line begins. */
function writeBelow(view: EditorView, { target, clientY }: MouseEvent): boolean {
  const { dom, state } = view;
  const last = dom.lastElementChild;
  // Only a press on the bare area of the editor below its last block counts; one on a block has
  // that block as its target.
  if (target !== dom || !last || clientY < last.getBoundingClientRect().bottom) return false;
  // There is a line to write in already, so the browser may place the cursor.
  if (state.doc.lastChild?.type === nodes.paragraph) return false;
  const tr = state.tr.insert(state.doc.content.size, nodes.paragraph!.create());
  view.dispatch(tr.setSelection(TextSelection.atEnd(tr.doc)));
  return true;
}

/**
 * In pixels from the left edge of the item.
 */
const CHECK_WIDTH = 20;

function pressCheck(view: EditorView, { target, offsetX }: MouseEvent): boolean {
  // A press on the text of an item has its paragraph as the target, so only the item's own area
  // gets here.
  const isBox = target instanceof HTMLLIElement && target.parentElement?.className === CHECK_LIST;
  if (!isBox || offsetX > CHECK_WIDTH) return false;
  // posAtDOM gives the start of what is inside the item, and the item itself begins one before it.
  toggleCheck(view.posAtDOM(target, 0) - 1)(view.state, view.dispatch);
  return true;
}

export const editingPlugins = (options: EditingOptions): Plugin[] => [
  keys(options),
  keymap(baseKeymap),
  tableEditing({ allowTableNodeSelection: true }),
  dropCursor({ color: '#2b69d6', width: 2, class: 'yqt-document-drop' }),
  componentDrops(),
];

/** Writing goes on below a pasted table, with what stood behind the cursor. */
function endingInLine(slice: Slice, state: EditorState): Slice {
  const { content, openStart, openEnd } = slice;
  // In another table it fills the cells.
  if (openEnd > 0 || content.lastChild?.type !== nodes.table || isInTable(state)) return slice;
  // The end is open by one level, the new paragraph, so the text behind the cursor joins that
  // line. Closed, it would get a paragraph of its own.
  return new Slice(content.addToEnd(nodes.paragraph!.create()), openStart, 1);
}

export const editingProps = (options: EditingOptions): EditorProps => ({
  transformPastedHTML: (markup) => cleanPasted(markup),
  transformPasted: (slice, { state }) => endingInLine(withNewTableIds(slice), state),
  handlePaste: (view, event, slice) =>
    takeFiles(filesIn(event.clipboardData), options) || pasteCells(view, event, slice),
  // A resource is looked for first. Where there is neither one nor a file, false leaves the drop
  // to the moving of components.
  handleDrop: (view, event) => dropResource(view, event, options) || takeFiles(filesIn(event.dataTransfer), options),
  handleDOMEvents: {
    mousedown(view, event) {
      const isTaken = event.button === 0 && (pressCheck(view, event) || writeBelow(view, event));
      // Otherwise the browser would go on to set its own cursor where the press was.
      if (isTaken) event.preventDefault();
      return isTaken;
    },
  },
});

function takeFiles(files: readonly File[], options: EditingOptions): boolean {
  // With no files the paste or drop must stay open for the handlers after it.
  if (files.length === 0) return false;
  options.takeFiles(files);
  return true;
}
