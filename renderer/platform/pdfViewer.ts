type PdfViewer = typeof import('pdfjs-dist');

export type { PDFDocumentProxy, RenderTask } from 'pdfjs-dist';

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
