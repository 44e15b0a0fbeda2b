import { listenDrag } from '../../../widgets/base/drag';

interface SortOptions {
  /** Selects the part of an entry by which it is dragged; usually all of it. */
  handle?: string;
  /** Hears when an entry has got another place. */
  onEnd?(change: { item: HTMLElement; oldIndex: number; newIndex: number }): void;
}

/** Lets readers put the entries of a list in another order. The returned function ends that. */
export function sortList(list: HTMLElement, { handle, onEnd }: SortOptions = {}): () => void {
  const entries = () => [...list.children] as HTMLElement[];
  let item: HTMLElement | undefined;
  let oldIndex = -1;
  return listenDrag(list, {
    start({ target }) {
      const pressed = target as Element;
      item = entries().find((entry) => entry.contains(pressed));
      oldIndex = item ? entries().indexOf(item) : -1;
      return item !== undefined && (!handle || item.contains(pressed.closest(handle)));
    },
    move({ clientX, clientY }) {
      const over = entries().find((entry) => {
        const { left, right, top, bottom } = entry.getBoundingClientRect();
        return clientX >= left && clientX <= right && clientY >= top && clientY <= bottom;
      });
      if (!item || !over || over === item) return;
      if (entries().indexOf(over) > entries().indexOf(item)) over.after(item);
      else over.before(item);
    },
    end() {
      const newIndex = item ? entries().indexOf(item) : oldIndex;
      if (item && newIndex !== oldIndex) onEnd?.({ item, oldIndex, newIndex });
      item = undefined;
    },
  });
}
