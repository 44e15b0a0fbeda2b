/** What a cell shows once it is there: a photograph, a code, rich text. */
export interface LatePicture {
  image: HTMLImageElement;
  width: number;
  height: number;
  /** Its address lets nobody read it: a canvas that shows it can't be printed. */
  isForeign?: boolean;
}

interface Entry {
  picture?: LatePicture;
  isBroken?: boolean;
  loading: Promise<void>;
  /** The cells that show it, by "row,column". */
  cells: Map<string, CellPlace>;
}

export type CellPlace = [row: number, column: number];

/** Rows around the view whose pictures are kept. */
const KEPT_ROWS = 50;
const AT_ONCE = 6;

/** The pictures of a sheet. Cells that show the same share one, and it goes when they are far out of view. */
export class LatePictures {
  private readonly known = new Map<string, Entry>();
  private readonly waiting: (() => Promise<void>)[] = [];
  private running = 0;

  /** `arrived` hears which cells can be painted now. */
  constructor(private readonly arrived: (cells: Iterable<CellPlace>) => void) {}

  /** The picture with this key, loaded when nobody has asked for it yet. */
  get(key: string, load: () => Promise<LatePicture>, row: number, column: number): Readonly<Entry> {
    const known = this.known.get(key);
    const entry: Entry = known ?? { loading: Promise.resolve(), cells: new Map() };
    entry.cells.set(`${row},${column}`, [row, column]);
    if (!known) {
      this.known.set(key, entry);
      entry.loading = this.start(entry, load);
    }
    return entry;
  }

  /** Drops the pictures that only cells far from these rows show. */
  keepNear(firstRow: number, lastRow: number): void {
    for (const [key, { cells }] of this.known) {
      for (const [place, [row]] of cells) {
        if (row < firstRow - KEPT_ROWS || row > lastRow + KEPT_ROWS) cells.delete(place);
      }
      if (cells.size === 0) this.known.delete(key);
    }
  }

  /** Another sheet is shown, or none any more. */
  clear(): void {
    for (const { cells } of this.known.values()) cells.clear();
    this.known.clear();
  }

  private start(entry: Entry, load: () => Promise<LatePicture>): Promise<void> {
    return new Promise((resolve) => {
      this.waiting.push(async () => {
        // Who scrolls past a thousand pictures wants to see none of them.
        if (entry.cells.size > 0) {
          try {
            entry.picture = await load();
          } catch (error) {
            entry.isBroken = true;
            console.error('[report picture]', error);
          }
        }
        resolve();
        if (entry.cells.size > 0) this.arrived(entry.cells.values());
      });
      this.next();
    });
  }

  private next(): void {
    if (this.running >= AT_ONCE) return;
    const task = this.waiting.shift();
    if (!task) return;
    this.running++;
    void task().finally(() => {
      this.running--;
      this.next();
    });
  }
}
