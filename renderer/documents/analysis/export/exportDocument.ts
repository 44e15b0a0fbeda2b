import { captureElement } from '../../../platform/capture';
import { downloadBlob, sanitizeFileName } from '../../../platform/download';
import { drawingsIn, withFineDrawings } from '../../../platform/drawing';
import { type WordBlock, type WordPage, type WordPicture, writeWordFile } from '../../../platform/wordFile';
import { auth } from '../../../shell/core/auth';
import { displayText } from '../../../widgets/base/texts';
import { STATUS } from '../components/status';
import type { DocumentSurface } from '../DocumentSurface';
import { blocksOf, type Reading } from './blocks';
import { toTwips } from './looks';
import { bytesOf } from './pictures';

/** A4, where the screen tells nothing. */
const PAPER = { width: 11_906, height: 16_838 };
const VERTICAL_MARGIN = 720;
const SIDE_MARGIN = 900;
const PICTURE_WIDTH = 640;
/** Points of a picture for one pixel of the page. */
const SHARP = 2;
const WAIT = 60_000;
const ASK_AGAIN = 200;

const rest = (milliseconds: number) => new Promise((resolve) => setTimeout(resolve, milliseconds));
const frame = () => new Promise((resolve) => requestAnimationFrame(resolve));

const lacksData = (document: Element): boolean =>
  document.querySelector(`[data-doc-field-status="loading"], [${STATUS}="loading"]`) !== null;
const lacksPictures = (document: Element): boolean =>
  [...document.querySelectorAll('img')].some(({ complete }) => !complete);

/** Waits until all figures, charts and pictures are there, or will not come. The file can do without a picture. */
export async function untilReady(document: Element): Promise<void> {
  await globalThis.document.fonts.ready;
  const end = performance.now() + WAIT;
  while (lacksData(document) || lacksPictures(document)) {
    if (performance.now() > end) {
      if (!lacksData(document)) break;
      throw new Error(displayText('文档中的字段或图表加载超时，请刷新后重试'));
    }
    await rest(ASK_AGAIN);
  }
  await frame();
  await frame();
}

/** The page of the file is as wide as that on the screen. */
export function pageOf(document: Element): WordPage {
  const stage = document.closest('.yqt-document-stage')!.getBoundingClientRect();
  const text = document.getBoundingClientRect();
  const style = getComputedStyle(document);
  const width = stage.width || text.width;
  const margin = { top: VERTICAL_MARGIN, right: SIDE_MARGIN, bottom: VERTICAL_MARGIN, left: SIDE_MARGIN };
  if (!width) return { size: PAPER, margin };
  const inside = (outer: number, padding: string) => toTwips(Math.max(0, outer) + (Number.parseFloat(padding) || 0));
  const left = Math.max(0, text.left - stage.left);
  return {
    size: { width: toTwips(width), height: PAPER.height },
    margin: {
      top: inside(text.top - stage.top, style.paddingTop) || margin.top,
      right: inside(width - left - text.width, style.paddingRight) || margin.right,
      bottom: margin.bottom,
      left: inside(left, style.paddingLeft) || margin.left,
    },
  };
}

/** The chart of a component as it stands there; nothing while it says why there is none. */
async function capture(component: HTMLElement): Promise<WordPicture | undefined> {
  const preview = component.querySelector<HTMLElement>('[data-component-preview]');
  if (!preview || preview.querySelector(`[${STATUS}]`)) return undefined;
  const { width, height } = preview.getBoundingClientRect();
  try {
    const blob = await captureElement(preview, { background: '#ffffff', scale: SHARP });
    const size = { width: Math.round(width) || PICTURE_WIDTH, height: Math.round(height) };
    return { ...size, bytes: await bytesOf(blob), type: 'png', alt: '' };
  } catch {
    return undefined;
  }
}

/** Saves a document for word processors. Answers how many of its figures, charts and pictures it lacks. */
export async function exportDocument(surface: DocumentSurface, name: string): Promise<number> {
  const { dom } = surface.view;
  const tableOf = (component: HTMLElement) => surface.componentAt(component)?.drawing.table;
  const reading: Reading = { capture, tableOf, missing: 0 };
  const blocks: WordBlock[] = [];
  // The file has a whole page, also from a small window or a phone.
  const stage = dom.closest('.yqt-document-stage')!;
  stage.setAttribute('data-whole', '');
  let page: WordPage;
  try {
    for (const drawing of surface.drawings) drawing.draw();
    await untilReady(dom);
    await withFineDrawings(drawingsIn(dom), SHARP, async () => {
      for (const child of dom.children) blocks.push(...(await blocksOf(child, reading)));
    });
    page = pageOf(dom);
  } finally {
    stage.removeAttribute('data-whole');
  }
  const creator = auth.get().user?.name ?? '';
  downloadBlob(await writeWordFile(blocks, page, { title: name, creator }), `${sanitizeFileName(name)}.docx`);
  return reading.missing;
}
