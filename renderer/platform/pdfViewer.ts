import type { PDFDocumentProxy } from 'pdfjs-dist';

type PdfViewer = typeof import('pdfjs-dist');

export type { PDFDocumentProxy, RenderTask } from 'pdfjs-dist';

/** Reads the library's own files from where the client keeps them. */
class PackagedData {
  async fetch({ filename }: { filename: string }): Promise<Uint8Array> {
    const { pdfData } = await import('./pdfData');
    const address = pdfData.get(filename);
    const response = address ? await fetch(address) : undefined;
    if (!response?.ok) throw new Error(`The PDF viewer lacks ${filename}`);
    return new Uint8Array(await response.arrayBuffer());
  }
}

/** Opens a document; the library runs no code that comes with it. */
export async function openPdfDocument(data: ArrayBuffer): Promise<PDFDocumentProxy> {
  const { getDocument } = await loadPdfViewer();
  const packaged = { cMapUrl: '/', standardFontDataUrl: '/', wasmUrl: '/' }; // names only: the reader finds the files
  const options = { data, ...packaged, useWorkerFetch: false, isEvalSupported: false, BinaryDataFactory: PackagedData };
  return getDocument(options).promise;
}

let viewer: Promise<PdfViewer> | undefined;

/** The library that draws PDF pages, loaded with the first document. */
export function loadPdfViewer(): Promise<PdfViewer> {
  viewer ??= load();
  return viewer;
}

async function load(): Promise<PdfViewer> {
  const [library, { default: worker }] = await Promise.all([
    import('pdfjs-dist'),
    import('pdfjs-dist/build/pdf.worker.min.mjs?url'),
  ]);
  library.GlobalWorkerOptions.workerSrc = worker;
  return library;
}
