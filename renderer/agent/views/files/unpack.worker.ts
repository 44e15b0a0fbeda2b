/** Unpacks a word-processor file beside the page, which a large or a broken file would hold up. */
import { unzipSync } from 'fflate';
import { answerWith } from '../../../platform/fileWorker';
import type { PackedFile } from './officeFile';
import { cutWordText } from './wordText';

const PICTURE_TYPES: Record<string, string> = { svg: 'image/svg+xml' };
/**
 * Parts with other endings, such as embedded fonts, are never unpacked and so take nothing from
 * MOST_BYTES.
 */
const WANTED = /\.(xml|rels|png|jpe?g|gif|bmp|webp|svg)$/i;
const MOST_BYTES = 200 * 1024 * 1024;
/** Of all parts but the text itself, which comes in pieces. */
const LONGEST_PART = 8 * 1024 * 1024;

answerWith((bytes): PackedFile => {
  let unpacked = 0;
  const files = unzipSync(bytes, {
    filter({ name, originalSize }) {
      // A part that would pass the limit is skipped without being counted, so a smaller one after
      // it may still fit.
      if (!WANTED.test(name) || unpacked + originalSize > MOST_BYTES) return false;
      unpacked += originalSize;
      return true;
    },
  });
  const parts = new Map<string, string>();
  const pictures = new Map<string, Blob>();
  for (const [name, content] of Object.entries(files)) {
    const extension = name.split('.').at(-1)?.toLowerCase() ?? '';
    const isPart = extension === 'xml' || extension === 'rels';
    // Browsers recognise the other picture formats by their bytes, but draw an SVG only with its
    // type given, so the rest get none.
    if (isPart) parts.set(name, new TextDecoder().decode(content));
    else pictures.set(name, new Blob([content as Uint8Array<ArrayBuffer>], { type: PICTURE_TYPES[extension] }));
  }
  const path = mainPart(parts.get('_rels/.rels') ?? '');
  const text = parts.get(path);
  if (!text) throw new Error('No word-processor file');
  // The main text goes back in pieces as text, so it isn't sent a second time among the parts.
  for (const [name, part] of parts) if (part.length > LONGEST_PART || name === path) parts.delete(name);
  return { path, text: cutWordText(text), parts, pictures };
});

/**
 * The slash before the name is dropped, as names in the archive have none: "/word/document.xml"
 * becomes "word/document.xml". Without a match the path is empty, and the caller throws.
 */
function mainPart(relations: string): string {
  const relation = /<Relationship\b[^>]*\/officeDocument"[^>]*>/.exec(relations)?.[0] ?? '';
  return /\bTarget="\/?([^"]*)"/.exec(relation)?.[1] ?? '';
}
