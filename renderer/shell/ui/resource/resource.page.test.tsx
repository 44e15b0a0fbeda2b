/*
 * Drives the resource components in a real browser page with pointer, keyboard and window size,
 * since focus, scrolling and layout are what is tested. Small `Page` components hold the state
 * that a real page would own, and mocks record what the components report. Expectations mostly
 * poll, because rendering follows an input with some delay. The tests share the `tree` fixture, so
 * the one that changes titles works on a clone.
 */
import { createRef, type RefObject, useState } from 'react';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { restoreClientLayout, toggleSidebar, useClientLayout } from '../../core/clientLayout';
import { show } from '../testUi';
import { CommonTree } from './CommonTree';
import { MoveTo, type MoveToHandle } from './MoveTo';
import { ResourceLayout } from './ResourceLayout';
import type { ResourceNode } from './resourceNode';
import { TableOfContents } from './TableOfContents';
import { useResourceActions } from './useResourceActions';
import { ResourceHeaderMeta } from './useResourceLeftActions';
import { useResourceTreeState } from './useResourceTreeState';

/**
 * East lies inside Sales and Finance beside it, which gives a refused and an allowed target for
 * moving Sales. The report is there as a node that can't hold others.
 */
const tree: ResourceNode[] = [
  {
    key: 'all',
    type: 'all',
    title: '全部',
    children: [
      {
        key: 1,
        type: 'folder',
        title: 'Sales',
        children: [
          { key: 2, type: 'folder', title: 'East' },
          { key: 3, type: 'report', title: 'Report' },
        ],
      },
      { key: 4, type: 'folder', title: 'Finance' },
    ],
  },
];
const sales = tree[0]!.children![0]!;

test('a report gets the room of the lists beside it in smaller windows, until their user says what he wants', async () => {
  function Page() {
    const [showsReport, setShowsReport] = useState(false);
    const { isSidebarVisible } = useClientLayout();
    return (
      <ResourceLayout tree={<CommonTree treeData={tree} />} showsReport={showsReport}>
        <button type="button" onClick={() => setShowsReport(!showsReport)}>
          {isSidebarVisible ? 'with' : 'without'} sidebar
        </button>
      </ResourceLayout>
    );
  }
  // The layout is reached from outside any component, so it has to be put back to its start before
  // the sizes below mean anything.
  restoreClientLayout();
  await page.viewport(1700, 800);
  show(<Page />);
  const list = page.getByRole('complementary');
  const turn = page.getByRole('button', { name: /sidebar/ });
  // Checks the folder list and the sidebar in one poll, so that both must be right at the same
  // moment: `sees(true, 'with sidebar')` waits for one list and that text.
  const sees = async (hasList: boolean, text: string) => {
    await expect.poll(() => [list.elements().length, turn.element().textContent]).toEqual([Number(hasList), text]);
  };
  await turn.click();
  await sees(true, 'with sidebar');
  // With the report showing, 1700 pixels have room for everything, 1400 cost the folder list, and
  // 1100 cost the sidebar too. Leaving the report brings both back without any change of size.
  await page.viewport(1400, 800);
  await sees(false, 'with sidebar');
  await page.viewport(1100, 800);
  await sees(false, 'without sidebar');
  await turn.click();
  await sees(true, 'with sidebar');

  // The report shows again at 1100 pixels, and now the user opens the list and the sidebar by
  // hand.
  await turn.click();
  await page.getByRole('button', { name: '展开目录' }).click();
  toggleSidebar();
  await sees(true, 'with sidebar');
  // Leaves the report and returns to it; what was opened by hand must not be folded away a second
  // time.
  await turn.click();
  await turn.click();
  await sees(true, 'with sidebar');
});

test.each(['{Enter}', 'elsewhere'])('a new name is taken over by %s, and the tree hears no key of it', async (end) => {
  const onRename = vi.fn();
  const onSelect = vi.fn();
  function Page() {
    const [key, setKey] = useState<number | undefined>(1);
    // The page owns `renamingKey`, so it has to clear the key to end the renaming.
    const rename = (renaming: object) => {
      setKey(undefined);
      onRename(renaming);
    };
    return (
      <>
        <h1>elsewhere</h1>
        <CommonTree treeData={tree} expandedKeys={['all']} renamingKey={key} onRename={rename} onSelect={onSelect} />
      </>
    );
  }
  show(
    <div style={{ height: 400, display: 'flex', flexDirection: 'column' }}>
      <Page />
    </div>,
  );
  await expect.element(page.getByRole('textbox')).toHaveFocus();
  // The old name is selected at first, so typing replaces it. Arrow down keeps the caret at the
  // end and arrow left puts it before the "w", which makes "Ne" + " name" + "w". Had the tree
  // taken the arrows, the text or the focus would be different.
  await userEvent.keyboard('New{ArrowDown}{ArrowLeft} name');
  if (end === '{Enter}') await userEvent.keyboard(end);
  else await page.getByRole('heading').click();
  await expect.poll(() => onRename.mock.calls).toEqual([[{ node: sales, value: 'Ne namew', prevValue: 'Sales' }]]);
  expect(onSelect).not.toHaveBeenCalled();
});

test('after a click on a node the keyboard goes on from there', async () => {
  const onDelete = vi.fn();
  const onSelect = vi.fn();
  const nodes = ['财务部', '销售部', '采购部'].map((title) => ({ key: title, title, type: 'folder' }));
  const items = [{ key: 'delete', label: 'x', shortcut: 'Delete' as const, onClick: onDelete }];
  const actions = [{ type: 'dropdown' as const, icon: '…', label: 'more', items }];
  show(
    <div style={{ height: 400, display: 'flex', flexDirection: 'column' }}>
      <CommonTree treeData={nodes} onSelect={onSelect} actionsOf={() => actions} />
    </div>,
  );
  await page.getByText('销售部').click();
  // Delete runs the shortcut of the clicked node, the arrow goes to the third one, and Enter
  // selects that. The arrow by itself selects nothing, so `onSelect` has just two calls.
  await userEvent.keyboard('{Delete}{ArrowDown}{Enter}');
  expect(onDelete.mock.calls).toEqual([[nodes[1]]]);
  expect(onSelect.mock.calls).toEqual([[nodes[1]], [nodes[2]]]);

  const more = page.getByRole('button', { name: 'more' }).last();
  (more.element() as HTMLElement).focus();
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByRole('menuitem')).toHaveFocus();
  // Escape must get past `NodeActions`, which stops other keys but lets this one through to the
  // open menu. The focus then returns to the button that opened it.
  await userEvent.keyboard('{Escape}');
  await expect.element(more).toHaveFocus();
});

// The number is the height in pixels, from the top of the row, at which the node is dropped.
// Dropping before Sales also marks the parent, which would receive the node; at the lower end of
// an open folder, the node goes inside.
test.each([
  ['in the middle', 16, { dragged: 4, target: 1, place: 'inside' }, ['Sales']],
  ['at its upper end', 3, { dragged: 4, target: 1, place: 'before' }, ['全部', 'Sales']],
  ['at its lower end, while it is open', 29, { dragged: 4, target: 1, place: 'inside' }, ['Sales']],
])('what is dropped on a row %s goes where the marks say', async (_where, y, expected, marks) => {
  const onDrop = vi.fn();
  const drag = { mayDrag: () => true, holds: ({ type }: ResourceNode) => type !== 'report', onDrop };
  show(
    <div style={{ height: 400, width: 300, display: 'flex', flexDirection: 'column' }}>
      <CommonTree treeData={tree} expandedKeys={['all', 1]} drag={drag} />
    </div>,
  );
  const row = (name: string) => page.getByText(name, { exact: true });
  await expect.element(row('Finance')).toBeVisible();
  // The marks exist only during the drag, so they are recorded as they change. Moments without
  // marks are left out, which makes the last record the one that stood just before the drop.
  const marked: string[][] = [];
  const watch = new MutationObserver(() => {
    const names = Array.from(document.querySelectorAll('[data-drop]'), (one) => one.textContent ?? '');
    if (names.length > 0) marked.push(names);
  });
  watch.observe(document.body, { subtree: true, attributeFilter: ['data-drop'] });
  // To the right of where the drag began: only the row counts.
  await row('Finance').dropTo(row('Sales'), { sourcePosition: { x: 4, y: 16 }, targetPosition: { x: 60, y } });
  watch.disconnect();
  expect(onDrop.mock.calls).toEqual([[expected]]);
  expect(marked.at(-1)).toEqual(marks);
  // No mark may outlive the drop.
  expect(document.querySelectorAll('[data-drop]')).toHaveLength(0);
});

test('a node moves into any folder but itself and those inside it', async () => {
  const onMoveSuccess = vi.fn();
  const dialog: RefObject<MoveToHandle | null> = createRef();
  show(<MoveTo ref={dialog} onMoveSuccess={onMoveSuccess} />);
  // The handle exists only once the dialog has rendered.
  await vi.waitUntil(() => dialog.current);
  dialog.current?.open({ nodeData: sales, treeData: tree, rootKey: 'all' });
  const search = page.getByPlaceholder('搜索文件夹');
  // antd puts a space between the two characters of a short Chinese button label, hence the
  // optional one here.
  const confirm = page.getByRole('button', { name: /确\s?定/ });
  await search.fill('eas');
  await expect.element(page.getByText('Finance')).not.toBeInTheDocument();
  await expect.element(page.getByText('Report')).not.toBeInTheDocument();
  // The search has cleared the target that `rootKey` chose, so confirming now must ask for a
  // folder.
  await confirm.click();
  await expect.element(page.getByText('请选择目标文件夹')).toBeVisible();
  // East is inside Sales, the folder being moved.
  await page.getByTitle('East').click();
  await confirm.click();
  await expect.element(page.getByText('不能移动到自身')).toBeVisible();
  await search.clear();
  await page.getByTitle('Finance').click();
  await confirm.click();
  // The two refused attempts have left no call behind.
  await expect.poll(() => onMoveSuccess.mock.calls).toEqual([[sales, 4, { batchMode: false }]]);
});

test('of a folder with 2000 items those in view exist; all are reached, renamed and chosen, and the focus stays', async () => {
  // Keys 0 to 8 are folders and the other 1991 are reports, which is the set size expected of the
  // last card.
  const nodes = Array.from({ length: 2000 }, (_, key) => ({
    key,
    type: key < 9 ? 'folder' : 'report',
    title: `N${key}`,
  }));
  const onRenameBlur = vi.fn();
  const onSelectChange = vi.fn();
  function Folder() {
    const [selectionMode, setSelectionMode] = useState(false);
    return (
      <ResourceLayout
        tree="tree"
        header={{
          actions: (
            <button type="button" onClick={() => setSelectionMode(true)}>
              choose
            </button>
          ),
        }}
      >
        <TableOfContents nodeType="report" selectedKeys={[3]} {...{ selectionMode, onSelectChange, onRenameBlur }}>
          {nodes}
        </TableOfContents>
      </ResourceLayout>
    );
  }
  show(
    <div style={{ height: 600 }}>
      <Folder />
    </div>,
  );
  const cards = () => document.querySelectorAll('.yqt-contents li');
  const item = (name: string) => page.getByRole('button', { name, exact: true });
  await expect.element(item('N0')).toBeVisible();
  // The bound is generous; it matters that far fewer than 2000 cards are in the document.
  expect(cards().length).toBeLessThan(150);

  const body = document.querySelector('.yqt-resource-body')!;
  body.scrollTop = body.scrollHeight;
  await expect.element(item('N1999')).toBeInViewport();
  const last = item('N1999').element().closest('li')!;
  expect([last.ariaPosInSet, last.ariaSetSize]).toEqual(['1991', '1991']);
  // Tab leads from the card's name to its menu button. Renaming is the first entry, as
  // `onRenameBlur` is the one handler passed that adds any.
  item('N1990').element().focus();
  await userEvent.keyboard('{Tab}{Enter}');
  await expect.element(page.getByRole('menuitem', { name: '重命名' })).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByRole('textbox')).toHaveFocus();
  // Scrolls the edited card far out of view. Its field must stay mounted and focused, or the blur
  // would end the renaming before the new name is typed.
  body.scrollTop = 0;
  await expect.element(item('N0')).toBeInViewport();
  await userEvent.keyboard('New{Enter}');
  expect(onRenameBlur.mock.calls).toEqual([[{ node: nodes[1990], value: 'New', prevValue: 'N1990' }]]);

  body.scrollTop = 0;
  await page.getByRole('button', { name: 'choose' }).click();
  // `selectedKeys` stays at 3 throughout, so choosing N8 must add to it and not replace it.
  await page.getByRole('checkbox', { name: 'N8' }).click();
  expect(onSelectChange.mock.lastCall).toEqual([
    [3, 8],
    [nodes[3], nodes[8]],
  ]);
});

test('cards stand in as many columns as a narrower window has room for', async () => {
  const nodes = Array.from({ length: 12 }, (_, key) => ({ key, type: 'report', title: `N${key}` }));
  show(<TableOfContents nodeType="report">{nodes}</TableOfContents>);
  // Cards in one row share their top edge, so the number of different tops is the number of rows.
  const lines = () =>
    new Set([...document.querySelectorAll('.yqt-contents li')].map((card) => card.getBoundingClientRect().top));
  // Twelve cards in 3 rows stand in 4 columns, in 6 rows in 2. Returning to 1000 pixels shows that
  // columns are also added again.
  for (const [width, count] of [
    [1000, 3],
    [500, 6],
    [1000, 3],
  ] as const) {
    await page.viewport(width, 800);
    await expect.poll(() => lines().size).toBe(count);
  }
});

test('the folders follow the pointer over a page at their side, keep their width within limits, and come back as they were', async () => {
  show(
    <ResourceLayout tree="tree">
      <iframe title="report" style={{ width: '100%', height: 500 }} />
    </ResourceLayout>,
  );
  await expect.element(page.getByText('tree')).toBeVisible();
  const width = () => document.querySelector('aside')?.getBoundingClientRect().width;
  const dragTo = (x: number) =>
    userEvent.dragAndDrop(document.querySelector('.yqt-resource-handle')!, document.querySelector('.yqt-resource')!, {
      targetPosition: { x, y: 300 },
    });
  // The way leads over the iframe, which would normally take the pointer events for itself. A pull
  // to 900 pixels is beyond the limit and leaves the width at 420, and folding the list away
  // doesn't lose it.
  await dragTo(420);
  await dragTo(900);
  expect(width()).toBe(420);
  await page.getByRole('button', { name: '收起目录' }).click();
  await page.getByRole('button', { name: '展开目录' }).click();
  expect(width()).toBe(420);
});

test('a name that a colleague has given meanwhile goes only if its user wants that', async () => {
  // Plays the server's copy. `load` gives out clones, so the page doesn't notice a change made
  // here until it reads again.
  const stored = structuredClone(tree[0]!);
  const folder = stored.children![0]!;
  const rename = vi.fn(async (_node: ResourceNode, title: string) => Object.assign(folder, { title }));
  function Page() {
    const resources = useResourceTreeState({ load: async () => structuredClone(stored) });
    const actions = useResourceActions({ resources, rename });
    return (
      <div style={{ height: 400, display: 'flex', flexDirection: 'column' }}>
        <CommonTree {...resources.treeProps} {...actions.treeProps} />
      </div>
    );
  }
  show(<Page />);
  const give = async (name: string) => {
    // Matches whichever of the three names the tree shows at that moment.
    await page.getByText(/^(Sales|Sold|Shops)$/).click();
    await userEvent.keyboard('{F2}');
    await userEvent.fill(page.getByRole('textbox'), name);
    await userEvent.keyboard('{Enter}');
  };
  await give('Sold');
  await expect.poll(() => folder.title).toBe('Sold');
  // The colleague's change: the page still shows "Sold" while the stored title is already "Shops".
  folder.title = 'Shops';
  await give('Sales');
  // Declining keeps the colleague's name, and the tree catches up with it. `rename` has then run
  // for "Sold" alone.
  await page.getByRole('button', { name: /取\s?消/ }).click();
  await expect.element(page.getByText('Shops')).toBeVisible();
  expect(rename).toHaveBeenCalledOnce();
});

test('a tree that could not be read says so, and shows after another try', async () => {
  // The first reading fails and later ones succeed, so the retry button is what brings the tree.
  const load = vi.fn().mockRejectedValueOnce(new Error('lost')).mockResolvedValue(tree[0]);
  function Page() {
    const resources = useResourceTreeState({ load });
    return (
      <ResourceLayout
        tree={<CommonTree {...resources.treeProps} />}
        header={{ title: resources.selectedNode?.title }}
        onRetry={resources.onRetry}
      >
        暂无数据
      </ResourceLayout>
    );
  }
  show(<Page />);
  await expect.element(page.getByText('目录加载失败')).toBeVisible();
  // A failed reading must not pass for an empty directory, so the page's own text stays away.
  await expect.element(page.getByText('暂无数据')).not.toBeInTheDocument();
  await page.getByRole('button', { name: /重\s?试/ }).click();
  await expect.element(page.getByText('Finance')).toBeVisible();
});

test('while a tree is read for the first time, no folder is called empty', async () => {
  let finish!: (root: ResourceNode) => void;
  // Stays pending until `finish` is called, which holds the page in its first reading for as long
  // as the test needs.
  const read = new Promise<ResourceNode>((resolve) => {
    finish = resolve;
  });
  function Page() {
    const resources = useResourceTreeState({ load: () => read });
    const { contentsProps } = useResourceActions({ resources });
    const { selectedNode: node } = resources;
    return (
      <ResourceLayout tree={null} header={{ title: 'Forms', meta: <ResourceHeaderMeta node={node} /> }}>
        <TableOfContents {...contentsProps} nodeType="form">
          {node?.children}
        </TableOfContents>
      </ResourceLayout>
    );
  }
  show(<Page />);
  await expect.element(page.getByText('Forms')).toBeVisible();
  // Neither the word for empty nor a count of 0 may show while the contents are unknown.
  expect(document.body.textContent).not.toMatch(/空|0/);
  // A root without children: now the folder is known to be empty, and both texts are due.
  finish({ key: 'all', type: 'all', title: '' });
  await expect.element(page.getByText('文件夹是空的')).toBeVisible();
  await expect.element(page.getByText('0 个文件夹，0 项内容')).toBeVisible();
});
