/*
 * Measures how long a large flow takes to be laid out, to appear on the canvas, and to take in one
 * more step. `opened` puts the sample flow straight into a session's store, `draw` mounts a canvas
 * on it and waits for the first step, and `remove` clears the page for the next run.
 */
import { createElement as h } from 'react';
import { flushSync } from 'react-dom';
import { createRoot, type Root } from 'react-dom/client';
import { bench, figure, longestTask } from '../../../../e2e/kit/bench';
import { flows } from '../../../../sample-server/data/flows';
import { ThemeProvider } from '../../../shell/core/theme';
import { i18n, translationsReady } from '../../../shell/core/translations';
import { FlowSession } from '../designer/FlowSession';
import { FlowContext } from '../designer/useFlow';
import { FlowCanvas } from './FlowCanvas';
import { layoutFlow } from './layout';

// Texts must be loaded before anything is measured, or waiting for them would count as drawing.
await translationsReady;
await i18n.loadNamespaces('pages/flows');

const large = flows().find(({ id }) => id === 7103)!;
/**
 * The timer set within the frame callback lets the browser finish that frame before the promise
 * resolves.
 */
const nextFrame = () => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));

async function draw(session: FlowSession): Promise<Root> {
  const box = document.body.appendChild(document.createElement('div'));
  // The canvas shows no steps until it has measured a width, so the box needs a size; for the same
  // reason `draw` waits after `flushSync`.
  Object.assign(box.style, { width: '900px', height: '800px' });
  const root = createRoot(box);
  flushSync(() =>
    root.render(h(ThemeProvider, null, h(FlowContext, { value: session }, h(FlowCanvas, { isEditable: true })))),
  );
  while (!box.querySelector('.yqt-flow-step')) await nextFrame();
  return root;
}
const remove = (root: Root) => {
  root.unmount();
  document.body.replaceChildren();
};
function opened(): FlowSession {
  const session = new FlowSession(large.id);
  session.store.setState({ flow: large, selected: large.nodes[0]!.id });
  return session;
}

bench('a flow of 1,000 steps is laid out', { run: () => layoutFlow(large.nodes), goal: 'at most 10 ms' });

bench('a flow of 1,000 steps is on the canvas', {
  run: () => draw(opened()),
  after: remove,
  goal: 'at most 200 ms',
});

figure('another step in a flow of 1,000', {
  async measure() {
    const session = opened();
    const root = await draw(session);
    const added = { ...large.nodes[0]!, id: 1, label: '新' };
    const longest = await longestTask(async () => {
      // `toSpliced` copies the list, so the shared sample keeps its length for other runs.
      session.store.setState({ flow: { ...large, nodes: large.nodes.toSpliced(1, 0, added) } });
      // Two frames, so that work which the change puts off to the following frame is measured too.
      await nextFrame();
      await nextFrame();
    });
    remove(root);
    return longest;
  },
  goal: 'no task above 100 ms',
});
