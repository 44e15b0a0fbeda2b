import { type CSSProperties, type FocusEvent, type ReactNode, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { flushSync } from 'react-dom';

/** Where a card stands, for the eye and for screen readers. */
export interface CardPlace {
  style: CSSProperties;
  'aria-posinset': number;
  'aria-setsize': number;
}

interface ContentGridProps<Item> {
  items: readonly Item[];
  /** Draws the item's `<li>`. */
  cardOf(item: Item, place: CardPlace): ReactNode;
}

/** Rows that exist above the view, and as many below it. */
const SPARE_ROWS = 6;

interface View {
  columns: number;
  firstRow: number;
  endRow: number;
}

const isSameView = (one: View, other: View) =>
  one.columns === other.columns && one.firstRow === other.firstRow && one.endRow === other.endRow;

/** Equally high cards, in as many columns as there is room for. Only those in view exist, and the one with the focus. */
export function ContentGrid<Item>({ items, cardOf }: ContentGridProps<Item>) {
  const list = useRef<HTMLUListElement>(null);
  const [{ columns, firstRow, endRow }, setView] = useState<View>({ columns: 1, firstRow: 0, endRow: 0 });
  const [focused, setFocused] = useState(-1);
  // While the list scrolls, cards that stay are not drawn again.
  const cards = useMemo(() => new Map<number, ReactNode>(), [items, cardOf, columns]);
  const rows = Math.ceil(items.length / columns);

  useLayoutEffect(() => {
    const box = list.current;
    if (!box) return undefined;
    const look = () => {
      const { top, height } = box.getBoundingClientRect();
      if (!height) return; // on a hidden page
      const rowHeight = height / rows;
      const next = {
        // Columns that the list itself lays out. Those that are there only for cards of a wider list have no width.
        columns: getComputedStyle(box).gridTemplateColumns.split(' ').filter(parseFloat).length,
        firstRow: Math.floor(-top / rowHeight) - SPARE_ROWS,
        endRow: Math.ceil((innerHeight - top) / rowHeight) + SPARE_ROWS,
      };
      setView((view) => (isSameView(view, next) ? view : next));
    };
    const drawAtOnce = () => flushSync(look); // in the frame that shows the new place
    look();
    const observer = new ResizeObserver(look);
    observer.observe(box);
    window.addEventListener('resize', look);
    document.addEventListener('scroll', drawAtOnce, { capture: true, passive: true }); // whatever scrolls around the list
    return () => {
      observer.disconnect();
      window.removeEventListener('resize', look);
      document.removeEventListener('scroll', drawAtOnce, { capture: true });
    };
  }, [items, rows]);

  function followFocus({ target, currentTarget }: FocusEvent): void {
    const card = [...currentTarget.children].find((one) => one.contains(target));
    if (card) setFocused(Number(card.ariaPosInSet) - 1); // not for a menu that a card has opened elsewhere
  }

  function draw(item: Item, place: number): ReactNode {
    const row = Math.floor(place / columns);
    if (place !== focused && (row < firstRow || row >= endRow)) return null;
    const known = cards.get(place);
    if (known) return known;
    const card = cardOf(item, {
      style: { gridArea: `${row + 1} / ${(place % columns) + 1}` },
      'aria-posinset': place + 1,
      'aria-setsize': items.length,
    });
    cards.set(place, card);
    return card;
  }

  return (
    <ul ref={list} style={{ '--yqt-content-rows': rows } as CSSProperties} onFocusCapture={followFocus}>
      {items.map(draw)}
    </ul>
  );
}
