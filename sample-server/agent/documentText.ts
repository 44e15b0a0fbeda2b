/*
 * Turns the bytes of an uploaded document into plain text, and cuts such text into pieces. The
 * ending of the file name alone picks the way: a PDF is read with pdfjs, docx and pptx are
 * unzipped and their markup is searched for text, workbooks are written out row by row, and
 * anything else is decoded as text. The result is a list of strings, one for each page, slide or
 * worksheet. Cutting is a step of its own that works on one string and keeps no state.
 */
import { createRequire } from 'node:module';
import { dirname, join } from 'node:path';
import { strFromU8, unzipSync } from 'fflate';
import { decodeText } from '../../renderer/kernel/decodeText';
import { sheetNames, worksheetOf } from '../workbooks';

const ENTITIES: Record<string, string> = { amp: '&', lt: '<', gt: '>', quot: '"', apos: "'" };

/** The paragraphs of an office document's part: "w:t" in texts, "a:t" on slides. */
const paragraphsOf = (markup: string): string =>
  markup
    .split(/<\/[aw]:p>/)
    .map((paragraph) =>
      [...paragraph.matchAll(/<[aw]:t(?: [^>]*)?>([^<]*)</g)]
        .map(([, text = '']) => text.replace(/&(\w+);/g, (whole, name) => ENTITIES[name] ?? whole))
        .join(''),
    )
    .filter(Boolean)
    .join('\n');

function officePages(content: Buffer, part: RegExp): string[] {
  const files = Object.entries(unzipSync(content, { filter: ({ name }) => part.test(name) }));
  // Sorted by number, since by name slide10 would come before slide2. A name without digits counts
  // as 0.
  const numberOf = (name: string) => Number(/\d+/.exec(name)?.[0] ?? 0);
  return files
    .sort(([one], [other]) => numberOf(one) - numberOf(other))
    .map(([, bytes]) => paragraphsOf(strFromU8(bytes)));
}

async function pdfPages(content: Buffer): Promise<string[]> {
  const { getDocument } = await import('pdfjs-dist/legacy/build/pdf.mjs');
  const folder = dirname(createRequire(import.meta.url).resolve('pdfjs-dist/package.json'));
  // A copy, as pdfjs may hand its data over to a worker, which would empty the caller's buffer.
  const data = new Uint8Array(content);
  const task = getDocument({ data, cMapUrl: join(folder, 'cmaps/'), verbosity: 0 });
  try {
    const document = await task.promise;
    const pages: string[] = [];
    for (let number = 1; number <= document.numPages; number++) {
      const { items } = await (await document.getPage(number)).getTextContent();
      pages.push(items.map((item) => ('str' in item ? item.str + (item.hasEOL ? '\n' : '') : '')).join(''));
    }
    return pages;
  } finally {
    // Runs after a failure, too, so that a broken PDF does not leave its task open.
    await task.destroy();
  }
}

/** Each row says what its columns are called: it is found, and understood, alone. */
const workbookPages = (content: Buffer): string[] =>
  sheetNames(content).map((name) => {
    const { columns, data } = worksheetOf(content, name, 1);
    // Empty cells are left out with their column's name: a row of East, null and 5 gives only two
    // entries.
    const lines = data.map((row) =>
      row.flatMap((value, place) => (value === null ? [] : `${columns[place]}: ${value}`)).join('; '),
    );
    return [name, ...lines].join('\n');
  });

/** The text of a document that somebody has uploaded, page by page. */
export async function pagesOf(name: string, content: Buffer): Promise<string[]> {
  // A name without a dot is taken as its own ending, so "README" goes to the default.
  switch (name.split('.').at(-1)?.toLowerCase()) {
    case 'pdf':
      return pdfPages(content);
    case 'docx':
      return officePages(content, /^word\/document\.xml$/);
    case 'pptx':
      return officePages(content, /^ppt\/slides\/slide\d+\.xml$/);
    case 'xlsx':
    case 'xls':
      return workbookPages(content);
    default:
      return [decodeText(content)];
  }
}

/** Cuts a page into pieces of about this length, where a line or a sentence ends. */
export function cutText(text: string, size: number): string[] {
  const pieces: string[] = [];
  // The lookbehind leaves each sign with the part before it. A full stop needs a space after it,
  // so "3.5" stays whole.
  for (const part of text.split(/(?<=\n|[。！？]|[.!?] )/)) {
    const last = pieces.at(-1);
    // Only a part that does not fit is cut by length: with a size of 10, one of 25 characters
    // gives 10, 10 and 5. The next part may still be added to the last of them.
    if (last !== undefined && last.length + part.length <= size) pieces[pieces.length - 1] = last + part;
    else pieces.push(...(part.match(new RegExp(`[^]{1,${size}}`, 'g')) ?? []));
  }
  return pieces.map((piece) => piece.trim()).filter(Boolean);
}
