/*
 * Drives the rich text box and its dialog in a real browser, since selection, focus and editing
 * commands depend on one. `build` sets up a single box with a mock that records each reported
 * markup, and `edit` takes the dialog through a whole round: fill, open, act, confirm, wait until
 * it is gone. The tests then compare the markup that comes out with what went in.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { setConfig } from '../base/config';
import { expectNoLeaks } from '../base/leakCheck';
import { LmRichText, type RichTextOptions } from './LmRichText';
import { newEditor } from './newEditor';

// `press` finds buttons by their Chinese names, so the language is fixed before anything is built.
setConfig({ language: 'zh' });

let box: LmRichText | undefined;
// Tests that open only the dialog leave the last box in place, so it may be destroyed more than
// once.
afterEach(() => box?.destroy());

function build(options: RichTextOptions) {
  const changed = vi.fn<(markup: string) => void>();
  // The options come last, so an `onChange` among them would replace the mock.
  box = new LmRichText(document.body, { onChange: changed, ...options });
  return { changed, page: box.rootElement.querySelector<HTMLElement>('[role="textbox"]')! };
}

const press = (name: string) => userEvent.click(document.querySelector(`[aria-label="${name}"], [title="${name}"]`)!);

test('text gets its looks where it is selected, and loses them step by step', async () => {
  const { changed, page } = build({ value: '<p>Hello world</p>' });
  await userEvent.dblClick(page, { position: { x: 20, y: 16 } });
  await press('加粗');
  // A double click also selects the space after the word on some systems, hence the trim. The look
  // may come as a style or as an element.
  expect(page.querySelector('[style*="bold"], b')!.textContent!.trim()).toBe('Hello');
  await press('居中');
  // One step back for the centring and one for the bold letters.
  await press('撤销');
  await press('撤销');
  expect(changed.mock.lastCall).toEqual(['<p>Hello world</p>']);
});

test('a text that is put in stands where the user was last, as plain text', async () => {
  const { changed, page } = build({ value: '<p>ab</p>' });
  // Nobody has clicked into the text yet, so the insertion goes to its end.
  box!.insert('<b>x</b>');
  expect(changed).toHaveBeenLastCalledWith('<p>ab&lt;b&gt;x&lt;/b&gt;</p>');
  await userEvent.click(page);
  await userEvent.keyboard('{Home}');
  box!.insert('y');
  expect(page.textContent).toBe('yab<b>x</b>');
});

test('a piece that is put in joins the last line', () => {
  build({ value: '<p>a</p><p>b</p>' });
  box!.insertPiece(document.createElement('s'));
  // The pattern leaves room for attributes that the box may set on the piece.
  expect(box!.getValue()).toMatch(/^<p>a<\/p><p>b<s[^>]*><\/s><\/p>$/);
});

test('a look also reaches a piece between the words, and goes with theirs', () => {
  const { page } = build({ value: '<p>a </p>' });
  const piece = document.createElement('s');
  piece.textContent = 'piece';
  box!.insertPiece(piece);
  box!.insert(' b');
  document.getSelection()!.selectAllChildren(page);
  // The computed weight counts, whether the look is set on the piece or on something around it.
  const weight = () => getComputedStyle(page.querySelector('s')!).fontWeight;
  box!.run('bold');
  expect([weight(), page.querySelector('s')!.isContentEditable]).toEqual(['700', false]);
  box!.run('bold');
  expect(weight()).toBe('400');
});

test('a line becomes a list while it is typed, and a word a link', async () => {
  const { changed, page } = build({ value: '<p>ab</p>' });
  await userEvent.click(page);
  await userEvent.keyboard('{End}{Enter}');
  await press('项目符号');
  await userEvent.keyboard('one');
  // Switching the list off and on again must keep the caret in the item, so that Enter then begins
  // a second item of the same list.
  await press('项目符号');
  await press('项目符号');
  await userEvent.keyboard('{Enter}two');
  expect(changed).toHaveBeenLastCalledWith('<p>ab</p><ul><li>one</li><li>two</li></ul>');
  await userEvent.dblClick(page.querySelector('p')!, { position: { x: 4, y: 8 } });
  await press('链接');
  // Opening the popup has moved the focus to its field, so the keys land there without a click.
  await userEvent.keyboard('movara.example{Enter}');
  expect(changed.mock.lastCall![0]).toMatch(/^<p><a href="https:\/\/movara.example">ab<\/a><\/p><ul>/);
});

test('nothing that is opened or pasted can run, and pictures need a place', async () => {
  const run = vi.fn();
  // Inline handlers look up their names on the window, so any that survived would call this mock.
  vi.stubGlobal('run', run);
  const hostile = '<img src="none" onerror="run()"><p style="color: red">Aa</p><script>run()</script>';
  const { page } = build({ value: hostile });
  const data = new DataTransfer();
  data.setData('text/html', hostile);
  await userEvent.click(page);
  // The browser does nothing by itself for an event made by script, so the second picture can only
  // come from the box's own handling.
  page.dispatchEvent(
    new InputEvent('beforeinput', { inputType: 'insertFromPaste', dataTransfer: data, bubbles: true }),
  );
  // An error handler would fire only once a picture has failed to load. Checking `run` earlier
  // would prove nothing.
  await vi.waitFor(() => expect([...page.querySelectorAll('img')].every(({ complete }) => complete)).toBe(true));
  expect(page.querySelectorAll('img')).toHaveLength(2);
  expect(page.querySelector('[style*="red"]')).not.toBeNull();
  expect(page.innerHTML).not.toContain('run');
  expect(run).not.toHaveBeenCalled();
});

/**
 * The picture's address holds its own data, so no request is made.
 */
const table =
  '<table class="own" style="width: 80%"><tbody><tr><td style="width: 30%">a</td><td><img src="data:," alt=""></td></tr></tbody></table>';

/** Opens the dialog with a text, does something there, and gives what is confirmed. */
async function edit(markup: string, act: () => Promise<unknown>): Promise<string> {
  const confirmed = vi.fn();
  const editor = new newEditor(confirmed);
  editor.CustomSetVal(markup);
  editor.show();
  await act();
  await userEvent.click(document.querySelector('.lm-modal-footer .lm-btn-color-primary')!);
  // The dialog leaves the page some time after the click. Waiting keeps it from being found by the
  // next test.
  await vi.waitFor(() => expect(document.querySelector('.lm-rich-editor-content')).toBeNull());
  return confirmed.mock.calls[0]![0].content;
}

const toggle = () => userEvent.click(document.querySelector('.lm-rich-editor-switch')!);

test('a table keeps its widths, classes and pictures from source to rich text and back', async () => {
  await expectNoLeaks(async () => {
    const content = await edit(table, async () => {
      await userEvent.click(document.querySelector('.lm-rich-text-page td')!);
      await userEvent.keyboard('{End}b');
      await toggle();
      await toggle();
    });
    // Only the typed letter may differ after the way to source and back.
    expect(content).toBe(table.replace('>a<', '>ab<'));
  });
});

test.each(['<style>p { color: red }</style><p>a</p>', '<p onclick="run()">a</p>', '<p>a</p>function(){ run() };'])(
  '%s is edited as source, and the switch says why',
  async (markup) => {
    const content = await edit(markup, async () => {
      // The first pass sees the reason given when the text was set, the second the one given after
      // a refused switch.
      for (const _ of [1, 2]) {
        expect(document.querySelector('.lm-rich-editor-reason')!.textContent).toContain('只能以源码编辑');
        await toggle();
      }
      expect(document.querySelector<HTMLElement>('.lm-rich-editor-rich')!.hidden).toBe(true);
    });
    expect(content).toBe(markup);
  },
);

test('an example takes the place of what is selected in the source', async () => {
  const content = await edit('<p>old</p>', async () => {
    await toggle();
    // Characters 3 to 6 of `<p>old</p>` are the word 'old'.
    document.querySelector<HTMLTextAreaElement>('.lm-rich-editor-source-textarea')!.setSelectionRange(3, 6);
    await userEvent.click(document.querySelector('.lm-rich-editor-example-button')!);
    // Typed without a click, so it also shows that the field has the focus and the caret stands
    // behind the example.
    await userEvent.keyboard('!');
  });
  expect(content).toMatch(/^<p><h2 .*<\/h2>!<\/p>$/);
});
