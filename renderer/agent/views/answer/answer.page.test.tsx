/*
 * Draws answers in a real browser and checks what no simulated page could show: what framed pages
 * can reach, how high they grow, what a click opens and how long drawing takes. Pages in frames
 * can't be inspected for their state from here, so they post a report to this window, which heard
 * waits for. That listener has to be in place before the page can run, and letRun has to follow
 * showView, as scripts wait for the button.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { untilSteady } from '../../../../e2e/kit/quiet';
import { copyText } from '../../../platform/clipboard';
import { showView } from '../testChat';
import { HighlightedCode } from './HighlightedCode';
import { MarkdownRenderer } from './MarkdownRenderer';
import { SandboxedHtml } from './SandboxedHtml';

/**
 * Finds the outer frame only, and the first one in the document. It is null until the effect of
 * SandboxedHtml has run, which is why early polls use "?.".
 */
const frame = () => document.querySelector('iframe')!;
/** The page stands in a frame within the frame. */
const insideOf = (title: string) => page.frameLocator(page.frameLocator(page.getByTitle(title)).getByTitle(title));

/** What the page in the frame says of itself; it can't be looked into from here. */
function heard(): Promise<Record<string, unknown>> {
  // Settles with the first message that has a report and passes over others, since the frames post
  // messages of their own. A report sent before this is called is lost.
  return new Promise((resolve) => {
    const hear = ({ data }: MessageEvent) => {
      if (!data?.report) return;
      removeEventListener('message', hear);
      resolve(data.report);
    };
    addEventListener('message', hear);
  });
}

/** Outside of the client, scripts of pages wait for their reader. */
const letRun = () => page.getByRole('button', { name: '加载', exact: true }).click();

test('a page of an answer draws its chart and reaches nothing of the client', async () => {
  const report = heard();
  // Within this test the name hides the imported page, so its locators are reached through letRun.
  // Each attempt yields the value as a string or the name of the error, so one refusal doesn't
  // keep the others from being tried. The report goes to parent.parent because the page stands two
  // frames deep.
  const page = `图表：

<div id="chart" style="width:300px;height:200px"></div>
<script src="https://cdn.jsdelivr.net/npm/echarts@5/dist/echarts.min.js"></script>
<script>
const attempt = (run) => { try { return String(run()); } catch (error) { return error.name; } };
const chart = echarts.init(document.getElementById('chart'));
chart.setOption({ animation: false, xAxis: { data: ['a'] }, yAxis: {}, series: [{ type: 'bar', data: [1] }] });
parent.parent.postMessage({ report: {
  storage: attempt(() => localStorage.length),
  page: attempt(() => parent.document.title),
  host: attempt(() => typeof DesktopBridge),
  top: attempt(() => { top.location.href = 'about:blank'; return 'left'; }),
  canvas: document.querySelectorAll('canvas').length,
} }, '*');
</script>`;
  showView(<MarkdownRenderer text={page} />);
  await letRun();
  // The "undefined" for host is a real answer of typeof: the name doesn't exist there. One canvas
  // means that the chart library was loaded and has drawn.
  expect(await report).toEqual({
    storage: 'SecurityError',
    page: 'SecurityError',
    host: 'undefined',
    top: 'SecurityError',
    canvas: 1,
  });
  expect(frame().getAttribute('sandbox')).toBe('allow-scripts');
  // The frame starts at 48 pixels and the chart alone takes 200, so this passes only once the page
  // has told its height.
  await expect.poll(() => frame().clientHeight).toBeGreaterThan(200);
});

test('a page grows to its content, and not for ever when it is as high as its frame', async () => {
  // The body is at least as high as the frame, plus 9 pixels of padding, so each new height of the
  // frame asks for a greater one. Growth has to end by the count of MOST_GROWTHS: the limit of
  // 6000 pixels would be far above the 1000 allowed here.
  showView(
    <SandboxedHtml title="t" html="<style>body{margin:0;min-height:100vh;padding-bottom:9px}</style><p>a</p>" />,
  );
  await expect.poll(() => frame()?.clientHeight).toBeGreaterThan(60);
  await untilSteady(() => frame().clientHeight);
  expect(frame().clientHeight).toBeLessThan(1000);
});

// Repeated marks are hard for markdown parsers, which may try each opening one against all that
// follow. The first case makes 7500 × 4 = 30,000 characters.
test.each([
  ['*a_ ', 7500],
  ['_a*', 10_000],
  [']', 30_000],
  ['[', 30_000],
  ['| ', 30_000],
  ['a |\n', 3000],
  ['\n', 80_000],
  ['> ', 10_000],
])('an answer of %j, %i times, shows at once', async (part, times) => {
  const start = performance.now();
  showView(<MarkdownRenderer text={`一${part.repeat(times)}二`} />);
  // The last character stands after all the repeats, so finding it means that the text was drawn
  // to its end.
  await expect.element(page.getByText('二')).toBeInTheDocument();
  expect(performance.now() - start).toBeLessThan(8000); // some took minutes
});

test('a page of an answer opens what the user clicks in it, and nothing by itself', async () => {
  // The null stands for a window that was not opened, and keeps the test from opening any.
  const open = vi.spyOn(window, 'open').mockReturnValue(null);
  const asked = heard();
  // The request comes before the report. Messages between the same two windows arrive in order, so
  // once the report is heard, the request has been dealt with too.
  const ask = `parent.parent.postMessage({ sandboxedHtml: { open: 'https://a.example/self' } }, '*');
    parent.parent.postMessage({ report: {} }, '*');`;
  const links = `<style>a{display:block;height:50px}</style><a href="javascript:alert(1)">脚本</a>
    <a href="/media/a.pdf" target="_top">文件</a><svg><a href="https://a.example/svg"><text y="50" font-size="60">图形</text></a></svg>`;
  showView(
    <>
      <button type="button">别处</button>
      <SandboxedHtml title="t" html={`${links}<script>addEventListener('message', () => { ${ask} })</script>`} />
    </>,
  );
  await letRun();
  await expect.poll(() => frame()?.clientHeight).toBeGreaterThan(48);
  // A click elsewhere in the client must not count as a click in the page, so one is made just
  // before the page asks.
  await page.getByRole('button', { name: '别处' }).click();
  // Index 0 is the inner frame, where the page listens; the message makes it send its request.
  frame().contentWindow?.[0]?.postMessage('', '*');
  await asked;
  expect(open).not.toHaveBeenCalled();
  const inside = insideOf('t');
  // Three clicks, two openings: the javascript link opens nothing. The path without a site is
  // completed with the client's origin.
  for (const name of ['脚本', '文件', '图形']) await inside.getByText(name).click();
  expect(open.mock.calls.map(([address]) => address)).toEqual([
    `${location.origin}/media/a.pdf`,
    'https://a.example/svg',
  ]);
});

test('HTML in an answer neither runs nor changes the client', async () => {
  // The same attempts stand twice, as HTML within the markdown and as a code block, because the
  // two take different ways: the sanitiser of PureMarkdown and the frame of HtmlToggleBlock.
  const text = `<img src="x" onerror="document.title='LEAK'"><style>body{display:none}</style>**文字**

\`\`\`html
<style>p,#layer{position:fixed!important;inset:0;width:99vw;height:99vh;z-index:99999;background:red}</style>
<img src="x" onerror="document.title='LEAK'"><b>页面</b>
<button popovertarget="layer">打开</button><div popover id="layer">盖住一切</div>
\`\`\``;
  const { title } = document;
  showView(<MarkdownRenderer text={text} />);
  await expect.element(page.getByText('文字')).toBeVisible();
  const inside = insideOf('回答中的页面');
  // The popover is opened by attribute, without a script, and its style asks for nearly the whole
  // window. It must fill no more than the frame.
  await inside.getByText('打开').click();
  await inside.getByText('盖住一切').click();
  const { left, top, height } = frame().getBoundingClientRect();
  expect(height).toBeLessThan(300);
  // A point 10 pixels above the frame would hit the layer if it had got out.
  expect(document.elementFromPoint(left + 20, top - 10)).not.toBe(frame());
  // The page's style makes each p fixed; this paragraph of the client must not follow it.
  expect(getComputedStyle(page.getByText('文字').element()).position).toBe('static');
  expect(document.title).toBe(title);
  await page.getByRole('button', { name: '查看源码' }).click();
  await expect.element(page.getByText('z-index:99999')).toBeVisible();
});

test('links open outside the page, notes scroll to their place', async () => {
  const open = vi.spyOn(window, 'open').mockReturnValue(null);
  const { hash } = location;
  showView(<MarkdownRenderer text={`[a](https://a.example/x) [b](javascript:alert(1)) 注[^1]\n\n[^1]: 说明`} />);
  await page.getByRole('link', { name: 'a', exact: true }).click();
  // The second link is only drawn; the first is opened in a new window that gets no opener.
  expect(open.mock.calls).toEqual([['https://a.example/x', '_blank', 'noopener']]);
  await page.getByRole('link', { name: '1', exact: true }).click();
  // A note link scrolls but leaves the hash alone, and opens no window.
  expect(location.hash).toBe(hash);
  expect(open).toHaveBeenCalledTimes(1);
});

test('an answer with many codes that take long to colour shows at once, and gets its colours', async () => {
  // With its number, each code has 9901 or 9902 characters, just under the 10,000 from which
  // colouring is always put off. So the time spent decides here, and no two codes are alike.
  const code = (number: number) => `${'a'.repeat(9900)}${number}`;
  const start = performance.now();
  showView(
    <MarkdownRenderer text={Array.from({ length: 30 }, (_, at) => `\`\`\`ini\n${code(at)}\n\`\`\``).join('\n\n')} />,
  );
  await expect.element(page.getByText(code(29))).toBeInTheDocument();
  expect(performance.now() - start).toBeLessThan(8000); // it took twice as long
  const coloured = () => document.querySelectorAll('code.hljs').length;
  // Some codes may be coloured at once, until the time for that is used up; the later increase
  // shows that the others follow.
  const first = coloured();
  await expect.poll(coloured).toBeGreaterThan(first);
});

test('of a very long text both ends are drawn at once, the rest when it comes near, and all of it can be found', async () => {
  // The link at the start leads to a heading far inside, and the note stands at the very end, so
  // both jumps have to cross parts that are not drawn.
  const sections = Array.from({ length: 3000 }, (_, place) => `## 第 ${place} 节\n\n**重点**`);
  showView(
    <div id="scroller" style={{ height: 500, overflow: 'auto' }}>
      <MarkdownRenderer text={['[去看](#第-2000-节)，详见[^注]', ...sections, '[^注]: 说明'].join('\n\n')} />
    </div>,
  );
  const headings = () => [...document.querySelectorAll('h2')].map(({ textContent }) => textContent);
  await expect.poll(() => [headings()[0], headings().at(-1)]).toEqual(['第 0 节', '第 2999 节']);
  // With both ends already there, this proves that the middle was left out.
  expect(headings().length).toBeLessThan(1000);
  const scroller = document.getElementById('scroller')!;
  // The heading isn't drawn yet, but its source is there as text, "## " included.
  expect(scroller.textContent).toContain('第 1500 节');
  scroller.scrollTop = scroller.scrollHeight / 2;
  const seen = () => document.elementFromPoint(20, 250)?.closest('.markdown-part');
  // An h2 exists only in a drawn part, so finding one in the middle of the view means that
  // scrolling has drawn it.
  await expect.poll(() => seen()?.querySelector('h2')).toBeTruthy();
  await page.getByRole('link', { name: '去看' }).click();
  const first = () => document.elementFromPoint(20, scroller.getBoundingClientRect().top + 12)?.textContent;
  // Parts drawn on the way change the height, so the heading at the top edge is polled until it is
  // the right one.
  await expect.poll(first).toBe('第 2000 节');
  await page.getByRole('link', { name: '注', exact: true }).click();
  await expect.element(page.getByText('说明')).toBeInViewport();
  await page.getByRole('link', { name: '回到正文' }).click();
  await expect.element(page.getByText('详见')).toBeInViewport();
});

test('copied code equals the source, also where the clipboard refuses', async () => {
  const write = vi.spyOn(navigator.clipboard, 'writeText').mockResolvedValue();
  const code = 'if (a < 1 && b) {\n\treturn "<b>";\n}';
  showView(
    <>
      <HighlightedCode code={code} language="js" />
      <input defaultValue="选中的文字" />
    </>,
  );
  await page.getByRole('button', { name: '复制代码' }).click();
  // The clipboard gets the code itself, with its tab and angle brackets, not the coloured markup.
  expect(write.mock.calls).toEqual([[code]]);
  await expect.element(page.getByText('已复制')).toBeVisible();
  expect(document.querySelector('code')?.textContent).toBe(code);

  write.mockRejectedValue(new Error('refused'));
  const input = page.getByRole('textbox').element() as HTMLInputElement;
  input.focus();
  // The listener must be there before copyText runs. It reads the focused field during the copy
  // event, when that holds the text to be copied.
  const copied = new Promise((resolve) =>
    document.addEventListener('copy', () => resolve((document.activeElement as HTMLTextAreaElement).value), {
      once: true,
    }),
  );
  await userEvent.keyboard('{Shift}'); // copying this way needs a user who is there
  await copyText(code);
  expect(await copied).toBe(code);
  // The focus goes to another field for the copy and has to come back to where the user was.
  expect(document.activeElement).toBe(input);
  vi.spyOn(document, 'execCommand').mockReturnValue(false);
  // With both ways failing, the error of the first one reaches the caller.
  await expect(copyText(3)).rejects.toThrow('refused');
});

test('a reference to a source becomes a marker, and stays as written in code of any form', async () => {
  // Five references: two in running text, which become buttons, and three in code that is inline,
  // indented or fenced within a quote.
  const text = '甲[1]，`a[1]`\n\n    b[1]\n\n> ```js\n> c[1]\n> ```\n\n- 乙[1]';
  showView(<MarkdownRenderer text={text} citations={[{ index: 1, source_name: '制度.pdf' }]} />);
  await expect.poll(() => page.getByRole('button', { name: '[1]' }).elements()).toHaveLength(2);
  const code = Array.from(document.querySelectorAll('code'), ({ textContent }) => textContent);
  expect(code).toEqual(['a[1]', 'b[1]', 'c[1]']);
});

test('names in angle brackets stay in the text', async () => {
  showView(<MarkdownRenderer text={'把 <token> 放进 List<String>，**填** <your-name>。<note>注</note><br>完'} />);
  // Names without a closing tag stay with their brackets. The note element has one, so its tags go
  // and only its text is left.
  await expect.element(page.getByText('把 <token> 放进 List<String>，填 <your-name>。注')).toBeVisible();
});

test('in Chinese text, marks and addresses end where they should', async () => {
  const text =
    '**注意：**请核对**“回款”**和**[台账](https://a.example/x)**后提交，`**a：**b`；~~作废。~~留约 3~5 天，10~20 个，见 https://b.example/y，**完。**了';
  showView(<MarkdownRenderer text={text} />);
  const marked = () => Array.from(document.querySelectorAll('strong, del, code, a'), ({ textContent }) => textContent);
  // The list is in document order, and 台账 comes twice because the link stands inside the bold
  // text. Inline code keeps its asterisks, the single tildes strike nothing out, and the address
  // ends before the Chinese comma.
  await expect
    .poll(marked)
    .toEqual(['注意：', '“回款”', '台账', '台账', '**a：**b', '作废。', 'https://b.example/y', '完。']);
});

test('what an answer shows of other sites loads when the user asks for it', async () => {
  const site = 'http://127.0.0.1:1';
  const own = `${location.origin}/media/own.png`;
  // The picture element names an outside source beside its embedded image; only the image may
  // remain.
  const picture = `<picture><source srcset="${site}/b.png"><img src="data:image/gif;base64,R0lGODlhAQABAAAAACw=" alt="c"></picture>`;
  const html = `\`\`\`html\n<p>页面</p><img src="${site}/d.png">\n\`\`\``;
  showView(<MarkdownRenderer text={`![图](${site}/a.png?q=secret) ![甲](${own})\n\n${picture}\n\n${html}`} />);
  const sources = () =>
    [...document.querySelectorAll('img, source')].map((one) => one.getAttribute('src') ?? one.getAttribute('srcset'));
  await expect.element(page.getByText(/要从 127.0.0.1:1 加载/)).toBeVisible();
  // The outside picture is still a button, so only the client's own and the embedded one are
  // listed. After the click it comes first, as it stands first in the text.
  expect(sources()).toEqual([own, expect.stringMatching(/^data:/)]);
  await page.getByRole('button', { name: /图 从 127.0.0.1:1 加载/ }).click();
  expect(sources()[0]).toBe(`${site}/a.png?q=secret`);
  await page.getByRole('button', { name: '加载', exact: true }).click();
  // Agreeing builds the frame anew with the site allowed, so it is no longer reported as blocked
  // and the notice goes.
  await expect.element(page.getByText(/要从 127.0.0.1:1 加载/)).not.toBeInTheDocument();
});
