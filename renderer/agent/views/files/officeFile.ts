/** The parts of a word-processor file: a packed folder of XML files and pictures that name each other. */
import { runFileWorker } from './runFileWorker';

export type PackedFiles = ReadonlyMap<string, Uint8Array<ArrayBuffer>>;

export const unpackFile = (file: Blob, signal: AbortSignal): Promise<PackedFiles> =>
  runFileWorker(new Worker(new URL('./unpack.worker.ts', import.meta.url), { type: 'module' }), file, signal);

interface Relation {
  type: string;
  /** The path of another part, or an address outside the file. */
  target: string;
}

/** One part, with what it refers to. */
export class OfficePart {
  readonly #relations = new Map<string, Relation>();

  constructor(
    private readonly files: PackedFiles,
    private readonly path = '',
  ) {
    const [name = ''] = path.split('/').slice(-1);
    const folder = path.slice(0, path.length - name.length);
    for (const entry of this.read(`${folder}_rels/${name}.rels`)?.children ?? []) {
      const target = entry.getAttribute('Target') ?? '';
      const isOutside = entry.getAttribute('TargetMode') === 'External';
      this.#relations.set(entry.getAttribute('Id') ?? '', {
        type: entry.getAttribute('Type')?.split('/').at(-1) ?? '',
        target: isOutside ? target : decodeURI(new URL(target, `file:///${path}`).pathname.slice(1)),
      });
    }
  }

  get root(): Element | undefined {
    return this.read(this.path);
  }

  target(id: string | null | undefined): string | undefined {
    return this.#relations.get(id ?? '')?.target;
  }

  /** The part that this one uses as its "styles" or "numbering", for instance. */
  part(type: string): OfficePart | undefined {
    const found = [...this.#relations.values()].find((relation) => relation.type === type);
    return found && new OfficePart(this.files, found.target);
  }

  private read(path: string): Element | undefined {
    const bytes = this.files.get(path);
    return bytes && new DOMParser().parseFromString(new TextDecoder().decode(bytes), 'application/xml').documentElement;
  }
}
