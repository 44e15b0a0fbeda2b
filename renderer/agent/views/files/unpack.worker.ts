/** Unpacks a word-processor file beside the page, which a large or a broken file would hold up. */
import { unzipSync } from 'fflate';
import type { PackedFiles } from './officeFile';
import { answerWith } from './runFileWorker';

const WANTED = /\.(xml|rels|png|jpe?g|gif|bmp|webp|svg)$/i;
const LARGEST_PART = 100 * 1024 * 1024;

answerWith((bytes): PackedFiles => {
  const files = unzipSync(bytes, {
    filter: ({ name, originalSize }) => WANTED.test(name) && originalSize < LARGEST_PART,
  });
  return new Map(Object.entries(files) as [string, Uint8Array<ArrayBuffer>][]);
});
