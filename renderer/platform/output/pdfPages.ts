/** PDF files whose pages are pictures. */
import type { jsPDF, jsPDFOptions } from 'jspdf';

export interface PdfPage {
  /** A JPEG. Pages with the same one share it in the file. */
  picture: Blob;
  x?: number;
  y?: number;
  width: number;
  height: number;
}

export interface PdfPaper {
  /** Of all sizes and places. */
  unit: 'mm' | 'pt' | 'px';
  format: 'a4' | [width: number, height: number];
  isLandscape?: boolean;
}

/** A file with these pages, in their order. */
export async function writePdf(pages: readonly PdfPage[], paper: PdfPaper): Promise<Blob> {
  const { document, place } = await newPdf(paper);
  for (const [number, page] of pages.entries()) {
    if (number > 0) document.addPage();
    await place(page);
  }
  return document.output('blob');
}

const A4 = { width: 210, height: 297 };

/** A file that shows one JPEG over the whole width of A4 pages, as many as its height takes. */
export async function writePicturePdf(picture: Blob): Promise<Blob> {
  const { document, place, sizeOf } = await newPdf({ unit: 'mm', format: 'a4' });
  const size = await sizeOf(picture);
  const height = (size.height * A4.width) / size.width;
  await place({ picture, width: A4.width, height });
  const lessThanPoint = (0.99 * A4.width) / size.width; // what rounding has left over gets no page
  for (let shown = A4.height; height - shown > lessThanPoint; shown += A4.height) {
    document.addPage();
    await place({ picture, y: -shown, width: A4.width, height });
  }
  return document.output('blob');
}

async function newPdf({ unit, format, isLandscape = false }: PdfPaper) {
  const { jsPDF: Document } = await import('jspdf');
  const hotfixes = unit === 'px' ? ['px_scaling'] : [];
  const options: jsPDFOptions = { unit, format, orientation: isLandscape ? 'landscape' : 'portrait', hotfixes };
  const document: jsPDF = new Document(options);
  const known = new Map<Blob, { bytes: Uint8Array; name: string }>();
  const read = async (picture: Blob) => {
    const entry = known.get(picture) ?? {
      bytes: new Uint8Array(await picture.arrayBuffer()),
      name: `picture${known.size}`,
    };
    known.set(picture, entry);
    return entry;
  };
  return {
    document,
    sizeOf: async (picture: Blob) => document.getImageProperties((await read(picture)).bytes),
    async place({ picture, x = 0, y = 0, width, height }: PdfPage) {
      const { bytes, name } = await read(picture);
      document.addImage({ imageData: bytes, format: 'JPEG', x, y, width, height, alias: name } as never);
    },
  };
}
