/*
 * Takes three designers through saves that go wrong or overlap: an answer that gets lost, a
 * colleague's change that slips in during the request, and an undo while a save is still on its
 * way. The entries of CHANGES say how to make a change and where to find it in the stored setting,
 * so the walks needn't know the kind of report. openChanged brings a record to the unsaved state;
 * the walk then prepares the next PATCH with server.control.next before it presses Control+s. What
 * counts in the end is the setting in server.areas.reports, not the screen.
 */
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import type { Client } from './kit/Client';
import { walk } from './kit/walk';

/**
 * The settings differ in shape from one kind of report to the next. A parameter of type never lets
 * functions for different shapes stand in one list; the walks cast with "as never" when they call
 * them.
 */
interface Changed {
  address: string;
  /**
   * Has to be the id in the address, as the walk looks up the stored record by it.
   */
  report: number;
  change(designer: Page): Promise<unknown>;
  /** What that changes of the stored report. */
  partOf(setting: never): unknown;
  /** A colleague changes something else. */
  others(setting: never): void;
  /** What he has changed. */
  theirsOf(setting: never): unknown;
}

const CHANGES: Changed[] = [
  {
    address: '/chart-designer?id=9001',
    report: 9001,
    async change(designer) {
      await designer.getByTitle('各大区销售额', { exact: true }).click();
      await designer.keyboard.press('ArrowRight');
    },
    partOf: ({ layout }: { layout: unknown }) => layout,
    others: (setting: { canvas: { height: number } }) => void Object.assign(setting.canvas, { height: 1500 }),
    theirsOf: ({ canvas }: { canvas: { height: number } }) => canvas.height,
  },
  {
    address: '/table-designer?id=9063',
    report: 9063,
    async change(designer) {
      await designer.getByRole('textbox', { name: '内容', exact: true }).fill('华东');
      await designer.keyboard.press('Tab');
    },
    partOf: ({ config }: { config: { sheets: { rows: { cells: { text: unknown }[] }[] }[] } }) =>
      config.sheets[0]?.rows[0]?.cells[0]?.text,
    // One's own change is the text of a cell in the first row, the colleague's the height of the
    // second row of the same sheet. A save that sent the whole config from an old copy would lose
    // the height.
    others: ({ config }: { config: { sheets: { rows: object[] }[] } }) =>
      void Object.assign(config.sheets[0]!.rows[1]!, { height: 77 }),
    theirsOf: ({ config }: { config: { sheets: { rows: { height?: number }[] }[] } }) =>
      config.sheets[0]?.rows[1]?.height,
  },
  {
    address: '/ad-hoc-designer?id=9031',
    report: 9031,
    change: (designer) => designer.getByRole('button', { name: '新建仪表盘' }).click(),
    partOf: ({ workspace }: { workspace: { pages: { name: string }[] } }) => workspace.pages.map(({ name }) => name),
    others: ({ workspace }: { workspace: { pages: { name: string }[] } }) =>
      void Object.assign(workspace.pages[0]!, { name: '各区' }),
    theirsOf: ({ workspace }: { workspace: { pages: { name: string }[] } }) => workspace.pages[0]?.name,
  },
];

/** Opens a record in its designer, and changes it there without saving. */
async function openChanged(
  client: Client,
  main: Page,
  { address, change }: Pick<Changed, 'address' | 'change'>,
): Promise<Page> {
  // The path without its query, such as "/chart-designer", is enough to find the new window. The
  // void keeps evaluate from handing back the window object.
  await main.evaluate((path) => void window.open(path, '_blank'), address);
  const designer = await client.window('child', address.split('?')[0]);
  await change(designer);
  // Control+s pressed before the designer has noticed the change might find nothing to save.
  await designer.getByText('有未保存的修改').waitFor();
  return designer;
}

walk('a save whose answer was lost can be taken back, and nobody else is blamed', async ({ client, server }) => {
  const main = await client.logIn(server);
  for (const { address, report: id, change, partOf } of CHANGES) {
    const report = server.areas.reports.find(id, 1)!;
    // Reads report.setting afresh at each call, since a save may put another object there, and
    // gives a string so that toBe compares contents.
    const part = () => JSON.stringify(partOf(report.setting as never));
    const before = part();
    const designer = await openChanged(client, main, { address, change });
    server.control.next(/report\/\d+\/$/, { method: 'PATCH', drop: 'answer' });
    await designer.keyboard.press('Control+s');
    // The change did reach the store, although the designer is told that the connection failed.
    await expect.poll(part).not.toBe(before);
    await designer.getByText('网络连接失败').first().waitFor();
    // The designer now shows what it had loaded, while the server holds the change. The second
    // save must therefore write the old state, not skip it as unchanged.
    await designer.keyboard.press('Control+z');
    await designer.keyboard.press('Control+s');
    await designer.getByText('保存成功', { exact: true }).waitFor();
    expect(part()).toBe(before);
  }
});

walk('what a colleague saves right after one’s own save stays with the next one', async ({ client, server }) => {
  const main = await client.logIn(server);
  for (const { address, report: id, change, others, theirsOf } of CHANGES) {
    const report = server.areas.reports.find(id, 1)!;
    const designer = await openChanged(client, main, { address, change });
    const save = async () => {
      await designer.keyboard.press('Control+s');
      await designer.getByText('保存成功', { exact: true }).last().waitFor();
      // The message of the save before may still be on screen, so it is the vanished notice that
      // proves this save is done.
      await designer.getByText('有未保存的修改').waitFor({ state: 'hidden' });
    };
    let theirs: unknown;
    server.control.next(/report\/\d+\/$/, {
      method: 'PATCH',
      edit(body) {
        // The answer is copied before the colleague's change goes in, so the designer can't learn
        // of that change from it, even if the body shares objects with the record.
        const answer = structuredClone(body);
        const setting = structuredClone(report.setting);
        others(setting as never);
        report.setting = setting;
        theirs = theirsOf(setting as never);
        return answer;
      },
    });
    await save();
    await designer.keyboard.press('Control+z');
    await designer.getByText('有未保存的修改').waitFor();
    await save();
    // The address stands on both sides so that a failure names the designer.
    expect([address, theirsOf(report.setting as never)]).toEqual([address, theirs]);
  }
});

walk('what is taken back during a save goes with the next one', async ({ client, server }) => {
  const main = await client.logIn(server);
  for (const { address, report: id, change, partOf } of CHANGES) {
    const report = server.areas.reports.find(id, 1)!;
    const part = () => JSON.stringify(partOf(report.setting as never));
    const before = part();
    const designer = await openChanged(client, main, { address, change });
    let store = () => {};
    // Holds the first PATCH back until store() is called. The executor runs at once, so store is
    // the real resolver before the request is made.
    const until = new Promise<void>((resolve) => {
      store = resolve;
    });
    server.control.next(/report\/\d+\/$/, { method: 'PATCH', until });
    const writes = () => server.control.calls(`/api/yqt/report/${id}/`, 'PATCH').length;
    await designer.keyboard.press('Control+s');
    // The first save must have arrived before the undo; otherwise it might already carry the
    // undone state, and nothing would overlap.
    await expect.poll(writes).toBe(1);
    await designer.keyboard.press('Control+z');
    await designer.keyboard.press('Control+s');
    store();
    await expect.poll(writes).toBe(2);
    await designer.getByText('有未保存的修改').waitFor({ state: 'hidden' });
    expect([address, part()]).toEqual([address, before]);
  }
});
