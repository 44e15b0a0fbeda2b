/*
 * Shows a PDF as a column of pages that can be fitted and zoomed. PdfView opens the blob and
 * measures the first page, a ResizeObserver turns the room there is into a fitting scale, and the
 * user's zoom multiplies that. Each page gets a placeholder of the right size at once, but its
 * canvas exists only while it is near the visible part, so a long document does not hold every
 * page drawn.
 */
import { ZoomInOutlined, ZoomOutOutlined } from '@ant-design/icons';
import { Segmented } from 'antd';
import { type CSSProperties, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { openPdfDocument, type PDFDocumentProxy, type RenderTask } from '../../../platform/pdfViewer';
import { PanelButton } from '../SidePanel';
import type { FilePlace } from './FileContent';
import { FileFailure, FileLoading } from './FileNotices';

export const ACTUAL_SIZE = 'actual';
export const FIT_WIDTH = 'width';
export const FIT_PAGE = 'page';

export type FitMode = typeof ACTUAL_SIZE | typeof FIT_WIDTH | typeof FIT_PAGE;

const LEAST_SCALE = 0.25;
const GREATEST_SCALE = 4;
const STEP = 1.2;

/** Width and height are the page's at scale 1. */
export function calcFitScale(
  mode: string,
  container: Pick<HTMLElement, 'clientWidth' | 'clientHeight'> | null | undefined,
  pageWidth: number,
  pageHeight: number,
): number {
  // Without a measured page the division below would give no usable number.
  if (!container || !pageWidth) return 1;
  const width = (container.clientWidth - 32) / pageWidth;
  if (mode === FIT_WIDTH) return Math.max(LEAST_SCALE, width);
  // The tighter side decides. A page of 400 by 400 in a container of 432 by 316 gives min(400 /
  // 400, 300 / 400) = 0.75.
  if (mode === FIT_PAGE) return Math.max(LEAST_SCALE, Math.min(width, (container.clientHeight - 16) / pageHeight));
  return 1;
}

/**
 * The size is that of page 1, and it sets the placeholders of all pages.
 */
interface OpenPdf {
  pdf: PDFDocumentProxy;
  width: number;
  height: number;
}

export function PdfView({ file, place }: { file: Blob; place?: FilePlace }) {
  const { t } = useTranslation('components/agentChat');
  const [open, setOpen] = useState<OpenPdf>();
  const [isBroken, setBroken] = useState(false);
  const [mode, setMode] = useState<FitMode>(FIT_WIDTH);
  // A factor on top of the fitting scale, so the user's zoom survives a change of the panel's
  // width.
  const [zoom, setZoom] = useState(1);
  // Undefined until the container has been measured; no page is placed before that.
  const [scale, setScale] = useState<number>();
  const pages = useRef<HTMLDivElement>(null);

  useEffect(() => {
    let isCurrent = true;
    const opening = openPdf(file);
    opening.then(
      (result) => isCurrent && setOpen(result),
      () => isCurrent && setBroken(true),
    );
    return () => {
      isCurrent = false;
      // Destroying waits for the opening to end, so a document that arrives after the view has
      // gone is released too. A failed opening has nothing to release.
      opening.then(({ pdf }) => pdf.loadingTask.destroy()).catch(() => {});
    };
  }, [file]);

  useEffect(() => {
    const element = pages.current;
    if (!element || !open) return;
    const fit = () => setScale(calcFitScale(mode, element, open.width, open.height));
    // The observer also reports the size it starts with, which sets the first scale.
    const sizes = new ResizeObserver(fit);
    sizes.observe(element);
    return () => sizes.disconnect();
  }, [mode, open]);

  const isLaidOut = scale !== undefined;
  // Depends on whether pages are laid out and not on the scale itself, or each zoom would jump
  // back to the wanted page. A new `place` object scrolls again, even to the same page.
  useLayoutEffect(() => {
    if (isLaidOut && place?.page) pages.current?.children[place.page - 1]?.scrollIntoView();
  }, [isLaidOut, place]);

  if (isBroken) return <FileFailure reason={t('wenjianwufaduqu')} />;
  if (!open) return <FileLoading />;
  const fitting = scale ?? 1;
  const shown = Math.min(Math.max(fitting * zoom, LEAST_SCALE), GREATEST_SCALE);
  // Starts from the scale shown, not from the stored zoom, so clicks beyond a limit don't pile up.
  // With a fitting scale of 0.5, one step up gives 0.5 * 1.2 / 0.5 = 1.2, shown as 60%.
  const zoomBy = (factor: number) => setZoom((shown * factor) / fitting);
  return (
    <div className="chat-sdk-pdf">
      <div className="chat-sdk-pdf-tools">
        <span>{t('gongjiye', { count: open.pdf.numPages })}</span>
        <PanelButton label={t('suoxiao')} icon={<ZoomOutOutlined />} onClick={() => zoomBy(1 / STEP)} />
        <span className="chat-sdk-pdf-scale">{Math.round(shown * 100)}%</span>
        <PanelButton label={t('fangda')} icon={<ZoomInOutlined />} onClick={() => zoomBy(STEP)} />
        <Segmented<FitMode>
          size="small"
          value={mode}
          options={[
            { value: FIT_WIDTH, label: t('shiyingkuandu') },
            { value: FIT_PAGE, label: t('shiyingyemian') },
            { value: ACTUAL_SIZE, label: t('shijidaxiao') },
          ]}
          onChange={(next) => {
            setMode(next);
            setZoom(1);
          }}
        />
      </div>
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: the pages are scrolled with the keyboard */}
      <div ref={pages} className="chat-sdk-pdf-pages" tabIndex={0}>
        {isLaidOut &&
          Array.from({ length: open.pdf.numPages }, (_, index) => (
            <PdfPlace key={`${index + 1}`} {...open} pageNumber={index + 1} scale={shown} />
          ))}
      </div>
    </div>
  );
}

async function openPdf(file: Blob): Promise<OpenPdf> {
  const pdf = await openPdfDocument(await file.arrayBuffer());
  // A document whose first page can't be read rejects here, and the whole file is reported as
  // unreadable.
  const { width, height } = (await pdf.getPage(1)).getViewport({ scale: 1 });
  return { pdf, width, height };
}

interface PdfPageProps {
  pdf: PDFDocumentProxy;
  pageNumber: number;
  scale: number;
}

/** Keeps a page's place and draws the page when it comes near. */
function PdfPlace({ width, height, ...page }: PdfPageProps & OpenPdf) {
  const place = useRef<HTMLDivElement>(null);
  // The first page is drawn at once, without waiting for the observer.
  const [isNear, setNear] = useState(page.pageNumber === 1);
  useEffect(() => {
    if (!place.current) return;
    // Several changes can come in one call, and the last is the current one. The margin adds one
    // container height above and below, so pages are drawn before they scroll into sight.
    const observer = new IntersectionObserver((seen) => setNear(Boolean(seen.at(-1)?.isIntersecting)), {
      root: place.current.parentElement,
      rootMargin: '100% 0px',
    });
    observer.observe(place.current);
    return () => observer.disconnect();
  }, []);
  const size = { '--pdf-width': `${width * page.scale}px`, '--pdf-height': `${height * page.scale}px` };
  return (
    <div ref={place} style={size as CSSProperties}>
      {isNear && <PdfPage {...page} />}
    </div>
  );
}

/** One page on a canvas, as sharp as the display. */
export function PdfPage({ pdf, pageNumber, scale }: PdfPageProps) {
  const canvas = useRef<HTMLCanvasElement>(null);
  useEffect(() => {
    let isCurrent = true;
    let running: RenderTask | undefined;
    const draw = async () => {
      const page = await pdf.getPage(pageNumber);
      const context = canvas.current?.getContext('2d');
      // The page may have gone or changed its scale while it was being fetched.
      if (!isCurrent || !canvas.current || !context) return;
      const viewport = page.getViewport({ scale });
      const ratio = window.devicePixelRatio || 1;
      // The canvas holds device pixels and its style CSS pixels: at a ratio of 2, a page 600 wide
      // gets 1200 pixels. The transform below enlarges the drawing to match.
      canvas.current.width = Math.floor(viewport.width * ratio);
      canvas.current.height = Math.floor(viewport.height * ratio);
      canvas.current.style.width = `${viewport.width}px`;
      canvas.current.style.height = `${viewport.height}px`;
      running = page.render({ canvas: canvas.current, viewport, transform: [ratio, 0, 0, ratio, 0, 0] });
      await running.promise;
    };
    draw().catch(() => {}); // cancelled, or a page that can't be drawn: the canvas keeps what it shows
    return () => {
      isCurrent = false;
      // pdf.js refuses a second rendering on a canvas that is still in use, so the running one is
      // stopped before the next scale is drawn.
      running?.cancel();
    };
  }, [pdf, pageNumber, scale]);
  return <canvas ref={canvas} className="chat-sdk-pdf-page-canvas" data-page={pageNumber} />;
}
