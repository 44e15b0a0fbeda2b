/** The parts of a word-processor file: a packed folder of XML files and pictures that name each other. */
import { runFileWorker } from '../../../platform/fileWorker';
import type { WordText } from './wordText';

export interface PackedFile {
  /** Of the part with the text. */
  path: string;
  text: WordText;
  parts: ReadonlyMap<string, string>;
  pictures: ReadonlyMap<string, Blob>;
}

export const unpackFile = (file: Blob, signal: AbortSignal): Promise<PackedFile> =>
  runFileWorker(new Worker(new URL('./unpack.worker.ts', import.meta.url), { type: 'module' }), file, signal);

export const readXml = (xml: string): Element =>
  new DOMParser().parseFromString(xml, 'application/xml').documentElement;

interface Relation {
  type: string;
  /** The path of another part, or an address outside the file. */
  target: string;
}

/** One part, with what it refers to. */
export class OfficePart {
  readonly #relations = new Map<string, Relation>();

  constructor(
    private readonly parts: ReadonlyMap<string, string>,
    private readonly path: string,
  ) {
    const [name = ''] = path.split('/').slice(-1);
    const folder = path.slice(0, path.length - name.length);
    const relations = parts.get(`${folder}_rels/${name}.rels`);
    for (const entry of relations ? readXml(relations).children : []) {
      const target = entry.getAttribute('Target') ?? '';
      const isOutside = entry.getAttribute('TargetMode') === 'External';
      this.#relations.set(entry.getAttribute('Id') ?? '', {
        type: entry.getAttribute('Type')?.split('/').at(-1) ?? '',
        target: isOutside ? target : pathFrom(path, target),
      });
    }
  }

  get root(): Element | undefined {
    const xml = this.parts.get(this.path);
    return xml === undefined ? undefined : readXml(xml);
  }

  target(id: string | null | undefined): string | undefined {
    return this.#relations.get(id ?? '')?.target;
  }

  /** The part that this one uses as its "styles" or "numbering", for instance. */
  part(type: string): OfficePart | undefined {
    const found = [...this.#relations.values()].find((relation) => relation.type === type);
    return found && new OfficePart(this.parts, found.target);
  }
}

/** Empty for a target that is no path. */
function pathFrom(path: string, target: string): string {
  try {
    return decodeURI(new URL(target, `file:///${path}`).pathname.slice(1));
  } catch {
    return '';
  }
}
