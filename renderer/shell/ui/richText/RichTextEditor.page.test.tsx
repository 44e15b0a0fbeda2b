/*
 * Tests the rich text editor in a browser, inside a small owner that keeps the value as a form
 * would. Each test draws that owner, clicks, types or pastes, and then checks the markup that
 * reached the spy through onChange.
 */
import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { fakeServer, show } from '../testUi';
import { RichTextEditor, type RichTextEditorProps } from './RichTextEditor';

/**
 * Feeds every change back as the new value, so the tests also cover that this echo doesn't disturb
 * the editor. The button sets a value from outside.
 */
function Owned({ spy, ...props }: RichTextEditorProps & { spy(markup: string): void }) {
  const [value, setValue] = useState(props.value);
  return (
    <>
      <button type="button" onClick={() => setValue('<p>另一条</p>')}>
        next
      </button>
      <RichTextEditor
        aria-label="备注"
        {...props}
        value={value}
        onChange={(markup) => {
          spy(markup);
          setValue(markup);
        }}
      />
    </>
  );
}

const text = () => page.getByRole('textbox', { name: '备注' });
const tool = (name: string) => page.getByRole('button', { name, exact: true });

test('what is typed goes where the cursor is, with the looks that were chosen', async () => {
  const spy = vi.fn();
  show(<Owned value="<table><tbody><tr><td>a</td></tr></tbody></table><p>b</p>" spy={spy} />);
  await text().getByText('b').click();
  // Placing the cursor alone must not report a change.
  expect(spy).not.toHaveBeenCalled();
  await userEvent.keyboard('{End}');
  // Nothing is selected, so bold applies to what is typed next: only the c becomes strong.
  await tool('加粗').click();
  await userEvent.keyboard('c');
  const table = '<table><tbody><tr><td>a</td></tr></tbody></table>';
  expect(spy).toHaveBeenLastCalledWith(`${table}<p>b<strong>c</strong></p>`);
  await tool('居中').click();
  await tool('项目符号').click();
  expect(spy).toHaveBeenLastCalledWith(
    `${table}<ul><li><p style="text-align: center;">b<strong>c</strong></p></li></ul>`,
  );
  // Three undos are enough to take back the list, the alignment and the typed c.
  await userEvent.keyboard('{Control>}zzz{/Control}');
  expect(spy.mock.lastCall?.[0]).toBe(`${table}<p>b</p>`);
  await page.getByRole('button', { name: 'next' }).click();
  await expect.element(text()).toHaveTextContent('另一条');
  // The value from outside came with a fresh history, so there is nothing to undo.
  await expect.element(tool('撤销')).toBeDisabled();
});

test('writing goes on in the first cell of a new table, and Tab leads to the next', async () => {
  const spy = vi.fn();
  show(<Owned value="<p>a</p>" spy={spy} />);
  await text().click();
  await tool('插入表格').click();
  await userEvent.keyboard('b{Tab}c');
  const written = new DOMParser().parseFromString(spy.mock.lastCall?.[0], 'text/html');
  // The untouched third cell shows that Tab moved on by just one.
  expect([...written.querySelectorAll('td')].map(({ textContent }) => textContent).slice(0, 3)).toEqual(['b', 'c', '']);
});

test('a pasted picture goes to the server, and pasted markup comes in clean', async () => {
  fakeServer({});
  const spy = vi.fn();
  const uploadImage = vi.fn(async () => '/media/attach/1.png');
  show(<Owned value="" uploadImage={uploadImage} spy={spy} />);
  const paste = async (fill: (data: DataTransfer) => void) => {
    const clipboardData = new DataTransfer();
    fill(clipboardData);
    // The editor loads lazily and gets its role in an effect, so the text box may not be there at
    // once.
    const target = await vi.waitUntil(() => document.querySelector('[role=textbox]'));
    target.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }));
  };
  await paste((data) => data.setData('text/html', '<p>a<img src="x" onerror="y()"><script>z()</script></p>'));
  expect(spy).toHaveBeenLastCalledWith('<p>a<img src="x"></p>');
  await paste((data) => data.items.add(new File(['x'], '照片.png', { type: 'image/png' })));
  // The picture goes in only after the upload has answered, hence the wait; the file's name
  // becomes its alt text.
  await vi.waitFor(() =>
    expect(spy).toHaveBeenLastCalledWith('<p>a<img src="x"><img src="/media/attach/1.png" alt="照片.png"></p>'),
  );
});
