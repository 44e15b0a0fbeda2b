/*
 * Runs a whole `LivePage` in its frame against a fake server, then checks by itself the rule of
 * which pages lack their scripts. The page's script reports its figures by message, as the test
 * doesn't read them from within the frame.
 */
import { expect, test, vi } from 'vitest';
import { untilSteady } from '../../../../e2e/kit/quiet';
import { fakeServer } from '../../../shell/ui/testUi';
import { readDocument } from '../readDocument';
import { LivePage, lacksScripts } from './LivePage';

/**
 * The first meta would reload the page at once, while the second is only text in a script. The
 * tall paragraph pushes the component far down, so that marking it has to scroll. The observer
 * tells the outermost window each new figure.
 */
const MARKUP = `
  <META content="0" HTTP-EQUIV='refresh'>
  <p style="height: 5000px"></p>
  <i data-component-id="a"></i>
  <script>
    const text = "<meta http-equiv='refresh' content='0'>";
    const figure = document.querySelector('i');
    new MutationObserver(() => parent.parent.postMessage({ figure: figure.textContent }, '*')).observe(figure, { childList: true });
    addEventListener('message', ({ data }) => data === 'up' && scrollTo(0, 0));
  </script>`;

test('a page that would load itself again stands, and late rows leave its designer where he has scrolled', async () => {
  let round = 0;
  fakeServer({
    'POST /api/yqt/html-bi-runtime/parameters/': () => ({}),
    'POST /api/yqt/html-bi-runtime/query-batch/': () => {
      round += 1;
      return { results: { a: { columns: ['a'], data: [[`round ${round}`]] } } };
    },
  });
  const figures: string[] = [];
  const hear = ({ data }: MessageEvent) => data?.figure && figures.push(data.figure);
  addEventListener('message', hear);
  const figure = { kind: 'value', view: { renderer: 'text' }, query: { source: 's', measures: ['a'] } };
  const [onReady, onLost] = [vi.fn(), vi.fn()];
  const live = new LivePage({
    document: readDocument({ page: { body_html: MARKUP }, components: { a: figure } })!,
    resource: { type: 'report', id: 1 },
    title: 'Live',
    language: 'zh',
    isStill: false,
    onReady,
    onLost,
  });
  // A frame loads only once it is in the document.
  document.body.append(live.element);
  live.reveal();
  await expect.poll(() => figures.at(-1)).toBe('round 1');
  live.mark('a', true);
  await expect.poll(() => live.top).toBeGreaterThan(3000);
  // Scrolling has to be over before the page is sent up, or the rest of it could carry the page
  // down again.
  await untilSteady(() => live.top);
  // The page lies in a frame within the frame, which is why its script posts to `parent.parent`.
  live.element.querySelector('iframe')!.contentWindow![0]!.postMessage('up', '*');
  await expect.poll(() => live.top).toBe(0);
  live.refresh();
  await expect.poll(() => figures.at(-1)).toBe('round 2');
  await untilSteady(() => live.top);
  // The new rows didn't scroll back to the marked component, the page got ready only once, so it
  // was not loaded again, and it was never lost.
  expect([live.top, onReady.mock.calls.length, onLost.mock.calls]).toEqual([0, 1, []]);
  live.destroy();
  removeEventListener('message', hear);
});

test.each([
  ['report', [], false],
  ['report', ['total'], true],
  ['artifact', [], true], // its agent may have written down what it has read
] as const)(
  'outside of the client a page of a %s with components %j lacks its scripts: %s',
  (type, names, expected) => {
    const components = Object.fromEntries(names.map((name) => [name, {}])) as never;
    // There is no script element here: the `onclick` attribute alone counts as a script. Of the
    // components only their number matters, so empty ones will do.
    const document = { page: { body_html: '<p onclick="x()">' }, components, interactions: {} };
    expect(lacksScripts({ document, resource: { type, id: 1 } })).toBe(expected);
  },
);
