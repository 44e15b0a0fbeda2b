/*
 * Drives the document page in a real browser, against a fake server and a small history kept by
 * Analysis. Each config that the page tells goes to the spy as markup and becomes a new step, and
 * the last step is handed back to the page, so a step back really changes what is shown. The tests
 * press keys or send clipboard events of their own, then compare the markup told with what stands
 * on the screen.
 */
import { useState } from 'react';
import { expect, onTestFinished, test, vi } from 'vitest';
import { type Locator, page, userEvent } from 'vitest/browser';
import type { Json } from '../../../contracts/widget';
import { YBI_BASE } from '../../../shell/core/service';
import { fakeServer, show } from '../../../shell/ui/testUi';
import { markupOf } from '../config';
import DocumentPage from './DocumentPage';

const dataSet = {
  id: 7,
  name: '订单',
  params: [],
  fields: [{ o_name: 'amount', name: '金额', data_type: 2, axis_type: 2, valid: true }],
} as never;

/**
 * Handed to the page empty. The first test calls what it finds in there to make the page tell what
 * still waits.
 */
const finishing: { current: (() => void) | undefined } = { current: undefined };

/** The document page of an analysis with a history of its own. */
function Analysis({ first, spy }: { first: Json; spy(markup: string): void }) {
  const [steps, setSteps] = useState([first]);
  // The first step is never taken away, so steps.at(-1) has a config however often undo is called.
  const undo = () => setSteps((last) => (last.length > 1 ? last.slice(0, -1) : last));
  return (
    <DocumentPage
      page={{ id: 'd', name: '文档', hidden: false, pageKind: 'analysis_document', config: steps.at(-1)! }}
      componentPages={[]}
      dataSets={[dataSet]}
      dataSetsLoading={false}
      onAddData={() => {}}
      finishing={finishing}
      onUndo={undo}
      onRedo={() => {}}
      onEditComponent={() => {}}
      onConfigChange={(config) => {
        spy(markupOf(config));
        // Works on the last steps, not on those of this render, because a change and a step back
        // can follow on one key press: [a, b] becomes [a, b, c] and then [a, b] again.
        setSteps((last) => [...last, config]);
      }}
    />
  );
}

const text = () => document.querySelector<HTMLElement>('.yqt-document')!;

/**
 * The upload answers only once store has settled, so a test can hold it back. The wait at the end
 * is needed because the editor is not there as soon as the page is rendered.
 */
async function open(markup: string, store: () => unknown = () => {}) {
  const calls = fakeServer({
    [`POST ${YBI_BASE}/datasheet/7/analysis_data/`]: () => ({ columns: ['amount'], data: [[1234]] }),
    [`POST ${YBI_BASE}/attach/`]: async () => {
      await store();
      return { file: '/media/attach/1.png' };
    },
  });
  const spy = vi.fn<(markup: string) => void>();
  show(<Analysis first={{ blocks: [{ type: 'html', html: markup }], other: 1 }} spy={spy} />);
  await vi.waitUntil(() => document.querySelector('.yqt-document'));
  return { calls, spy };
}

test('what is written is told before a save and a step back, and the cursor stays', async () => {
  const { spy } = await open('<p>一</p><p>二</p>');
  await userEvent.click(page.getByText('二'));
  await userEvent.keyboard('{End}三');
  // Typing alone is not told at once. Ctrl+S makes the page tell it without waiting for the pause.
  expect(spy).not.toHaveBeenCalled();
  await userEvent.keyboard('{Control>}s{/Control}');
  expect(spy).toHaveBeenLastCalledWith('<p>一</p><p>二三</p>');
  // The step back first tells 二三四 as a step and then leaves it, so the text ends with 二三 again.
  // Were it not told first, the undo would take away 二三 as well.
  await userEvent.keyboard('四{Control>}z{/Control}');
  expect(spy).toHaveBeenLastCalledWith('<p>一</p><p>二三四</p>');
  await expect.poll(() => text().textContent).toMatch(/二三$/);
  // This letter is told after a pause without any key for it. The next one is still waiting when
  // finishing is called.
  await userEvent.keyboard('五');
  await expect.poll(() => spy.mock.lastCall![0]).toBe('<p>一</p><p>二三五</p>');
  await userEvent.keyboard('六');
  finishing.current!(); // the login ends
  expect(spy).toHaveBeenLastCalledWith('<p>一</p><p>二三五六</p>');
});

test.each([
  ['a double press', (field: Locator) => userEvent.dblClick(field)],
  [
    'the Enter key',
    async (field: Locator) => {
      // Focus is set without a press, so that the field can only come from the Enter key.
      (field.element() as HTMLElement).focus();
      await userEvent.keyboard('{Enter}');
    },
  ],
])('with %s a field comes to the cursor with its value, and a copy of the text says it', async (_, add) => {
  const { spy } = await open('<p>共</p>');
  await userEvent.click(text().querySelector('p')!);
  await userEvent.keyboard('{End}');
  await add(page.getByRole('button', { name: '金额' }));
  await expect.element(page.getByText('1234')).toBeVisible();
  // The markup keeps the name of the field as its text, while the screen shows the value 1234. The
  // copy below has to give the value.
  await expect.poll(() => spy.mock.lastCall?.[0]).toMatch(/^<p>共<span .*data-doc-field="amount".*>金额<\/span><\/p>$/);
  await userEvent.keyboard('元{Control>}a{/Control}');
  const clipboardData = new DataTransfer();
  // An event made by hand carries its own DataTransfer, so the test neither needs nor changes the
  // clipboard of the system.
  text().dispatchEvent(new ClipboardEvent('copy', { clipboardData, bubbles: true, cancelable: true }));
  expect(clipboardData.getData('text/plain')).toBe('共1234元');
});

test('what has to be done for a thing on a list can be checked off too', async () => {
  const list = (...items: string[]) => `<ul class="document-check-list">${items.join('')}</ul>`;
  const { spy } = await open(
    list('<li><p>一</p></li>', '<li><p>二</p></li>', '<li data-checked="true"><p>三</p></li>'),
  );
  await userEvent.click(page.getByText('二'));
  // The first Tab puts 二 into a new list below 一, which must become a check list too. The second
  // puts 三 into that same list, where it keeps its check.
  await userEvent.keyboard('{Tab}{ArrowDown}{Tab}{Control>}s{/Control}');
  const below = list('<li><p>二</p></li>', '<li data-checked="true"><p>三</p></li>');
  expect(spy).toHaveBeenLastCalledWith(list(`<li><p>一</p>${below}</li>`));
});

function paste(markup: string): void {
  const clipboardData = new DataTransfer();
  clipboardData.setData('text/html', markup);
  text().dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }));
}

/**
 * The text of the cells, row by row. A cell that spans rows is listed only in the row where it
 * begins.
 */
const cells = () =>
  [...text().querySelectorAll('tr')].map(({ cells }) => Array.from(cells, (cell) => cell.textContent));

test('a pasted table stands in the text with a line below it, or fills the cells of another one', async () => {
  await open('<p>前</p><table><tr><td>a</td><td rowspan="3">b</td></tr><tr><td>c</td></tr><tr><td>d</td></tr></table>');
  const table = '<table><tr><td>1</td><td>2</td></tr><tr><td>3</td><td>4</td></tr></table>';
  await userEvent.click(page.getByText('a', { exact: true }));
  paste(table);
  // The four values go in from the cell "a" on. The cell "b" spanned three rows and is split for
  // them, which leaves an empty cell beside "d".
  expect(cells()).toEqual([
    ['1', '2'],
    ['3', '4'],
    ['d', ''],
  ]);
  // Behind the last cell a new row begins.
  await userEvent.click(text().querySelector('td:last-child')!);
  // Starts in the cell "2", the last of the first row. The Tabs lead to 3, 4, d and the empty
  // cell, and the fifth makes the row in which "y" is written.
  await userEvent.keyboard('{Tab}x{Tab}{Tab}{Tab}{Tab}y');
  expect(cells().at(-1)).toEqual(['y', '']);
  await userEvent.click(page.getByText('前'));
  await userEvent.keyboard('{End}');
  // Outside a table the same markup comes in as a table of its own, and the next letter shows that
  // the cursor went below it.
  paste(table);
  await userEvent.keyboard('后');
  expect(text().querySelector('table + p')!.textContent).toBe('后');
});

test('pasted pictures go to the server, and pasted markup comes in clean', async () => {
  // Slower than the pause after which a change is told.
  const { spy, calls } = await open('<p><br></p>', () => new Promise((resolve) => setTimeout(resolve, 900)));
  const picture = 'data:image/png;base64,iVBORw0KGgo=';
  await userEvent.click(text());
  paste(`<p onclick="x()" style="width: 100vw">a<img src="${picture}"></p><table><tr><td>1</td></tr></table>`);
  await expect
    .poll(() => spy.mock.lastCall?.[0])
    .toMatch(
      /^<p>a<img src="\/media\/attach\/1.png"><\/p><table data-doc-table="table-\d+-\d+"><tbody><tr><td data-doc-row="0"/,
    );
  expect(calls.filter(({ path }) => path.endsWith('/attach/'))).toHaveLength(1);
  // Looks at all that was told, not just the last: while the upload runs, the data of the picture
  // must not get into the markup either.
  expect(spy.mock.calls.some(([markup]) => markup.includes('data:image'))).toBe(false);
});

test('a component is drawn where a busy page hears at once that it was out of view and came into it', async () => {
  const seen: IntersectionObserverEntry[] = [];
  // Keeps the first report back and hands over both with the second, oldest first. Code that looks
  // only at the first entry would take the component to be out of view.
  class LateObserver extends IntersectionObserver {
    constructor(hear: IntersectionObserverCallback, options?: IntersectionObserverInit) {
      super((entries, observer) => {
        seen.push(...entries);
        if (seen.length > 1) hear(seen, observer);
      }, options);
    }
  }
  // Has to be in place before the page opens, since an observer made earlier would be the real
  // one.
  vi.stubGlobal('IntersectionObserver', LateObserver);
  const { style } = document.body;
  onTestFinished(() => {
    vi.unstubAllGlobals();
    style.paddingTop = '';
  });
  // The padding pushes the component out of view for the first report, and taking it away brings
  // on the second.
  style.paddingTop = '9999px';
  await open('<section data-doc-component="gone"></section>');
  await vi.waitUntil(() => seen.length === 1);
  style.paddingTop = '';
  await expect.element(page.getByText('组件已不存在')).toBeVisible();
});
