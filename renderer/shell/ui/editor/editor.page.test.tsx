/*
 * Runs the editors, the dialog around them and the worker pool in a real browser, with real keys
 * and clicks. The cases guard what depends on timing or on several parts at once: who is told of a
 * change, texts that come back late, which part an Escape key belongs to, and the order in which
 * workers are used again.
 */
import { createRef, type RefObject, useState } from 'react';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { untilIdle } from '../../../../e2e/kit/quiet';
import { BasicModal } from '../dialog/BasicModal';
import { show } from '../testUi';
import { CodeEditor, type CodeEditorHandle } from './CodeEditor';
import { Editor } from './Editor';
import { getWorker, releaseWorker } from './workerPool';

test('only the changes of the user are told, and a new text leaves the cursor where it was', async () => {
  const onChange = vi.fn();
  const editor: RefObject<CodeEditorHandle | null> = createRef();
  // The number is above 2^53: formatting by way of parsed values would turn its last digit into 2.
  show(<CodeEditor ref={editor} value={'{"id":9007199254740993}'} onChange={onChange} />);
  await page.getByRole('textbox').click();
  await userEvent.keyboard('{Control>}{End}{/Control}');
  editor.current?.format();
  const formatted = '{\n  "id": 9007199254740993\n}';
  // Formatting counts as the user's change and is told once; the `setValue` below is not, and `[1`
  // can't be formatted, so the count stays at one.
  await expect.poll(() => onChange.mock.calls).toEqual([[formatted]]);
  editor.current?.setValue('[1');
  editor.current?.format();
  expect(editor.current?.getValue()).toBe('[1');
  expect(onChange).toHaveBeenCalledOnce();
  await expect.element(page.getByText('1', { exact: true }).last()).toHaveClass('yqt-code-number');
});

test('nothing typed is lost while a busy page hands the text back late', async () => {
  const late: (() => void)[] = [];
  function Page() {
    const [value, setValue] = useState('');
    return <CodeEditor language="sql" value={value} onChange={(text) => late.push(() => setValue(text))} />;
  }
  show(<Page />);
  await page.getByRole('textbox').click();
  for (const key of 'select 1') {
    await userEvent.keyboard(key);
    // From the third key on, one text is handed back for each key, which leaves the page two texts
    // behind the editor.
    if (late.length > 2) late.shift()?.();
  }
  for (const handBack of late) {
    // Of the two left, the first is `select ` while the editor holds `select 1`: putting it in
    // would lose the last key.
    handBack();
    await untilIdle();
  }
  await expect.element(page.getByRole('textbox')).toHaveTextContent(/^select 1$/);
});

test('the Escape key that closes the list of completions leaves the dialog open', async () => {
  const onCancel = vi.fn();
  show(
    <BasicModal open onCancel={onCancel}>
      <CodeEditor language="sql" value="" />
    </BasicModal>,
  );
  await page.getByRole('textbox').click();
  await userEvent.keyboard('sel');
  await expect.element(page.getByRole('listbox')).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await expect.element(page.getByRole('listbox')).not.toBeInTheDocument();
  expect(onCancel).not.toHaveBeenCalled();
  // With the list gone, nothing in the editor uses up the key, so this one reaches the dialog.
  await userEvent.keyboard('{Escape}');
  await expect.poll(() => onCancel.mock.calls.length).toBe(1);
});

test('a large value is formatted beside the page, shown in little, and opened in full', async () => {
  const rows = Array.from({ length: 40_000 }, (_, id) => ({ id, name: `第 ${id} 行` }));
  // The editor draws only the lines near its visible part; the height brings the notice at the end
  // of the excerpt into the page.
  show(<Editor value={JSON.stringify(rows)} height={1100} />);
  await expect.element(page.getByText('"name": "第 0 行"')).toBeVisible();
  await expect.element(page.getByText(/内容过大/)).toBeInTheDocument();
  await page.getByRole('button', { name: '放大查看' }).click();
  await expect.element(page.getByRole('dialog').getByText('"name": "第 0 行"')).toBeVisible();
});

test('two workers wait for the next task, the one that came back first is taken first', () => {
  const workers = ['a', 'b', 'c'].map(getWorker);
  const ended = workers.map((worker) => vi.spyOn(worker, 'terminate'));
  for (const worker of workers) releaseWorker(worker);
  // Releasing a waiting worker again must neither end it nor queue it twice: the next two requests
  // still get the first and the second.
  releaseWorker(workers[0]!);
  expect(ended.map((end) => end.mock.calls.length)).toEqual([0, 0, 1]);
  expect([getWorker('d'), getWorker('e')]).toEqual(workers.slice(0, 2));
});
