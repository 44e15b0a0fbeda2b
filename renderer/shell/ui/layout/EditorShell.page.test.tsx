/*
 * Shows the editor frame with mocked actions in a browser and checks its button order, then the
 * calls that a click and the keys lead to.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { show } from '../testUi';
import { EditorShell } from './EditorShell';

test('an editor hands over what it can do, and has its buttons in the usual order and its keys', async () => {
  const runs = { undo: vi.fn(), redo: vi.fn(), preview: vi.fn(), save: vi.fn() };
  const { undo, redo, preview, save } = runs;
  show(
    <EditorShell
      title="报表"
      actions={<button type="button">导出</button>}
      steps={{ canUndo: true, canRedo: false, undo, redo }}
      preview={{ savesFirst: true, run: preview }}
      save={{ run: save }}
    />,
  );
  const buttons = page.getByRole('button');
  const names = () => buttons.elements().map((button) => button.getAttribute('aria-label') ?? button.textContent);
  await expect.poll(names).toEqual(['导出', '撤销 (Ctrl+Z)', '重做 (Ctrl+Y)', '保存并预览', '保存']);
  await buttons.nth(3).click();
  // Redo stays at 0 although Ctrl+Y and Ctrl+Shift+Z both ask for it, since canRedo is false.
  await userEvent.keyboard('{Control>}zys{/Control}{Control>}{Shift>}z{/Shift}{/Control}');
  expect(Object.values(runs).map((run) => run.mock.calls.length)).toEqual([1, 0, 1, 1]);
  const held = { ctrlKey: true, repeat: true, cancelable: true };
  // dispatchEvent answers false once preventDefault was called, so the negation means the shell
  // took the key.
  const isTaken = (key: string) => !dispatchEvent(new KeyboardEvent('keydown', { key, ...held }));
  expect([isTaken('s'), isTaken('z')]).toEqual([true, true]);
  // A held S is taken without saving again, while a held Z undoes once more.
  expect([save, undo].map((run) => run.mock.calls.length)).toEqual([1, 2]);
});
