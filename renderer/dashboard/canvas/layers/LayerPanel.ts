/*
 * Shows the layer tree of a canvas as a searchable, foldable list, and turns clicks, keys and
 * drags on it into calls to the canvas. The tree comes from the canvas and is never changed in
 * place: an edit goes to the canvas, and the list is redrawn when the canvas reports a new tree.
 * Each redraw flattens the tree into rows, whose positions are also the positions in the virtual
 * list, so both must change together. Selection goes both ways, with a check that stops a repeated
 * report. Folding, the search and the current row belong to the panel alone.
 */
import type { CleanHtml } from '../../../kernel/html/markup';
import './layers.css';
import { pictureOf } from '../../../charts/types/catalogue';
import type { ControlLayerNode } from '../../../contracts/dashboard';
import type { Id } from '../../../contracts/widget';
import { listenText, type Release } from '../../../widgets/base/events';
import { type ElementWrapper, h } from '../../../widgets/base/h';
import {
  CARET_RIGHT_OUTLINED_SVG,
  EYE_INVISIBLE_OUTLINED_SVG,
  EYE_OUTLINED_SVG,
  FILE_OUTLINED_SVG,
  FOLDER_OUTLINED_SVG,
  icon,
  lines,
  SEARCH_OUTLINED_SVG,
} from '../../../widgets/base/icons';
import { VirtualRows } from '../../../widgets/base/VirtualRows';
import { MAX_LAYERS } from '../../layers/layerTree';
import { findLayer, insertLayer, removeLayer } from '../../layers/nodes';
import { paletteEntry } from '../../palette';
import { isLayoutContainerType } from '../../runtime/layout/rules';
import type { CanvasSelection, DashboardCanvas } from '../contracts';
import { widgetsBelow } from '../edits/group';
import { layersOf } from '../edits/layers';
import { follow } from '../gestures/Drag';
import { say } from '../texts';
import { type Row, rowsOf } from './rows';

const ROW_HEIGHT = 30;
/** So near to the edge of the list, a dragged layer scrolls it. */
const EDGE = 24;

export const LOCKED_SVG = lines('M3.2 7.2h9.6v6.6H3.2Z', 'M5.2 7.2V4.9a2.8 2.8 0 0 1 5.6 0v2.3');
export const UNLOCKED_SVG = lines('M3.2 7.2h9.6v6.6H3.2Z', 'M5.2 7.2V4.9a2.8 2.8 0 0 1 5.4-1');

type DropPosition = 'before' | 'after' | 'inside';

/**
 * A type decides alone where there is one. Without it, a c_type of 2 takes layers, as a number or
 * as text.
 */
const takesLayers = ({ c_type, type }: ControlLayerNode): boolean =>
  type ? isLayoutContainerType(type) : Number(c_type) === 2;

/** A layer that nobody has named is called like its type. */
function nameOf({ name, type }: ControlLayerNode): string {
  // A name equal to the type counts as no name, so the text of the palette is preferred to it.
  if (name && name !== type) return name;
  return (type && paletteEntry(type)?.text) || name || type || '';
}

/** The list of layers beside a canvas, the topmost first. */
export class LayerPanel {
  readonly #search = h('input', 'lm-layers_query').attr({ type: 'search', 'aria-label': say('搜索图层') });
  readonly #list = h('div', 'lm-layers_list').attr({ role: 'tree', tabindex: 0, 'aria-label': say('图层') });
  readonly #root = h('div', 'lm-layers');
  /**
   * Rows out of view may have no element, so what rowAt returns has to be checked unless the row
   * is known to be drawn.
   */
  readonly #drawn: VirtualRows;
  readonly #releaseSearch: Release;
  #tree: readonly ControlLayerNode[];
  /**
   * What the list shows from top to bottom. The render function reads it by position, so it must
   * be set before the count is.
   */
  #rows: Row[] = [];
  /** What users have unfolded and folded here. */
  readonly #open = new Map<string, boolean>();
  /**
   * Ids as text, because the ids of nodes are turned into text wherever they are compared with it.
   */
  #selected = new Set<string>();
  /** The row at which the arrow keys stand. */
  #current = '';
  #stopDrag: Release = () => {};
  #isDestroyed = false;

  constructor(
    private readonly canvas: DashboardCanvas,
    private readonly options: { branches?: boolean } = {},
  ) {
    this.#search.attr('placeholder', say('搜索图层'));
    const search = h('label', 'lm-layers_search').children(icon(SEARCH_OUTLINED_SVG), this.#search);
    this.#root.children(search, this.#list);
    this.#drawn = new VirtualRows({
      scroller: this.#list.el,
      holderClass: 'lm-layers_rows',
      rowHeight: ROW_HEIGHT,
      render: (place) => this.#fill(h('div', 'lm-layers_row').attr('role', 'treeitem'), this.#rows[place]!).el,
    });
    this.#releaseSearch = listenText(this.#search.el, () => this.#update());
    this.#list.on('click', (event) => this.#clicked(event));
    this.#list.on('dblclick', ({ target }) => this.#rename(this.#rowAt(target)));
    this.#list.on('pointerdown', (event) => this.#pressed(event));
    this.#list.on('keydown', (event) => this.#typed(event));
    this.#tree = layersOf(canvas.getConfig());
    canvas.on('updatelayer', (tree) => {
      this.#tree = tree;
      this.#update();
    });
    canvas.on('selection', (selection) => this.#follow(selection));
    // The rows have to be made here, since #follow returns at once when nothing is selected.
    this.#update();
    this.#follow(canvas.getSelection());
  }

  get el(): HTMLElement {
    return this.#root.el;
  }

  destroy(): void {
    if (this.#isDestroyed) return;
    // The canvas may still report changes after this; the flag makes #update and #follow ignore
    // them.
    this.#isDestroyed = true;
    this.#stopDrag();
    this.#releaseSearch();
    this.#root.el.remove();
  }

  // What is shown.

  #isOpen(node: ControlLayerNode): boolean {
    // A fold made here wins over the state in the tree, also when it is false and the tree says
    // open.
    return this.#open.get(String(node.id)) ?? node.chartOpen === true;
  }

  #update(): void {
    if (this.#isDestroyed) return;
    const before = this.#rows;
    const query = this.#search.val().trim().toLowerCase();
    const { branches } = this.options;
    this.#rows = rowsOf(this.#tree, { query, branches, nameOf, isOpen: (node) => this.#isOpen(node) });
    // Equal ids at equal places mean that the elements can stay and only changed rows are filled
    // again. Otherwise the virtual list gets the new count.
    const isSameList =
      before.length === this.#rows.length && this.#rows.every(({ node }, place) => node.id === before[place]!.node.id);
    if (!isSameList) {
      this.#drawn.setCount(this.#rows.length);
      return;
    }
    this.#rows.forEach((row, place) => {
      const element = this.#drawn.rowAt(place);
      // A name that is being typed stays.
      if (element && !element.querySelector('input') && !isSameRow(row, before[place]!)) this.#fill(h(element), row);
    });
  }

  /**
   * Serves new elements as well as drawn ones, so it sets every state of the row anew and doesn't
   * count on what was there.
   */
  #fill(element: ElementWrapper, row: Row): ElementWrapper {
    const { node, depth, isOpen, isHidden } = row;
    const hasRows = takesLayers(node);
    // A layer without this flag counts as shown, in line with the click on the eye, which shows
    // only what is exactly false.
    const isShown = node.chartShow !== false;
    const isLocked = Boolean(node.chartLock);
    const button = (action: string, title: string, picture: CleanHtml, isOn: boolean) =>
      h('button', 'lm-layers_action')
        .attr({ type: 'button', tabindex: -1, 'data-action': action, title, 'aria-label': title, 'aria-pressed': isOn })
        .child(icon(picture));
    const fold = h('span', 'lm-layers_fold').attr('data-action', hasRows ? 'fold' : null);
    if (hasRows) fold.child(icon(CARET_RIGHT_OUTLINED_SVG));
    // Only of types that exist: a record may name anything as a type, and pictures are fetched.
    const picture =
      node.type && paletteEntry(node.type)
        ? h('img', 'lm-layers_picture').attr({ src: pictureOf(node.type), alt: '', draggable: 'false' })
        : icon(node.type ? FILE_OUTLINED_SVG : FOLDER_OUTLINED_SVG, 'lm-layers_picture');
    // A row that is filled again still holds its former parts.
    element.el.replaceChildren();
    // Levels for screen readers start at 1 and depths at 0: a row at depth 2 has level 3 and an
    // indent of 4 + 2 * 16 = 36 pixels.
    return element
      .attr({
        'data-id': node.id,
        'aria-level': depth + 1,
        'aria-expanded': hasRows ? isOpen : null,
        'aria-selected': this.#selected.has(String(node.id)),
      })
      .css('paddingInlineStart', `${4 + depth * 16}px`)
      .active(isHidden, 'is-hidden')
      .active(this.#current === String(node.id), 'is-current')
      .children(
        fold,
        picture,
        h('span', 'lm-layers_name').attr('title', nameOf(node)).innerText(nameOf(node)),
        button('lock', isLocked ? say('解锁') : say('锁定'), isLocked ? LOCKED_SVG : UNLOCKED_SVG, isLocked),
        button(
          'show',
          isShown ? say('隐藏') : say('显示'),
          isShown ? EYE_OUTLINED_SVG : EYE_INVISIBLE_OUTLINED_SVG,
          !isShown,
        ),
      );
  }

  /** Marks what is selected on the canvas, unfolds the way to it and brings it into view. */
  #follow({ ids, chartGroupId }: CanvasSelection): void {
    if (this.#isDestroyed) return;
    // A selected group is marked as one row, not through the widgets in it.
    const selected = chartGroupId ? [chartGroupId] : ids;
    const isSame = selected.length === this.#selected.size && selected.every((id) => this.#selected.has(id));
    // Going on with an unchanged selection would unfold groups that the user has folded since.
    if (isSame) return;
    this.#selected = new Set(selected);
    // Marks the drawn rows directly, because #update doesn't compare the selection and would pass
    // over them.
    this.#rows.forEach(({ node }, place) => {
      const row = this.#drawn.rowAt(place);
      if (row) row.ariaSelected = String(this.#selected.has(String(node.id)));
    });
    const [first] = selected;
    // During a search the marks are enough: nothing is unfolded and the list doesn't scroll away
    // from the results.
    if (first === undefined || this.#search.val()) return;
    // Opens each group above the layer, from the nearest outwards. A layer that isn't in the tree
    // has none.
    for (let above = findLayer(this.#tree, first, MAX_LAYERS)?.parent; above; above = above.parent) {
      this.#open.set(String(above.node.id), true);
    }
    this.#update();
    this.#point(first);
  }

  /**
   * Gives -1 for a layer that is folded away, filtered out by the search or gone.
   */
  #placeOf(id: string): number {
    return this.#rows.findIndex(({ node }) => String(node.id) === id);
  }

  /** Puts the arrow keys at a layer. */
  #point(id: string): void {
    // Looks up the current row when called, so the same function clears the old mark before the
    // change and sets the new one after it.
    const mark = (isCurrent: boolean) =>
      this.#drawn.rowAt(this.#placeOf(this.#current))?.classList.toggle('is-current', isCurrent);
    mark(false);
    this.#current = id;
    const place = this.#placeOf(id);
    // Scrolling may be what draws the row, so it comes before the mark. A list without height
    // isn't scrolled.
    if (place >= 0 && this.#list.el.clientHeight > 0) this.#drawn.reveal(place);
    mark(true);
  }

  /**
   * Gives nothing for a target outside the rows, such as the empty space below them.
   */
  #rowAt(target: EventTarget | null): Row | undefined {
    const { id } = (target as HTMLElement).closest<HTMLElement>('.lm-layers_row')?.dataset ?? {};
    return this.#rows.find(({ node }) => String(node.id) === id);
  }

  // What users do.

  #clicked(event: MouseEvent): void {
    const row = this.#rowAt(event.target);
    // A click into the name that is being edited must not select the layer.
    if (!row || (event.target as HTMLElement).closest('input')) return;
    const { node } = row;
    const { action } = (event.target as HTMLElement).closest<HTMLElement>('[data-action]')?.dataset ?? {};
    if (action === 'fold') this.#fold(row);
    else if (action === 'lock') this.canvas.updateControlLayerState(node.id, { chartLock: !node.chartLock });
    else if (action === 'show') this.canvas.updateControlLayerState(node.id, { chartShow: node.chartShow === false });
    else this.#select(node, event.shiftKey || event.ctrlKey || event.metaKey);
  }

  #fold({ node, isOpen }: Row): void {
    this.#open.set(String(node.id), !isOpen);
    this.#update();
    const place = this.#placeOf(String(node.id));
    // When rows come or go, #update sets only the count, so the arrow and state of the group
    // itself are filled here. The group must still be listed and drawn.
    this.#fill(h(this.#drawn.rowAt(place)!), this.#rows[place]!);
  }

  #select(node: ControlLayerNode, isMore = false): void {
    const id = String(node.id);
    // Taken before the canvas is told, as its report replaces the set. With inner selected, adding
    // a gives inner and a, and doing so again leaves inner.
    const others: Id[] = [...this.#selected].filter((one) => one !== id);
    if (isMore) this.canvas.select(this.#selected.has(id) ? others : [...others, id]);
    else this.canvas.selectControlLayer(node);
    // Needed besides #follow, which points at the first selected layer and does nothing of the
    // kind during a search.
    this.#point(id);
    const ids = widgetsBelow(this.canvas.getConfig(), [node]);
    // They may lie on a tab that is closed, and out of view on a long page.
    this.canvas.activateSelectionSlots(ids);
    // Only the first widget is scrolled to, as several may not fit into view together.
    for (const own of ids.slice(0, 1)) {
      this.canvas.getControlElement(own)?.scrollIntoView({ block: 'nearest', inline: 'nearest' });
    }
  }

  #rename(row: Row | undefined): void {
    const element = row && this.#drawn.rowAt(this.#rows.indexOf(row));
    const name = element?.querySelector('.lm-layers_name');
    // Also ends here when the name is already being edited, since the field has taken the place of
    // the name.
    if (!row || !name) return;
    const field = h('input', 'lm-layers_input').val(nameOf(row.node)).attr('aria-label', say('图层名称'));
    let isDone = false;
    const finish = (text: string) => {
      // Removing the focused field can fire blur, which would finish a second time.
      if (isDone) return;
      isDone = true;
      // Has to be asked before the field is removed. If the user has clicked elsewhere, the focus
      // stays there.
      const hadFocus = document.activeElement === field.el;
      field.el.replaceWith(name);
      if (hadFocus) this.#list.el.focus({ preventScroll: true });
      // An empty or unchanged text writes nothing, which is why Escape finishes with an empty one.
      if (text && text !== nameOf(row.node)) this.canvas.updateControlLayerState(row.node.id, { name: text });
    };
    field.on('blur', () => finish(field.val().trim()));
    field.on('keydown', (event) => {
      // Enter may only confirm a composed character here, not the name.
      if (event.isComposing) return;
      // Otherwise the list would hear the key too, and Backspace in the name would delete the
      // selected widgets.
      event.stopPropagation();
      if (event.key === 'Enter') finish(field.val().trim());
      else if (event.key === 'Escape') finish('');
    });
    name.replaceWith(field.el);
    field.el.focus();
    field.el.select();
  }

  #typed(event: KeyboardEvent): void {
    if (event.ctrlKey || event.metaKey || event.altKey) return;
    // Without a current row this is -1: ArrowDown then starts at the first row and ArrowUp at the
    // last. At either end of the list the arrows do nothing.
    const place = this.#placeOf(this.#current);
    const row = this.#rows[place];
    const go = (to: Row | undefined) => to && this.#point(String(to.node.id));
    const actions: Record<string, () => unknown> = {
      ArrowDown: () => go(this.#rows[place + 1]),
      ArrowUp: () => go(this.#rows[place < 0 ? this.#rows.length - 1 : place - 1]),
      ArrowRight: () => row && takesLayers(row.node) && (row.isOpen ? go(this.#rows[place + 1]) : this.#fold(row)),
      // Folds an open group, or else goes to the nearest row above with a smaller depth, its
      // parent: with depths 0, 1, 2, 2, the last row leads to the second.
      ArrowLeft: () => {
        if (row?.isOpen && takesLayers(row.node)) this.#fold(row);
        else go(this.#rows.slice(0, Math.max(0, place)).findLast(({ depth }) => depth < (row?.depth ?? 0)));
      },
      Enter: () => row && this.#select(row.node, event.shiftKey),
      F2: () => this.#rename(row),
      // As on the canvas, which doesn't hear the keys of a list.
      Delete: () => this.canvas.deleteSelection(),
      Backspace: () => this.canvas.deleteSelection(),
      Escape: () => this.canvas.clearSelection(),
    };
    if (!Object.hasOwn(actions, event.key)) return;
    event.preventDefault();
    actions[event.key]!();
  }

  // Layers that are dragged to another place of the list.

  #pressed(press: PointerEvent): void {
    const target = press.target as HTMLElement;
    const row = this.#rowAt(target);
    if (press.button !== 0 || !row || target.closest('[data-action], input')) return;
    this.#stopDrag();
    let drop: { target: Row; position: DropPosition } | undefined;
    // Kept for scroll, which needs the place of the pointer while it rests and sends no events.
    let last = press;
    let frame = 0;
    // Removes the old mark before looking for the new place, so a pointer over no valid row leaves
    // none.
    const show = () => {
      this.#list.el.querySelector('[data-drop]')?.removeAttribute('data-drop');
      drop = this.#dropAt(last, row);
      if (drop) this.#drawn.rowAt(this.#rows.indexOf(drop.target))!.dataset.drop = drop.position;
    };
    // Runs once a frame during a drag. In a list from 100 to 600, a pointer at 110 is above 124
    // and scrolls up by 8 pixels.
    const scroll = () => {
      const { top, bottom } = this.#list.box();
      const way = last.clientY < top + EDGE ? -1 : last.clientY > bottom - EDGE ? 1 : 0;
      const { scrollTop } = this.#list.el;
      this.#list.el.scrollTop += way * 8;
      // Other rows now lie under the resting pointer, so the place to drop is looked up again. At
      // the end of the list nothing moves and this is skipped.
      if (this.#list.el.scrollTop !== scrollTop) show();
      frame = requestAnimationFrame(scroll);
    };
    // Shared by drop and cancel. It clears the marks but not the chosen place, which drop still
    // reads afterwards.
    const end = () => {
      cancelAnimationFrame(frame);
      this.#root.removeClass('is-dragging');
      this.#list.el.querySelector('[data-drop]')?.removeAttribute('data-drop');
    };
    this.#stopDrag = follow(press, {
      start: () => {
        this.#root.addClass('is-dragging');
        getSelection()?.removeAllRanges();
        frame = requestAnimationFrame(scroll);
      },
      move: (event) => {
        last = event;
        show();
      },
      drop: () => {
        end();
        if (drop) this.#move(row.node, drop.target.node, drop.position);
      },
      cancel: end,
    });
  }

  /** The quarters above and below mean before and after a layer, the middle of a group or container inside. */
  #dropAt({ clientX, clientY }: PointerEvent, { node }: Row): typeof drop {
    const list = this.#list.box();
    const isOver = clientX >= list.left && clientX <= list.right && clientY >= list.top && clientY <= list.bottom;
    // Asks for what lies there now, because after scrolling the target of the last event may be
    // another row.
    const element = isOver && document.elementFromPoint(clientX, clientY);
    const target = element ? this.#rowAt(element) : undefined;
    let drop: { target: Row; position: DropPosition } | undefined;
    // A layer can't go beside or into itself, nor anywhere among the layers below it.
    if (!target || target.node.id === node.id || findLayer(node.children, target.node.id, MAX_LAYERS)) return drop;
    const { top, height } = this.#drawn.rowAt(this.#rows.indexOf(target))!.getBoundingClientRect();
    // In a row of 30 pixels, 9 below its top give 0.3: inside for a group, before for a plain
    // layer, whose halves decide alone.
    const share = (clientY - top) / height;
    const isInside = takesLayers(target.node) && share >= 0.25 && share <= 0.75;
    drop = { target, position: isInside ? 'inside' : share < 0.5 ? 'before' : 'after' };
    return drop;
  }

  #move(node: ControlLayerNode, target: ControlLayerNode, position: DropPosition): void {
    // Takes the layer out first and inserts it into what remains. The target is still there, as
    // #dropAt refuses those within the moved layer.
    const { nodes, node: moved } = removeLayer(this.#tree, node.id, MAX_LAYERS);
    const next = moved && insertLayer(nodes, target.id, moved, position, MAX_LAYERS);
    // Somebody else may have deleted the target meanwhile.
    if (!next || next === nodes) return;
    // Shows the moved layer where it has gone, even if the group was folded.
    if (position === 'inside') this.#open.set(String(target.id), true);
    this.canvas.updateControlLayer([...next]);
  }
}

/**
 * Compares what #fill draws from the tree and the folds; anything new it draws from them must be
 * added here. The selection and the current row are missing because #follow and #point mark them.
 * The caller has already compared the ids.
 */
const isSameRow = (row: Row, before: Row): boolean =>
  row.depth === before.depth &&
  row.isOpen === before.isOpen &&
  row.isHidden === before.isHidden &&
  (['name', 'type', 'chartShow', 'chartLock'] as const).every((key) => row.node[key] === before.node[key]);
