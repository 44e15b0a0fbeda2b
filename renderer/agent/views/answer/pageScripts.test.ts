/*
 * Checks what becomes of the scripts in a page and of highlighted code. Extraction runs on plain
 * strings, while saving a page loads the chart library through a stubbed fetch.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { chartLibraryUrl } from '../../../platform/chartLibrary';
import { inlineChartLibForHtmlDownload } from './chartLibrary';
import { highlight } from './highlight';
import { extractScripts } from './scripts';

afterEach(() => vi.unstubAllGlobals());

// Two of the refused addresses begin with a slash yet resolve to another host, so the slash alone
// proves nothing.
test.each([
  ['/own.js', true],
  ['//other.host/x.js', false],
  ['/\\other.host/x.js', false],
  ['https://cdn.jsdelivr.net/npm/dayjs@1/dayjs.min.js', true],
  ['https://evil-cdn.jsdelivr.net.example/x.js', false],
  ['https://page.invalid/x.js', false],
  ['http://[', false],
  ['data:text/javascript,alert(1)', false],
])('a script file of %s: allowed %s', (address, isAllowed) => {
  for (const source of [`"${address}"`, `'${address}'`, address]) {
    expect(extractScripts(`<script src=${source}></script>`).headScripts).toHaveLength(isAllowed ? 1 : 0);
  }
});

test('a page is taken apart; its chart library is ours', () => {
  // The first script has only a data-src, so it counts as written in the page. The chart library's
  // host is not on the list: its address is replaced before hosts are checked.
  const page =
    '<p>a</p><SCRIPT data-src="x">one()</SCRIPT><script src="https://cdn.example/npm/echarts@5.4.0/dist/echarts.min.js"></script><script type="application/json">{}</script>';
  expect(extractScripts(page)).toEqual({
    cleanHtml: '<p>a</p>',
    headScripts: [`<script src="${chartLibraryUrl}"></script>`],
    bodyScripts: ['<SCRIPT data-src="x">one()</SCRIPT>', '<script type="application/json">{}</script>'],
  });
});

test('a saved page holds the chart library once, in place of all scripts that load it', async () => {
  // The replies are used up in order, so the second attempt succeeds only if the failed load was
  // not kept.
  const replies = [new Response('no', { status: 503 }), new Response('lib("</script><!--$&")')];
  const load = vi.fn(async () => replies.shift()!);
  vi.stubGlobal('fetch', load);
  const page =
    '<script src=https://cdn/echarts.min.js></script><script src="echarts-gl.min.js"></script><script src="/a/echarts.js?v=1"/><script>echarts.init()</script>';
  await expect(inlineChartLibForHtmlDownload(page)).rejects.toThrow(`Load ${chartLibraryUrl} failed: HTTP 503`);
  const saved = await inlineChartLibForHtmlDownload(page);
  // "</script" and "<!--" within the library would upset the element around it, hence \x3C. "$&"
  // must survive too, though a plain replacement string would expand it.
  expect(saved).toBe(
    '<script data-inline-lib="echarts">\nlib("\\x3C/script>\\x3C!--$&")\n</script><script src="echarts-gl.min.js"></script><script>echarts.init()</script>',
  );
  expect(await inlineChartLibForHtmlDownload('<p>echarts</p>')).toBe('<p>echarts</p>');
  // The page that merely mentions echarts in its text adds no third load.
  expect(load).toHaveBeenCalledTimes(2);
});

test.each([
  ['import os', 'python'],
  ['const a = 1', 'javascript'],
  ['<b>&', 'unknown-language'],
])('highlighted code keeps its text: %s', (code, language) => {
  // Tags go first, since decoded text such as "<b>" would be removed with them. "&amp;" is decoded
  // last, so that no new entity arises from it.
  const text = highlight(code, language).replace(/<[^>]+>/g, '');
  expect(text.replaceAll('&lt;', '<').replaceAll('&gt;', '>').replaceAll('&amp;', '&')).toBe(code);
});
