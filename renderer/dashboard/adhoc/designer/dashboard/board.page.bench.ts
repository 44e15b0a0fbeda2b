/*
 * Measures two costs on a dashboard of fifty charts and a text. The first times a layout step on
 * the bare canvas and then on one inside a `Board`, and gives the difference. The second renders
 * the whole designer once and times single letters typed into the text. Both share the crowded
 * page and a `fetch` that gives the same answer to every request, so no server takes part.
 */
import { createElement, useState } from 'react';
import { createRoot } from 'react-dom/client';
import { page } from 'vitest/browser';
import { bench, figure } from '../../../../../e2e/kit/bench';
import type { DashboardPageConfig } from '../../../../contracts/workspace';
import { auth } from '../../../../shell/core/auth';
import { ThemeProvider } from '../../../../shell/core/theme';
import { translationsReady } from '../../../../shell/core/translations';
import { DashboardCanvas } from '../../../canvas/DashboardCanvas';
import { addWidget } from '../../../canvas/edits/add';
import type { ComponentPage } from '../../chart/component';
import { placedWidget } from '../../dashboards/follow';
import { createDashboardPage, withDevice } from '../../dashboards/pageConfig';
import { orders, queryOf } from '../../testQuery';
import { Board } from './Board';
import DashboardPage from './DashboardPage';
import { newElement } from './resources/palette';

// The size, the translations and the user are settled before anything is rendered, so that none of
// them changes during a measurement.
await page.viewport(1440, 900);
await translationsReady;
auth.set({ userProfile: { username: 'demo' } });
/**
 * Twelve rows, from `R0` with 0 to `R11` with 110.
 */
const answer = { columns: ['大区', '金额'], data: Array.from({ length: 12 }, (_, row) => [`R${row}`, row * 10]) };
window.fetch = async () => Response.json(answer);

const component = {
  ...{ id: 'a', name: '大区金额', hidden: false, pageKind: 'component' },
  config: {
    ...{ chartType: 'Bar', chartProperties: {}, componentStyle: {}, view: {} },
    query: queryOf({ rows: ['大区'], measures: ['金额'] }),
  },
} as ComponentPage;

/** A dashboard of fifty charts and a text. */
const crowded: DashboardPageConfig = (() => {
  const first = createDashboardPage();
  let config = first.deviceConfigs.pc;
  const widget = placedWidget(component, [orders]);
  for (let place = 0; place < 50; place++) {
    // Ten charts to a row, 10 pixels apart. Place 23 is in column 3 of row 2: x is 3 × 190 = 570,
    // y is 100 + 2 × 190 = 480.
    const size = { x: (place % 10) * 190, y: 100 + Math.floor(place / 10) * 190, width: 180, height: 180 };
    config = addWidget(config, widget, size, `c${place}`);
  }
  // The text is empty, which is why a hint can be found and clicked on it later.
  config = addWidget(config, newElement({ type: 'Label', text: '' }).chart, { width: 900, height: 80 }, 'text');
  return withDevice(first, 'pc', config);
})();
/**
 * Three seconds for the charts to load and draw, so that their first rendering doesn't fall into
 * the measured time.
 */
const rest = () => new Promise((resolve) => setTimeout(resolve, 3000));

figure('a step on the canvas of fifty charts, until the designer has the new page, beside the canvas itself', {
  async measure() {
    const host = document.createElement('div');
    host.style.cssText = 'width: 1400px; height: 860px';
    document.body.append(host);
    const options = { staticPath: '/static', widgetData: async () => answer, takeDrop: () => {} };
    // Takes the canvas over: it is destroyed at the end, which frees the host for the next one.
    const timeOf = async (canvas: DashboardCanvas) => {
      await rest();
      canvas.select('c3');
      // x runs from 100 to 139, so each step differs from the one before and can't pass as no
      // change.
      const times = Array.from({ length: 40 }, (_, step) => {
        const start = performance.now();
        canvas.updateSelectedLayout({ x: 100 + step });
        return performance.now() - start;
      });
      canvas.destroy();
      // The upper of the two middle values of forty. A few slow steps, such as a garbage
      // collection, don't move it.
      return times.sort((one, other) => one - other)[20]!;
    };
    // Awaited before the board is built, because both use the same host element.
    const alone = await timeOf(
      new DashboardCanvas(host, { ...options, type: 1, config: crowded.deviceConfigs.pc } as never),
    );
    // `store` and `changed` do nothing here, so the difference holds the board's own work and not
    // that of React.
    const board = new Board(host, crowded, 'pc', options as never, { store: () => {}, changed: () => {} });
    const whole = await timeOf(board.canvas);
    host.remove();
    return `${(whole - alone).toFixed(1)} ms beside ${alone.toFixed(1)} ms`;
  },
  goal: 'at most 8 ms',
});

/**
 * Keeps the page in state as the real owner does, so that each letter renders the designer with a
 * new configuration.
 */
function Designer() {
  const [config, setConfig] = useState(crowded);
  const nothing = () => {};
  return createElement(DashboardPage, {
    page: { id: 'board', name: '看板', hidden: false, pageKind: 'dashboard', config },
    componentPages: [component],
    dataSets: [orders],
    dataSetsLoading: false,
    finishing: { current: undefined },
    ...{
      onUndo: nothing,
      onRedo: nothing,
      onDevice: nothing,
      onAddData: nothing,
      onEditComponent: nothing,
      onConfigChange: setConfig,
    },
  });
}

/**
 * The box in which the text is written, or `null` while no text is open.
 */
const field = () => document.querySelector<HTMLElement>('.yqt-adhoc-textbox [role="textbox"]');
let isOpen = false;
/**
 * Opens the designer and its text on the first call only. Later runs go on typing into the same
 * box, so the text grows by a letter each time.
 */
async function write(): Promise<void> {
  if (isOpen) return;
  isOpen = true;
  const box = document.body.appendChild(document.createElement('div'));
  box.style.cssText = 'display: grid; height: 860px';
  createRoot(box).render(createElement(ThemeProvider, null, createElement(Designer)));
  // The hint appears once the canvas has drawn the empty text; the click on it below opens the
  // text box.
  while (!document.querySelector('.lm-canvas_page [data-hint]')) await new Promise(requestAnimationFrame);
  await rest();
  document.querySelector('.lm-canvas_page [data-hint]')!.dispatchEvent(new MouseEvent('click', { bubbles: true }));
  while (!field()) await new Promise(requestAnimationFrame);
}

bench('a letter in a text among fifty charts, with its layout', {
  async run() {
    await write();
    // Goes through the browser's own editing, so the box gets the same input event as from a key.
    document.execCommand('insertText', false, 'a');
    // Lets the work queued as microtasks run before the layout is read.
    await Promise.resolve();
    // Reading the height forces the browser to lay out now, which brings the layout into the
    // measured time.
    return field()!.offsetHeight;
  },
  goal: 'at most 16 ms',
});
