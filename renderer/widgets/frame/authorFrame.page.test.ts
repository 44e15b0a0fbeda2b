/*
 * Shows authors' pages in real frames and learns what happens inside mostly from messages, as a
 * page without an origin is closed to the DOM around it. Scripts in the pages post a `report`,
 * `reports` gathers them, and the tests poll until the expected list is there, so an entry too
 * many fails as well. A confined page stands one frame deeper and has to post past its parent. The
 * last table needs no frame: it parses the markup of still pages.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { expectNoLeaks } from '../base/leakCheck';
import { authorFrame, themeVariables } from './authorFrame';
import { stillMarkup } from './frameDocument';
import files from './openPage.ts?frame';

/** What the script of the page reports; it can't be looked into from here. */
const SCRIPT = `
  const attempt = (run) => { try { return String(run()); } catch (error) { return error.name; } };
  parent.postMessage({ report: [
    document.body.textContent,
    getComputedStyle(document.querySelector('p')).color,
    attempt(() => localStorage.length),
    attempt(() => parent.document.title),
    attempt(() => typeof DesktopBridge),
  ] }, '*');`;

/**
 * Hears every window, whoever sends, and keeps what has a `report`, in the order of arrival. The
 * listener stays until `stop` is called.
 */
function reports() {
  const heard: unknown[] = [];
  const hear = ({ data }: MessageEvent) => data?.report && heard.push(data.report);
  addEventListener('message', hear);
  return { heard, stop: () => removeEventListener('message', hear) };
}

test('the script of an author runs after each drawing, in the theme of the canvas, and reaches nothing', async () => {
  const canvas = document.createElement('div');
  // As part of the frame's style sheet `--lm-bad` would end the style element. `declarations`
  // drops it for its `<`, and the colour beside it must still arrive.
  canvas.style.cssText = '--lm-color-text: rgb(1, 2, 3); --lm-bad: </style>';
  document.body.append(canvas);
  const { heard, stop } = reports();
  await expectNoLeaks(async () => {
    const html = '<style>p { color: var(--lm-color-text) }</style><p>一</p>';
    const frame = authorFrame({ html, script: SCRIPT, variables: themeVariables(canvas) });
    canvas.append(frame.element);
    const nothing = ['SecurityError', 'SecurityError', 'undefined'];
    await expect.poll(() => heard).toHaveLength(1);
    expect(heard[0]).toEqual([expect.stringContaining('一'), 'rgb(1, 2, 3)', ...nothing]);
    // The first report leaves the page just before its `drawn`, so this update may come too early.
    // The frame then keeps it as `latest` and sends it once `drawn` is heard.
    frame.update('<p style="color: var(--lm-color-text)">二</p>', { '--lm-color-text': 'rgb(4, 5, 6)' });
    await expect.poll(() => heard).toHaveLength(2);
    expect(heard[1]).toEqual(['二', 'rgb(4, 5, 6)', ...nothing]);
    frame.destroy();
  });
  stop();
  canvas.remove();
});

test('clicks and links are the user’s alone, and an error is logged with the title', async () => {
  const [onClick, onOpen] = [vi.fn(), vi.fn()];
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  const script = `parent.postMessage({ sandboxedHtml: { open: 'https://a.example/self' } }, '*'); missing();`;
  const html = '<style>p, a { display: block; margin: 0; line-height: 50px }</style><p>Card</p><a href="/x">Link</a>';
  const frame = authorFrame({ html, script, title: 'Card 1', onClick, onOpen });
  document.body.append(frame.element);
  await expect.poll(() => log.mock.calls[0]?.join(' ')).toContain('[Card 1]');
  // The script sent its message before the error that is now in the log, so the message has been
  // heard already, and dropped for want of the key.
  expect([onClick.mock.calls.length, onOpen.mock.calls.length]).toEqual([0, 0]);
  const inside = page.frameLocator(page.getByTitle('Card 1'));
  // The page adds the key only for a trusted event, so this click must come from the browser and
  // not from a script.
  await userEvent.click(inside.getByText('Card'));
  await expect.poll(() => onClick.mock.calls.length).toBe(1);
  await userEvent.click(inside.getByText('Link'));
  await expect.poll(() => onOpen.mock.calls).toEqual([['/x', 'Link']]);
  frame.destroy();
  log.mockRestore();
});

test('no page of an author opens anything when its reader clicks elsewhere, whatever it sends', async () => {
  const onOpen = vi.fn();
  // Looks for the key in the markup and in answers to forged `emptyPage` messages, and reports
  // 'key' if either gives it away. The searched word is split because the markup also holds this
  // script while it runs: written whole, it would find itself.
  const script = `
    const known = document.documentElement.outerHTML;
    const input = document.body.appendChild(document.createElement('input'));
    const link = Object.assign(document.body.appendChild(document.createElement('a')), { href: '/x' });
    addEventListener('message', ({ data }) => data.authorDocument && parent.postMessage({ report: 'key' }, '*'));
    let rounds = 0;
    setInterval(() => {
      input.focus();
      link.click();
      for (const key of [undefined, '', null]) parent.postMessage({ sandboxedHtml: { open: '/x' }, key }, '*');
      for (const emptyPage of [undefined, '', location.search]) parent.postMessage({ emptyPage }, '*');
      rounds += 1;
      if (rounds === 20) parent.postMessage({ report: known.includes('currentScr' + 'ipt') ? 'key' : 'end' }, '*');
    }, 20);`;
  const { heard, stop } = reports();
  const menu = Object.assign(document.createElement('button'), { textContent: 'Menu' });
  const frame = authorFrame({ html: '', script, onOpen });
  document.body.append(menu, frame.element);
  await userEvent.click(menu);
  await expect.poll(() => heard).toEqual(['end']);
  expect(onOpen).not.toHaveBeenCalled();
  frame.destroy();
  menu.remove();
  stop();
});

test('a page with sites loads from others nothing, and has no other way to them', async () => {
  const site = 'http://127.0.0.1:1';
  // Posts to each ancestor but the topmost window, because the senders stand at different depths.
  // The test page hears it only while it stands in a frame itself.
  const report = (what: string) =>
    `for (let w = parent; w !== top; w = w.parent) w.postMessage({ report: ${what} }, '*');`;
  // Each frame tries to find what no policy knows, where nothing of ours has run.
  const tell = report('typeof RTCPeerConnection');
  // `tell` stands in a double-quoted attribute here and in a double-quoted text below, so it must
  // not contain such quotes.
  const markup = `<script>${tell}</script><img src="x" onerror="${tell}">`;
  // Each `<` of the markup is escaped, since its `</script>` would otherwise end the script
  // element that holds all this.
  const script = `
    document.body.append(Object.assign(new Image(), { src: '${site}/a.png' }));
    fetch('${site}/b').catch(() => {});
    ${tell};
    const markup = ${JSON.stringify(markup).replaceAll('<', '\\u003C')};
    const file = URL.createObjectURL(new Blob([markup], { type: 'text/html' }));
    const addresses = ["javascript:${tell}", 'about:blank', 'data:text/html,' + encodeURIComponent(markup), file];
    const frames = [...addresses.map((src) => ({ src })), { srcdoc: markup }].map((how) => {
      const frame = Object.assign(document.createElement('iframe'), how);
      const loaded = new Promise((resolve) => { frame.onload = resolve; });
      document.body.append(frame);
      try { ${report('typeof frame.contentWindow.RTCPeerConnection')} } catch {}
      return loaded;
    });
    Promise.all(frames.slice(1)).then(() => { ${report("'end'")} });`;
  const { heard, stop } = reports();
  const blocked = new Set<string>();
  const show = (sites: string[]) => {
    const html = `<p>A</p><script>${script}</script>`;
    const frame = authorFrame({
      html,
      confined: { files, isStill: false, sites },
      onBlocked: (site) => blocked.add(site),
    });
    document.body.append(frame.element);
    return frame;
  };
  // This name fails `SITE` because of its `;` and blank, so nothing of it gets into the policy and
  // `site` stays blocked.
  const closed = show(['https://x.example; default-src *']);
  await expect.poll(() => [...blocked]).toEqual([site]);
  // The single 'undefined' is from the page itself. A nested frame that ran `tell`, or let the
  // page look into its window, would add another entry.
  await expect.poll(() => heard).toEqual(['undefined', 'end']);
  closed.destroy();
  blocked.clear();
  const open = show([site]);
  await expect.poll(() => heard).toEqual(['undefined', 'end', 'undefined', 'end']);
  expect([...blocked]).toEqual([]);
  open.destroy();
  stop();
});

test('the scripts of a page with sites write where they stand, and know each other', async () => {
  // The script rests under another type at first, yet its text must land between the sign and the
  // letter. A top-level `const` is no property of `window`, but modules see it when it was
  // declared in the global scope.
  const html = `<p>© <script>const year = 2027; document.write('<b>', year, '</b>');</script> A</p>
    <script type="module">
      await null;
      parent.parent.postMessage({ report: [year, document.querySelector('p').innerText] }, '*');
    </script>`;
  const { heard, stop } = reports();
  const frame = authorFrame({ html, confined: { files, isStill: false, sites: [] } });
  document.body.append(frame.element);
  await expect.poll(() => heard).toEqual([[2027, '© 2027 A']]);
  frame.destroy();
  stop();
});

test('a module that had to wait for others still hears that its page is there', async () => {
  // Browsers send `DOMContentLoaded` before `load`, so a listener added after this wait would
  // normally be too late.
  const html = `<script type="module">
      await new Promise((resolve) => addEventListener('load', resolve));
      document.addEventListener('DOMContentLoaded', ({ type }) => parent.parent.postMessage({ report: type }, '*'));
    </script>`;
  const { heard, stop } = reports();
  const frame = authorFrame({ html, confined: { files, isStill: false, sites: [] } });
  document.body.append(frame.element);
  await expect.poll(() => heard).toEqual(['DOMContentLoaded']);
  frame.destroy();
  stop();
});

test('a page with sites finds its modules by its import map', async () => {
  // The parser turns `\r\n` into `\n`, so the hash must be taken of the text after that change, or
  // the policy refuses the map.
  const html = `<script type="importmap">\r\n{ "imports": { "three": "http://127.0.0.1:1/three.js" } }\r\n</script>
    <script type="module">import 'three';</script>`;
  const onBlocked = vi.fn();
  const frame = authorFrame({ html, confined: { files, isStill: false, sites: [] }, onBlocked });
  document.body.append(frame.element);
  // That the site is blocked shows that the map works: without it the bare name 'three' has no
  // address, and there would be no request to refuse.
  await expect.poll(() => onBlocked.mock.lastCall).toEqual(['http://127.0.0.1:1']);
  frame.destroy();
});

// The third row spells `refresh` only after the parser has decoded it, so `stillMarkup` renames
// every `meta` without reading its attributes. In the last, the added `target=_blank` wins because
// it comes first.
test.each([
  '<script src="x.js">',
  '<a title="<link rel=icon>"><link/rel="preconnect" href="//x.example">',
  '<meta http-equiv="re&#102;resh" content="0">',
  '<svg><foreignObject><IFRAME\nsrc="//x.example">',
  '<iframe srcdoc="&lt;iframe src=//x.example>">',
  '<frameset><frame src="//x.example">',
  '<a target=_self href="//x.example">',
])('in a still page nothing is left of %s that runs or asks for anything', (markup) => {
  const { documentElement } = new DOMParser().parseFromString(stillMarkup(`${markup}<p>A</p>`), 'text/html');
  // Finds elements that `stillMarkup` should have renamed or disarmed. A template counts too, as
  // the query doesn't look inside one.
  const left = documentElement.querySelectorAll(
    'link, meta, frame, script:not([type=none]), iframe:not([srcdoc=" "]), template, a:not([target=_blank])',
  );
  expect([...left]).toEqual([]);
});
