import type { PaletteEntry } from '../../../contracts/designer';
import type { ElementWrapper } from '../../../widgets/base/h';

/** Under this type palettes hand over what is dragged out of them. */
export const DRAGGED = 'chart_params';

/** Takes the entries of a palette that are dropped on the page. Whatever can't be read changes nothing. */
export function takeDrops(
  view: ElementWrapper,
  drop: (entry: PaletteEntry, clientX: number, clientY: number) => void,
): void {
  view.on('dragover', (event) => {
    if (event.dataTransfer?.types.includes(DRAGGED)) event.preventDefault();
  });
  view.on('drop', (event) => {
    if (!event.dataTransfer?.types.includes(DRAGGED)) return;
    event.preventDefault();
    const entry = readEntry(event.dataTransfer.getData(DRAGGED));
    if (entry) drop(entry, event.clientX, event.clientY);
  });
}

function readEntry(text: string): PaletteEntry | undefined {
  try {
    const entry: unknown = JSON.parse(text);
    const { type, text: name = '', pageId } = (entry ?? {}) as Partial<PaletteEntry>;
    if (typeof type !== 'string' || !type) return undefined;
    return { type, text: String(name), ...(pageId !== undefined && { pageId: String(pageId) }) };
  } catch {
    return undefined;
  }
}
