/** The client's own pages with the sample company: what its readers see, also after a click, and what the server gets. */
import { dice } from '../../../e2e/kit/plainFigures';
import type { AppRoute } from '../../../renderer/shell/core/routes';
import { routes } from '../../../renderer/shell/frame/routes';
import { flows } from '../../../sample-server/data/flows';
import { sampleForms } from '../../../sample-server/data/forms';
import { reports } from '../../../sample-server/data/reports';
import { comparison } from '../Comparison';
import type { Watched } from '../watch.mjs';

const pathsIn = (list: readonly AppRoute[], above = ''): string[] =>
  list.flatMap(({ path = '', children }) => {
    const own = path.startsWith('/') ? path : `${above}/${path}`.replace('//', '/');
    return children ? pathsIn(children, own) : own;
  });

/** Nothing that changes what other pages show. */
const TARGETS = 'canvas, [role="tab"], [role="combobox"]';

type Client = Window & { watched: Watched };

/** What a page says once it has all its answers and has said the same for a while. */
async function readAtRest({ document: page, watched }: Client) {
  let last = '';
  for (let [quiet, left] = [0, 100]; quiet < 4 && left > 0; left--) {
    await new Promise((resolve) => setTimeout(resolve, 150));
    // biome-ignore lint/performance/useDomNodeTextContent: what a reader sees
    const text = page.body?.innerText.trim() ?? '';
    const now = JSON.stringify({ text: text.split('\n'), drawn: watched.drawn() });
    const isEmpty = !text && !page.querySelector('iframe'); // documents of authors stand in frames of their own
    const isLoading = isEmpty || watched.open > 0 || /正在加载|Loading, one moment/.test(text);
    quiet = now === last && !isLoading ? quiet + 1 : 0;
    last = now;
  }
  return JSON.parse(last);
}

/** The pointer leaves again: whether its tooltip outlives a new drawing is a matter of moments. */
function click(client: Window, place: number): void {
  const found = [...client.document.querySelectorAll<HTMLElement>(TARGETS)].filter((one) => one.checkVisibility());
  const target = found[place % found.length];
  if (!target) return;
  const { x, y, width, height } = target.getBoundingClientRect();
  const [clientX, clientY] = [x + width * 0.4, y + height * 0.6];
  for (const type of ['mousemove', 'mousedown', 'mouseup', 'click', 'mouseout'])
    target.dispatchEvent(new MouseEvent(type, { bubbles: true, clientX, clientY, view: client as never }));
}

export default {
  'pages of the sample company': comparison({
    names: () => [
      ...new Set(pathsIn(routes).filter((path) => !/[:*]|login|logout/.test(path))),
      ...reports.map(({ id }) => `/report-preview?id=${id}`),
      ...sampleForms.map(({ id }) => `/workspace/form?node=${id}`),
      ...flows().map(({ id }) => `/flows/workbench?state={"id":${id}}`),
    ],
    times: 1,
    input: () => ({ click: dice(30) }),
    output: async ({ click: place = 0 }, address) => {
      const frame = Object.assign(document.createElement('iframe'), { src: `/#${address}`, width: 1280, height: 900 });
      document.body.replaceChildren(frame);
      await new Promise((resolve) => frame.addEventListener('load', resolve));
      const client = frame.contentWindow as Client;
      const first = await readAtRest(client);
      click(client, place);
      const clicked = await readAtRest(client);
      return { first, clicked, sent: [...client.watched.sent].sort() };
    },
  }),
};
