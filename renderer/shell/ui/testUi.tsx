/** For page tests: shows a component as a page of the client would, with a server and a host that answer as told. */
import { App } from 'antd';
import type { ReactNode } from 'react';
import { createRoot, type Root } from 'react-dom/client';
import { createHashRouter, createMemoryRouter, type RouteObject } from 'react-router';
import { RouterProvider } from 'react-router/dom';
import { afterEach, beforeEach, onTestFinished, vi } from 'vitest';
import { page as browserPage } from 'vitest/browser';
import { createDesktopBridge } from '../../../bridge/desktopBridge';
import { ThemeProvider } from '../core/theme';
import { i18n, translationsReady } from '../core/translations';
import { forgetPeople } from './organisation/people';

interface Call {
  method: string;
  path: string;
  query: Record<string, string>;
  body: unknown;
}

type ServerAnswer = (call: Call) => unknown;
type HostAnswer = (...args: never[]) => unknown;

// As on every page of the client.
document.head.insertAdjacentHTML('beforeend', '<style>* { box-sizing: border-box } body { margin: 0 }</style>');
// Messages stay until a busy machine has looked at them, and cover nothing.
const MESSAGES = { duration: 60 };
document.head.insertAdjacentHTML('beforeend', '<style>.ant-message * { pointer-events: none !important }</style>');

/** A second page stands for another window. */
const roots: Root[] = [];

beforeEach(async () => {
  await browserPage.viewport(1280, 800);
  localStorage.clear();
  sessionStorage.clear();
  await translationsReady;
  await i18n.changeLanguage('zh');
});
afterEach(() => {
  forgetPeople();
  closePages();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

/** All that this test has shown so far, as when its windows close. */
export function closePages(): void {
  for (const root of roots.splice(0)) root.unmount();
  document.body.replaceChildren();
}

/** The texts of all that is printed from now on, without a dialog of the system. */
export function printedTexts(): string[] {
  const texts: string[] = [];
  const observer = new MutationObserver(() => {
    const view = document.querySelector('iframe')?.contentWindow;
    if (view) view.print = () => texts.push(view.document.body.textContent);
  });
  observer.observe(document.body, { childList: true });
  onTestFinished(() => observer.disconnect());
  return texts;
}

export function show(page: ReactNode, { at = '/' } = {}): void {
  showRoutes([{ path: '*', element: page }], { at });
}

/** `byHash` keeps the address in the window's, as the client does. */
export function showRoutes(routes: RouteObject[], { at = '/', byHash = false } = {}) {
  const box = document.body.appendChild(document.createElement('div'));
  box.style.height = '600px';
  if (byHash) history.replaceState(null, '', `#${at}`);
  const router = byHash ? createHashRouter(routes) : createMemoryRouter(routes, { initialEntries: [at] });
  const root = createRoot(box);
  roots.push(root);
  root.render(
    <App component={false} message={MESSAGES}>
      <ThemeProvider>
        <RouterProvider router={router} />
      </ThemeProvider>
    </App>,
  );
  return router;
}

/** Answers by "GET /api/…"; one that throws is a failed request, and a `Response` goes out as it is. Returns the calls as they come. */
export function fakeServer(answers: Record<string, ServerAnswer>): Call[] {
  const calls: Call[] = [];
  vi.stubGlobal('fetch', async (request: Request) => {
    const { pathname, searchParams } = new URL(request.url);
    const text = await request.text();
    const isUpload = request.headers.get('content-type')?.startsWith('multipart/');
    const call = {
      method: request.method,
      path: pathname,
      query: Object.fromEntries(searchParams),
      body: text && !isUpload ? JSON.parse(text) : text,
    };
    calls.push(call);
    const answer = answers[`${request.method} ${pathname}`];
    if (!answer) return Response.json({ detail: 'not found' }, { status: 404 });
    try {
      const reply = await answer(call);
      return reply instanceof Response ? reply : Response.json(reply ?? {});
    } catch (error) {
      return Response.json({ detail: String(error) }, { status: 400 });
    }
  });
  return calls;
}

/** Answers by channel, and sends messages to the page. */
export function fakeHost(answers: Record<string, HostAnswer>) {
  const requests: unknown[][] = [];
  const listeners = new Map<string, Set<(payload: unknown) => void>>();
  const bridge = createDesktopBridge(
    {
      async invoke(channel, args) {
        requests.push([channel, ...args]);
        return answers[channel]?.(...(args as never[]));
      },
      on(channel, callback) {
        const known = listeners.get(channel) ?? new Set();
        listeners.set(channel, known.add(callback));
        return () => known.delete(callback);
      },
    },
    { kind: 'main', frameless: true },
  );
  listeners.clear(); // the bridge's own, which keep early messages only in a young page: tests wait for the page's
  vi.stubGlobal('DesktopBridge', bridge);
  return {
    requests,
    listensTo: (channel: string) => Boolean(listeners.get(channel)?.size),
    send: (channel: string, payload?: unknown) => {
      for (const listener of listeners.get(channel) ?? []) listener(payload);
    },
  };
}
