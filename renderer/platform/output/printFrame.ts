/** Prints a part of the page, or pages that were drawn for the paper, without a window of its own. */

export interface PrintRequest {
  /** What stands on the paper. */
  content: Iterable<Node>;
  /** Names the job, and the file when the user prints into one. */
  title?: string;
  /** Style rules, such as `@page { size: A4 landscape; margin: 0 }`. */
  css?: string;
  /** Brings along how the page looks: its style sheets, its theme and its language. */
  withPageStyles?: boolean;
  /** Waits as long as it takes for every picture: pages without one would be lost. */
  isPictures?: boolean;
}

/** Hidden frames must have a size, or what is in them has none. */
const HIDDEN = 'position:fixed;left:-10000px;top:0;width:1000px;height:1000px;border:0;visibility:hidden';

let lastFrame: HTMLIFrameElement | undefined;

/** Opens the system's dialog when everything has come. */
export async function printFrame({
  content,
  title = '',
  css = '',
  withPageStyles = false,
  isPictures = false,
}: PrintRequest) {
  lastFrame?.remove();
  const frame = document.createElement('iframe');
  lastFrame = frame;
  frame.style.cssText = HIDDEN;
  frame.setAttribute('aria-hidden', 'true');
  document.body.append(frame);
  const paper = frame.contentDocument;
  const view = frame.contentWindow;
  if (!paper || !view) throw new Error('This page can show no frame to print from');
  try {
    paper.title = title;
    const base = paper.createElement('base');
    base.href = document.baseURI;
    paper.head.append(base);
    if (withPageStyles) copyPageStyles(paper);
    const rules = paper.createElement('style');
    rules.textContent = css;
    paper.head.append(rules);
    paper.body.append(...[...content].map((node) => paper.importNode(node, true)));
    await everythingLoaded(paper, isPictures);
    scrollAsBefore(paper);
    // Some browsers come back at once, while the user is still in the dialog: the frame has to stay for that time.
    view.addEventListener('afterprint', () => frame.remove());
    view.focus();
    view.print();
  } catch (error) {
    frame.remove();
    throw error;
  }
}

function copyPageStyles(paper: Document): void {
  for (const { name, value } of document.documentElement.attributes) paper.documentElement.setAttribute(name, value);
  paper.body.className = document.body.className;
  for (const sheet of document.querySelectorAll('style, link[rel="stylesheet"]')) {
    paper.head.append(paper.importNode(sheet, true));
  }
}

const LONGEST_LOAD_MS = 5000;

/** What doesn't come in time leaves its place empty. */
async function everythingLoaded(paper: Document, isPatient: boolean): Promise<void> {
  const loaded = (element: Element) =>
    new Promise((resolve) => {
      element.addEventListener('load', resolve);
      element.addEventListener('error', resolve);
    });
  const sheets = [...paper.querySelectorAll<HTMLLinkElement>('link[rel="stylesheet"]')].filter(({ sheet }) => !sheet);
  const all = Promise.all([
    ...[...sheets, ...paper.querySelectorAll('iframe')].map(loaded),
    ...[...paper.images].map((picture) => picture.decode().catch(() => {})),
  ]);
  const limit = new Promise((resolve) => setTimeout(resolve, LONGEST_LOAD_MS));
  await (isPatient ? all : Promise.race([all, limit]));
  await paper.fonts.ready;
}

const SCROLLED = 'data-scrolled-to';

function scrollAsBefore(paper: Document): void {
  for (const part of paper.querySelectorAll(`[${SCROLLED}]`)) {
    const [left = 0, top = 0] = (part.getAttribute(SCROLLED) ?? '').split(' ').map(Number);
    part.scrollTo(left, top);
  }
}

/** A copy of an element for the paper: what was drawn on canvases as pictures, and what was typed as it stands. */
export function printableCopy(element: HTMLElement, { without = '.no-print' } = {}): HTMLElement {
  const copy = element.cloneNode(true) as HTMLElement;
  const pairs = <Kind extends Element>(selector: string): [Kind, Kind][] => {
    const copies = [...copy.querySelectorAll<Kind>(selector)];
    return [...element.querySelectorAll<Kind>(selector)].map((original, place) => [original, copies[place] as Kind]);
  };
  for (const [original, field] of pairs<HTMLInputElement>('input')) {
    field.setAttribute('value', original.value);
    field.toggleAttribute('checked', original.checked);
  }
  for (const [original, field] of pairs<HTMLTextAreaElement>('textarea')) field.textContent = original.value;
  for (const [original, field] of pairs<HTMLSelectElement>('select')) {
    for (const option of field.options) option.toggleAttribute('selected', option.index === original.selectedIndex);
  }
  for (const [{ scrollLeft, scrollTop }, part] of pairs('*')) {
    if (scrollLeft || scrollTop) part.setAttribute(SCROLLED, `${scrollLeft} ${scrollTop}`);
  }
  for (const [original, canvas] of pairs<HTMLCanvasElement>('canvas')) canvas.replaceWith(pictureOf(original));
  if (without) for (const part of copy.querySelectorAll(without)) part.remove();
  return copy;
}

function pictureOf(canvas: HTMLCanvasElement): HTMLImageElement {
  const picture = new Image();
  for (const { name, value } of canvas.attributes) {
    if (name !== 'width' && name !== 'height') picture.setAttribute(name, value);
  }
  const { width, height } = getComputedStyle(canvas);
  picture.style.width = width;
  picture.style.height = height;
  try {
    picture.src = canvas.toDataURL();
  } catch {
    // a drawing with a picture from another server shows to the eye alone
  }
  return picture;
}
