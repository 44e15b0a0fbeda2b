import type { AssetAnalysis, DocumentAsset } from '../../../services/agent/knowledge';
import type { Id, Page } from '../../../services/agent/request';

export interface ShownAsset extends DocumentAsset {
  /** An object address of the picture. */
  previewUrl?: string;
}

export interface AssetPage {
  records: ShownAsset[];
  total: number;
}

interface Calls {
  getDocumentAssets(id: Id, query: { page: number; page_size: number }): Promise<Page<DocumentAsset>>;
  getDocumentAssetBlobUrl(id: Id, assetId: Id): Promise<string>;
  analyzeDocumentAsset(id: Id, assetId: Id): Promise<AssetAnalysis>;
  getDocumentAssetAnalysis(id: Id, assetId: Id): Promise<AssetAnalysis>;
}

export interface AssetState extends AssetPage {
  document?: Id;
  page: number;
  isLoading: boolean;
  /** One at a time. */
  analysing?: Id;
}

export const ASSET_PAGE_SIZE = 8;

const order = ({ source_page = 0, id }: ShownAsset) => `${String(source_page).padStart(6, '0')} ${id}`;
const sortAssets = (assets: readonly ShownAsset[]): ShownAsset[] =>
  [...assets].sort((one, other) => order(one).localeCompare(order(other), undefined, { numeric: true }));

/** The pictures in the documents of a base. Each page and each picture is read once. */
export class AssetPages {
  #state: AssetState = { records: [], total: 0, page: 1, isLoading: false };
  readonly #listeners = new Set<() => void>();
  readonly #pages = new Map<string, AssetPage>();
  readonly #previews = new Map<string, string>();
  #request = 0;
  #isClosed = false;

  constructor(
    private readonly calls: Calls,
    private readonly wait: () => Promise<void>,
  ) {}

  readonly subscribe = (listener: () => void): (() => void) => {
    this.#listeners.add(listener);
    return () => this.#listeners.delete(listener);
  };
  readonly getSnapshot = (): AssetState => this.#state;

  async show(document: Id, page = 1, { force = false } = {}): Promise<void> {
    this.#request += 1;
    const own = this.#request;
    const key = pageKey(document, page);
    const known = force ? undefined : this.#pages.get(key);
    if (known) return this.#set({ document, page, isLoading: false, ...known });
    this.#set({ document, page, isLoading: true, records: [], total: 0 });
    try {
      const answer = await this.#read(document, page);
      if (own === this.#request) this.#set(answer);
    } catch {
      if (own === this.#request) this.#set({ records: [], total: 0 });
    }
    if (own === this.#request) this.#set({ isLoading: false });
  }

  /** Gives whether the picture was understood; nothing when the tab has gone meanwhile. */
  async analyse(asset: ShownAsset): Promise<boolean | undefined> {
    const { document, page, analysing } = this.#state;
    if (document === undefined || analysing !== undefined) return undefined;
    this.#set({ analysing: asset.id });
    this.#merge(document, page, { ...asset, status: 'processing', error_message: '' });
    let isUnderstood = false;
    try {
      let job = await this.calls.analyzeDocumentAsset(document, asset.id);
      while (!this.#isClosed && (job.job_status === 'queued' || job.job_status === 'running')) {
        await this.wait();
        if (this.#isClosed) return undefined;
        job = await this.calls.getDocumentAssetAnalysis(document, asset.id);
      }
      isUnderstood = job.job_status === 'succeeded';
      if (isUnderstood && job.asset) this.#merge(document, page, job.asset);
    } catch {
      // what the server knows of it is read below
    }
    if (this.#isClosed) return undefined;
    if (!isUnderstood) await this.#refresh(document, page);
    this.#set({ analysing: undefined });
    return isUnderstood;
  }

  /** Releases the pictures. */
  close(): void {
    this.#isClosed = true;
    this.#request += 1;
    for (const address of this.#previews.values()) URL.revokeObjectURL(address);
    this.#previews.clear();
  }

  /** Into the page that holds the asset, which need not be the one on show. */
  #merge(document: Id, page: number, asset: DocumentAsset): void {
    const key = pageKey(document, page);
    const known = this.#pages.get(key);
    if (!known) return;
    const records = sortAssets(known.records.map((one) => (one.id === asset.id ? { ...one, ...asset } : one)));
    this.#pages.set(key, { ...known, records });
    if (this.#state.document === document && this.#state.page === page) this.#set({ records });
  }

  async #refresh(document: Id, page: number): Promise<void> {
    if (this.#state.document === document && this.#state.page === page)
      return this.show(document, page, { force: true });
    this.#pages.delete(pageKey(document, page)); // its next visitor reads it anew
  }

  async #read(document: Id, page: number): Promise<AssetPage> {
    const { results, count } = await this.calls.getDocumentAssets(document, { page, page_size: ASSET_PAGE_SIZE });
    const records = await Promise.all(
      sortAssets(results ?? []).map(async (asset) => ({ ...asset, previewUrl: await this.#preview(document, asset) })),
    );
    const answer = { records, total: count || records.length };
    this.#pages.set(pageKey(document, page), answer);
    return answer;
  }

  async #preview(document: Id, { id, mime_type }: DocumentAsset): Promise<string | undefined> {
    if (!mime_type?.startsWith('image/')) return undefined;
    const key = `${document}/${id}`;
    const known = this.#previews.get(key);
    if (known) return known;
    try {
      const address = await this.calls.getDocumentAssetBlobUrl(document, id);
      if (this.#isClosed) URL.revokeObjectURL(address);
      else this.#previews.set(key, address);
      return address;
    } catch {
      return undefined; // the asset shows without its picture
    }
  }

  #set(change: Partial<AssetState>): void {
    if (this.#isClosed) return;
    this.#state = { ...this.#state, ...change };
    for (const listener of [...this.#listeners]) listener();
  }
}

const pageKey = (document: Id, page: number) => `${document}/${page}/${ASSET_PAGE_SIZE}`;
