/*
 * Drives the forms and rules pages in a real browser, by pointer and by keyboard, and judges them
 * by what is shown and focused. A test builds its page with showRoutes; openForms also hands back
 * the store, so that a test can check the data, and the router, so that it can go back. The small
 * locators find an entry by its exact name in the tree or a heading. Later steps in a test rest on
 * the state that earlier ones left, so their order matters.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { showRoutes } from '../../../renderer/shell/ui/testUi';
import { FormsPage } from './FormsPage';
import { createFormStore } from './formStore';
import { RulesPage } from './RulesPage';

const tree = () => page.getByRole('complementary', { name: '目录' });
const node = (name: string) => tree().getByText(name, { exact: true });
const heading = (name: string) => page.getByRole('heading', { name, exact: true });

/**
 * The wrapper's fixed height bounds the page, so that with thousands of forms being in the
 * viewport is a real demand on the tree.
 */
function openForms(size: number, at = '/forms') {
  const store = createFormStore(size);
  const element = (
    <div style={{ height: 600 }}>
      <FormsPage store={store} />
    </div>
  );
  const router = showRoutes([{ path: '/forms', element }], { at });
  return { store, router };
}

/**
 * The 更多 button is looked up inside the entry's own row, as other rows can have one too, but the
 * menu item on the whole page. The row is matched by part of its name, so the name must fit a
 * single entry.
 */
async function choose(name: string, entry: string): Promise<void> {
  await userEvent.hover(node(name));
  await page.getByRole('treeitem', { name }).getByRole('button', { name: '更多' }).click();
  await page.getByRole('menuitem', { name: entry }).click();
}

test('an entry opened from a folder is found in the tree, by its address and by the way back', async () => {
  const { router } = openForms(5000);
  await page.getByRole('button', { name: '部门 20', exact: true }).click();
  await page.getByRole('button', { name: '申请单 20-17', exact: true }).click();
  await expect.element(node('申请单 20-17')).toBeInViewport();
  // Read before going back, because the router's state then holds the folder's address.
  const address = router.state.location.search;
  await router.navigate(-1);
  await expect.element(heading('部门 20')).toBeVisible();
  // Takes the first page out of the document, else the locators could match both pages. The second
  // page gets a new store, so the address must mean the same form in any store of 5000.
  document.body.replaceChildren();
  openForms(5000, `/forms${address}`);
  await expect.element(heading('申请单 20-17')).toBeVisible();
  await expect.element(node('申请单 20-17')).toBeInViewport();
  await page.getByRole('button', { name: '全部表单' }).click();
  await expect.element(heading('全部表单')).toBeVisible();
});

test('a new folder is named at once, takes a form and goes again; blank names and published forms stay', async () => {
  const { store } = openForms(20);
  const names = async () => (await store.tree()).subs.map(({ name, forms }) => [name, forms.length]);
  // The double click must still make one folder: the list below expects a single 财务.
  await page.getByRole('button', { name: '新建文件夹' }).dblClick();
  await expect.element(tree().getByRole('textbox', { name: '重命名' })).toHaveFocus();
  await userEvent.keyboard('财务{Enter}');
  await expect.element(node('财务')).toBeVisible();
  await expect.poll(names).toEqual([
    ['部门 1', 17],
    ['部门 2', 3],
    ['财务', 0],
  ]);

  await choose('财务', '重命名');
  // The Backspace has to empty the whole box. If it took one character, the folder would become 财
  // and the exact match below would fail.
  await userEvent.keyboard('{Backspace}{Enter}');
  await expect.element(node('财务')).toBeVisible();

  await node('部门 2').click();
  await userEvent.hover(page.getByRole('button', { name: '申请单 2-2' }));
  await page.getByRole('listitem').filter({ hasText: '申请单 2-2' }).getByRole('button', { name: '更多' }).click();
  await page.getByRole('menuitem', { name: '移动到' }).click();
  await page.getByRole('dialog').getByText('财务').click();
  // Ant Design puts a space between the two characters of a Chinese button, hence the optional
  // blank.
  await page.getByRole('button', { name: /确\s?定/ }).click();
  await expect.poll(names).toContainEqual(['财务', 1]);

  await choose('财务', '删除');
  await expect.element(page.getByText('其中的全部内容会一并删除')).toBeVisible();
  await page.getByRole('button', { name: /删\s?除/ }).click();
  await expect.element(node('财务')).not.toBeInTheDocument();

  await tree().getByPlaceholder('搜索表单').fill('2-1');
  await choose('申请单 2-1', '删除');
  await expect.element(page.getByText('已发布的表单不能删除')).toBeVisible();
  await expect.element(node('部门 1')).not.toBeInTheDocument();
});

const focusText = () => document.activeElement?.textContent;

async function tabTo(name: string): Promise<void> {
  // Compares the whole text of the focused element, and gives up after 26 presses of Tab.
  for (let stops = 0; focusText() !== name; stops++) {
    if (stops > 25) throw new Error(`"${name}" is too far away`);
    await userEvent.keyboard('{Tab}');
  }
}

test('by keyboard alone, a list is searched, a row opened and changed, and chosen ones deleted', async () => {
  showRoutes([{ path: '*', element: <RulesPage size={64} /> }]);
  await page.getByLabelText('搜索').click();
  await userEvent.keyboard('规则 2{Enter}');
  // Of 64 rules, 规则 2 and 规则 20 to 29 match, which makes 11. Two rows below the first is therefore
  // 规则 21.
  await expect.element(page.getByText('共 11 条')).toBeVisible();
  await tabTo('编辑');
  await userEvent.keyboard('{ArrowDown}{ArrowDown}{Enter}');
  await expect.element(page.getByRole('dialog').getByLabelText('名称')).toHaveFocus();
  await expect.element(page.getByRole('dialog').getByLabelText('名称')).toHaveValue('规则 21');
  await userEvent.keyboard('{End} 新{Enter}');
  await expect.element(page.getByText('规则 21 新')).toBeVisible();
  await expect.poll(focusText).toBe('编辑');
  // One stop back from 编辑 is the row's tick box, which the blank at the end of the string ticks.
  await userEvent.keyboard('{Shift>}{Tab}{/Shift} ');
  await expect.element(page.getByText('已选择 1 条')).toBeVisible();
  await tabTo('删除');
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByText('共 10 条')).toBeVisible();
});

test('by keyboard alone, a form is found, renamed and opened, and the arrow keys go on from it', async () => {
  openForms(40);
  await node('部门 1').click();
  document.querySelector<HTMLElement>('.ant-tree-list')?.focus();
  await userEvent.keyboard('{ArrowRight}{ArrowDown}{ArrowDown}{F2}');
  await expect.element(tree().getByRole('textbox', { name: '重命名' })).toHaveFocus();
  await userEvent.keyboard('报销单{Enter}');
  await expect.element(node('报销单')).toBeVisible();
  // Down and up again ends on the same entry, so Enter opens 报销单 only if the tree has focus again
  // after the renaming.
  await userEvent.keyboard('{ArrowDown}{ArrowUp}{Enter}');
  await expect.element(heading('报销单')).toBeVisible();
});
