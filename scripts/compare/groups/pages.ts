/** The client's own pages with the sample company: what its readers see, also after a click, and what the server gets. */
import { dice } from '../../../e2e/kit/plainFigures';
import type { AppRoute } from '../../../renderer/shell/core/routes';
import { routes } from '../../../renderer/shell/frame/routes';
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

const LOADING = /正在加载|Loading, one moment/;

type Client = Window & { watched: Watched };

/** What a page says once it has all its answers and has said the same for a while: something else than the one before. */
async function readAtRest({ document: page, watched }: Client, before = ''): Promise<string> {
  let last = '';
  for (let quiet = 0, left = 80; quiet < 4 && left > 0; left--) {
    await new Promise((resolve) => setTimeout(resolve, 200));
    // biome-ignore lint/performance/useDomNodeTextContent: what a reader sees
    const now = JSON.stringify({ text: page.body.innerText.split('\n'), drawn: watched.drawn() });
    const isNew = now !== before && !now.startsWith('{"text":[""]');
    const isThere = watched.open === 0 && !LOADING.test(now) && (isNew || left < 40);
    quiet = now === last && isThere ? quiet + 1 : 0;
    last = now;
  }
  return last;
}

const START = '/client_settings';
let [shown, last] = [START, ''];

/** People go from page to page in one window. Whoever wants the same page again gets a new one. */
async function goTo(address: string): Promise<Client> {
  let [frame] = document.getElementsByTagName('iframe');
  if (!frame || shown === address) {
    frame = Object.assign(document.createElement('iframe'), { src: `/#${START}`, width: 1280, height: 900 });
    document.body.replaceChildren(frame);
    await new Promise((resolve) => frame!.addEventListener('load', resolve));
    last = await readAtRest(frame.contentWindow as Client);
  }
  const client = frame.contentWindow as Client;
  client.watched.sent.length = 0;
  client.location.hash = address;
  shown = address;
  return client;
}

function click(frame: Window, place: number): void {
  const found = [...frame.document.querySelectorAll<HTMLElement>(TARGETS)].filter((one) => one.checkVisibility());
  const target = found[place % found.length];
  if (!target) return;
  const { x, y, width, height } = target.getBoundingClientRect();
  const [clientX, clientY] = [x + width * 0.4, y + height * 0.6];
  for (const type of ['mousemove', 'mousedown', 'mouseup', 'click'])
    target.dispatchEvent(new MouseEvent(type, { bubbles: true, clientX, clientY, view: frame as never }));
}

export default {
  'pages of the sample company': comparison({
    names: () => [
      ...new Set(pathsIn(routes).filter((path) => !/[:*]|login|logout/.test(path) && path !== START)),
      ...reports.map(({ id }) => `/report-preview?id=${id}`),
      ...sampleForms.map(({ id }) => `/workspace/form?node=${id}`),
    ],
    times: 1,
    input: () => ({ click: dice(30) }),
    output: async ({ click: place = 0 }, address) => {
      const page = await goTo(address);
      const first = await readAtRest(page, last);
      click(page, place);
      last = await readAtRest(page);
      return { first: JSON.parse(first), clicked: JSON.parse(last), sent: [...page.watched.sent].sort() };
    },
  }),
};
