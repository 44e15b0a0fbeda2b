/**
 * What runs in the frame of a live page: it draws the components, and asks the client around it for all else. Nothing in
 * here is a secret from the page's author, whose scripts run beside it.
 */
import './frame.css';
import { ChartFactory, chartshow, DashboardThemeRuntime, LMChartFactory } from '../../../charts';
import { createDefaultVisualTheme } from '../../../charts/core/theme/dashboardPresets';
import { tableTypes } from '../../../dashboard/table';
import { drawElement } from '../../../platform/capture';
import {
  drawingLibrary,
  drawingsIn,
  missingExtraKinds,
  namesExtraKinds,
  withFineDrawings,
} from '../../../platform/drawing';
import { loadIconFont } from '../../../platform/iconFont';
import { openAddressesWith } from '../../../platform/openAddress';
import { setConfig } from '../../../widgets/base/config';
import { listen } from '../../../widgets/base/events';
import { h } from '../../../widgets/base/h';
import { displayText } from '../../../widgets/base/texts';
import { connectToClient } from '../../../widgets/frame/insideFrame';
import '../../texts';
import { type FromFrame, isLent, type RuntimeDataset, type ToFrame } from '../types';
import { type ComponentView, createView, LostFile } from './views';

const views = new Map<string, ComponentView>();
/** The files that were asked for, and who waits for their contents. */
const files = new Map<string, Promise<string | null | undefined>>();
const waiting = new Map<string, (content?: string | null) => void>();

let line: MessagePort | undefined;
const tell = (message: FromFrame, transfer: Transferable[] = []) => line?.postMessage(message, transfer);

function hear(message: ToFrame): void {
  if (message.type === 'open') open(message);
  else if (message.type === 'mark') mark(message);
  else if (message.type === 'data') {
    views.get(message.component)?.show(message.dataset);
    tellCut(message.component, message.dataset);
    goBack();
  } else if (message.type === 'state') {
    views.get(message.component)?.setState(message.state, message.text || displayText('加载中…'));
    if (message.state === 'error') goBack();
  } else if (message.type === 'chosen') views.get(message.component)?.markChosen?.(message.isChosen);
  else if (message.type === 'left') leave();
  else if (message.type === 'file') waiting.get(message.path)?.(message.content);
  else void capture();
}

/** Says over a component that there are more rows than it got. */
function tellCut(component: string, { isCut, data }: RuntimeDataset): void {
  const place = document.querySelector<HTMLElement>(placeOf(component));
  if (!isCut) return void place?.removeAttribute('data-as-of');
  const text = chartshow.t('jinqianjihang', { count: data.length });
  place?.setAttribute('data-as-of', text);
  // A list has room for texts in its entries only.
  if (place?.localName === 'select') place.append(h('option').attr('disabled', 'true').innerText(text).el);
}

let isOver = false;
listen(window, 'mousemove', () => {
  isOver = true;
});

/** A pointer that is gone in one go never leaves the elements of the page: tooltips would stay, and what waits for it too. */
function leave(): void {
  if (!isOver) return;
  isOver = false;
  const hovered = [...document.querySelectorAll(':hover')].reverse();
  hovered[0]?.dispatchEvent(new MouseEvent('mouseout', { bubbles: true }));
  for (const element of hovered) {
    element.dispatchEvent(new PointerEvent('pointerleave'));
    element.dispatchEvent(new MouseEvent('mouseleave'));
  }
}

/** Where the reader was before the page was changed. It may not be so long yet. */
let wantedTop = 0;
/** What its designer has just chosen: what stands above it grows as the first rows come. */
let chosen = '';
const isGrowing = () => document.querySelector('[data-runtime-state="loading"]') !== null;
function goBack(): void {
  if (!chosen && wantedTop === 0) return; // to ask where the page is lays it out
  if (chosen) document.querySelector(placeOf(chosen))?.scrollIntoView({ block: 'nearest' });
  else scrollTo(0, wantedTop);
  if (!isGrowing() || (!chosen && scrollY >= wantedTop)) stay();
}
/** From now on the reader says where he is. */
function stay(): void {
  wantedTop = 0;
  chosen = '';
}
for (const type of ['wheel', 'pointerdown', 'keydown'] as const) listen(window, type, stay);
listen(window, 'keydown', ({ key, defaultPrevented }) => {
  if (key === 'Escape' && !defaultPrevented) tell({ type: 'escaped' });
});
listen(window, 'scroll', () => tell({ type: 'scrolled', top: scrollY }));

function mark({ component, isChosen }: Extract<ToFrame, { type: 'mark' }>): void {
  for (const marked of document.querySelectorAll('[data-runtime-marked]'))
    marked.removeAttribute('data-runtime-marked');
  if (isChosen) chosen = '';
  const place = component && document.querySelector(placeOf(component));
  if (!place) return;
  place.setAttribute('data-runtime-marked', '');
  if (!isChosen) return;
  wantedTop = 0;
  if (isGrowing()) chosen = component;
  place.scrollIntoView({ behavior: 'smooth', block: 'nearest' });
}

const placeOf = (component: string) => `[data-component-id="${CSS.escape(component)}"]`;

function open({ document: page, parameters, language, top }: Extract<ToFrame, { type: 'open' }>): void {
  if (views.size > 0) return;
  wantedTop = top;
  setConfig({ language });
  chartshow.setLang(language);
  document.documentElement.lang = language;
  const theme = new DashboardThemeRuntime(page.page.visualTheme ?? createDefaultVisualTheme());
  theme.applyWidgetCSS(document.body);
  const parts = {
    ...{ document: page, parameters, theme, factory: new ChartFactory(tableTypes, theme) },
    picked: (component: string, value: unknown) => tell({ type: 'picked', component, value }),
    retry: (component: string) => tell({ type: 'retry', component }),
  };
  for (const [id, component] of Object.entries(page.components)) {
    const place = document.querySelector<HTMLElement>(placeOf(id));
    if (!place) continue;
    const view = createView(id, component, place, parts);
    views.set(id, view);
    if (component.view.type !== 'InputFilter') view.setState('loading', displayText('加载中…'));
  }
  goBack();
}

/** The page may ask for nothing itself. Maps need their outlines, and rare charts more of our own script. */
function lendFiles(): void {
  const ask = window.fetch.bind(window);
  window.fetch = async (request, options) => {
    const address = new URL(request instanceof Request ? request.url : request, document.baseURI);
    const path = address.pathname;
    if (!isLent(path)) return ask(request, options);
    const file =
      files.get(path) ??
      new Promise<string | null | undefined>((resolve) => {
        waiting.set(path, resolve);
        tell({ type: 'file', path });
      });
    files.set(path, file);
    const content = await file;
    if (content === null || content === undefined) files.delete(path);
    if (content === undefined) throw new LostFile(`${path} did not come`);
    return new Response(content, { status: content === null ? 404 : 200 });
  };
}

/** Points of a picture for one pixel of the page. */
const SHARP = 2;

async function capture(): Promise<void> {
  try {
    const page = await withFineDrawings(drawingsIn(document.body), SHARP, () =>
      drawElement(document.body, { background: '#ffffff', scale: SHARP }),
    );
    const picture = await createImageBitmap(page);
    tell({ type: 'captured', picture }, [picture]);
  } catch (error) {
    console.error('[html-bi]', error);
    tell({ type: 'captured' });
  }
}

/** Tables of the page have files for the reader. */
window.addEventListener('page-file', (event) => {
  const { name, file } = (event as CustomEvent<{ name: string; file: Blob }>).detail;
  tell({ type: 'save', name, file });
});

/** Their cells may have links, and so may charts. */
window.addEventListener('page-link', (event) => {
  tell({ type: 'link', address: (event as CustomEvent<string>).detail });
});
openAddressesWith((address) => tell({ type: 'link', address }));

LMChartFactory.staticPath = '/static';
Object.assign(window, { lmChartLib: drawingLibrary });
lendFiles();
void connectToClient(async (client) => {
  line = client;
  client.onmessage = ({ data }: MessageEvent<ToFrame>) => hear(data);
  const markup = document.body.innerHTML;
  if (/\bfa-/.test(markup)) void loadIconFont();
  // A script of the page draws at once, and a drawing never learns what kinds come after it.
  if (namesExtraKinds(markup)) await missingExtraKinds()?.catch(console.error);
}).then(() => tell({ type: 'ready' }));
