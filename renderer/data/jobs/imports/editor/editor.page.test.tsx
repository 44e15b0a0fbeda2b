/*
 * Checks in a real browser page that an edited query reaches the mapping step, even when the step
 * is changed right after the edit. A fake server answers the query test with columns taken from
 * the query text itself.
 */
import { EditorView } from 'codemirror';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { fakeServer, showRoutes } from '../../../../shell/ui/testUi';
import EtlTaskDetail from './index';

const column = (o_name: string) => ({ o_name, name: o_name, data_type: 3, produce_type: 1 });
const task = {
  ...{ id: 7, type: 1, name: '日报', refresh_type: 2, etl_db: 1, data_source: 1, sheet_type: 0, sheet_name: 'dw' },
  ...{ sql_model: { sql: 'select city', params: [], tested: true }, columns: [column('city')] },
};

test('the mapping is that of the query as it stands, however quickly its author goes there', async () => {
  fakeServer({
    'GET /api/yqt/etl_task/7/': () => task,
    'POST /api/yqt/etl_task/sqltest/': ({ body }) => {
      // 'select city, amount' gives city and amount, so the second column can come only from the
      // edited text.
      const names = (body as { sql: string }).sql.replace('select ', '').split(', ');
      return { columns: names.map(column), data: [] };
    },
  });
  showRoutes([{ path: '/etl/:id', element: <EtlTaskDetail /> }], { at: '/etl/7' });
  const step = (name: RegExp) => page.getByRole('navigation', { name: '步骤' }).getByRole('button', { name });
  await step(/数据配置/).click();
  await expect.element(page.getByText('已测试')).toBeVisible();
  const editor = EditorView.findFromDOM(document.querySelector('.cm-editor')!)!;
  // A busy page gets both at once.
  editor.dispatch({ changes: { from: editor.state.doc.length, insert: ', amount' } });
  // A direct DOM click runs at once, whereas an awaited one would give the page time to draw the
  // edit first.
  (step(/入仓设置/).element() as HTMLElement).click();
  await expect.element(page.getByLabelText('目标字段 amount')).toBeVisible();
});
